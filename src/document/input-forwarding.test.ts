/*
 * Checks what the core is sent for mouse and key input, when input is held back, how a touch
 * becomes a mouse event and what a drop sets off. The layer from createInput sends the bare
 * message "view" whenever toldView.tell is called, so the socket shows in one list whether and
 * when the view was told. socket.take empties that list, so a count covers only what came since
 * the last take: 2 is "view" plus the input itself, and 0 means that the input was held back.
 */
import { expect, test, vi } from 'vitest';
import { createMouseEvent } from '../base/mouse-event';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { VYNKey, VYNModifier } from '../channel/key-codes';
import { giveLayer, sheetsWithCursor } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { DragAndDrop } from './drag-and-drop';
import { InputForwarding } from './input-forwarding';
import type { OwnCaret } from './own-caret';
import type { SearchResults } from './search-results';
import type { ToldView } from './told-view';

const { CTRL, SHIFT, ALT } = VYNModifier;
const { PAGEUP, PAGEDOWN, SPACE, UP, LEFT, HOME } = VYNKey;

function createInput({ isSheet = false } = {}) {
  const { map, socket } = createTestMap();
  map.docLoaded = true;
  // Without sheets, prepareSheet lets each key through at once. With them, lastKnown only has to
  // exist for the rule about pages to apply, so empty bounds at 0, 0 are enough.
  const layer = giveLayer(map, {
    sheets: isSheet
      ? sheetsWithCursor({ lastKnown: new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 }) })
      : undefined,
  }) as CanvasTileLayer;
  const members: Partial<CanvasTileLayer> = {
    toldView: { tell: () => socket.sendMessage('view') } as ToldView,
    searchResults: { clear: vi.fn() as () => void } as SearchResults,
    ownCaret: { onClick: () => {} } as unknown as OwnCaret,
    // Here a pixel is 15 twips, so the drop at pixel 10, 20 in the last test arrives as 150, 300.
    latLngToTwips: (position) => map.project(position).multiplyBy(15),
  };
  Object.assign(layer, members);
  return { map, layer, socket, input: new InputForwarding(map, layer) };
}

test('the core hears what is in sight before it hears of mouse and keys', () => {
  const { map, layer, socket, input } = createInput();
  // The place goes out unrounded, and count and buttons are left to their defaults, a single click
  // with the left button.
  input.postMouse('buttondown', { x: 1.5, y: 2 }, { modifier: SHIFT });
  expect(layer.searchResults.clear).toHaveBeenCalledOnce();
  input.postKey('input', 97, 0);
  // With a window id other than 0, a key is addressed to that window as windowkey.
  map.setWinId(5);
  input.postKey('up', 0, HOME);
  expect(socket.take().filter((message) => message !== 'view')).toEqual([
    'mouse type=buttondown x=1.5 y=2 count=1 buttons=1 modifier=4096',
    'key type=input char=97 key=0\n',
    'windowkey id=5 type=up char=0 key=1028\n',
  ]);
  // The list above leaves "view" out, so its place is checked here: it has to come before the
  // mouse message.
  input.postMouse('buttonup', { x: 0, y: 0 });
  expect(socket.take()[0]).toBe('view');
});

test('the pointer does not take the keyboard from the formula bar', () => {
  const { map, socket, input } = createInput();
  vi.spyOn(map, 'formulaBarHasFocus').mockReturnValue(true);
  // A move ends before the view is told, so not even "view" is sent. A released button still goes
  // through.
  input.postMouse('move', { x: 0, y: 0 }, { buttons: 0 });
  expect(socket.take()).toEqual([]);
  input.postMouse('buttonup', { x: 0, y: 0 });
  expect(socket.take()).toHaveLength(2);
});

test('a sheet turns one page at a time, and notes which keys select whole rows and columns', () => {
  const { map, socket, input } = createInput({ isSheet: true });
  // Counts the messages for a key that goes down without being released, as when it is held.
  const press = (key: number): number => {
    input.postKey('input', 0, key);
    return socket.take().length;
  };
  // Each page key is remembered by itself, so Page Up still works once after Page Down is used up.
  expect([press(PAGEDOWN), press(PAGEDOWN), press(PAGEUP), press(PAGEUP)]).toEqual([2, 0, 2, 0]);
  input.letPagesTurn();
  expect([press(PAGEDOWN), press(PAGEDOWN)]).toEqual([2, 0]);
  // A release clears the used keys and is then sent like any other key, hence two messages.
  input.postKey('up', 0, PAGEDOWN);
  expect(socket.take()).toHaveLength(2);
  expect(press(PAGEDOWN)).toBe(2);
  press(SPACE | CTRL);
  expect([map.wholeColumnSelected, map.wholeRowSelected]).toEqual([true, false]);
  press(SPACE | SHIFT);
  expect(map.wholeRowSelected).toBe(true);
  // A dialog has pages of its own.
  map.setWinId(5);
  // Page Down is still marked as used from above, but prepareSheet is asked only when the window
  // id is 0.
  expect([press(PAGEDOWN), press(PAGEDOWN)]).toEqual([2, 2]);
});

test.each([
  ['Command and Up', CTRL | UP, CTRL | HOME],
  ['Option and Left', ALT | LEFT, CTRL | LEFT],
  ['Command, Shift and Up', CTRL | SHIFT | UP, CTRL | SHIFT | UP],
])('on a Mac, %s means what it means there', (_name, key, sent) => {
  const { socket, input } = createInput();
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mac');
  input.postKey('input', 0, key);
  expect(socket.take()).toContain(`key type=input char=0 key=${sent}\n`);
  // Otherwise the tests below would still run as if on a Mac.
  vi.restoreAllMocks();
});

test('a lifted finger makes a mouse event where it was, also when another one stays', () => {
  const touch = new Touch({ identifier: 1, target: document.body, clientX: 7, clientY: 8, screenX: 9 });
  const other = new Touch({ identifier: 2, target: document.body, clientX: 50, clientY: 60 });
  // On touchend, the lifted finger is in changedTouches, while touches lists only those that stay.
  // Reading the latter would give 50, 60.
  const lift = new TouchEvent('touchend', { changedTouches: [touch], touches: [other] });
  const event = createMouseEvent('mouseup', lift);
  const { type, clientX, clientY, screenX, button, bubbles } = event;
  expect([type, clientX, clientY, screenX, button, bubbles]).toEqual(['mouseup', 7, 8, 9, 0, true]);
});

test('what somebody who edits drops goes to the caret, which goes there first', () => {
  const { map, layer } = createInput();
  Object.assign(map, { keyboard: { modifier: SHIFT } });
  const paste = vi.spyOn(map.clipboard!, 'drop').mockReturnValue();
  const dataTransfer = new DataTransfer();
  // Unless the event is cancelable, preventDefault has no effect and defaultPrevented would stay
  // false.
  const originalEvent = new DragEvent('drop', { dataTransfer, cancelable: true });
  const place = { latlng: map.unproject([10, 20]), containerPoint: map.getSize(), layerPoint: map.getSize() };
  // Taken off its object, just as followMap hands it to the map, so onDrop must work without a
  // receiver.
  const { onDrop } = new DragAndDrop(map, layer);
  map.options.permission = 'view';
  // With permission "view" this drop must leave no trace: the calls expected below all come from
  // the second one.
  onDrop({ originalEvent, ...place });
  map.options.permission = 'edit';
  onDrop({ originalEvent, ...place });
  expect(vi.mocked(layer.inputForwarding.postMouse).mock.calls).toEqual([
    ['buttondown', { x: 150, y: 300 }, { modifier: SHIFT }],
    ['buttonup', { x: 150, y: 300 }, { modifier: SHIFT }],
  ]);
  expect(paste).toHaveBeenCalledExactlyOnceWith(originalEvent.dataTransfer);
  expect(originalEvent.defaultPrevented).toBe(true);
});
