const pauseMs = 100;

/** Calls `retry` after a short pause, or as soon as the page has loaded: mostly that is all there was to wait for. */
export function retrySoon(retry: () => void): void {
  const tryNow = (): void => {
    clearTimeout(timer);
    window.removeEventListener('load', tryNow);
    retry();
  };
  const timer = setTimeout(tryNow, pauseMs);
  window.addEventListener('load', tryNow);
}
