/** Lets the Tab key stop at one element of a group; the arrow keys go on from there. */
export function makeTabStop(elements: Iterable<HTMLElement>, stop: HTMLElement | undefined): void {
  for (const element of elements) element.tabIndex = element === stop ? 0 : -1;
}

/** Scrolls a list to its selected element when it opens. One that comes anew stays where the user scrolled it. */
export function openAt(list: HTMLElement, selected: HTMLElement | undefined): void {
  // It has its place and its size by then.
  requestAnimationFrame(() => {
    if (!selected || list.scrollTop > 0) return;
    const below = selected.getBoundingClientRect().bottom - list.getBoundingClientRect().bottom;
    if (below > 0) list.scrollTop = below + list.clientHeight / 2;
  });
}

/** Where a key leads from one element of a group to another. Rows are told from where the elements are. */
export function findNext(
  event: KeyboardEvent,
  elements: readonly HTMLElement[],
  current: HTMLElement,
): HTMLElement | undefined {
  const index = elements.indexOf(current);
  const forward = getComputedStyle(current).direction === 'rtl' ? -1 : 1;
  switch (event.key) {
    case 'ArrowRight':
      return elements[index + forward];
    case 'ArrowLeft':
      return elements[index - forward];
    case 'ArrowDown':
      return nearestInNextRow(elements.slice(index + 1), current);
    case 'ArrowUp':
      return nearestInNextRow(elements.slice(0, Math.max(index, 0)).toReversed(), current);
    case 'Home':
      return elements[0];
    case 'End':
      return elements.at(-1);
    default:
      return undefined;
  }
}

/** The elements go away from the current one. */
function nearestInNextRow(elements: readonly HTMLElement[], current: HTMLElement): HTMLElement | undefined {
  const distance = ({ offsetLeft }: HTMLElement): number => Math.abs(offsetLeft - current.offsetLeft);
  let nearest: HTMLElement | undefined;
  for (const element of elements) {
    if (nearest && element.offsetTop !== nearest.offsetTop) break;
    if (element.offsetTop === current.offsetTop) continue;
    if (!nearest || distance(element) < distance(nearest)) nearest = element;
  }
  return nearest;
}
