import { createChevron } from './icon';

/** Puts an arrow over each end of a row where more of its content is. */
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
  }

  /** The keyboard needs none: what gets the focus comes into sight. */
  private createArrow(direction: 1 | -1): HTMLButtonElement {
    const arrow = document.createElement('button');
    arrow.type = 'button';
    arrow.className = `scroll-arrow ${direction === 1 ? 'is-end' : 'is-start'}`;
    arrow.tabIndex = -1;
    arrow.ariaHidden = 'true';
    arrow.hidden = true;
    arrow.append(createChevron());
    arrow.addEventListener('click', () => {
      const sign = getComputedStyle(this.row).direction === 'rtl' ? -direction : direction;
      this.row.scrollBy({ left: sign * (this.stepPixels ?? this.row.clientWidth * 0.7) });
    });
    return arrow;
  }
}
