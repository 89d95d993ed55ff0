import { Bounds, Point } from '../base/geometry';
import { partStride } from '../canvas/stacked-parts';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { Tile } from './tile';
import { TimeRecord } from './time-record';

const mostChanges = 5;

interface TileMark {
  requested: number;
  received: number;
  /** When the tile became invalid, and 0 once its new content is there. */
  invalidSinceMs: number;
  times: TimeRecord;
  outline?: HTMLElement;
  label?: HTMLElement;
}

/** Shows over the document where it has changed, and on each tile how often it came and how long that took. */
export class TileMarks {
  readonly element = document.createElement('div');
  private readonly marks = new WeakMap<Tile, TileMark>();
  /** The newest comes first. */
  private changes: HTMLElement[] = [];

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    this.element.className = 'tile-marks';
    map.getPane('overlayPane').append(this.element);
  }

  /** All stand at places that another view does not have. */
  clear(): void {
    this.element.replaceChildren();
    this.changes = [];
  }

  addChange(part: number, { min, max }: Bounds): void {
    const { layer } = this;
    const area = new Bounds(layer.twipsToCorePixels(min), layer.twipsToCorePixels(max));
    this.changes.unshift(this.add('changed-area', this.inPane(part, area)));
    for (const old of this.changes.splice(mostChanges)) old.remove();
    // Older ones are paler.
    for (const [age, change] of this.changes.entries())
      change.style.opacity = String(1 - (age + 1) / (mostChanges + 2));
  }

  /** False when the tile has not come yet since the view last changed. */
  markInvalid(tile: Tile): boolean {
    const mark = this.marks.get(tile);
    if (!mark?.outline?.isConnected) return false;
    mark.outline.className = 'tile-outline is-invalid';
    mark.invalidSinceMs = Date.now();
    mark.requested += 1;
    return true;
  }

  /** Tells whether the tile had come before. */
  markReceived(tile: Tile, isFromCache: boolean): boolean {
    const known = this.marks.get(tile);
    const mark = known ?? { requested: 1, received: 0, invalidSinceMs: 0, times: new TimeRecord() };
    this.marks.set(tile, mark);
    mark.received += 1;
    if (!mark.outline?.isConnected) this.addTo(tile, mark);
    mark.outline!.className = isFromCache ? 'tile-outline is-from-cache' : 'tile-outline';
    const lines = [`requested: ${mark.requested}`, `received: ${mark.received}`];
    if (mark.invalidSinceMs) lines.push(...mark.times.add(Date.now() - mark.invalidSinceMs).split(', '));
    mark.invalidSinceMs = 0;
    mark.label!.textContent = lines.join('\n');
    return known !== undefined;
  }

  private addTo({ coords }: Tile, mark: TileMark): void {
    const corner = coords.getPos();
    const side = this.layer.tileSize;
    const area = new Bounds(corner, corner.add([side, side]));
    mark.outline = this.add('tile-outline', this.inPane(coords.part, area));
    mark.label = document.createElement('span');
    mark.outline.append(mark.label);
    mark.times = new TimeRecord();
  }

  /** From core pixels of a part to the map's panes. */
  private inPane(part: number, { min, max }: Bounds): Bounds {
    const { map, layer } = this;
    const top = app.file.fileBasedView ? part * partStride(layer, Math.round(map.getZoom())) : 0;
    const toPane = (corner: Point): Point =>
      layer.corePixelsToCss(corner.add([0, top]))._subtract(map.getPixelOrigin());
    return new Bounds(toPane(min), toPane(max));
  }

  private add(className: string, place: Bounds): HTMLElement {
    const element = document.createElement('div');
    element.className = className;
    const [left, top, width, height] = place.toRectangle().map((pixels) => `${pixels}px`);
    Object.assign(element.style, { left, top, width, height });
    this.element.append(element);
    return element;
  }
}
