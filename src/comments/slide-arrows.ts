/*
 * Builds a bar with two buttons that take the user to the nearest slide with comments before or
 * after the selected one. The constructor wires the clicks and listens for changes of the parts,
 * while `show` and `remove` put the bar into the page and take it out. Whether an arrow is visible
 * and where a click leads both come from `findNext`, which reads the comment list afresh each
 * time.
 */
import type { Comments } from './comments';

/** Lead from slide to slide, past those without comments. */
export class SlideArrows {
  private readonly element = document.createElement('div');
  private readonly arrows: [HTMLButtonElement, 1 | -1][] = [
    [createArrow('▲', _('Scroll up annotations'), 'up'), -1],
    [createArrow('▼', _('Scroll down annotations'), 'down'), 1],
  ];

  constructor(private readonly comments: Comments) {
    const { element } = this;
    element.className = 'mivo-bar comment-arrows';
    for (const [arrow, direction] of this.arrows) {
      arrow.addEventListener('click', () => this.go(direction));
      element.append(arrow);
    }
    // The signal ends this listening together with the document layer.
    comments.docLayer.map.on('updateparts', () => this.update(), comments.docLayer.ended.signal);
  }

  show(isShown: boolean): void {
    if (!isShown) {
      this.remove();
      return;
    }
    this.update();
    if (!this.element.isConnected) document.getElementById('document-container')?.append(this.element);
  }

  remove(): void {
    this.element.remove();
  }

  /** An arrow is there as long as it leads somewhere. */
  private update(): void {
    for (const [arrow, direction] of this.arrows) arrow.hidden = this.findNext(direction) === undefined;
  }

  /**
   * Slide 0 is a valid answer, so callers compare with undefined instead of testing for truth.
   */
  private findNext(direction: 1 | -1): number | undefined {
    const { list, docLayer } = this.comments;
    return list.findPartBeside(docLayer.selectedPart, direction);
  }

  private go(direction: 1 | -1): void {
    const { docLayer } = this.comments;
    const part = this.findNext(direction);
    if (part === undefined) return;
    docLayer.map.setPart(part);
    // Setting the part is enough outside the file-based view. In it, the slide is scrolled to as
    // well, and then the selected part is checked.
    if (!app.file.fileBasedView) return;
    docLayer.slides?.scrolling.goTo(part);
    docLayer.fileBasedView.checkSelectedPart();
  }
}

function createArrow(sign: string, title: string, name: string): HTMLButtonElement {
  const arrow = document.createElement('button');
  arrow.type = 'button';
  arrow.className = `scroll-annotation-${name}`;
  arrow.textContent = sign;
  arrow.title = title;
  arrow.ariaLabel = title;
  return arrow;
}
