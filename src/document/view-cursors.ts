/*
 * Keeps a record of the caret of each other view and shows it as a marker while the conditions for
 * that hold. Messages of the core change the record first, then `update` brings the marker in line
 * with it; a change of part runs the same step for all records. The record outlives a hidden
 * marker, so a caret can return without news from the core. It goes when `ViewList` removes the
 * view.
 */
import { limitParts } from '../base/core-numbers';
import type { Bounds } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { toHexColour } from '../base/view-colours';
import type { DocumentMap } from '../map/map';
import { Cursor } from '../overlay/cursor';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { CaretMessage } from './caret-message';
import { jumpTo } from './view-jump';

const nameMs = 3000;

export interface ViewCursor {
  /**
   * The same rectangle in three units, each counted with the start of the caret's part added. They
   * are replaced together and must stay in step.
   */
  bounds: LatLngBounds;
  corepxBounds: Bounds;
  twips: Bounds;
  part: number;
  /** As the core says, whether or not it is in sight here. */
  visible: boolean;
  /** Made when the caret is first shown. */
  marker?: Cursor;
}

/** The carets of everybody else, each with the colour and the name of its user. */
export class ViewCursors {
  /** By view id. */
  readonly all: Record<number, ViewCursor> = {};

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    // Another part shows others.
    map.on('updateparts', () => this.updateAll(), layer.ended.signal);
  }

  onMessage(message: string): void {
    const { map, layer } = this;
    const caret = JSON.parse(message.slice('invalidateviewcursor: '.length)) as CaretMessage;
    const viewId = Number(caret.viewId);
    // This comes before any record is made: `ViewList` removes only the views it has listed, so a
    // record for somebody who has left would stay behind.
    if (!layer.viewList.hasOther(viewId)) return;
    const rectangle = layer.getCaretRectangle(caret);
    if (!rectangle) return;
    const part = limitParts(Number(caret.part));
    const twips = rectangle.add(layer.fileBasedView.startOfPart(part));
    const bounds = new LatLngBounds(layer.twipsToLatLng(twips.min), layer.twipsToLatLng(twips.max));
    // Read before the record is replaced, because the steps below compare the old place with the
    // new one. It is undefined for the first place of a view.
    const before = this.all[viewId]?.twips;
    // For a caret from 1500 to 1800, the line above starts at 2 * 1500 - 1800 = 1200. If the caret
    // stood at 900 before, the smaller 900 is taken.
    const { y: top } = twips.min;
    // What stands below goes along. Who has broken a line has moved the rest of the one above, too.
    if (layer.isText() && before?.min.y !== top)
      map.fire('othersmoved', {
        top: Math.min(2 * top - twips.max.y, before?.min.y ?? top),
        bottom: Infinity,
      });
    // The order of the spread matters: `visible: true` holds only for a new record, an earlier one
    // brings its own flag and marker, and the new place overrides the old. So a hidden caret that
    // moves stays hidden.
    this.all[viewId] = {
      visible: true,
      ...this.all[viewId],
      bounds,
      corepxBounds: layer.twipsToCorePixelsBounds(twips),
      twips,
      part,
    };
    // Needs the new record in place, since `placeHere` reads from it. A caret on a slide that is
    // not seen is passed on as undefined.
    layer.ownCaret.takenText.check(viewId, this.placeHere(viewId), before);
    layer.textAbove.onCaret(viewId, before, twips);
    this.update(viewId);
    if (layer.following && layer.followedViewId === viewId) map.goToView(viewId);
    layer.replay.save(message, viewId);
  }

  /** In twips, on the slide or page that the user sees. */
  placeHere(viewId: number): Bounds | undefined {
    const cursor = this.all[viewId];
    return cursor && this.layer.viewList.showsPart(cursor.part) ? cursor.twips : undefined;
  }

  onVisibleMessage(message: string): void {
    const { viewId, visible } = JSON.parse(message.slice('viewcursorvisible: '.length));
    const id = Number(viewId);
    if (!this.layer.viewList.hasOther(id)) return;
    const cursor = this.all[id];
    // The flag comes as text, so it is compared with 'true'; the string 'false' would count as
    // true by itself. Without a record it is dropped.
    if (cursor) cursor.visible = visible === 'true';
    this.update(id);
  }

  update(viewId: number): void {
    const cursor = this.all[viewId];
    if (!cursor) return;
    if (!this.isShown(viewId, cursor)) {
      // Only detached, not forgotten: the next time the caret shows, the same marker is moved and
      // attached again.
      cursor.marker?.remove();
      return;
    }
    // Colour and name are read only when the marker is made; later calls change just its place and
    // size.
    const position = cursor.corepxBounds.getTopLeft();
    const size = cursor.corepxBounds.getSize();
    if (cursor.marker) cursor.marker.setPositionSize(position, size);
    else
      cursor.marker = new Cursor(position, size, this.map, {
        color: toHexColour(this.map.getViewColor(viewId)),
        headerName: this.map.getViewName(viewId),
        headerTimeout: nameMs,
        zIndex: viewId,
      });
    // Goes by the marker's position, so it has to follow the move, and it comes before attaching
    // so that a covered caret does not appear first.
    this.avoidOwnCaretWith(cursor.marker);
    if (!cursor.marker.isDomAttached()) cursor.marker.add();
    cursor.marker.showCursorHeader();
  }

  updateAll(): void {
    for (const viewId of Object.keys(this.all)) this.update(Number(viewId));
  }

  /** Two carets in one place would only look like a strange one. */
  avoidOwnCaret(): void {
    // Works by opacity alone, so whether a marker is attached still depends only on `isShown`.
    for (const { marker } of Object.values(this.all)) if (marker) this.avoidOwnCaretWith(marker);
  }

  goTo(viewId: number): void {
    if (viewId === this.layer.viewId) {
      this.layer.ownCaret.update({ keepsView: false });
      return;
    }
    const cursor = this.all[viewId];
    // Without a visible caret of some size there is nowhere to go, and the view stays where it is,
    // on the same slide.
    if (!cursor?.visible || this.layer.isEmptyRectangle(cursor.bounds)) return;
    // In a place on another slide, nobody would be seen here.
    if (!this.layer.viewList.showsPart(cursor.part)) this.map.setPart(cursor.part, { isFollowing: true });
    // A caret in sight already does not move the view; only its name is shown again.
    if (!this.map.getBounds().contains(cursor.bounds)) jumpTo(this.map, cursor.bounds);
    cursor.marker?.showCursorHeader();
  }

  remove(viewId: number): void {
    // The marker has to leave the page first, as the record holds the reference to it. An unknown
    // view does no harm.
    this.all[viewId]?.marker?.remove();
    delete this.all[viewId];
  }

  private isShown(viewId: number, { visible, bounds, part }: ViewCursor): boolean {
    const { map, layer } = this;
    // Nothing here watches these conditions. When one of them changes, somebody has to call
    // `update` or `updateAll`, or the marker stays as it was.
    return (
      visible &&
      layer.viewList.showsPart(part) &&
      !layer.isZooming &&
      !layer.isEmptyRectangle(bounds) &&
      !map.isViewReadOnly(viewId)
    );
  }

  private avoidOwnCaretWith(marker: Cursor): void {
    marker.setOpacity(this.layer.ownCaret.covers(marker.getPosition()) ? 0 : 1);
  }
}
