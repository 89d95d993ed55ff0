import type { DocumentMap } from '../map/map';
import { renumber } from '../pages/find-part';
import type { SheetLayer } from './sheet-layer';
import { SheetPanes } from './split-panes';

const commands = { column: '.vyn:FreezePanesColumn', row: '.vyn:FreezePanesRow' };

/**
 * Shows what the core has frozen. A view that has no room for all of it shows less, but tells nobody: others who have
 * the document open may have the room.
 */
export class FrozenPanes {
  /** Of the selected sheet; absent before the first status. */
  current: SheetPanes | undefined;
  /** Each sheet keeps its own. */
  private panesOfSheet = new Map<number, SheetPanes>();

  constructor(
    map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    map.on('resize', () => this.update(), layer.ended.signal);
  }

  /** While the rows and columns are still those of another sheet, nobody knows where a cell is. */
  private get isGeometryKnown(): boolean {
    return this.layer.sheetGeometry?.getPart() === this.layer.selectedPart;
  }

  /** Turns to the panes of the selected sheet. */
  switchToSelectedSheet(): void {
    const { layer, current, panesOfSheet } = this;
    const part = layer.selectedPart;
    if (!layer.hasSplitPanesSupport()) return;
    const panes = panesOfSheet.get(part) ?? new SheetPanes(layer);
    panesOfSheet.set(part, panes);
    if (panes === current) return;
    this.current = panes;
    if (this.isGeometryKnown) panes.followCell();
    else layer.splitterLines.update();
  }

  /** Sheets have other numbers now, or none where they are gone. */
  renumberParts(partNow: (part: number) => number | undefined): void {
    this.panesOfSheet = renumber(this.panesOfSheet, partNow);
  }

  /** Rows and columns have other sizes, or the view has. */
  update(): void {
    if (this.isGeometryKnown) this.current?.followCell();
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
    const { splitCell } = this.current;
    const hasChanged = isColumn ? splitCell.setX(index) : splitCell.setY(index);
    if (hasChanged) this.update();
  }
}
