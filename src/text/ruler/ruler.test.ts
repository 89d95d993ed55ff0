/*
 * Tests the ruler's helper functions directly, and the ruler itself by dispatching pointer and
 * mouse events and reading the commands that go to the core. `openRuler` sets up a page of known
 * width with margins and indents, so that a drag of some pixels has a command that can be worked
 * out. Pointer places are given as distances from one fixed press, not from the previous move.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '../../../page/styles/ruler.css';
import { openTestDocument } from '../../document/test-document';
import { numbersOf, readIndents, writeCentimetres } from './scale';
import { Ruler } from './ruler';
import { findTabStop } from './tab-stops';

// The spy sits on a prototype that all tests share, so it would outlast its own test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Left open at the end: each test adds its page rectangles, in twips, separated by semicolons.
 */
const status = 'status: type=text parts=1 current=0 width=12000 height=15000 viewid=0 pagerectangles=';
/**
 * In hundredths of a millimetre: 15875 of them are 9000 twips, which is 600 CSS pixels.
 */
const margins = { margin1: '0', margin2: '11875', leftOffset: '2000', pageWidth: '15875' };

/** The page is 600 pixels wide. */
function openRuler() {
  // The browser knows none of the pointers in these tests.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
  const { map, socket, receive } = openTestDocument('text', 'edit');
  const ruler = new Ruler(true);
  const root = ruler.onAdd(map);
  receive(`${status}0,0,9000,15000`);
  // Pins the ruler to the window's corner. With a height of 24, a clientY of 12 is inside it and
  // one of 60 is below it.
  root.style.cssText += 'position: fixed; top: 0; left: 0; height: 24px';
  map.fire('rulerupdate', margins);
  map.fire('commandstatechanged', {
    commandName: '.vyn:LeftRightParaMargin',
    state: { left: '1000', right: '0', firstline: '0', unit: 'mm100' } as unknown as string,
  });
  socket.take();
  // The press goes to the chosen element wherever 160 lies. With the type "mouse", the drag then
  // ends on "mouseup" and not on "pointerup".
  const press = (selector: string, clientX = 160): void => {
    const init = { clientX, clientY: 12, buttons: 1, pointerType: 'mouse', bubbles: true };
    root.querySelector(selector)!.dispatchEvent(new PointerEvent('pointerdown', init));
  };
  // Dispatched on the window, where `Drag` listens. Passing 0 for `buttons` stands for a mouse
  // that was released unnoticed.
  const move = (distance: number, clientY = 12, buttons = 1): void => {
    const init = { clientX: 160 + distance, clientY, buttons, pointerType: 'mouse' };
    window.dispatchEvent(new PointerEvent('pointermove', init));
  };
  const release = (distance: number, clientY = 12): string[] => {
    const init = { clientX: 160 + distance, clientY, bubbles: true };
    document.body.dispatchEvent(new MouseEvent('mouseup', init));
    // Taking the messages also empties the list, so each release returns only commands sent since
    // the last take.
    return socket.take().filter((message) => message.startsWith('vyn'));
  };
  /** Without a move before the release. */
  const drag = (selector: string, distance: number): string[] => {
    press(selector);
    const isActive = map.rulerActive;
    const sent = release(distance);
    // Margins and indents make the map's ruler active during a drag. The strips, whose selectors
    // contain "container", do not.
    expect([isActive, map.rulerActive]).toEqual([!selector.includes('container'), false]);
    return sent;
  };
  const withdrawPermission = (): void => {
    // The option must change before the event, so that whoever reads it on the event finds the new
    // value.
    map.options.permission = 'readonly';
    map.fire('updatepermission', { perm: 'readonly' });
  };
  return { map, root, receive, press, move, release, drag, withdrawPermission };
}

test('the scale counts centimetres from the left margin, and a broken width does not freeze the page', () => {
  const record = { leftMargin: 2000, rightMargin: 2000, pageWidth: 21000 };
  const numbers = numbersOf(record, 0.04);
  // Two centimetres of margin, an empty string at the zero point, then 1 to 20: 2 + 1 + 20 = 23
  // entries.
  expect([numbers.length, ...numbers.slice(0, 5), numbers.at(-1)]).toEqual([
    23,
    '2',
    '1',
    '',
    '1',
    '2',
    '20',
  ]);
  // A width of 1e12 would otherwise ask for about a billion numbers.
  expect(numbersOf({ ...record, pageWidth: 1e12 }, 0.04).length).toBeLessThan(1000);
  // Shown small, only some have room.
  expect(numbersOf(record, 0.008).filter(Boolean)).toEqual(['5', '10', '15', '20']);
});

test.each([
  [
    { left: '0,5', right: '0', firstline: '-1', unit: 'inch' },
    { left: 1270, right: 0, firstLine: -2540 },
  ],
  [
    { left: '12.5', right: '7', firstline: '0', unit: 'mm100' },
    { left: 12.5, right: 7, firstLine: 0 },
  ],
  [{ left: '1' }, undefined],
  [undefined, undefined],
])('reads the indents of %o', (state, expected) => {
  // Inches are converted at 2540 units each, and a decimal comma counts as a point: "0,5" becomes
  // 1270. A state that lacks some of its parts gives undefined, not zeros.
  expect(readIndents(state)).toEqual(expected);
});

test.each([
  [2540, '2.5 cm'],
  [3000, '3 cm'],
  [-400, '-0.4 cm'],
  [-10, '0 cm'],
])('writes %d as "%s"', (length, text) => {
  // A small negative length must not come out as "-0 cm".
  expect(writeCentimetres(length)).toBe(text);
});

test('the nearest tab stop within reach is hit, and of two equally near ones the first', () => {
  const markers = [50, 70, 200].map((center) => ({
    tabStopLocation: { left: center - 10, center, right: center + 10 },
  }));
  // 60 is equally far from 50 and 70, so the first wins, while 61 is nearer to 70. 89 still hits
  // although the marker ends at 80, but 95 is too far and gives -1.
  const hits = [60, 61, 89, 95, 185].map((x) => markers.indexOf(findTabStop(markers, x)!));
  expect(hits).toEqual([0, 1, 1, -1, 2]);
});

test.each([
  ['.mivo-ruler-drag.mivo-ruler-right', -50, 'RulerChangeState', 'Margin2', 50 / 600],
  ['.mivo-ruler-drag.mivo-ruler-left', -50, 'RulerChangeState', 'Margin1', -50 / 600],
  ['.mivo-ruler-drag.mivo-ruler-left', 0, 'RulerChangeState', 'Margin1', 0],
  ['#qo-fline-marker', -10, 'ParagraphChangeState', 'FirstLineIndent', -10 / 600],
  ['#qo-pstart-marker', 10, 'ParagraphChangeState', 'LeftParaIndent', 1000 / 15875 + 10 / 600],
  ['#qo-pend-marker', -10, 'ParagraphChangeState', 'RightParaIndent', 10 / 600],
])('dragging %s by %d pixels sends %s with %s', (selector, distance, command, name, value) => {
  // The expected values are fractions of the page's width, hence the division by 600. The start
  // indent already has 1000 of 15875 before the 10 pixels are added.
  const { drag } = openRuler();
  // The empty default lets a missing command fail at the pattern below instead of throwing.
  const [message = '', ...others] = drag(selector, distance);
  expect(others).toEqual([]);
  expect(message).toMatch(new RegExp(`^vyn .vyn:${command} `));
  const parameter = JSON.parse(message.slice(message.indexOf('{')))[name];
  // Three digits allow a difference of 0.0005, about 0.3 pixels on this page.
  expect(parameter).toEqual({ type: 'string', value: expect.closeTo(value, 3) });
});

test('a mere click on an indent changes nothing, and neither does who only reads', () => {
  const { map, drag, press, release, root, withdrawPermission } = openRuler();
  expect(drag('#qo-pstart-marker', 0)).toEqual([]);
  // On zoomed pages, only some events tell fractions.
  press('#qo-pstart-marker', 160.6);
  // The release is 0.6 pixels from the press. Less than one pixel counts as a click, so no indent
  // is sent.
  expect(release(0)).toEqual([]);
  withdrawPermission();
  const handle = root.querySelector('.mivo-ruler-drag')!;
  handle.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'mouse' }));
  expect(map.rulerActive).toBe(false);
});

test('another list of tab stops ends a drag without a command', () => {
  const { map, root, press, move, release, drag } = openRuler();
  const tell = (...positions: number[]): void =>
    map.fire('tabstoplistupdate', { tabstops: positions.map((position) => ({ position, type: '0' })) });
  tell(1000, 5000);
  const strip = '.mivo-ruler-tabstopcontainer';
  expect(drag(strip, 0)).toEqual([]);
  expect(drag(strip, 30)).toEqual([expect.stringMatching(/^vyn .vyn:ChangeTabStop \{"Index":.*"value":0\}/)]);

  // The core has refused that.
  tell(1000, 5000);
  // The mouse may leave the strip and come back, but a tab stop that is dropped elsewhere stays where it was.
  const { left } = root.querySelector(strip)!.firstElementChild!.getBoundingClientRect();
  // Asks for the element each time, because a redraw may have replaced it.
  const leftNow = (): number => root.querySelector(strip)!.firstElementChild!.getBoundingClientRect().left;
  press(strip);
  move(20, 12);
  expect(leftNow()).toBeCloseTo(left + 20);
  move(20, 60);
  expect(leftNow()).toBeCloseTo(left);
  move(30, 12);
  // The same list is no reason to stop.
  tell(1000, 5000);
  expect(leftNow()).toBeCloseTo(left + 30);
  // Released at a height of 60, outside the strip, so the tab stop is not moved.
  expect(release(30, 60)).toEqual([]);

  press(strip);
  tell(5000);
  // If the earlier drag were still alive, this release would end it as well, and its command would
  // show up here.
  expect(drag('.mivo-ruler-breakcontainer', 30)).toEqual([]);
  // The list can also come as an empty string, which must clear the strip.
  map.fire('tabstoplistupdate', { tabstops: '' });
  expect(root.querySelector(strip)!.children).toHaveLength(0);
});

test('a margin stays with the pointer when somebody else moves it, too', () => {
  const { map, root, press, move, release } = openRuler();
  const handle = root.querySelector<HTMLElement>('.mivo-ruler-drag.mivo-ruler-left')!;
  const width = handle.offsetWidth;
  press('.mivo-ruler-drag.mivo-ruler-left');
  move(30);
  // The left margin grows by 2000, while `margin2` shrinks by as much, so their sum stays 13875.
  map.fire('rulerupdate', { ...margins, leftOffset: '4000', margin2: '9875' });
  expect(handle.offsetWidth).toBe(width + 30);
  const [message = ''] = release(30);
  const { value } = JSON.parse(message.slice(message.indexOf('{'))).Margin1;
  // The pointer went 30 pixels, but the core's margin has meanwhile grown by 2000 * 600 / 15875 =
  // 75.6. What is left to tell is 30 - 75.6 = -45.6 pixels, again as a fraction of the page.
  expect(value).toBeCloseTo((30 - (2000 * 600) / 15875) / 600);
});

test.each(['.mivo-ruler-drag.mivo-ruler-left', '#qo-pend-marker'])(
  'who may no longer edit has not dragged %s',
  (selector) => {
    const { map, press, move, release, withdrawPermission } = openRuler();
    press(selector);
    move(30);
    withdrawPermission();
    // The drag has to end with the loss of permission itself, before any release.
    expect(map.rulerActive).toBe(false);
    expect(release(30)).toEqual([]);
  },
);

test('a mouse that was released unseen has dropped the indent where it was last seen', () => {
  const { press, move } = openRuler();
  // No release follows that would collect the messages, so the socket is watched directly.
  const send = vi.spyOn(app.socket!, 'sendMessage');
  press('#qo-pend-marker');
  move(-30);
  // No button is held in this move, so its place is ignored: the result is 30 / 600, not 200 /
  // 600.
  move(-200, 300, 0);
  const [message = ''] = send.mock.lastCall as [string];
  expect(JSON.parse(message.slice(message.indexOf('{'))).RightParaIndent.value).toBeCloseTo(30 / 600);
});

test('the ruler shows the page with the caret, also where it is wider than the first', () => {
  const { map, root, receive } = openRuler();
  receive(`${status}1500,0,9000,15000;0,15300,12000,9000`);
  const face = root.querySelector<HTMLElement>('.mivo-ruler-face')!;
  // The second page is 12000 twips wide, which is 21167 hundredths of a millimetre or 800 pixels.
  // The face has to follow it, and go back to 600 for the first page.
  map.fire('rulerupdate', { ...margins, pageWidth: '21167' });
  expect(face.offsetWidth).toBe(800);
  map.fire('rulerupdate', margins);
  expect(face.offsetWidth).toBe(600);
});
