import { Point } from '../base/geometry';
import type { Map as DocumentMap } from '../map/map';
import type { TabuloTileLayer } from './sheet-layer';
import { TabuloSplitPanesContext } from './tabulo-split-panes';

const commands = { column: '.vyn:FreezePanesColumn', row: '.vyn:FreezePanesRow' };

/** Keeps the frozen panes of all sheets in step with the core. */
export class FrozenPanes {
  /** Of the selected sheet; absent before the first status. */
  current: TabuloSplitPanesContext | undefined;
  /** A new geometry moves the panes, but freezes no others. */
  dontSendSplitPosToCore = false;
  /** Each sheet keeps its own. */
  private readonly contexts = new Map<number, TabuloSplitPanesContext>();
  /** What the core said last; it alone changes this. -1 until it has said so. */
  private readonly coreState = new Point(-1, -1);

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: TabuloTileLayer,
  ) {
    map.on('splitposchanged', () => this.setSplitCellFromPos(), layer.ended.signal);
  }

  /** While the rows and columns are still those of another sheet, nobody knows where a cell is. */
  private get isGeometryKnown(): boolean {
    return this.layer.sheetGeometry?.getPart() === this.layer._selectedPart;
  }

  /** Turns to the panes of the selected sheet. */
  switchToSelectedSheet(): void {
    const { layer } = this;
    const part = layer._selectedPart;
    if (!layer.hasSplitPanesSupport() || this.current?._part === part) return;
    let context = this.contexts.get(part);
    if (!context) {
      context = new TabuloSplitPanesContext(layer, part);
      this.contexts.set(part, context);
    }
    this.current = context;
    // What the core said was about the other sheet.
    this.coreState.assign({ x: -1, y: -1 });
    if (this.isGeometryKnown) context.setSplitPosFromCell(true);
    else context.updateSplitters();
  }

  setSplitPosFromCell(forceSplittersUpdate = false): void {
    if (this.isGeometryKnown) this.current?.setSplitPosFromCell(forceSplittersUpdate);
  }

  setSplitCellFromPos(): void {
    if (this.isGeometryKnown) this.current?.setSplitCellFromPos();
  }

  /** The core has frozen other rows or columns. */
  onStateChanged(commandName: string, state: string): void {
    const isColumn = commandName === commands.column;
    if (!this.current || (!isColumn && commandName !== commands.row)) return;
    if (!state) {
      app.console.warn(`Empty argument for ${commandName}`);
      return;
    }
    const index = Number(state);
    if (!Number.isInteger(index) || index < 0) {
      app.console.error(`invalid argument for ${commandName}`);
      return;
    }
    if (isColumn) this.coreState.setX(index);
    else this.coreState.setY(index);
    const hasChanged = isColumn ? this.current.setSplitCol(index) : this.current.setSplitRow(index);
    if (hasChanged) this.setSplitPosFromCell();
  }

  /** Tells whether there was something to send. */
  sendSplitIndex(index: number, isColumn: boolean): boolean {
    const { x: column, y: row } = this.coreState;
    // Until the core has said both, we know neither of them.
    if (!this.map.isPermissionEdit() || column < 0 || row < 0) return false;
    if (index === (isColumn ? column : row)) return false;
    const command = isColumn ? commands.column : commands.row;
    const name = command.slice('.vyn:'.length);
    this.map.sendVynCommand(command, { [name]: { type: 'int32', value: index } });
    return true;
  }
}
