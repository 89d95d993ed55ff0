import type { CSplitterLine } from '../overlay/splitter-line';
import type { PaintedDocument } from './painted-document';

/** The bars along frozen columns and rows. */
export class SplitterLines {
  constructor(
    protected readonly layer: PaintedDocument,
    protected readonly SplitterLine: typeof CSplitterLine,
  ) {}

  /** The vertical bar right of frozen columns. */
  updateHorizPaneSplitter(): void {}

  /** The horizontal bar below frozen rows. */
  updateVertPaneSplitter(): void {}

  _removeSplitters(): void {}

  hasXSplitter(): boolean {
    return false;
  }

  hasYSplitter(): boolean {
    return false;
  }
}
