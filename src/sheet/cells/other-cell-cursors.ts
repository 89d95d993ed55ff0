/*
 * Keeps the last known cell of each other user and draws those that are on the shown sheet.
 * Messages, changes of sheets and users coming or going all lead to update(), which alone decides
 * whether a cursor is drawn, moved or taken away. A cell is therefore kept even while it cannot be
 * shown, and appears when its sheet or its user becomes known. Going to a cell on another sheet
 * takes two steps: the sheet is changed first, and the scrolling waits for its geometry.
 */
import { limitParts } from '../../base/core-numbers';
import { Bounds } from '../../base/geometry';
import { toHexColour } from '../../base/view-colours';
import type { DocumentMap } from '../../map/map';
import { CellCursorPath } from '../../overlay/on-canvas/cell-cursor-path';
import type { SheetLayer } from '../sheet-layer';

interface OtherCellCursor {
  /** In whole core pixels; absent while the user has none. */
  corePixels: Bounds | undefined;
  /** The sheet that it is on. */
  part: number;
  /**
   * Present just while it is on the canvas; update() relies on that to choose between moving and
   * drawing.
   */
  marker?: CellCursorPath;
}

/** The cells that everybody else is in, each with the colour and the name of its user. */
export class OtherCellCursors {
  /** By view id. */
  private readonly all = new Map<number, OtherCellCursor>();

  /** Whom one wants to see on a sheet that is still on its way. */
  private awaited: number | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    const { signal } = layer.ended;
    map.on('updateparts', () => this.updateAll(), signal);
    map.on('sheetgeometrychanged', () => this.onGeometry(), signal);
    // A cell may be told before its user is, and is drawn only now.
    map.on('addview', ({ viewId }) => this.update(viewId), signal);
    map.on('removeview', ({ viewId }) => this.remove(viewId), signal);
  }

  onMessage(message: string): void {
    const { layer } = this;
    const { viewId, rectangle, part } = JSON.parse(message.slice('cellviewcursor: '.length)) as {
      viewId?: string;
      rectangle?: string;
      part?: string;
    };
    const id = Number(viewId);
    // A missing id becomes NaN, which is no integer and ends here too.
    if (id === layer.viewId || !Number.isInteger(id)) return;
    const printed = String(rectangle).includes('EMPTY')
      ? undefined
      : Bounds.parseArray(String(rectangle))?.[0];
    const corePixels = printed && layer.twipsToCorePixelsBounds(layer.convertToTileTwipsSheetArea(printed));
    corePixels?.round();
    // What was there is spread first to keep its marker. Without it, update() would draw a second
    // outline and the first could no longer be removed.
    this.all.set(id, { ...this.all.get(id), corePixels, part: limitParts(Number(part)) });
    this.update(id);
    layer.replay.save(message, id);
    // Replayed messages tell nothing new, so they must not move the view.
    if (layer.followedViewId === id && !layer.replay.isUnderWay) this.goTo(id);
  }

  update(viewId: number): void {
    const { map, layer } = this;
    const cursor = this.all.get(viewId);
    if (!cursor) return;
    const { corePixels, part, marker } = cursor;
    if (!corePixels || part !== layer.selectedPart || !map.hasInfoForView(viewId)) {
      if (marker) layer.canvasOverlay.removePathGroup(marker);
      cursor.marker = undefined;
    } else if (marker) marker.setBounds(corePixels);
    else {
      cursor.marker = new CellCursorPath(corePixels, {
        viewId,
        fill: false,
        color: toHexColour(map.getViewColor(viewId)),
        weight: 2 * app.dpiScale,
      });
      this.bindName(viewId, cursor.marker);
      layer.canvasOverlay.initPathGroup(cursor.marker);
    }
  }

  updateAll(): void {
    for (const viewId of this.all.keys()) this.update(viewId);
  }

  /** Another view may get its id, and is in another cell. */
  private remove(viewId: number): void {
    // This takes the outline away because the map has no info for the view any more. It has to
    // come before the entry goes, which holds the only reference to the marker.
    this.update(viewId);
    this.all.delete(viewId);
  }

  /**
   * Does nothing for a user without a cell. On another sheet it only notes whom to go to and
   * changes the sheet; onGeometry() then calls it again.
   */
  goTo(viewId: number): void {
    const { corePixels, marker, part } = this.all.get(viewId) ?? {};
    if (!corePixels || part === undefined) return;
    if (part !== this.layer.selectedPart) {
      // Noted before the sheet changes, as the geometry might arrive during that call. A later
      // choice replaces an earlier one.
      this.awaited = viewId;
      this.map.setPart(part, { isFollowing: true });
      return;
    }
    const { view } = this.layer.cells;
    view.scrollBy(view.distanceToCell(corePixels));
    marker?.openPopup();
  }

  private onGeometry(): void {
    const { awaited } = this;
    // Forgotten in any case, so that later changes of the geometry don't scroll back to that user.
    this.awaited = undefined;
    // Somebody may have gone elsewhere meanwhile.
    if (awaited !== undefined && this.all.get(awaited)?.part === this.layer.selectedPart) this.goTo(awaited);
  }

  private bindName(viewId: number, marker: CellCursorPath): void {
    const backgroundColor = toHexColour(this.map.getViewColor(viewId));
    marker.bindPopup(this.map.getViewName(viewId), { backgroundColor, color: 'white' });
  }
}
