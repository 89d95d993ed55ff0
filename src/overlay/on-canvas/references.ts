import type { CanvasOverlay } from './canvas-overlay';
import type { CPath } from './path';

/** The marks around the cells that a formula refers to while it is edited. */
export class CReferences {
  private marks: CPath[] = [];

  constructor(private readonly overlay: CanvasOverlay) {}

  addMark(mark: CPath): void {
    this.overlay.initPath(mark);
    this.marks.push(mark);
  }

  /** Whether there is a mark at the same place. */
  hasMark(mark: CPath): boolean {
    const bounds = mark.getBounds();
    return (
      bounds.isValid() &&
      this.marks.some((other) => other.getBounds().isValid() && other.getBounds().equals(bounds))
    );
  }

  clear(): void {
    for (const mark of this.marks) this.overlay.removePath(mark);
    this.marks = [];
  }
}
