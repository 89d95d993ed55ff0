import { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { readButtons } from '../../map/mouse-handler';
import { placeIn, PointerMessages } from './pointer-messages';

interface MouseOwner {
  readonly id: number | string;
  /** Where the picture begins in the core's window. */
  readonly left?: number;
  readonly top?: number;
  /** True when the core need not hear of it. The place is that in the element. */
  takesMouse?(event: MouseEvent, place: Point): boolean;
}

/** Sends the core what the mouse does in a window. */
export function forwardMouse(map: DocumentMap, element: HTMLElement, owner: MouseOwner): void {
  const messages = new PointerMessages(map, () => owner.id);
  const inWindow = ({ x, y }: Point): Point => new Point(x + (owner.left ?? 0), y + (owner.top ?? 0));
  let pointerId: number | undefined;

  const onButton = (event: MouseEvent): void => {
    // The document's field keeps the keyboard.
    event.preventDefault();
    const isPress = event.type === 'mousedown';
    // A selection of text may lead out of the window, and the button be released there.
    if (isPress && pointerId !== undefined) element.setPointerCapture(pointerId);
    const place = placeIn(element, event);
    if (map.uiManager.isUIBlocked() || owner.takesMouse?.(event, place)) return;
    const { buttons, modifier } = readButtons(event);
    messages.mouse(isPress ? 'buttondown' : 'buttonup', inWindow(place), buttons, modifier);
    // While the document is away, no window takes what is typed.
    if (!map.isAway) map.setWinId(owner.id);
    // Somebody may have been at a field beside the document.
    if (isPress && !map.hasFocus()) map.focus(map.canAcceptKeyboardInput());
  };

  element.addEventListener('contextmenu', (event) => event.preventDefault());
  element.addEventListener('pointerdown', (event) => {
    pointerId = event.pointerType === 'mouse' && event.isTrusted ? event.pointerId : undefined;
  });
  element.addEventListener('mousedown', onButton);
  element.addEventListener('mouseup', onButton);
  element.addEventListener('mousemove', (event) =>
    messages.moveSoon(() => {
      const place = placeIn(element, event);
      return owner.takesMouse?.(event, place) ? undefined : inWindow(place);
    }),
  );
  element.addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
  });
}
