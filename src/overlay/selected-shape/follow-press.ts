import type { DocumentMap } from '../../map/map';

interface PressFollower {
  map: DocumentMap;
  /** The pointer is at another place of the document, which may also scroll under a pointer that rests. */
  move(event: MouseEvent): void;
  /** Comes once, with a "mouseup" or with the pointer's last event when nobody tells of the release. */
  end(event: MouseEvent): void;
}

/**
 * Follows the pointer from a press to its end, wherever on the page that is, or until `drag` is aborted. Past an edge of
 * the view, the document scrolls.
 */
export function followPress(
  press: MouseEvent,
  { map, move, end }: PressFollower,
  drag: AbortController,
): void {
  let last = press;
  const corner = map.mouseEventToContainerPoint({ clientX: 0, clientY: 0 });
  const finish = (event: MouseEvent): void => {
    drag.abort();
    end(event);
  };
  const { signal } = drag;
  document.addEventListener(
    'mousemove',
    (event) => {
      // It was released where the browser does not look, such as over a window of the system.
      if (event.buttons === 0) {
        finish(event);
        return;
      }
      last = event;
      move(event);
      map.fire('handleautoscroll', { pos: corner.add([event.clientX, event.clientY]), map });
    },
    { signal },
  );
  map.on('move', () => move(last), signal);
  signal.addEventListener('abort', () => map.fire('scrollvelocity', { vx: 0, vy: 0 }));
  document.addEventListener('mouseup', (event) => event.button === press.button && finish(event), { signal });
  document.addEventListener('pointercancel', () => finish(last), { signal });
  window.addEventListener('blur', () => finish(last), { signal });
}
