const laterMs = 5 * 24 * 60 * 60 * 1000;

/** Whether the user was last asked long enough ago. */
export function isLongAgo(key: string): boolean {
  const asked = Number.parseInt(localStorage.getItem(key) ?? '', 10);
  return Number.isNaN(asked) || Date.now() > asked + laterMs;
}
