/*
 * Plays the core's part towards the windows that it paints: tell hands over a message about a
 * window, paint delivers a picture, and socket.take() gives what was sent to the core since it was
 * last called. Many tests therefore call it once without looking at the result, so that the next
 * expectation sees only what its own step caused. Sizes and positions on the page are measured
 * too, so the tests need a real layout.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createBar } from '../../kit/toolbar';
import { openTestWindows } from './test-windows';

// Stubs of mode, of the product name and of the iOS flag would otherwise reach into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * The base of most messages. It is spread first, so that a test can put another type or size after
 * it.
 */
const created = { action: 'created', type: 'dialog', size: '300,200' };

test('shows a dialog as sharp as the screen, once its picture has come', () => {
  const { map, socket, tell, paint } = openTestWindows();
  app.roundedDpiScale = 2;
  vi.stubGlobal('brandProductName', 'Some Office');
  tell({ ...created, id: '5', title: 'Vorede Options of Vorede' });
  // The 300 by 200 CSS pixels make 600 by 400 on a screen of scale 2. The canvas has that many
  // pixels but still takes up a width of 300.
  expect(socket.take()).toEqual(['paintwindow 5 rectangle=0,0,600,400 dpiscale=2']);
  const canvas = document.querySelector<HTMLCanvasElement>('#qokdialog-5 > canvas')!;
  expect([canvas.width, canvas.offsetWidth]).toEqual([600, 300]);
  const frame = canvas.closest<HTMLElement>('.qokdialog_container')!;
  expect(frame.textContent).toContain('Some Office Options of Vorede');
  // The frame has its size already, but is invisible until the picture is there. Painting also
  // moves the focus, so the window's id becomes the map's.
  expect(frame.checkVisibility({ visibilityProperty: true })).toBe(false);
  paint(5);
  expect([frame.checkVisibility({ visibilityProperty: true }), map.getWinId()]).toEqual([true, 5]);

  // None of these may lead to a request. A height of 0 passes isBroken, which turns down only
  // negative sizes, so it has to be dropped later on the way.
  for (const rectangle of ['a,0,10,10', '0,0,-1,10', '0,0,10,0'])
    tell({ id: '5', action: 'invalidate', rectangle });
  expect(socket.take()).toEqual([]);
  // All four numbers are scaled, the corner as well as the size.
  tell({ id: '5', action: 'invalidate', rectangle: '1,2,3,4' });
  expect(socket.take()).toEqual(['paintwindow 5 rectangle=2,4,6,8 dpiscale=2']);
});

test('is as sharp on another display, and in sight when the page has another size', () => {
  const { map, socket, tell } = openTestWindows();
  tell({ ...created, id: '5', title: 'Options' });
  const frame = document.querySelector<HTMLElement>('.painted-dialog')!;
  const { translate } = frame.style;
  frame.style.translate = '5000px';
  window.dispatchEvent(new Event('resize'));
  expect(frame.style.translate).toBe(translate);
  socket.take();
  // A zoom at the same scale asks for nothing. Only a changed scale makes the whole picture too
  // coarse.
  map.fire('zoomend');
  expect(socket.take()).toEqual([]);
  app.roundedDpiScale = 2;
  map.fire('zoomend');
  expect(socket.take()).toEqual(['paintwindow 5 rectangle=0,0,600,400 dpiscale=2']);
});

/** Also at what keeps the mouse from the document. */
function clickAnywhere(): void {
  // The label stops the event on its way up, so only a listener that captures it at the document
  // can hear it.
  const label = document.createElement('div');
  label.addEventListener('mouseup', (event) => event.stopPropagation());
  document.body.append(label);
  label.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
}

test('closes with a window what was opened from it, and lists at any click', () => {
  const { socket, dialog, tell } = openTestWindows();
  tell({ id: '8', action: 'created', type: 'tabulo-input-win', size: '800,24', position: '0,0', lines: '1' });
  expect(dialog.hasOpenedDialog()).toBe(false);
  // Later windows have higher ids, and closing relies on that order.
  for (const id of ['5', '7', '9']) tell({ ...created, id, title: 'Options' });
  socket.take();
  clickAnywhere();
  // A click outside closes lists only, and these three are dialogs.
  expect(socket.take()).toEqual([]);
  tell({ id: '5', action: 'close' });
  // The core closed 5 itself and isn't told again. It hears of 9 and 7, the latest first, because
  // their ids are higher.
  expect(socket.take()).toEqual(['windowcommand 9 close', 'windowcommand 7 close']);
  expect([dialog.hasOpenedDialog(), dialog.isFormulaBar(8)]).toEqual([false, true]);

  tell({ ...created, id: '11', type: 'dropdown' });
  tell({ id: '11', action: 'size_changed', size: '300,400' });
  socket.take();
  // Closing a list gives the keyboard back to the document only if no control has it, so this
  // field must keep it.
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  clickAnywhere();
  expect(socket.take()).toEqual(['windowcommand 11 close']);
  expect(document.activeElement).toBe(field);

  tell({ ...created, id: '13', type: 'dropdown' });
  // This event doesn't bubble, but the capturing listener at the document gets it all the same.
  // Scrolling in the list itself leaves the list open.
  const scrollAt = (place: Element): boolean => place.dispatchEvent(new WheelEvent('wheel'));
  scrollAt(document.getElementById('qokdialog-13-canvas')!);
  expect(dialog.hasOpenedDialog()).toBe(true);
  scrollAt(document.body);
  expect(dialog.hasOpenedDialog()).toBe(false);
});

test('a list that comes late does not open for who has gone on', () => {
  const { socket, dialog, tell } = openTestWindows();
  const { delivery } = socket;
  // A command and then typed text count as the user having gone on. The list without a title is
  // refused and the core told so, while the dialog with a title opens anyway.
  delivery.hasAnswered = true;
  delivery.note('vyn .vyn:DataSelect');
  delivery.note('textinput id=0 text=a');
  socket.take();
  tell({ ...created, id: '5', type: 'dropdown' });
  expect([socket.take(), dialog.hasOpenedDialog()]).toEqual([['windowcommand 5 close'], false]);
  tell({ ...created, id: '6', title: 'Options' });
  expect(dialog.hasOpenedDialog()).toBe(true);
});

test('is gone with the connection, and the app for iOS lets one close the document again', () => {
  const { map, dialog, tell } = openTestWindows();
  vi.stubGlobal('ThisIsTheiOSApp', true);
  const items = [{ type: 'button', id: 'closemobile' } as const];
  const bar = createBar('editbar', document.createElement('div'), items, { label: 'Tools' });
  tell({ ...created, id: '12', title: 'Options' });
  expect(bar.get('closemobile')?.disabled).toBe(true);
  // A status of false forgets the open windows without a message to the core, and closing them
  // enables the button again.
  map.fire('docloaded', { status: false });
  expect([dialog.hasOpenedDialog(), document.querySelector('.painted-dialog')]).toEqual([false, null]);
  expect(bar.get('closemobile')?.disabled).toBe(false);
});

test('a note gives way to a list', () => {
  const { socket, tell } = openTestWindows();
  const child = { action: 'created', parentId: '5', size: '10,10', position: '0,0' };
  const childId = (): number => document.querySelectorAll('#qokdialog-5 > .qokdialogchild-canvas').length;
  // Its parent 5 isn't there yet, so the child is dropped and not kept for later.
  tell({ ...child, id: '6', type: 'child' });
  expect(childId()).toBe(0);
  tell({ ...created, id: '5', title: 'Options' });
  tell({ ...child, id: '6', type: 'tooltip' });
  socket.take();
  tell({ id: '6', action: 'invalidate', rectangle: '0,0,20,-1' });
  expect(socket.take()).toEqual([]);
  // The note was created with 10 by 10, yet the request covers 20 by 30: for a child, the
  // rectangle brings its new size.
  tell({ id: '6', action: 'invalidate', rectangle: '0,0,20,30' });
  expect(socket.take()).toEqual(['paintwindow 6 rectangle=0,0,20,30 dpiscale=1']);
  tell({ ...child, id: '7', type: 'child' });
  // The list 7 has taken the place of the note 6, and the note 8 can't displace the list. Closing
  // 8 therefore changes nothing.
  tell({ ...child, id: '8', type: 'tooltip' });
  expect(childId()).toBe(1);
  tell({ id: '8', action: 'close' });
  expect(childId()).toBe(1);
  tell({ id: '7', action: 'close' });
  expect(childId()).toBe(0);
});

test('one sees all of a list, also beside a cell at the edge and in a dialog that scrolls', () => {
  const { tell, paint } = openTestWindows();
  const expectInside = (list: string, view: Element): void => {
    const { right, bottom } = document.querySelector(list)!.getBoundingClientRect();
    const room = view.getBoundingClientRect();
    expect([right < room.right, bottom < room.bottom]).toEqual([true, true]);
  };
  // In twips, 15 to a pixel: on a page 1000 wide, 14250 puts the list at 950, where its width of
  // 100 would end at 1050.
  const position = `${(innerWidth - 50) * 15},${(innerHeight - 50) * 15}`;
  tell({ ...created, id: '4', type: 'dropdown', size: '100,100', position });
  expectInside('.painted-dialog', document.documentElement);

  // The dialog is higher than the page, so it has to scroll. The list begins at 250 of 300 and
  // would stick out by 50.
  tell({ ...created, id: '5', title: 'Options', size: `300,${innerHeight + 500}` });
  const child = { id: '6', type: 'child', parentId: '5', size: '100,100' };
  tell({ ...child, action: 'created', position: `250,${innerHeight - 100}` });
  paint(6);
  expectInside('.qokdialogchild-canvas', document.getElementById('qokdialog-5')!);
});

test('on a tablet, one first sees all of a dialog, as large as there is room', () => {
  const { tell } = openTestWindows();
  vi.stubGlobal('mode', { ...mode, isDesktop: () => false, isTablet: () => true });
  tell({ ...created, id: '5', title: 'Options', size: `${innerWidth + 400},200` });
  const frame = document.querySelector('.painted-dialog')!;
  for (const size of [`200,${innerHeight}`, `${innerWidth + 100},200`]) {
    tell({ id: '5', action: 'size_changed', size });
    const { left, top, right, bottom } = frame.getBoundingClientRect();
    expect([left > 0, top > 0, right < innerWidth, bottom < innerHeight]).toEqual([true, true, true, true]);
  }
  // Once there is room, the dialog has its full size again and doesn't stay shrunk.
  tell({ id: '5', action: 'size_changed', size: '200,100' });
  expect(document.getElementById('qokdialog-5-canvas')!.getBoundingClientRect().width).toBe(200);
});

test('the core hears of the mouse in a dialog', () => {
  const { map, socket, tell, paint } = openTestWindows();
  tell({ ...created, id: '5', title: 'Options' });
  paint(5);
  // Takes the focus from the dialog, which painting gave it, so that the last line shows that the
  // press brings it back.
  map.setWinId(0);
  socket.take();
  const canvas = document.querySelector<HTMLElement>('#qokdialog-5-canvas')!;
  const { left, top } = canvas.getBoundingClientRect();
  // The place is sent from the canvas's corner. The right button, 2 in the browser, goes out as 4,
  // and Shift as 4096.
  const press = { clientX: left + 10, clientY: top + 20, button: 2, shiftKey: true, bubbles: true };
  canvas.dispatchEvent(new MouseEvent('mousedown', press));
  expect(socket.take()).toEqual([
    'windowmouse id=5 type=buttondown x=10 y=20 count=1 buttons=4 modifier=4096',
  ]);
  expect(map.getWinId()).toBe(5);
});
