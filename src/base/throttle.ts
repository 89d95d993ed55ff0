/** Calls at once, then at most once in each interval; what came meanwhile is one call at its end. */
export function throttle(call: () => void, intervalMs: number, signal: AbortSignal): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isAskedAgain = false;
  const run = (): void => {
    call();
    timer = setTimeout(() => {
      timer = undefined;
      if (isAskedAgain) run();
    }, intervalMs);
    isAskedAgain = false;
  };
  signal.addEventListener('abort', () => clearTimeout(timer));
  return () => {
    if (timer === undefined) run();
    else isAskedAgain = true;
  };
}
