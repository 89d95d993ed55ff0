import { Bounds, Point, readWholeNumbers } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { isAnyInputFocused } from '../../document/input-focus';
import { StyleData } from '../../canvas/style-data';
import type { DocumentMap } from '../../map/map';
import { CellCursorPath } from '../../overlay/on-canvas/cell-cursor-path';
import type { SheetLayer } from '../sheet-layer';

const nowhere = { lat: 0, lng: 0 };

/** The cell that the user is in. */
export class CellCursor {
  /** Column and row; -1 while there is none. */
  cell = new Point(-1, -1);
  /** In tile twips. */
  twips = new Bounds([0, 0], [0, 0]);
  /** While there is no cursor, both corners are at the document's origin. */
  bounds = new LatLngBounds(nowhere, nowhere);
  /** In whole core pixels; absent while there is none. */
  corePixels: Bounds | undefined;
  /** Stays while the cursor is hidden. */
  lastKnown: LatLngBounds | undefined;

  private marker: CellCursorPath | undefined;
  /** Where it was when the view last followed it. */
  private followedCell = new Point(-1, -1);
  /** The name of the sheet with the cell in which one writes. Its number changes when sheets come and go. */
  private writtenSheet: string | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    const { signal } = layer.ended;
    map.on('userplace', () => this.draw(), signal);
    map.on('cellwriting', ({ isWriting }) => this.onWriting(isWriting), signal);
  }

  /** The core may tell it again on a sheet to which one has gone for a formula, or only when the page is there. */
  private onWriting(isWriting: boolean): void {
    const { sheetNames, way } = this.layer;
    this.writtenSheet = isWriting ? (this.writtenSheet ?? sheetNames[way.corePart]) : undefined;
  }

  /** One writes on another sheet, and the formula there takes this cell like any other. */
  get isForFormula(): boolean {
    const { sheetNames, selectedPart } = this.layer;
    return this.writtenSheet !== undefined && this.writtenSheet !== sheetNames[selectedPart];
  }

  /** Also comes for a cell that we know, after a zoom or when the sheet has been painted. */
  onMessage(message: string): void {
    const { map, layer } = this;
    const { cell: cellBefore, corePixels: before } = this;
    const numbers = readWholeNumbers(message);
    if (numbers.length < 6 || message.includes('EMPTY')) this.hide();
    else if (map.isPermissionEdit()) this.take(numbers);
    else this.hideFromReader(numbers);

    const hasMoved = !this.cell.equals(cellBefore);
    const mayScroll = layer.sheetSwitch.tryRestore(!hasMoved, layer.selectedPart);
    if (hasMoved) this.onMove(mayScroll, before);
    this.draw();
    layer.cells.onCursor(hasMoved);
  }

  /** On another sheet, or when nothing is selected any more, the core has yet to tell where the cursor is. */
  forget(): void {
    this.hide();
    this.followedCell = this.cell;
    this.lastKnown = undefined;
    this.draw();
    this.layer.cells.onCursor(true);
  }

  private hide(): void {
    app.file.tabulo.cellCursor.visible = false;
    this.cell = new Point(-1, -1);
    this.twips = new Bounds([0, 0], [0, 0]);
    this.bounds = new LatLngBounds(nowhere, nowhere);
    this.corePixels = undefined;
  }

  /** When editing begins, the view must stay where the sheet was read, and not jump to the cursor. */
  private hideFromReader([, , , , column, row]: number[]): void {
    this.hide();
    this.followedCell = new Point(column!, row!);
  }

  private take([x, y, width, height, column, row]: number[]): void {
    const { layer } = this;
    this.twips = layer.convertToTileTwipsSheetArea(new Bounds([x!, y!], [x! + width!, y! + height!]));
    this.bounds = layer.twipsToLatLngBounds(this.twips);
    this.cell = new Point(column!, row!);
    const exact = layer.twipsToCorePixelsBounds(this.twips);
    app.file.tabulo.cellCursor = {
      address: [column!, row!],
      rectangle: { pixels: exact.toRectangle(), twips: this.twips.toRectangle() },
      visible: true,
    };
    exact.round();
    this.corePixels = exact;
    this.lastKnown = this.bounds;
  }

  private onMove(mayScroll: boolean, before: Bounds | undefined): void {
    const { map, layer, cell, corePixels } = this;
    if (!corePixels) return;
    layer.ownCaret.stopFollowing();
    layer.inputForwarding.letPagesTurn();
    const formulaBar = map.coreWindows.formulaInputBar;
    if (formulaBar) map.coreWindows.updateTextSelection(formulaBar.id);
    if (mayScroll && !cell.equals(this.followedCell)) {
      if (layer.ownSteps.last && !layer.cells.view.isMovedByOthers(before)) layer.cells.view.followCursor();
      this.followedCell = cell;
    }
    // Going to another cell brings the keyboard back to the document.
    const isBack = map.editorHasFocus() && map.hasFocus();
    if (!isBack && !isAnyInputFocused(map)) map.fire('editorgotfocus');
  }

  private draw(): void {
    const { layer, corePixels } = this;
    if (!corePixels || this.map.textInput.isPlaceless) {
      if (this.marker) layer.canvasOverlay.removePathGroup(this.marker);
      this.marker = undefined;
    } else if (this.marker) this.marker.setBounds(corePixels);
    else {
      const style = new StyleData(layer.elements.cellCursorStyle);
      this.marker = new CellCursorPath(corePixels, {
        name: 'cell-cursor',
        fill: false,
        color: style.getPropValue('border-top-color'),
        weight: Math.round(style.getFloatPropValue('border-top-width') * app.dpiScale),
      });
      layer.canvasOverlay.initPathGroup(this.marker);
    }
  }
}
