import type { CSplitterLine } from '../overlay/on-canvas/splitter-line';
import type { PaintedDocument } from './painted-document';

/** The bars along frozen columns and rows. Each stays once it was made, and shows only while something is frozen. */
export class SplitterLines {
  private xSplitter: CSplitterLine | undefined;
  private ySplitter: CSplitterLine | undefined;

  constructor(
    private readonly layer: PaintedDocument,
    private readonly SplitterLine: typeof CSplitterLine,
  ) {}

  /** The vertical bar right of frozen columns. */
  updateHorizPaneSplitter(): void {
    if (this.xSplitter) this.xSplitter.onPositionChange();
    else this.xSplitter = this.add('horiz-pane-splitter', true);
  }

  /** The horizontal bar below frozen rows. */
  updateVertPaneSplitter(): void {
    if (this.ySplitter) this.ySplitter.onPositionChange();
    else this.ySplitter = this.add('vert-pane-splitter', false);
  }

  _removeSplitters(): void {
    for (const line of [this.xSplitter, this.ySplitter])
      if (line) this.layer._canvasOverlay?.removePath(line);
    this.xSplitter = undefined;
    this.ySplitter = undefined;
  }

  hasXSplitter(): boolean {
    return this.xSplitter !== undefined;
  }

  hasYSplitter(): boolean {
    return this.ySplitter !== undefined;
  }

  private add(name: string, isHoriz: boolean): CSplitterLine {
    const { _map: map, _canvasOverlay: overlay, _splittersStyleData: style } = this.layer;
    const line = new this.SplitterLine(map, {
      name,
      isHoriz,
      fillColor: style.getPropValue('color'),
      fillOpacity: style.getFloatPropValue('opacity'),
      thickness: Math.round(style.getFloatPropWithoutUnit('border-top-width') * app.dpiScale),
    });
    overlay?.initPath(line);
    return line;
  }
}
