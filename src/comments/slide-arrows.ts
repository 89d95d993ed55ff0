import type { CommentSection } from './comment-section';

/** Lead from slide to slide, past those without comments. */
export class SlideArrows {
  private readonly element = document.createElement('div');

  constructor(private readonly list: CommentSection) {
    const { element } = this;
    element.className = 'mivo-bar comment-arrows';
    element.append(
      this.createArrow('▲', _('Scroll up annotations'), 'up', -1),
      this.createArrow('▼', _('Scroll down annotations'), 'down', 1),
    );
  }

  show(isShown: boolean): void {
    if (!isShown) this.remove();
    else if (!this.element.isConnected) document.getElementById('document-container')?.append(this.element);
  }

  remove(): void {
    this.element.remove();
  }

  private createArrow(sign: string, title: string, name: string, direction: 1 | -1): HTMLButtonElement {
    const arrow = document.createElement('button');
    arrow.type = 'button';
    arrow.className = `scroll-annotation-${name}`;
    arrow.textContent = sign;
    arrow.title = title;
    arrow.ariaLabel = title;
    arrow.addEventListener('click', () => this.go(direction));
    return arrow;
  }

  private go(direction: 1 | -1): void {
    const { all, docLayer } = this.list;
    const distances = all
      .map(({ partIndex }) => (partIndex < 0 ? 0 : (partIndex - docLayer._selectedPart) * direction))
      .filter((distance) => distance > 0);
    if (distances.length === 0) return;
    const part = docLayer._selectedPart + direction * Math.min(...distances);
    docLayer._map.setPart(part);
    if (!app.file.fileBasedView) return;
    docLayer._preview?._scrollViewToPartPosition(part);
    docLayer._checkSelectedPart();
  }
}
