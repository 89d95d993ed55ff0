import type { Map as DocumentMap } from '../map/map';
import type { TabuloTileLayer } from './sheet-layer';
import { TabuloSplitPanesContext } from './tabulo-split-panes';

const commands = { column: '.vyn:FreezePanesColumn', row: '.vyn:FreezePanesRow' };

/**
 * Shows what the core has frozen. A view that has no room for all of it shows less, but tells nobody: others who have
 * the document open may have the room.
 */
export class FrozenPanes {
  /** Of the selected sheet; absent before the first status. */
  current: TabuloSplitPanesContext | undefined;
  /** Each sheet keeps its own. */
  private readonly contexts = new Map<number, TabuloSplitPanesContext>();

  constructor(
    map: DocumentMap,
    private readonly layer: TabuloTileLayer,
  ) {
    map.on('resize', () => this.setSplitPosFromCell(), layer.ended.signal);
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
    if (this.isGeometryKnown) context.setSplitPosFromCell(true);
    else context.updateSplitters();
  }

  setSplitPosFromCell(forceSplittersUpdate = false): void {
    if (this.isGeometryKnown) this.current?.setSplitPosFromCell(forceSplittersUpdate);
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
    const hasChanged = isColumn ? this.current.setSplitCol(index) : this.current.setSplitRow(index);
    if (hasChanged) this.setSplitPosFromCell();
  }
}
