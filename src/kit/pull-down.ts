const startPixels = 8;
/** Pulled this far down, or thrown this fast, it goes. */
const awayShare = 0.35;
const throwPixelsPerMs = 0.5;

/** Lets a finger pull a panel down by its handle. Let go too early, it comes back. */
export function letPullDown(panel: HTMLElement, handle: HTMLElement, onAway: () => void): void {
  let start: PointerEvent | undefined;
  let isPulled = false;
  const end = (): void => {
    start = undefined;
    isPulled = false;
    panel.style.translate = '';
  };
  handle.addEventListener('pointerdown', (event) => {
    if (event.isPrimary && event.button === 0) start = event;
  });
  handle.addEventListener('pointermove', (event) => {
    if (!start || event.pointerId !== start.pointerId) return;
    const distance = event.clientY - start.clientY;
    if (!isPulled && distance < startPixels) return;
    // Until now, it may have been a tap on one of its buttons.
    if (!isPulled) handle.setPointerCapture(event.pointerId);
    isPulled = true;
    panel.style.translate = `0 ${Math.max(0, distance)}px`;
  });
  handle.addEventListener('pointerup', (event) => {
    if (!start || !isPulled) {
      start = undefined;
      return;
    }
    const distance = event.clientY - start.clientY;
    const speed = distance / Math.max(1, event.timeStamp - start.timeStamp);
    const isAway =
      distance > panel.offsetHeight * awayShare || (distance > 3 * startPixels && speed > throwPixelsPerMs);
    end();
    if (isAway) onAway();
  });
  handle.addEventListener('pointercancel', end);
}
