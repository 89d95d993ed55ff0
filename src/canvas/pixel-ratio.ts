/** Calls when the page gets another pixel ratio, as when its window moves to another screen. */
export function watchPixelRatio(onChange: () => void, signal: AbortSignal): void {
  const isStillTheSame = matchMedia(`(resolution: ${window.devicePixelRatio}dppx)`);
  const report = (): void => {
    watchPixelRatio(onChange, signal);
    onChange();
  };
  isStillTheSame.addEventListener('change', report, { once: true, signal });
}
