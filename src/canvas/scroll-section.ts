import type { MapEvents } from '../map/events';
import type { Map } from '../map/map';
import { CanvasSection } from './canvas-section';
import { CSections } from './sections-table';

/** The scroll bars, and everything that scrolls the document: add it after the tiles and the overlay. */
export class ScrollSection extends CanvasSection {
  override windowSection = true;
  override sectionProperties = {
    /** The caret stays hidden meanwhile. */
    mouseIsOnVerticalScrollBar: false,
    mouseIsOnHorizontalScrollBar: false,
  };

  constructor(readonly map: Map) {
    super(CSections.Scroll);
  }

  /** Brings a place of the document to the view's corner, unless forced only when drawing is allowed. */
  onScrollTo(_place: MapEvents['scrollto'], _force = false): void {}

  /** Carries out the last scroll request that came while drawing was not allowed. */
  completePendingScroll(): void {}

  onScrollBy(_distance: MapEvents['scrollby']): void {}

  /** Moves the document up by core pixels, as far as there is any. */
  scrollVerticalWithOffset(_offsetCorePixels: number): void {}

  scrollHorizontalWithOffset(_offsetCorePixels: number): void {}
}
