/** Runs the action when the page has nothing else to do, or at the latest after a time. Returns how to take that back. */
export function whenIdle(action: () => void, latestMs?: number): () => void {
  // Not every browser tells.
  if (!('requestIdleCallback' in window)) {
    const timer = setTimeout(action, Math.min(50, latestMs ?? 50));
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(action, latestMs === undefined ? {} : { timeout: latestMs });
  return () => cancelIdleCallback(request);
}
