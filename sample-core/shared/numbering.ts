/** Gives each number once. What was undone or decided on keeps its own, since pages may still mean it. */
export function createNumbering(): (taken: readonly number[]) => number {
  let last = 0;
  return (taken) => (last = Math.max(last, ...taken) + 1);
}
