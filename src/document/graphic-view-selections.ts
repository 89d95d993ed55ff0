/*
 * Remembers which shape each other view has selected, and draws a frame in that user's colour
 * round it. A message changes the stored entry, update then makes, moves or removes the marker to
 * match, and at last the old and the new place are announced as othersmoved events. An entry
 * outlives its marker: a change of part or an EMPTY selection takes away only the frame, while
 * remove drops both. Places are stored as LatLngBounds, so a new zoom level needs no new message,
 * only another conversion to pixels.
 */
import { limitParts } from '../base/core-numbers';
import { Bounds, Point, readRectangles } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { toHexColour } from '../base/view-colours';
import { parseRecord } from '../channel/json-payload';
import type { DocumentMap } from '../map/map';
import { CanvasRectangle } from '../overlay/on-canvas/rectangle';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { toTileTwips } from './graphic-selection';

export interface GraphicViewSelection {
  part: number;
  /** Absent while the view has no shape selected. */
  bounds: LatLngBounds | undefined;
  /** Made when the selection is first shown. */
  marker?: CanvasRectangle;
}

/** Frames the shapes that everybody else has selected. */
export class GraphicViewSelections {
  /** By view id. */
  readonly all: Record<number, GraphicViewSelection> = {};

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    // The frames are drawn in pixels.
    map.on('zoomend', () => this.updateAll(), layer.ended.signal);
    // showsPart may answer differently now, so frames come and go although no selection has
    // changed.
    map.on('updateparts', () => this.updateAll(), layer.ended.signal);
  }

  onMessage(message: string): void {
    const { layer } = this;
    const record = parseRecord(message);
    const viewId = Math.trunc(Number(record.viewId));
    if (!layer.viewList.hasOther(viewId)) return;
    const selection = (this.all[viewId] ??= { part: 0, bounds: undefined });
    // A copy, because the entry is changed in place below. Without it, the old place would be lost
    // before it is told.
    const before = { ...selection };
    selection.part = limitParts(Math.trunc(Number(record.part)));
    const [rectangle] = readRectangles(String(record.selection));
    // Cleared first: a record with EMPTY yields no rectangle and must not leave the old bounds
    // behind.
    selection.bounds = undefined;
    if (rectangle) {
      const [x, y, width, height] = rectangle;
      const bounds = toTileTwips(layer, new Bounds([x, y], [x + width, y + height]));
      selection.bounds = layer.twipsToLatLngBounds(bounds);
    }
    this.update(viewId);
    if (layer.isSpreadsheet()) layer.replay.save(message, viewId);
    // The old place comes first, then the new one. A first selection has no old bounds and an
    // EMPTY one has no new bounds; tellMove skips those.
    for (const place of [before, selection]) this.tellMove(place);
  }

  private tellMove({ part, bounds: place }: GraphicViewSelection): void {
    // Permission is not asked here, so readers get the event too, though they see no frame.
    if (!place || !this.layer.viewList.showsPart(part)) return;
    const { x: left, y: top } = this.layer.latLngToTwips(place.getNorthWest());
    const { x: right, y: bottom } = this.layer.latLngToTwips(place.getSouthEast());
    this.map.fire('othersmoved', { top, bottom, left, right });
  }

  /**
   * Brings the marker in line with the entry, whatever has changed. Where the map has no info for
   * the view yet, no marker is made, but the entry stays and a later call tries again.
   */
  update(viewId: number): void {
    const selection = this.all[viewId];
    if (!selection) return;
    const { bounds, part } = selection;
    // Readers see no frames of others.
    if (!bounds || !this.layer.viewList.showsPart(part) || this.layer.options.permission === 'readonly')
      this.removeMarker(selection);
    else if (selection.marker) selection.marker.setBounds(this.toCorePixels(bounds));
    else if (this.map.hasInfoForView(viewId)) selection.marker = this.createMarker(viewId, bounds);
  }

  updateAll(): void {
    for (const viewId of Object.keys(this.all)) this.update(Number(viewId));
  }

  /** The view is gone. */
  remove(viewId: number): void {
    // The marker goes before the entry, which holds the reference needed to take it off the
    // canvas.
    const selection = this.all[viewId];
    if (selection) this.removeMarker(selection);
    delete this.all[viewId];
  }

  /** The next one tells again whose it is. */
  private removeMarker(selection: GraphicViewSelection): void {
    if (selection.marker) this.layer.canvasOverlay.removePath(selection.marker);
    selection.marker = undefined;
  }

  private createMarker(viewId: number, bounds: LatLngBounds): CanvasRectangle {
    const { map, layer } = this;
    // Colour and name are read only here. An existing marker is merely moved, so a change of
    // either shows once the next marker is made.
    const color = toHexColour(map.getViewColor(viewId));
    const marker = new CanvasRectangle(this.toCorePixels(bounds), {
      viewId,
      name: `graphic-selection-viewid-${viewId}`,
      color,
      weight: 3 * app.roundedDpiScale,
      fill: false,
    });
    marker.bindPopup(map.getViewName(viewId), { backgroundColor: color, color: 'white' });
    layer.canvasOverlay.initPath(marker);
    return marker;
  }

  private toCorePixels(bounds: LatLngBounds): Bounds {
    const { layer } = this;
    const corners = [bounds.getNorthWest(), bounds.getSouthEast()].map((corner) => {
      const { x, y } = layer.latLngToCorePixels(corner);
      // Shapes in a sheet that runs from right to left lie at negative x, but what is drawn on the canvas does not.
      return new Point(layer.isSheetRTL() ? -x : x, y);
    });
    // Where x was negated, the right corner comes first, for example 150 and then 100, and Bounds
    // has to put them in order.
    return new Bounds(corners[0]!, corners[1]!);
  }
}
