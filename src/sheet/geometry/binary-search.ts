/** Where a match lies: before the tested element (-1), there (0) or after it (1). */
export type Direction = -1 | 0 | 1;

/** The neighbours are missing at the ends of the array. */
export type DirectionProvider<Key, Element> = (
  key: Key,
  previous: Element | undefined,
  element: Element,
  next: Element | undefined,
) => Direction;

function compare(key: unknown, _previous: unknown, element: unknown): Direction {
  if (key === element) return 0;
  return (key as number) < (element as number) ? -1 : 1;
}

/** The index of a match in an ascending array, or -1. With `firstMatch`, of the first of several next to each other. */
export function binarySearch<Key, Element>(
  elements: readonly Element[],
  key: Key,
  directionProvider: DirectionProvider<Key, Element> = compare,
  firstMatch = false,
): number {
  const test = (index: number): Direction =>
    directionProvider(key, elements[index - 1], elements[index]!, elements[index + 1]);
  const last = elements.length - 1;
  if (last < 0) return -1;
  const atStart = test(0);
  if (atStart <= 0) return atStart;
  const atEnd = test(last);
  if (atEnd === 1) return -1;
  if (atEnd === 0) return firstMatch ? _findFirstMatch(last, test) : last;

  let start = 0;
  let end = last;
  while (start <= end) {
    const middle = Math.ceil((start + end) / 2);
    const direction = test(middle);
    if (direction === 0) return firstMatch ? _findFirstMatch(middle, test) : middle;
    if (direction < 0) end = middle - 1;
    else start = middle + 1;
  }
  return -1;
}

/** Walks from one match to the first of those right before it. */
function _findFirstMatch(match: number, test: (index: number) => Direction): number {
  let first = match;
  while (first > 0 && test(first - 1) === 0) first -= 1;
  return first;
}
