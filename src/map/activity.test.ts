/*
 * Lets a test map sit idle on a fake clock and checks when its view dims, what wakes it, and when
 * waking has to connect anew. The tests act through events on the window, the map or the overlay,
 * or call the map itself, then read the overlay, `connection.active` and the socket. `take()`
 * hands over the messages sent since the last call, so a test empties it before the step it
 * judges.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { giveLayer } from '../channel/test-layer';
import { ReadyState } from '../channel/transport';
import { closeAllDialogs, getOpenDialogs, isAnyDialogActive, openDialog } from '../kit/dialog';
import { Scroll } from './scroll-handler';
import { createTestMap } from './test-map';

// The fake clock also drives `Date.now()`, which idle times are measured with, so it must run
// before a map exists.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const options = { idleTimeoutSecs: 120, outOfFocusTimeoutSecs: 60 };
const overlay = (): HTMLElement | null => document.querySelector('.mivo-user-idle-overlay');

/** A map whose document is loaded, and whose user then leaves it alone until the view has dimmed. */
function createDimmedMap(more = {}) {
  const session = createTestMap({ ...options, ...more });
  session.map.fire('docloaded', { status: true });
  vi.advanceTimersByTime(10 * 60_000);
  session.socket.take();
  return session;
}

test('an idle view dims once its grace period is over, and stays dimmed when all dialogs are closed', () => {
  const { map, socket } = createTestMap(options);
  const posted = vi.fn();
  map.on('postMessage', posted);
  map.fire('docloaded', { status: true });
  socket.take();

  // The idle test runs every 60 s and first finds 120 s without activity at 120 s. A visible page
  // has a grace period of 4 × 60 = 240 s, so `dim` tries again at 180, 240 and 300 s. At 240 s the
  // limit is reached but not passed; at 300 s the view dims.
  vi.advanceTimersByTime(4 * 60_000);
  expect(overlay()).toBeNull();
  vi.advanceTimersByTime(60_000);
  expect(overlay()?.textContent).toBe('Inactive documentPlease click to resume editing');
  expect(socket.take()).toEqual(['userinactive']);
  expect(posted).toHaveBeenCalledWith({ msgId: 'User_Idle' });

  closeAllDialogs();
  expect(overlay()).not.toBeNull();
});

test.each([
  ['a click on the text', () => document.querySelector<HTMLElement>('.mivo-user-idle')?.click()],
  ['a click beside it', () => clickOn(overlay())],
  ['Escape', () => overlay()?.dispatchEvent(new Event('cancel', { cancelable: true }))],
  ['the page getting the focus', () => window.dispatchEvent(new Event('focus'))],
])('%s wakes a dimmed view', (_name, act) => {
  const { map, socket } = createDimmedMap();
  act();
  expect(map.connection.active).toBe(true);
  expect(overlay()).toBeNull();
  expect(socket.take()).toEqual(['useractive', 'commandvalues command=.vyn:ViewAnnotations']);
  expect(map.hasFocus()).toBe(true);
});

// Keys go to the overlay because `workOn` heeds only those aimed inside the dim dialog. "Control"
// fails its pattern; "r" passes, but Control makes it a reload.
test.each([
  ['Control and V wake', { key: 'v', keyCode: 86, ctrlKey: true }, true],
  ['F2 wakes', { key: 'F2', keyCode: 113 }, true],
  ['Control alone does not wake', { key: 'Control', keyCode: 17, ctrlKey: true }, false],
  ['Control and R, which load the page anew, do not wake', { key: 'r', keyCode: 82, ctrlKey: true }, false],
])('%s a dimmed view', (_name, key, wakes) => {
  const { map } = createDimmedMap();
  overlay()!.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true }));
  expect(map.connection.active).toBe(wakes);
});

function clickOn(element: HTMLElement | null): void {
  // `click()` by itself sends no `mousedown`.
  element?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  element?.click();
}

test('a host with messages of its own gets a darkened page without words, which wakes all the same', () => {
  const { map, wopi } = createTestMap(options);
  wopi.DisableInactiveMessages = true;
  map.fire('docloaded', { status: true });
  vi.advanceTimersByTime(10 * 60_000);
  expect(overlay()?.textContent).toBe('');
  clickOn(overlay());
  expect(map.connection.active).toBe(true);
});

test('without a connection, waking connects once and wakes when that succeeds', () => {
  const { map, socket } = createDimmedMap();
  socket.transport.readyState = ReadyState.closed;
  map.getContainer().dispatchEvent(new Event('pointerdown'));
  // The press has already begun to connect, and asking again must not start a second attempt. The
  // view stays inactive, since `activate` returns before it wakes the core.
  map.makeActive();
  expect(socket.attempts).toBe(1);
  expect(map.connection.active).toBe(false);

  socket.transport.readyState = ReadyState.open;
  map.activate();
  expect(map.connection.active).toBe(true);
  expect(overlay()).toBeNull();
});

test.each([
  ['the page asks for it', { alwaysActive: 'true' }],
  ['the limits are beyond what a browser timer can wait', { outOfFocusTimeoutSecs: 30 * 86_400 }],
])('a view never dims when %s', (_name, more) => {
  createDimmedMap(more);
  window.dispatchEvent(new Event('blur'));
  vi.advanceTimersByTime(60 * 60_000);
  expect(overlay()).toBeNull();
});

test('who leaves the page with a dialog open is away at once, and finds a dialog that wants an answer', () => {
  const { map, socket } = createTestMap(options);
  map.fire('docloaded', { status: true });
  openDialog({ message: 'Which one?', closesOnEscape: false });
  socket.take();
  // With a dialog open, `deactivate` skips the 60 s wait and goes inactive without a dim dialog.
  window.dispatchEvent(new Event('blur'));
  expect(socket.take()).toEqual(['userinactive']);
  expect(map.activate()).toBe(false);
  expect(map.connection.active).toBe(true);
  expect(isAnyDialogActive()).toBe(true);
});

test('a dialog that waits in the corner stays, and the view still dims once more when the user is idle', () => {
  const { map, socket } = createTestMap(options);
  map.fire('docloaded', { status: true });
  const dialog = openDialog({ message: 'Not put in yet', inCorner: true, closesOnOverlayClick: false });
  vi.advanceTimersByTime(10 * 60_000);
  // The corner dialog refuses overlay clicks, so `activate` spares the open dialogs, but it is not
  // an active one, so the idle test starts again. Without that the view could not dim a second
  // time.
  map.makeActive();
  socket.take();
  vi.advanceTimersByTime(10 * 60_000);
  expect(socket.take()).toContain('userinactive');
  expect(getOpenDialogs()).toContain(dialog);
});

test('while the server restarts, nothing that the user does connects', () => {
  const { map, socket } = createTestMap(options);
  map.connection.active = false;
  map.connection.retryTimer.once('server restart', 5000, () => {});
  socket.transport.readyState = ReadyState.closed;
  map.makeActive();
  expect(socket.attempts).toBe(0);
});

test('a click brings back a document that we hung up on', () => {
  const { map, socket } = createTestMap(options);
  socket.close();
  map.getContainer().dispatchEvent(new PointerEvent('pointerdown'));
  expect(socket.attempts).toBe(1);
});

test('typing does not cut short the pause between two attempts to connect, as a click does', () => {
  const { map, socket } = createTestMap(options);
  map.connection.active = false;
  socket.close();
  map.connection.retryTimer.once('reconnect', 1000, () => {});
  // `wakeUp` returns while a "reconnect" is pending; a press goes through `activate`, which
  // cancels that timer and loads the document.
  map.wakeUp();
  expect(socket.attempts).toBe(0);
  map.getContainer().dispatchEvent(new PointerEvent('pointerdown'));
  expect(socket.attempts).toBe(1);
});

test('who reads with the wheel finds the view as it was', () => {
  const { map } = createTestMap(options, { handlers: [{ name: 'scrollHandler', handler: Scroll }] });
  giveLayer(map, {});
  map.fire('docloaded', { status: true });
  // Turning the wheel each minute keeps the idle time below the 120 s limit, though ten minutes
  // alone would have dimmed the view.
  for (let minute = 0; minute < 10; minute += 1) {
    map.mapPane.dispatchEvent(new WheelEvent('wheel', { deltaY: 100, bubbles: true, cancelable: true }));
    vi.advanceTimersByTime(60_000);
  }
  expect(overlay()).toBeNull();
});
