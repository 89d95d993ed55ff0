import type { CanvasSection, Pair } from './canvas-section';

/** The part of the document that is in view, and where on the canvas it begins. */
export class ViewedDocument {
  /** Sections hold this very pair, so it's only ever changed in place. */
  readonly topLeft: Pair = [0, 0];
  readonly bottomRight: Pair = [0, 0];
  /** The section whose top left shows `topLeft`. */
  anchorSectionName: string | undefined;
  /** That point of the canvas, once the section has a place. */
  anchor: Pair | undefined;

  get size(): Pair {
    return [this.bottomRight[0] - this.topLeft[0], this.bottomRight[1] - this.topLeft[1]];
  }

  setBounds([x1, y1, x2, y2]: readonly [x1: number, y1: number, x2: number, y2: number]): void {
    this.topLeft[0] = Math.round(x1);
    this.topLeft[1] = Math.round(y1);
    this.bottomRight[0] = Math.round(x2);
    this.bottomRight[1] = Math.round(y2);
  }

  /** Touching the view is enough. */
  isInView({ position, size }: CanvasSection): boolean {
    const { topLeft, bottomRight } = this;
    // Each move of the view asks for all sections. To take pairs apart would cost most of that.
    return (
      position[0] <= bottomRight[0] &&
      position[1] <= bottomRight[1] &&
      position[0] + size[0] >= topLeft[0] &&
      position[1] + size[1] >= topLeft[1]
    );
  }

  locate(section: CanvasSection): void {
    section.isVisible = this.isInView(section);
    if (!this.anchor) return;
    const { mirrorWidth } = section;
    const offsetX = section.position[0] - this.topLeft[0];
    const { myTopLeft } = section;
    myTopLeft[0] =
      this.anchor[0] + (mirrorWidth === undefined ? offsetX : mirrorWidth - offsetX - section.size[0]);
    myTopLeft[1] = this.anchor[1] + section.position[1] - this.topLeft[1];
  }
}
