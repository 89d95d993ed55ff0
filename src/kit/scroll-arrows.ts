import { createChevron } from './icon';

/** Puts an arrow over each end of a row where more of its content is. The mouse wheel goes there, too. */
export class ScrollArrows {
  private readonly start = this.createArrow(-1);
  private readonly end = this.createArrow(1);
  private readonly observer = new ResizeObserver(() => this.updateSoon());
  private frame = 0;

  constructor(
    private readonly row: HTMLElement,
    /** How far one press goes, unless it shall be most of what is seen. */
    private readonly stepPixels?: number,
  ) {
    row.before(this.start);
    row.after(this.end);
    row.addEventListener('scroll', () => this.updateSoon(), { passive: true });
    row.addEventListener('wheel', this.onWheel, { passive: false });
    row.addEventListener('keyup', this.onKeyUp);
    this.observer.observe(row);
  }

  /** Reads the row's size at most once in a display frame. */
  updateSoon(): void {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0;
      const { scrollWidth, clientWidth, scrollLeft } = this.row;
      // From right to left, it counts below zero.
      const passedPixels = Math.abs(scrollLeft);
      this.start.hidden = passedPixels < 1;
      this.end.hidden = passedPixels > scrollWidth - clientWidth - 1;
    });
  }

  destroy(): void {
    cancelAnimationFrame(this.frame);
    this.observer.disconnect();
    this.row.removeEventListener('wheel', this.onWheel);
    this.row.removeEventListener('keyup', this.onKeyUp);
    this.start.remove();
    this.end.remove();
  }

  /** A key may have led to what is below an arrow, which browsers take for visible. */
  private readonly onKeyUp = ({ target }: KeyboardEvent): void => {
    if (target instanceof Element) target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };

  /** A row inside another one comes first, until its end. */
  private readonly onWheel = (event: WheelEvent): void => {
    const { deltaX, deltaY, ctrlKey, defaultPrevented } = event;
    if (ctrlKey || defaultPrevented || Math.abs(deltaX) > Math.abs(deltaY)) return;
    const before = this.row.scrollLeft;
    this.row.scrollBy({ left: deltaY * this.forward, behavior: 'instant' });
    if (this.row.scrollLeft !== before) event.preventDefault();
  };

  /** From right to left, more is on the left. */
  private get forward(): 1 | -1 {
    return getComputedStyle(this.row).direction === 'rtl' ? -1 : 1;
  }

  /** The keyboard needs none. */
  private createArrow(direction: 1 | -1): HTMLButtonElement {
    const arrow = document.createElement('button');
    arrow.type = 'button';
    arrow.className = `scroll-arrow ${direction === 1 ? 'is-end' : 'is-start'}`;
    arrow.tabIndex = -1;
    arrow.ariaHidden = 'true';
    arrow.hidden = true;
    arrow.append(createChevron());
    arrow.addEventListener('click', () => {
      this.row.scrollBy({ left: direction * this.forward * (this.stepPixels ?? this.row.clientWidth * 0.7) });
    });
    return arrow;
  }
}
