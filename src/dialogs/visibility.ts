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

/** Some widgets have a wrapper without a class. */
const boxes = '.cell, .row, .vertical, .ui-grid, .ui-grid td, .ui-grid tr, div:not([class])';
const blank = '.hidden, .is-blank, td:empty';
