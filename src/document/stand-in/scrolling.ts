/*
 * Pans the map for wheel turns, `scrollby` events and things dragged to an edge. All of them end
 * in `scrollBy`, which limits the centre before it pans. Dragging goes through `drift`, whose
 * single timer repeats the step until both speeds are 0 or the signal aborts.
 */
import type { Map } from '../../map/map';

const edgePixels = 50;
const stepPixels = 50;
const stepMs = 100;
/** What browsers that count in lines mean by one. */
const linePixels = 20;

/** Moves the view within the document: by the wheel, for whoever asks, and while something is dragged to the edge. */
export function handleScrolling(map: Map, signal: AbortSignal): void {
  let timer: ReturnType<typeof setInterval> | undefined;

  const scrollBy = (x: number, y: number): void => {
    const wanted = map.getPixelBounds()._add({ x, y }).getCenter();
    map.panTo(map._limitCenter(map.unproject(wanted), map.getZoom()));
  };
  const drift = (x: number, y: number): void => {
    clearInterval(timer);
    if (x || y) timer = setInterval(() => scrollBy(x, y), stepMs);
  };
  const onWheel = ({ ctrlKey, shiftKey, deltaMode, deltaX, deltaY }: WheelEvent): void => {
    // Browsers also report a pinch on a touchpad as a wheel with Ctrl held.
    if (ctrlKey) return;
    const unit = deltaMode === WheelEvent.DOM_DELTA_LINE ? linePixels : 1;
    if (shiftKey && !deltaX) scrollBy(deltaY * unit, 0);
    else scrollBy(deltaX * unit, deltaY * unit);
  };

  map.getContainer().addEventListener('wheel', onWheel, { signal, passive: true });
  map.on('scrollby', ({ x, y }) => scrollBy(x, y), signal);
  map.on('scrollvelocity', ({ vx, vy }) => drift(vx, vy), signal);
  map.on(
    'handleautoscroll',
    ({ pos }) => {
      const { x, y } = map.getSize();
      drift(speedAt(pos.x, x), speedAt(pos.y, y));
    },
    signal,
  );
  signal.addEventListener('abort', () => clearInterval(timer));
}

/**
 * In a view of 500 pixels, 490 gives 50, 30 gives -50 and 450 gives 0.
 */
function speedAt(position: number, size: number): number {
  if (position > size - edgePixels) return stepPixels;
  return position < edgePixels ? -stepPixels : 0;
}
