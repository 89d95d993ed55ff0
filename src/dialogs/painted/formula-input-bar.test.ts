/*
 * Drives the formula bar with messages of the core and checks what it sends back and what changes
 * in the page. `tell` delivers a message, `paint` delivers a picture, and `socket.take()` returns
 * what was sent since its last call, so a bare call discards the traffic of the opening. The tests
 * of the bar go through size, line count, selection, dragging and swiping on window 8. The last
 * group calls `limitHandle` directly with plain objects and needs no window.
 */
import { expect, test, vi } from 'vitest';
import { limitHandle } from './handle-limits';
import { openTestWindows, type TestWindows } from './test-windows';

/**
 * Spread into the messages first, so that a field named after it wins: `lines: '3'` replaces the
 * '1' here.
 */
const bar = { id: '8', type: 'tabulo-input-win', position: '0,0', lines: '1' };

function openFormulaBar(): TestWindows {
  const opened = openTestWindows();
  opened.tell({ ...bar, action: 'created', size: '600,24' });
  return opened;
}

test('is as wide as there is room, or as the core makes it', () => {
  const { socket, map, tell, paint } = openFormulaBar();
  const holder = document.getElementById('tabulo-inputbar')!;
  expect(socket.take()).toEqual(['paintwindow 8 rectangle=0,0,600,24 dpiscale=1']);
  paint(8);
  // The picture is 600 wide where 800 fit, so the wider size is requested and the bar stays hidden
  // until a picture of that size arrives.
  expect([socket.take(), holder.style.visibility]).toEqual([['resizewindow 8 size=800,24'], 'hidden']);
  tell({ ...bar, action: 'size_changed', size: '800,24' });
  paint(8);
  expect([socket.take(), holder.style.visibility]).toEqual([[], '']);

  // 800 less the 330 of the sidebar leaves 470. The second `onResize` must not repeat the request.
  document.getElementById('sidebar-dock-wrapper')!.style.width = '330px';
  map.onResize();
  map.onResize();
  expect(socket.take()).toEqual(['resizewindow 8 size=470,24']);
  // It insists on another width.
  tell({ ...bar, action: 'size_changed', size: '500,24' });
  paint(8);
  expect(socket.take()).toEqual([]);
});

test('has the address beside its first line, however many there are', () => {
  const { socket, tell } = openFormulaBar();
  const { classList } = document.getElementById('formulabar')!;
  socket.take();
  tell({ ...bar, action: 'size_changed', size: '600,64', lines: '3' });
  // The height went from 24 to 64, which needs a new picture. A change of width alone requests
  // none.
  expect(socket.take()).toEqual(['paintwindow 8 rectangle=0,0,600,64 dpiscale=1']);
  expect(classList.contains('inputbar_multiline')).toBe(true);
  tell({ ...bar, action: 'size_changed', size: '600,24' });
  expect(classList.contains('inputbar_multiline')).toBe(false);
});

test('takes the keyboard with its caret, and marks what is selected', () => {
  const { map, tell } = openFormulaBar();
  tell({ id: '8', action: 'cursor_visible', visible: 'true' });
  expect(map.formulaBarHasFocus()).toBe(true);
  // Two rows, each as x, y, width, height. The start handle belongs at x 10 and 5 + 16 - 2 = 19,
  // the end handle at 0 + 25 - 1 = 24 and 21 + 16 - 2 = 35.
  const rectangles = '10, 5, 40, 16; 0, 21, 25, 16';
  tell({
    id: '8',
    action: 'text_selection',
    rectangles,
    startHandleVisible: 'true',
    endHandleVisible: 'true',
  });
  const placeOf = (end: string): string[] => {
    const { left, top } = document.querySelector<HTMLElement>(`.text-selection-handle-${end}`)!.style;
    return [left, top];
  };
  expect([placeOf('start'), placeOf('end')]).toEqual([
    ['10px', '19px'],
    ['24px', '35px'],
  ]);
  map.fire('editorgotfocus');
  expect(document.querySelector('.text-selection-handle-start, .inputbar_selections > div')).toBeNull();
});

test('a handle that is dragged above the line goes to the line before, once', () => {
  const { socket, tell } = openFormulaBar();
  tell({ id: '8', action: 'cursor_visible', visible: 'true' });
  tell({
    id: '8',
    action: 'text_selection',
    rectangles: '60,3,40,17',
    startHandleVisible: 'true',
    endHandleVisible: 'true',
  });
  const layer = document.getElementById('qokdialog-8-selection_handles')!;
  const { left, top } = layer.getBoundingClientRect();
  // Places count from the corner of the layer. The event has to bubble, since the press is fired
  // on the handle and not on the layer.
  const fire = (target: Element, type: string, x: number, y: number): boolean =>
    target.dispatchEvent(new MouseEvent(type, { clientX: left + x, clientY: top + y, bubbles: true }));
  socket.take();
  fire(document.querySelector('.text-selection-handle-start')!, 'mousedown', 60, 20);
  // Released at y -40, the handle keeps its own y of 18 and one step to the line before is sent.
  // The move that follows must add nothing.
  fire(layer, 'mouseup', 70, -40);
  fire(layer, 'mousemove', 75, -40);
  expect(socket.take().filter((message) => !message.startsWith('client'))).toEqual([
    'windowselecttext id=8 swap=true x=60 y=18',
    'windowselecttext id=8 swap=false x=70 y=18',
    'windowkey id=8 type=input char=0 key=5121\n',
    'windowkey id=8 type=up char=0 key=5121\n',
  ]);
});

test('a finger that goes quickly over the line leads to the next one, however late the browser tells of it', () => {
  const { socket, tell } = openTestWindows();
  // Has to come before `created`, because the bar chooses between mouse and fingers once, in its
  // constructor.
  const isDesktop = vi.spyOn(mode, 'isDesktop').mockReturnValue(false);
  tell({ ...bar, action: 'created', size: '600,24' });
  const layer = document.getElementById('qokdialog-8-selection_handles')!;
  socket.take();
  for (const [type, clientX] of [
    ['pointerdown', 100],
    ['pointermove', 60],
    ['pointerup', 60],
  ] as const)
    layer.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, bubbles: true }));
  expect(socket.take().join()).toMatch(/type=input char=0 key=1024/);
  isDesktop.mockRestore();
});

const start = { type: 'start', place: { x: 60, y: 18 }, lastPlace: { x: 60, y: 18 }, rowHeight: 17 } as const;
const end = { type: 'end', place: { x: 100, y: 18 }, lastPlace: { x: 100, y: 18 }, rowHeight: 17 } as const;

// With this room, x may go from 48 to 800 - 5 = 795 and y down to 24 - 5 = 19. A y of 14 is within
// 6 of 18 and snaps back; 60 is below the window, so it is held at 19 with a step of 1.
test.each([
  ['keeps its line when the hand trembles', { x: 120, y: 14 }, { x: 120, y: 18 }],
  ['does not pass the other one', { x: 50, y: 18 }, { x: 100, y: 18 }],
  ['stops at the end of the line', { x: 900, y: 18 }, { x: 795, y: 18 }],
  ['does not go above the other one', { x: 120, y: -9 }, { x: 120, y: 18 }],
  ['goes to the line below', { x: 120, y: 60 }, { x: 120, y: 19, step: 1 }],
])('a dragged handle %s', (_name, wanted, expected) => {
  expect(limitHandle(end, wanted, { other: start, room: { left: 48, width: 800, height: 24 } })).toEqual(
    expected,
  );
});
