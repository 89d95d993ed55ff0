import { StyleData } from '../../canvas/style-data';
import type { DocumentMap } from '../../map/map';
import type { CanvasOverlay } from './canvas-overlay';
import { SplitterLine } from './splitter-line';

/** The bars along frozen columns and rows. Each stays once it was made, and shows only while something is frozen. */
export class SplitterLines {
  private vertical: SplitterLine | undefined;
  private horizontal: SplitterLine | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly overlay: CanvasOverlay,
    /** Tells by the style sheet how they are to look. */
    private readonly styleElement: HTMLElement,
  ) {}

  /** The bar right of frozen columns. */
  updateVertical(): void {
    if (this.vertical) this.vertical.place();
    else this.vertical = this.add('horiz-pane-splitter', true);
  }

  /** The bar below frozen rows. */
  updateHorizontal(): void {
    if (this.horizontal) this.horizontal.place();
    else this.horizontal = this.add('vert-pane-splitter', false);
  }

  hasVertical(): boolean {
    return this.vertical !== undefined;
  }

  hasHorizontal(): boolean {
    return this.horizontal !== undefined;
  }

  remove(): void {
    for (const line of [this.vertical, this.horizontal]) if (line) this.overlay.removePath(line);
    this.vertical = undefined;
    this.horizontal = undefined;
  }

  private add(name: string, isUpright: boolean): SplitterLine {
    const style = new StyleData(this.styleElement);
    const line = new SplitterLine(this.map, {
      name,
      isUpright,
      fillColor: style.getPropValue('color'),
      fillOpacity: style.getFloatPropValue('opacity'),
      thickness: Math.round(style.getFloatPropValue('border-top-width') * app.dpiScale),
    });
    this.overlay.initPath(line);
    return line;
  }
}
