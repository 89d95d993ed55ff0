import { BoolSpanList } from './bool-span-list';
import { DimensionOutlines } from './dimension-outlines';
import { SpanList, type SpanView } from './span-list';
import { ZoomWalk } from './zoom-walk';

export type SheetUnit = 'corepixels' | 'tiletwips' | 'printtwips';

/** Where a row or column is, and how large. */
export interface ElementData {
  startpos: number;
  size: number;
}

/** A range of elements, with its last one. */
export interface ElementRange {
  start: number;
  end: number;
}

/** A group of rows or columns, as texts. */
export interface GroupData {
  /** From 1. */
  level: string;
  /** Within its level, from 0. */
  index: string;
  /** In core pixels. */
  startPos: string;
  endPos: string;
  /** "1" when collapsed, else "0". */
  hidden: string;
}

/** What the core tells of one axis. What it leaves out has not changed. */
export interface DimensionReply {
  sizes?: string;
  hidden?: string;
  filtered?: string;
  groups?: string;
}

/** Where a span ends, in each unit. It begins where the one before ends. */
export interface SpanPositions {
  /** The size of one element, in core pixels. */
  sizecore: number;
  poscorepx: number;
  postiletwips: number;
  posprinttwips: number;
}

type VisibleSpan = SpanView<SpanPositions>;

/** Where a span ends, by unit. */
const endFields = {
  corepixels: 'poscorepx',
  tiletwips: 'postiletwips',
  printtwips: 'posprinttwips',
} as const;

/**
 * The rows, or the columns, of a sheet. Hidden and filtered ones measure 0 in every unit:
 *
 * - print twips are exact sums of the sizes that the core tells;
 * - core pixels are whole for each element, rounded down, so they drift away from the exact place along the axis;
 * - tile twips are core pixels turned back into twips. Tiles, carets and ranges go by them.
 */
export class SheetDimension {
  readonly sizes = new SpanList();
  readonly hidden = new BoolSpanList();
  readonly filtered = new BoolSpanList();
  readonly outlines = new DimensionOutlines();
  /** The sizes without what is hidden, with the positions of each span. */
  visibleSizes: SpanList<SpanPositions> | undefined;
  /** The last element that one can scroll to. */
  maxIndex = 0;
  tileSizeTwips = 0;
  tileSizePixels = 0;
  twipsPerCorePixel = 1;
  /** Core pixels for 15 twips. */
  coreZoomFactor = 1;
  private inView: ElementRange = { start: -1, end: -1 };

  /** False when anything could not be read. What could be read counts all the same. */
  update(reply: unknown): boolean {
    if (typeof reply !== 'object' || reply === null) return false;
    const { sizes, hidden, filtered, groups } = reply as DimensionReply;
    const loads = [
      sizes === undefined || this.sizes.load(sizes),
      hidden === undefined || this.hidden.load(hidden),
      filtered === undefined || this.filtered.load(filtered),
      groups === undefined || this.outlines.load(groups),
    ];
    if (loads.includes(false)) return false;
    return (sizes ?? hidden ?? filtered) === undefined || this.updateVisibleSizes();
  }

  /** Keeps the last good ones when the lists do not fit together. */
  private updateVisibleSizes(): boolean {
    const invisible = this.hidden.union(this.filtered);
    const visibleSizes = invisible && (this.sizes.applyZeroValues(invisible) as SpanList<SpanPositions>);
    if (!visibleSizes) return false;
    this.visibleSizes = visibleSizes;
    this.updatePositions();
    return true;
  }

  setMaxIndex(index: number): void {
    this.maxIndex = index;
  }

  getMaxIndex(): number {
    return this.maxIndex;
  }

  /** How large a tile is at the current zoom level. */
  setTileGeometryData(tileSizeTwips: number, tileSizePixels: number): void {
    if (tileSizeTwips === this.tileSizeTwips && tileSizePixels === this.tileSizePixels) return;
    this.tileSizeTwips = tileSizeTwips;
    this.tileSizePixels = tileSizePixels;
    this.twipsPerCorePixel = tileSizeTwips / tileSizePixels;
    this.coreZoomFactor = (tileSizePixels * 15) / tileSizeTwips;
    this.updatePositions();
  }

  private updatePositions(): void {
    let poscorepx = 0;
    let posprinttwips = 0;
    this.visibleSizes?.setData((size, count) => {
      // Each element by itself, as the core does.
      const sizecore = Math.floor(size / this.twipsPerCorePixel);
      poscorepx += sizecore * count;
      posprinttwips += size * count;
      const postiletwips = Math.floor(poscorepx * this.twipsPerCorePixel);
      return { sizecore, poscorepx, postiletwips, posprinttwips };
    });
  }

  // ---- Where an element is ----------------------------------------------------------------------------------

  /** In core pixels, at the current zoom or at another one. */
  getElementData(index: number): ElementData | undefined;
  getElementData(index: number, zoomScale: number): ElementData;
  getElementData(index: number, zoomScale?: number): ElementData | undefined {
    if (zoomScale === undefined) return this.getElementDataAny(index, 'corepixels');
    return this.atZoom(zoomScale).elementAt(index);
  }

  getElementDataAny(index: number, unit: SheetUnit): ElementData | undefined {
    if (!this.isUnitSupported(unit)) {
      app.console.error(`unsupported unitName: ${String(unit)}`);
      return undefined;
    }
    const span = this.visibleSizes?.spanOf(index);
    return span && this.elementIn(span, index, unit);
  }

  private elementIn({ data, end, size }: VisibleSpan, index: number, unit: SheetUnit): ElementData {
    const countToEnd = end - index + 1;
    if (unit === 'printtwips') return { startpos: data.posprinttwips - size * countToEnd, size };
    const startPixels = data.poscorepx - data.sizecore * countToEnd;
    if (unit === 'corepixels') return { startpos: startPixels, size: data.sizecore };
    return {
      startpos: Math.floor(startPixels * this.twipsPerCorePixel),
      size: Math.floor(data.sizecore * this.twipsPerCorePixel),
    };
  }

  /** Where the sheet ends. */
  getSize(unit: SheetUnit): number | undefined {
    const last = this.getElementDataAny(this.maxIndex, unit);
    return last && last.startpos + last.size;
  }

  isUnitSupported(unit: string): unit is SheetUnit {
    return unit === 'corepixels' || unit === 'tiletwips' || unit === 'printtwips';
  }

  // ---- Which element is at a place --------------------------------------------------------------------------

  /** The element that holds a position. Beyond the ends, the first or the last one. */
  getIndexFromPos(position: number, unit: SheetUnit): number {
    const span = this.visibleSizes?.spanAt(position, endFields[unit]);
    if (!span) return position < 0 ? 0 : this.maxIndex;
    const { data, start, end } = span;
    const extent = this.extentOf(span, unit);
    // The end of a sheet whose last rows or columns are hidden.
    if (extent === 0) return this.lastWithExtent(span, unit);
    const spanEnd = unit === 'tiletwips' ? data.poscorepx * this.twipsPerCorePixel : data[endFields[unit]];
    const passed = Math.floor((position - (spanEnd - extent * (end - start + 1))) / extent);
    const index = Math.max(start, Math.min(end, start + passed));
    // Tile twips are rounded down, so an element can begin right before its exact place.
    const isInNext = index < end && this.elementIn(span, index + 1, unit).startpos <= position;
    return isInNext ? index + 1 : index;
  }

  /** Of one element, not rounded. */
  private extentOf({ data, size }: VisibleSpan, unit: SheetUnit): number {
    if (unit === 'printtwips') return size;
    return unit === 'corepixels' ? data.sizecore : data.sizecore * this.twipsPerCorePixel;
  }

  private lastWithExtent(empty: VisibleSpan, unit: SheetUnit): number {
    let span: VisibleSpan | undefined = empty;
    while (span && this.extentOf(span, unit) === 0) span = this.visibleSizes?.spanOf(span.start - 1);
    return span ? span.end : empty.start;
  }

  /** The start of the element that holds a position. */
  getSnapPos(position: number, unit: SheetUnit): number {
    return this.getElementDataAny(this.getIndexFromPos(position, unit), unit)?.startpos ?? 0;
  }

  // ---- From one unit to another -----------------------------------------------------------------------------

  getTileTwipsPosFromPrint(position: number, zoomScale?: number): number {
    if (zoomScale !== undefined) return this.atZoom(zoomScale).tileTwipsFromPrint(position);
    return this.convert(position, 'printtwips', 'tiletwips');
  }

  getPrintTwipsPosFromTile(position: number): number {
    return this.convert(position, 'tiletwips', 'printtwips');
  }

  /** The offset within an element stays as it is. */
  private convert(position: number, from: SheetUnit, to: SheetUnit): number {
    const index = this.getIndexFromPos(position, from);
    const start = this.getElementDataAny(index, from)?.startpos ?? 0;
    return (this.getElementDataAny(index, to)?.startpos ?? 0) + position - start;
  }

  /** Widens the range to whole elements. An empty one, such as a caret's, becomes a pixel wide. */
  getTileTwipsRangeFromPrint(start: number, end: number): { startpos: number; endpos: number } {
    const first = this.getElementDataAny(this.getIndexFromPos(start, 'printtwips'), 'tiletwips');
    const startpos = first?.startpos ?? 0;
    if (start === end) return { startpos, endpos: startpos + Math.floor(this.twipsPerCorePixel) };
    const last = this.getElementDataAny(this.getIndexFromPos(end, 'printtwips'), 'tiletwips');
    return { startpos, endpos: Math.max(startpos, last ? last.startpos + last.size : 0) };
  }

  // ---- At another zoom --------------------------------------------------------------------------------------

  getTileTwipsAtZoom(position: number, zoomScale: number): number {
    return this.getTileTwipsPosFromPrint(this.getPrintTwipsPosFromTile(position), zoomScale);
  }

  getCorePixelsAtZoom(position: number, zoomScale: number): number {
    return this.atZoom(zoomScale).corePixelsFrom(position, this.coreZoomFactor);
  }

  getCorePixelsFromZoom(position: number, zoomScale: number): number {
    return this.atZoom(zoomScale).corePixelsTo(position, this.coreZoomFactor);
  }

  private atZoom(zoomScale: number): ZoomWalk {
    return new ZoomWalk(this.visibleSizes ?? new SpanList(), zoomScale);
  }

  // ---- What is in view --------------------------------------------------------------------------------------

  /** In tile twips. */
  setViewLimits(start: number, end: number): void {
    this.inView = {
      start: this.getIndexFromPos(start, 'tiletwips'),
      end: Math.min(this.maxIndex, this.getIndexFromPos(end, 'tiletwips')),
    };
  }

  getViewElementRange(): ElementRange {
    return { ...this.inView };
  }

  // ---- Groups -----------------------------------------------------------------------------------------------

  getGroupLevels(): number {
    return this.outlines.getLevels();
  }

  getGroupsDataInView(): GroupData[] {
    const groups: GroupData[] = [];
    const { inView, outlines } = this;
    outlines.forEachGroupInRange(inView.start, inView.end, (level, index, start, end, collapsed) => {
      const first = this.getElementData(start);
      const last = this.getElementData(end);
      if (!first || !last) return;
      groups.push({
        level: String(level + 1),
        index: String(index),
        startPos: String(first.startpos),
        endPos: String(last.startpos + last.size),
        hidden: collapsed ? '1' : '0',
      });
    });
    return groups;
  }

  // ---- One after the other ----------------------------------------------------------------------------------

  /** In core pixels. */
  forEachInRange(first: number, last: number, callback: (index: number, data: ElementData) => void): void {
    this.visibleSizes?.forEachSpanInRange(first, last, (span) => {
      for (let index = Math.max(first, span.start); index <= Math.min(last, span.end); index += 1)
        callback(index, this.elementIn(span, index, 'corepixels'));
    });
  }

  /** The same, but of hidden ones next to each other only the first is called. A million of them then costs no more than one. */
  forEachVisibleInRange(
    first: number,
    last: number,
    callback: (index: number, data: ElementData) => void,
  ): void {
    this.visibleSizes?.forEachSpanInRange(first, last, (span) => {
      const start = Math.max(first, span.start);
      const end = span.data.sizecore === 0 ? start : Math.min(last, span.end);
      for (let index = start; index <= end; index += 1)
        callback(index, this.elementIn(span, index, 'corepixels'));
    });
  }

  /** Calls back where elements meet behind `start`, up to `end`, with the element that begins there. */
  forEachInCorePixelRange(
    start: number,
    end: number,
    callback: (position: number, index: number) => void,
  ): void {
    const first = this.visibleSizes?.spanOf(this.getIndexFromPos(start, 'corepixels'));
    const last = this.visibleSizes?.spanOf(this.getIndexFromPos(end, 'corepixels'));
    if (!first || !last || start > end) return;
    this.visibleSizes?.forEachSpanInRange(first.start, last.end, (span) => {
      const { sizecore, poscorepx } = span.data;
      const spanStart = poscorepx - sizecore * (span.end - span.start + 1);
      if (sizecore === 0 || spanStart >= end || poscorepx <= start) return;
      const skipped = Math.max(0, Math.floor((start - spanStart) / sizecore) + 1);
      const lastPosition = Math.min(end, poscorepx);
      let index = span.start + skipped;
      for (let position = spanStart + skipped * sizecore; position <= lastPosition; position += sizecore) {
        callback(position, index);
        index += 1;
      }
    });
  }
}
