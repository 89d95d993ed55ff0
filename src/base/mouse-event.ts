type Place = { clientX: number; clientY: number; screenX?: number; screenY?: number };

/** Where the pointer or the finger is, for code that knows mice only. The event is not dispatched yet. */
export function createMouseEvent(type: string, input: TouchEvent | Place): MouseEvent {
  const source = 'changedTouches' in input ? fingerOf(input) : input;
  const { clientX, clientY, screenX = 0, screenY = 0 } = source;
  const place = { clientX, clientY, screenX, screenY };
  return new MouseEvent(type, { bubbles: true, cancelable: true, view: window, detail: 1, ...place });
}

/** A finger that is lifted is among the changed ones only; the others may still be down. */
function fingerOf({ type, touches, changedTouches }: TouchEvent): Touch {
  return (type === 'touchend' ? changedTouches : touches)[0]!;
}
