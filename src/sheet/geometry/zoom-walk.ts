import type { ElementData, SpanPositions } from './sheet-dimension';
import type { SpanList } from './span-list';

/**
 * Finds places of one axis at another zoom, before there are tiles for it. Each row and column measures whole pixels at
 * every zoom, so places can't be scaled: this adds up the elements, span by span.
 */
export class ZoomWalk {
  constructor(
    private readonly spans: SpanList<SpanPositions>,
    /** Core pixels for 15 twips. */
    private readonly zoomScale: number,
  ) {}

  /** In core pixels. */
  elementAt(index: number): ElementData {
    const element: ElementData = { startpos: 0, size: 0 };
    this.spans.forEachSpanInRange(0, index, ({ start, end, size }) => {
      const sizePixels = this.pixelsOf(size);
      element.startpos += sizePixels * (Math.min(end + 1, index) - start);
      if (index <= end) element.size = sizePixels;
    });
    return element;
  }

  /** What lies beyond the end of the sheet is cut off. */
  tileTwipsFromPrint(position: number): number {
    let printed = 0;
    let result = 0;
    this.spans.forEachSpan(({ start, end, size }) => {
      if (printed >= position) return;
      const count = end - start + 1;
      const spanTwips = Math.floor((this.pixelsOf(size) * count * 15) / this.zoomScale);
      if (printed + size * count < position) {
        printed += size * count;
        result += spanTwips;
        return;
      }
      const rest = position - printed;
      const whole = Math.floor(rest / size);
      result += Math.floor((whole * spanTwips) / count) + rest - whole * size;
      printed = position;
    });
    return result;
  }

  /** From the current zoom, whose scale is given, to this one. */
  corePixelsFrom(position: number, currentScale: number): number {
    const { passed, rest } = this.walk(position, (here, there) => [here, there]);
    return passed + (rest * this.zoomScale) / currentScale;
  }

  /** From this zoom to the current one. */
  corePixelsTo(position: number, currentScale: number): number {
    const { passed, rest } = this.walk(position, (here, there) => [there, here]);
    return passed + (rest * currentScale) / this.zoomScale;
  }

  /** Goes to the element that holds the position, and adds up the sizes that those before it have at the other zoom. */
  private walk(
    position: number,
    order: (here: number, there: number) => [from: number, to: number],
  ): { passed: number; rest: number } {
    let rest = position;
    let passed = 0;
    let hasArrived = false;
    this.spans.forEachSpan(({ start, end, size, data }) => {
      if (hasArrived) return;
      const [from, to] = order(data.sizecore, this.pixelsOf(size));
      const count = end - start + 1;
      const whole = from === 0 ? count : Math.min(count, Math.floor(rest / from));
      hasArrived = rest < from * count;
      if (rest < from) return;
      rest -= whole * from;
      passed += whole * to;
    });
    return { passed, rest };
  }

  private pixelsOf(sizeTwips: number): number {
    return Math.floor((sizeTwips * this.zoomScale) / 15);
  }
}
