/**
 * Hides or shows a widget. The boxes around it that show nothing else go and come with it: each would leave a gap
 * between what stands before and behind it.
 */
export function setHidden(element: HTMLElement, isHidden: boolean): void {
  element.classList.toggle('hidden', isHidden);
  closeGaps(element);
}

export function closeGaps({ parentElement: box }: HTMLElement): void {
  if (!box?.matches(boxes)) return;
  const isBlank = [...box.children].every((child) => child.matches(blank));
  box.classList.toggle('is-blank', isBlank);
  closeGaps(box);
}

/** Some widgets have a wrapper without a class, or with none left after it was blank. */
const boxes =
  '.cell, .row, .vertical, .ui-grid, .ui-grid td, .ui-grid tr, .is-blank, div:is(:not([class]), [class=""])';
const blank = '.hidden, .is-blank, td:empty';

/** Scrolls a list to one of its entries. What is around the list stays where the user has it. */
export function revealIn(list: HTMLElement, entry: Element): void {
  const [outer, inner] = [list, entry].map((element) => element.getBoundingClientRect()) as [
    DOMRect,
    DOMRect,
  ];
  // The arrows over the ends must not cover it.
  const margin = Number.parseFloat(getComputedStyle(list).scrollPaddingInlineStart) || 0;
  const left = distanceInto(outer.left + margin, outer.right - margin, inner.left, inner.right);
  const top = distanceInto(outer.top, outer.bottom, inner.top, inner.bottom);
  if (left !== 0 || top !== 0) list.scrollBy(left, top);
}

function distanceInto(outerStart: number, outerEnd: number, start: number, end: number): number {
  if (start < outerStart) return start - outerStart;
  return end > outerEnd ? Math.min(end - outerEnd, start - outerStart) : 0;
}
