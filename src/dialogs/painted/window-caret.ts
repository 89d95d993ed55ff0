import type { DocumentMap } from '../../map/map';

/** The caret in a window that the core paints. It looks like the document's. */
export class WindowCaret {
  /** What the core has said last. */
  isVisible = false;
  readonly element = document.createElement('div');
  private readonly line = document.createElement('div');

  constructor(
    private readonly map: DocumentMap,
    windowElementId: string,
  ) {
    this.element.className = 'caret';
    this.line.className = 'caret-line qokdialog-cursor blinking-cursor';
    this.line.id = `${windowElementId}-cursor`;
    this.element.append(this.line);
    this.hide();
  }

  /** In CSS pixels of the window. */
  moveTo(x: number, y: number, height: number): void {
    this.element.style.left = `${x}px`;
    this.element.style.top = `${y}px`;
    this.line.style.height = `${height}px`;
    // Another animation that looks the same: the caret is seen at once wherever it comes.
    this.line.classList.toggle('blinking-anew');
    if (!this.isVisible) {
      // It is hidden after each key, and phones keep their keyboard meanwhile.
      this.hide();
      return;
    }
    this.show();
    this.map.focus(true);
  }

  show(): void {
    this.line.hidden = false;
  }

  /** What one types goes elsewhere, as the document's caret shows, too. */
  setPlaceless(isPlaceless: boolean): void {
    this.element.style.visibility = isPlaceless ? 'hidden' : '';
  }

  hide(): void {
    this.line.hidden = true;
  }
}
