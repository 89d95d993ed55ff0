import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';
import { AutoFillMarkerSection } from './auto-fill-marker';
import { CellCursor } from './cell-cursor';
import { CellLink } from './cell-link';
import { CellRange, toCorner } from './cell-range';
import { CellsInView } from './cells-in-view';
import { FormulaReferences } from './formula-references';
import { InputHelp } from './input-help';
import { OtherCellCursors } from './other-cell-cursors';
import { RangeHandles } from './range-handles';
import { speakOfCells } from './spoken-cell';
import { ValidityButton } from './validity-button';

/** Everything that shows in which cells people are, and what stands beside the cell cursor. */
export class SheetCells {
  readonly view: CellsInView;
  readonly cursor: CellCursor;
  readonly range: CellRange;
  readonly handles: RangeHandles;
  readonly references: FormulaReferences;
  readonly others: OtherCellCursors;
  readonly validity: ValidityButton;
  readonly inputHelp: InputHelp;
  /** Once there is a canvas. */
  autoFill: AutoFillMarkerSection | undefined;
  private readonly link: CellLink;

  constructor(
    map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    this.view = new CellsInView(map, layer);
    this.cursor = new CellCursor(map, layer);
    this.range = new CellRange(map, layer);
    this.handles = new RangeHandles(map, layer);
    this.references = new FormulaReferences(map, layer);
    this.others = new OtherCellCursors(map, layer);
    this.validity = new ValidityButton(map, this.cursor);
    this.inputHelp = new InputHelp(map, this.cursor);
    this.link = new CellLink(map, layer);
    speakOfCells(map, layer);
    // Until the core tells of another pointer: on a sheet one clicks cells and not text.
    map.getContainer().style.cursor = 'default';
    const { signal } = layer.ended;
    map.on('dropdownmarkertapped', this.validity.openList, signal);
    map.on(
      'updatepermission',
      ({ perm }) => {
        if (perm === 'edit') this.showAgain();
        else this.handles.update();
      },
      signal,
    );
  }

  addAutoFill(): void {
    this.autoFill = new AutoFillMarkerSection(this.layer);
    this.layer.painter.sections.addSection(this.autoFill);
  }

  /** Readers see neither cursor nor selection, and the core does not tell them again when editing begins. */
  private showAgain(): void {
    for (const type of ['cellcursor', 'cellselectionarea', 'cellautofillarea']) this.layer.replay.own(type);
  }

  /** After each message about the cell cursor, also when that is where it was. */
  onCursor(hasMoved: boolean): void {
    const { corePixels } = this.cursor;
    this.autoFill?.calculatePositionViaCellCursor(corePixels ? toCorner(corePixels) : null);
    this.handles.update();
    this.validity.update();
    this.link.update();
    if (!hasMoved) {
      this.inputHelp.update();
      return;
    }
    this.inputHelp.remove();
    this.layer.map.fire('cellcursormoved');
  }
}
