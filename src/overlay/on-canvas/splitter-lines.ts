import { StyleData } from '../../canvas/style-data';
import type { DocumentMap } from '../../map/map';
import type { CanvasOverlay } from './canvas-overlay';
import { SplitterLine } from './splitter-line';

/** The bars along frozen columns and rows. They stay once they were made, and show only while something is frozen. */
export class SplitterLines {
  /** Right of the columns, and below the rows. */
  private lines: SplitterLine[] | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly overlay: CanvasOverlay,
    /** Tells by the style sheet how they are to look. */
    private readonly styleElement: HTMLElement,
  ) {}

  /** Puts them where the frozen columns and rows end now. */
  update(): void {
    if (this.lines) for (const line of this.lines) line.place();
    else this.lines = [this.add('horiz-pane-splitter', true), this.add('vert-pane-splitter', false)];
  }

  remove(): void {
    for (const line of this.lines ?? []) this.overlay.removePath(line);
    this.lines = undefined;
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
