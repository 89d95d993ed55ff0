/*
 * Drives the column and row headers of a test sheet with mouse events on the canvas and compares
 * the messages that then wait in its socket, word for word. openHeaders sets up the sheet, puts
 * the cell cursor in A1 and returns helpers that turn points of a section into events. News from
 * the core is played in with receive. Reading the sent messages also takes them away, so a second
 * look shows only what has come since the first. Other tests ask the sections directly what lies
 * at a point or which entry is marked.
 */
import { expect, test, vi } from 'vitest';
import type { Pair } from '../../canvas/canvas-section';
import type { MenuMapEntry } from '../../dialogs/menu-tree';
import { openTestSheet } from '../test-sheet';
import { columnLetters } from '../../base/cell-address';
import { readGradient } from './header-look';
import '../../../page/styles/sheet-headers.css';

type Geometry = Parameters<ReturnType<typeof openTestSheet>['receiveGeometry']>[0];

/** Columns of 85 pixels and rows of 17, with the cell cursor in A1. */
function openHeaders(geometry?: Geometry, statusFields = '') {
  vi.stubGlobal('_VYN', (command: string) => command);
  const sheet = openTestSheet(statusFields);
  const { layer, socket } = sheet;
  sheet.receiveGeometry(geometry);
  // The last two of the first four numbers are one less than the cell is wide and high. So a
  // column counts 1280 and a row 256 in these messages, the steps in which the selections further
  // down are written too.
  sheet.receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  // Drops what opening the sheet has sent, so that the tests see only the messages of their own
  // deeds.
  socket.take();
  const container = layer.painter.sections;
  const columns = container.getSectionWithName('column header')!;
  const rows = container.getSectionWithName('row header')!;
  const fire = (type: string, [x, y]: Pair, options: MouseEventInit = {}): void => {
    const { left, top } = container.canvas.getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y, bubbles: true, cancelable: true };
    container.canvas.dispatchEvent(new MouseEvent(type, { ...place, ...options }));
  };
  // Keeps the order in which a browser tells of a press. The move comes before the button, as the
  // header has to know the entry below the pointer, and the click comes after the release, also
  // when the pointer was dragged.
  const press = (from: Pair, to: Pair, options?: MouseEventInit): void => {
    fire('mouseenter', from);
    fire('mousemove', from);
    fire('mousedown', from, options);
    // Compares the arrays themselves, not their numbers. A click hands over the same array twice
    // and so makes no move in between, while a drag builds two and thus moves even over a distance
    // of 0.
    if (to !== from) fire('mousemove', to, { buttons: 1 });
    fire('mouseup', to, options);
    fire('click', to, options);
  };
  return {
    ...{ ...sheet, container, columns, rows, fire },
    /** Points are those of a section. */
    click: ({ myTopLeft: [left, top] }: { myTopLeft: Pair }, [x, y]: Pair, options?: MouseEventInit) => {
      const point: Pair = [left + x, top + y];
      press(point, point, options);
    },
    drag: ({ myTopLeft: [left, top] }: { myTopLeft: Pair }, [x, y]: Pair, [dx, dy]: Pair) =>
      press([left + x, top + y], [left + x + dx, top + y + dy]),
    sent: () => socket.take().filter((message) => /^(vyn|outlinestate)/.test(message)),
    // Ten columns of 85 pixels fit into the width given here.
    scrollTo: (x: number, y: number) => container.setDocumentBounds([x, y, x + 850, y + 480]),
  };
}

// Columns are counted from 1 here, unlike the indices of the header entries, which begin at 0.
// With 26 names of one letter and 676 of two, 702 is the last before a third letter is needed, and
// 0 has no name.
test.each([
  [1, 'A'],
  [26, 'Z'],
  [27, 'AA'],
  [52, 'AZ'],
  [702, 'ZZ'],
  [703, 'AAA'],
  [1024, 'AMJ'],
  [16_384, 'XFD'],
  [0, ''],
])('column %i is called "%s"', (column, letters) => {
  expect(columnLetters(column)).toBe(letters);
});

// Two colours are filled up to three by repeating the last one, and without a gradient three fixed
// ones take their place.
test.each([
  ['linear-gradient(rgb(1, 2, 3), rgb(4, 5, 6))', ['rgb(1, 2, 3)', 'rgb(4, 5, 6)', 'rgb(4, 5, 6)']],
  ['none', ['#3465A4', '#729FCF', '#004586']],
])('a style sheet that says "%s" still gives three colours', (image, colors) => {
  expect(readGradient(image)).toEqual(colors);
});

test('frozen columns stay while the others scroll', () => {
  const { columns, receive, scrollTo } = openHeaders();
  receive('statechanged: .vyn:FreezePanesColumn=2', 'statechanged: .vyn:FreezePanesRow=0');
  // The scrolled ones begin at 170, in the middle of column F.
  scrollTo(300, 0);
  const indexAt = (x: number) => columns.entryAtPoint([x, 5])?.entry.index;
  // Two frozen columns fill 0 to 169. At 170 the sheet shows what lies at 300 + 170 = 470, which
  // is inside column 5, from 425 to 510. That one ends at 510 - 300 = 210 on the screen, so 40 of
  // its 85 pixels are left and 211 is already in column 6.
  expect([indexAt(0), indexAt(100), indexAt(170), indexAt(211)]).toEqual([0, 1, 5, 6]);
  expect(columns.headerInfo.getElementData(5)).toMatchObject({ pos: 210, size: 40, origsize: 85 });
  // The columns 2 to 4 are scrolled out of sight, so the next one after the last frozen column is
  // the first in view behind it.
  expect(columns.headerInfo.getNextIndex(1)).toBe(5);
});

test('no column is marked as long as nobody knows where the user is', () => {
  const { map, columns } = openHeaders();
  const isMarked = (): boolean | undefined => {
    // Makes the header's stored entries stale. Without it, drawing would use the old ones, and a
    // change of isPlaceless would not show.
    map.fire('userplace');
    columns.onDraw();
    return columns.headerInfo.getElementData(0)?.isCurrent;
  };
  const isPlaceless = vi.spyOn(map.textInput, 'isPlaceless', 'get').mockReturnValue(true);
  expect(isMarked()).toBe(false);
  isPlaceless.mockReturnValue(false);
  expect(isMarked()).toBe(true);
});

test('the column below a resting pointer is another one while the sheet zooms', () => {
  const { map, layer, columns, fire } = openHeaders();
  const [left, top] = columns.myTopLeft;
  // Points at the middle of column 2. No further event follows, so what changes later comes from
  // drawing alone: while the zoom is under way, the entries are worked out anew each time, and the
  // resting pointer is looked up among them.
  for (const type of ['mouseenter', 'mousemove']) fire(type, [left + 2.5 * 85, top + 5]);
  expect(columns.mouseOverEntry).toMatchObject({ index: 2, isOver: true });
  layer.painter.zoomStep(map.getZoom() + 4, { lat: 0, lng: 0 });
  columns.onDraw();
  expect(columns.mouseOverEntry).toMatchObject({ index: 1, isOver: true });
});

test('a finger that has left leaves no entry marked', () => {
  const { columns, click } = openHeaders();
  vi.stubGlobal('mode', { ...mode, isDesktop: () => false });
  click(columns, [100, 5]);
  // The entry itself is kept, since the click and the menu still need to know which one was meant.
  // Only its mark is missing.
  expect(columns.mouseOverEntry).toMatchObject({ index: 1, isOver: false });
});

test('a million hidden rows cost no more than one', () => {
  const { rows } = openHeaders({ rows: { hidden: '0:4 999990 999999 ' } });
  // The numbers in the string are the last rows of runs that are shown and hidden in turn: 0 to 4
  // are shown, 5 to 999990 are hidden. Five rows of 17 pixels end at 85, so 86 falls into the
  // first row after the gap.
  expect(rows.entryAtPoint([5, 5 * 17 + 1])?.entry.index).toBe(999_991);
  expect(rows.headerInfo.elements.size).toBeLessThan(40);
});

// Column C, with index 2, ends at 255 and can be held from 252 up to, but not including, 258. From
// 255 on the pointer is over the next column, yet the end is still that of C. Dragging by 30 makes
// 85 + 30 = 115. Where column 3 is hidden, it is the one that grows, from 0 to 30. The last number
// of a case counts from 1, as the command does.
test.each([
  ['the dragged one', [252, 5], 30, {}, '', 115, 3],
  ['the one before the edge, from behind it', [257, 5], 30, {}, '', 115, 3],
  [
    'a hidden one behind it, which comes back',
    [254, 5],
    30,
    { columns: { hidden: '0:2 3 1023 ' } },
    '',
    30,
    4,
  ],
  ['the dragged one, to the left in a sheet from right to left', [-253, 5], -30, {}, 'rtlparts=0', 115, 3],
  ['the same one there, from behind its edge', [-258, 5], -30, {}, 'rtlparts=0', 115, 3],
] as const)(
  'a drag gives another width to %s',
  (_name, [x, y], distance, geometry, status, pixels, column) => {
    const { columns, drag, sent } = openHeaders(geometry as Geometry, status);
    // A negative x counts from the right edge. Mirrored, -253 becomes position 252 and -258
    // becomes 257, the same two places as in a sheet from left to right.
    drag(columns, [x < 0 ? columns.size[0] + x : x, y], [distance, 0]);
    // A pixel is 15 twips, and 127/72 turns twips into hundredths of a millimetre, with a half
    // added: 115 pixels are 1725 twips and give about 3043.2.
    const width = { type: 'unsigned short', value: (pixels * 15 * 127 + 36) / 72 };
    const args = { ColumnWidth: width, Column: { type: 'unsigned short', value: column } };
    expect(sent()).toEqual([`vyn .vyn:ColumnWidth ${JSON.stringify(args)}`]);
  },
);

test('a click selects, also where one could drag, and adds with the keys held', () => {
  const { columns, rows, click, sent } = openHeaders();
  click(columns, [254, 5]);
  click(rows, [5, 20], { shiftKey: true, ctrlKey: true });
  // Here the indices count from 0, unlike in the command for the width. Shift is 4096 and Ctrl
  // 8192, which add up to 12288.
  expect(sent()).toEqual([
    'vyn .vyn:SelectColumn  {"Col":{"type":"unsigned short","value":2},"Modifier":{"type":"unsigned short","value":0}}',
    'vyn .vyn:SelectRow  {"Row":{"type":"long","value":1},"Modifier":{"type":"unsigned short","value":12288}}',
  ]);
});

test('who fits a column or row by a double click at its end stays in the same cell, unless it was selected', () => {
  const { columns, rows, click, fire, receive, sent } = openHeaders();
  const doubleClick = (header: typeof columns | typeof rows, [x, y]: Pair): string[] => {
    // The first click notes the cell to go back to. The second must not note it again, as the
    // column is already selected by then and no cell would be kept.
    for (const detail of [1, 2]) click(header, [x, y], { detail });
    const [left, top] = header.myTopLeft;
    fire('dblclick', [left + x, top + y], { detail: 2 });
    // Leaves the name of the command and, if the message ends with a text value, that value, as in
    // "GoToCell A1". Numbers are dropped.
    return sent().map((message) => message.replace(/^vyn \.vyn:(\w+).*?(?:"(\w+)"\}\})?$/, '$1 $2').trim());
  };
  const fitColumn = ['SelectColumn', 'SelectColumn', 'SelectColumn', 'SetOptimalColumnWidthDirect'];
  const fitRow = ['SelectRow', 'SelectRow', 'SelectRow', 'SetOptimalRowHeight'];
  expect(doubleClick(columns, [254, 5])).toEqual([...fitColumn, 'GoToCell A1']);
  expect(doubleClick(rows, [5, 50])).toEqual([...fitRow, 'GoToCell A1']);
  // Starts at 2560, two columns in, and is one column wide over the full height: the core says
  // that C is selected, so nothing is left to go back to.
  receive('textselection: 2560, 0, 1279, 255999999');
  expect(doubleClick(columns, [254, 5])).toEqual(fitColumn);
});

test('a drag selects from one to the other, also where the cursor’s row is too low for a grip', () => {
  const { rows, drag, sent } = openHeaders();
  // Row 0 has the cursor, but 17 pixels are not more than twice the 15 of a grip. With a grip, its
  // end would begin at 2 and a press at 8 would change the height. Without one it begins at 14, so
  // the drag selects from row 0 to 42, which is in row 2.
  drag(rows, [5, 8], [0, 2 * 17]);
  const row = (index: number, modifier: number): string =>
    `vyn .vyn:SelectRow  {"Row":{"type":"long","value":${index}},"Modifier":{"type":"unsigned short","value":${modifier}}}`;
  expect(sent()).toEqual([row(0, 0), row(2, 4096)]);
});

test('for readers, a click marks nothing as selected', () => {
  const { map, container, columns, click, sent } = openHeaders();
  map.options.permission = 'readonly';
  click(columns, [100, 5]);
  click(container.getSectionWithName('corner header')!, [5, 5]);
  expect([map.wholeColumnSelected, map.wholeRowSelected, sent()]).toEqual([false, false, []]);
});

const wholeSheet = '0, 0, 1310719, 255999999';
const columnsBtoC = '1280, 0, 2559, 255999999';

// The menu is that of column C, at 2 * 85 + 10. The second selection spans five columns but only
// one row, the third a single row from end to end. C counts as selected only if its full height
// is, and nothing but whole columns is selected with it.
test.each([
  ['is not selected', 'EMPTY', true],
  ['is only crossed by selected cells', '0, 1280, 6399, 255', true],
  ['is only crossed by a selected row', '0, 1280, 1310719, 255', true],
  ['is selected beside single cells', `${columnsBtoC}; 6400, 1280, 1279, 255`, true],
  ['is selected with its neighbour', columnsBtoC, false],
  ['is selected with everything else', wholeSheet, false],
])('the menu of a column that %s deletes the right columns', (_name, selection, isSelectedFirst) => {
  const { map, columns, receive, fire, sent } = openHeaders();
  const open = vi.fn();
  map.on('openmenu', open);
  receive(`textselection: ${selection}`);
  const [left, top] = columns.myTopLeft;
  const place: Pair = [left + 2 * 85 + 10, top + 5];
  for (const type of ['mouseenter', 'mousemove', 'contextmenu']) fire(type, place);
  const commands = () => sent().map((message) => message.split(' ')[1]);
  // Before one chooses anything, so that one sees what the menu is about.
  expect(commands()).toEqual(isSelectedFirst ? ['.vyn:SelectColumn'] : []);
  (open.mock.lastCall![0].menu['.vyn:DeleteColumns'] as MenuMapEntry).callback!();
  expect(commands()).toEqual(['.vyn:DeleteColumns']);
});

type Headers = ReturnType<typeof openHeaders>;

/**
 * Rows 2 to 4, for example, begin at 512 and reach 767 further, as the last number is one less
 * than the height.
 */
const rowsAt = (first: number, count: number): string =>
  `textselection: 0, ${256 * first}, 1310719, ${256 * count - 1}`;
/**
 * Goes from y 39 in row 2 to y 73 in row 4, so row 3, whose menu is opened later, is never pressed
 * itself.
 */
const dragOverThree = ({ rows, drag }: Headers): void => drag(rows, [5, 2 * 17 + 5], [0, 2 * 17]);
const addFifth = ({ rows, click }: Headers): void => click(rows, [5, 4 * 17 + 5], { ctrlKey: true });
const hear =
  (...messages: string[]) =>
  ({ receive }: Headers): void =>
    receive(...messages);
const send =
  (message: string) =>
  ({ socket }: Headers): void =>
    socket.sendMessage(message);
const goToCell = send('mouse type=buttondown x=600 y=100 count=1 buttons=1 modifier=0');
/**
 * The page is blocked only during the drag. It has to be free again afterwards, or the menu could
 * not select its row either.
 */
const dragInVain = (headers: Headers): void => {
  const isBlocked = vi.spyOn(headers.map.uiManager, 'isUIBlocked').mockReturnValue(true);
  dragOverThree(headers);
  isBlocked.mockReturnValue(false);
};
const clickRight = send('mouse type=buttondown x=600 y=600 count=1 buttons=4 modifier=0');
/**
 * Answers until nothing sent is still open, then stops the clock one second ahead. That decides
 * how news of other rows is taken: without this step, row 8 counts as a late answer and the
 * dragged rows still pass for selected, while with it, rows 5 to 7 count as what the core has
 * really selected.
 */
const seeWhatCameOfIt = ({ socket: { delivery } }: Headers): void => {
  delivery.ask();
  while (!delivery.isSettled) delivery.onPong();
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000);
};

// The rows are counted from 0, and the menu is that of the one with the number 3.
test.each([
  ['are selected', [dragOverThree], false],
  ['were selected after others that the core tells only now', [dragOverThree, hear(rowsAt(8, 1))], false],
  ['have lost their content since', [dragOverThree, send('key type=input char=0 key=1286\n')], false],
  ['are selected by a key beside told ones', [hear(rowsAt(2, 2)), addFifth], false],
  ['are selected with all else', [send('vyn .vyn:SelectAll')], false],
  [
    'are still selected after a right click on one of their cells',
    [dragOverThree, hear(rowsAt(2, 3)), clickRight, seeWhatCameOfIt],
    false,
  ],
  ['are not selected with all shapes', [send('vyn .vyn:SelectAll'), seeWhatCameOfIt], true],
  ['could not be selected while the page was blocked', [addFifth, dragInVain], true],
  ['were left for a cell', [dragOverThree, hear(rowsAt(2, 3)), goToCell], true],
  [
    'were left for a column',
    [dragOverThree, ({ columns, click }: Headers) => click(columns, [100, 5])],
    true,
  ],
  [
    'are not selected, as the core has selected others instead',
    [dragOverThree, hear(rowsAt(5, 3)), seeWhatCameOfIt],
    true,
  ],
  ['have been moved by others', [dragOverThree, hear(rowsAt(2, 3), rowsAt(4, 3))], true],
] as const)('the menu of a row knows at once that several %s', (_name, deeds, isSelectedFirst) => {
  const headers = openHeaders();
  const { socket, rows, fire, sent } = headers;
  // Tells the delivery of each message before it is put with the sent ones, so that deeds sent
  // straight through the socket count as much as those of the headers.
  vi.spyOn(socket, 'sendMessage').mockImplementation((message) => {
    socket.delivery.note(message);
    socket.sent.push(message);
  });
  for (const deed of deeds) deed(headers);
  // Throws away what the deeds have sent, so that only a selection made for the menu is counted.
  sent();
  const [left, top] = rows.myTopLeft;
  for (const type of ['mouseenter', 'mousemove', 'contextmenu']) fire(type, [left + 5, top + 3 * 17 + 5]);
  expect(sent().length).toBe(isSelectedFirst ? 1 : 0);
});

test('the menu key opens the menu of selected rows, and that of the cells otherwise', () => {
  const { map, layer } = openHeaders();
  const open = vi.fn();
  map.on('openmenu', open);
  expect(layer.sections.openHeaderMenu()).toBe(false);
  map.wholeRowSelected = true;
  expect(layer.sections.openHeaderMenu()).toBe(true);
  expect(open.mock.lastCall![0].menu).toHaveProperty(['.vyn:DeleteRows']);
});

test('only outline groups that one sees can be clicked', () => {
  // C to F, with D and E inside; then H to J, collapsed, with I inside.
  const groups = '2:4:0:1,7:3:1:1, 3:2:0:1,8:1:0:0, ';
  const { container, click, sent, receiveGeometry } = openHeaders({
    columns: { groups, hidden: '0:6 9 1023 ' },
  });
  const band = container.getSectionWithName('column group')!;
  expect(band.size[1]).toBe(40);
  container.drawSections();
  const start = 49;
  click(band, [start + 3 * 85 + 6, 20]);
  click(band, [start + 7 * 85, 20]);
  click(band, [start + 7 * 85, 7]);
  click(band, [20, 30]);
  expect(sent()).toEqual([
    'outlinestate type=column level=1 index=0 state=hidden',
    'outlinestate type=column level=0 index=1 state=visible',
    'outlinestate type=column level=2 index=-1 state=hidden',
  ]);
  // Without groups, there is no room for them either.
  receiveGeometry();
  expect([
    container.doesSectionExist('column group'),
    container.getSectionWithName('column header')!.myTopLeft,
  ]).toEqual([false, [49, 0]]);
});

test('outline groups of frozen rows stay with them', () => {
  const { container, receive, scrollTo, click, sent } = openHeaders({
    rows: { groups: '1:2:0:1,20:9:0:1, ' },
  });
  receive('statechanged: .vyn:FreezePanesColumn=0', 'statechanged: .vyn:FreezePanesRow=5');
  scrollTo(0, 170);
  container.drawSections();
  const band = container.getSectionWithName('row group')!;
  click(band, [7, 20 + 17 + 6]);
  // Row 20 lies at 340 in the sheet and, scrolled by 170, at 10 * 17 below the header. The box of
  // row 1 is frozen and stays at 17.
  click(band, [7, 20 + 10 * 17 + 6]);
  expect(sent()).toEqual([
    'outlinestate type=row level=0 index=0 state=hidden',
    'outlinestate type=row level=0 index=1 state=hidden',
  ]);
});

test('rows that are collapsed at the very start of a sheet have a box, until it scrolls away', () => {
  const { container, scrollTo, click, sent } = openHeaders({
    rows: { groups: '0:3:1:0, ', hidden: '1:2 999999 ' },
  });
  const band = container.getSectionWithName('row group')!;
  container.drawSections();
  click(band, [7, 20 + 6]);
  expect(sent()).toEqual(['outlinestate type=row level=0 index=0 state=visible']);
  // One row further, the start of the sheet is out of sight, and the same place no longer answers
  // a click.
  scrollTo(0, 17);
  container.drawSections();
  click(band, [7, 20 + 6]);
  expect(sent()).toEqual([]);
});
