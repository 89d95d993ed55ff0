/** By bisection, for a test that is true from some index on. `count` when it never is. */
export function firstIndexWhere(count: number, isTrue: (index: number) => boolean): number {
  let start = 0;
  let end = count;
  while (start < end) {
    const middle = Math.floor((start + end) / 2);
    if (isTrue(middle)) end = middle;
    else start = middle + 1;
  }
  return start;
}
