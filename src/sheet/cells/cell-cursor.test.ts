/*
 * Checks where the sheet's view scrolls, and what else changes, when the core tells of the cell
 * cursor, the caret or a selection. A test opens its sheet with openCells, feeds it the core's
 * messages as text, in twips, and mostly compares the scroll position in pixels. What the user did
 * just before decides whether the view follows, so a key or click has to be posted ahead of the
 * news that answers it. The last test instead hands mouse events straight to the marker for
 * filling cells.
 */
import { expect, test, vi } from 'vitest';
import { VYNKey, VYNModifier } from '../../channel/key-codes';
import { openTestSheet, type TestSheet } from '../test-sheet';

const enter = 1280;

/** Cells of the usual size: 1280 by 256 twips, which are 85 by 17 pixels. */
const cursorAt = (column: number, row: number): string =>
  `cellcursor: ${column * 1280}, ${row * 256}, 1279, 255, ${column}, ${row}`;

/**
 * The same caret is given twice: in the document, and relative to the start of its row. For row 2
 * the rectangle begins at 2 * 256 + 10 = 522, the reference point is 512, and the relative
 * rectangle keeps the 10.
 */
const caretAt = (row: number, x = 20): string =>
  `invalidatecursor: {"viewId":"0","rectangle":"${x}, ${row * 256 + 10}, 0, 200","relrect":"${x}, 10, 0, 200","refpoint":"0, ${row * 256}"}`;

interface OpenCells extends TestSheet {
  scrolled(): [x: number, y: number];
  /** What the core tells at once. */
  receiveTogether(...messages: string[]): void;
  /** A key that the core is about to hear. */
  press(key: number, charCode?: number): void;
}

/**
 * The geometry comes before the first cursor. As the cursor already stands at 0, 0, a test that
 * tells this cell again tells of no move.
 */
function openCells(): OpenCells {
  const sheet = openTestSheet();
  sheet.receiveGeometry();
  sheet.receive(cursorAt(0, 0));
  const scrolled = (): [number, number] => {
    const { x, y } = sheet.map.getPixelBounds().min;
    return [x, y];
  };
  const { sections } = sheet.layer.painter;
  // Drawing pauses until the whole batch has been received, so the view has to settle on one place
  // for all of it. Plain receive calls do not hold drawing back in this way.
  const receiveTogether = (...messages: string[]): void => {
    sections.pauseDrawing();
    sheet.receive(...messages);
    sections.resumeDrawing(true);
  };
  const press = (key: number, charCode = 0): void => {
    sheet.layer.inputForwarding.postKey('input', charCode, key);
    // What the key made the sheet send is taken off the socket and noted as delivered, as the real
    // connection is not there to do it.
    for (const message of sheet.socket.take()) sheet.socket.delivery.note(message);
  };
  return { ...sheet, scrolled, receiveTogether, press };
}

test('the cell cursor is known in all units, and to nobody who may not edit', () => {
  const { map, layer, receive, scrolled } = openCells();
  receive(cursorAt(2, 3));
  // Column 2 begins at 2 * 85 = 170 pixels and row 3 at 3 * 17 = 51.
  expect(layer.cells.cursor.corePixels!.toRectangle()).toEqual([170, 51, 85, 17]);
  expect(app.file.tabulo.cellCursor).toMatchObject({ address: [2, 3], visible: true });
  map.options.permission = 'view';
  receive(cursorAt(20, 60));
  expect([layer.cells.cursor.cell.x, layer.cells.cursor.corePixels]).toEqual([-1, undefined]);
  expect(app.file.tabulo.cellCursor.visible).toBe(false);
  // The core has no reason to tell it again.
  map.options.permission = 'edit';
  // Column 20 was told while only viewing was allowed, and was kept back. The event has to bring
  // it out again without another message.
  map.fire('updatepermission', { perm: 'edit' });
  expect(layer.cells.cursor.cell.x).toBe(20);
  // Who begins to edit goes on with what is in sight.
  expect(scrolled()).toEqual([0, 0]);
});

test('the frame goes along with its cell in a zoom, also where only an answer has told of it', () => {
  const { map, layer, receive } = openCells();
  // The same place as cursorAt(2, 3), but in the answer to a command. No cellcursor message names
  // this cell, so the zoom has to find its new rectangle without one.
  receive('commandvalues: {"commandName":".vyn:CellCursor","commandValues":"2560, 768, 1279, 255, 2, 3"}');
  map.setZoom(12);
  expect(layer.cells.cursor.corePixels).toEqual(layer.sheetGeometry!.getCellRect(2, 3));
});

test('the view follows the cursor to a cell that is not wholly in sight, and only once', () => {
  const { map, receive, scrolled } = openCells();
  const { x: width, y: height } = map.getSize();
  receive(cursorAt(20, 60));
  // A quarter of the cell shows what comes next.
  const there = [Math.round(21 * 85 - width + 85 / 4), Math.round(61 * 17 - height + 17 / 4)];
  // The far edges of the cell are at 21 * 85 = 1785 and 61 * 17 = 1037 pixels. Less the size of
  // the view, that just shows the cell, and the quarters add 21.25 and 4.25 before rounding.
  expect(scrolled()).toEqual(there);
  map.fire('scrollto', { x: 0, y: 0 });
  receive(cursorAt(20, 60));
  expect(scrolled()).toEqual([0, 0]);
  receive(cursorAt(20, 61));
  receive(cursorAt(0, 0));
  expect(scrolled()).toEqual([0, 0]);
});

test('who goes to another cell by keyboard follows nobody any more', () => {
  const { map, layer, receive } = openCells();
  map.lastActionByUser = true;
  map.setFollowing(true, 1);
  receive(cursorAt(0, 1));
  expect(layer.followedViewId).toBe(1);
  // The flag was also set before the following began, and that did not end it. Only a move with
  // the flag set anew does.
  map.lastActionByUser = true;
  receive(cursorAt(0, 2));
  expect([layer.following, layer.followedViewId]).toEqual([undefined, -1]);
});

test('who has scrolled away reads on there when others move the cells, and comes back with a key', () => {
  const { map, receive, press, scrolled } = openCells();
  const select = (firstRow: number): void =>
    receive(`cellselectionarea: 0, ${firstRow * 256}, 1279, ${3 * 256 - 1}`);
  select(3);
  map.fire('scrollto', { x: 0, y: 1500 });
  receive(cursorAt(0, 2));
  // The three selected rows move up by one, as if a row above them had gone. No key was pressed,
  // so the view has to stay at 1500.
  select(2);
  expect(scrolled()).toEqual([0, 1500]);
  press(VYNKey.DOWN);
  receive(cursorAt(0, 3));
  // Row 3 begins at 51 pixels, so a smaller scroll position leaves its upper edge in sight.
  expect(scrolled()[1]).toBeLessThan(3 * 17);
});

test('a clicked cell stays under the pointer, and comes wholly into sight once one writes in it', () => {
  const { map, layer, receive, receiveTogether, scrolled } = openCells();
  map.isCursorVisible = true;
  // The first row that does not fit wholly. In a view 600 pixels high this is row 35, which
  // reaches from 595 to 612.
  const lastRow = Math.floor(map.getSize().y / 17);
  const isWriting = 'statechanged: .vyn:InsertMode=true';
  // In whichever order the core tells it.
  for (const news of [
    [[isWriting, caretAt(lastRow)]],
    [[caretAt(lastRow)], [isWriting]],
    [[caretAt(lastRow)]],
    [[isWriting]],
  ]) {
    // Every round starts anew, with no writing, cursor and caret in the first row, and nothing
    // scrolled. Otherwise the row would already be in sight from the round before.
    receive('statechanged: .vyn:InsertMode=', cursorAt(0, 0), caretAt(0));
    map.fire('scrollto', { x: 0, y: 0 });
    map.getContainer().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    layer.inputForwarding.postMouse('buttondown', { x: 20, y: lastRow * 256 });
    // It is held for a second click.
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Control' }));
    receive(cursorAt(0, lastRow));
    expect(scrolled()).toEqual([0, 0]);
    for (const batch of news) receiveTogether(...batch);
    expect(scrolled()[1]).toBeGreaterThan(0);
    // Less than two rows, so the view moves just far enough to show the row and does not jump to
    // put it elsewhere.
    expect(scrolled()[1]).toBeLessThan(2 * 17);
  }
});

// The column is how far the text reaches from column 8. The place is where the view must be after
// Enter; without one, it must stay where the text has led it. The last function acts between
// writing and Enter.
test.each<[what: string, column: number, place?: [x: number, y: number], goOn?: (sheet: OpenCells) => void]>([
  ['long text leads the view on until it is entered', 12, [0, 0]],
  [
    'long text leaves the view where one has scrolled meanwhile',
    12,
    [300, 0],
    ({ map }) => map.fire('scrollto', { x: 300, y: 0 }),
  ],
  ['name gets a little more room, also for the next one', 10],
])('a %s', (_what, column, place, goOn) => {
  const sheet = openCells();
  const { map, receive, press, scrolled } = sheet;
  map.isCursorVisible = true;
  press(VYNKey.DOWN);
  receive(cursorAt(8, 1));
  press(0, 97);
  // The first caret is in the cell itself, at 8 * 1280 = 10240 twips. The second is where the text
  // has grown to, such as 12 * 1280 = 15360.
  receive(caretAt(1, 8 * 1280), caretAt(1, column * 1280));
  const led = scrolled();
  expect(led[0]).toBeGreaterThan(0);
  goOn?.(sheet);
  press(enter, 13);
  receive(cursorAt(8, 2));
  expect(scrolled()).toEqual(place ?? led);
});

test('Ctrl+Home leads to the start, also from a cell that is frozen there', () => {
  const { map, receive, press, scrolled } = openCells();
  receive('statechanged: .vyn:FreezePanesColumn=1', 'statechanged: .vyn:FreezePanesRow=1');
  map.fire('scrollto', { x: 500, y: 1500 });
  press(VYNKey.HOME);
  expect(scrolled()).toEqual([500, 1500]);
  // The cursor has been at 0, 0 since the sheet was opened, so no news of a move can be waited
  // for. The key itself has to scroll the view.
  press(VYNKey.HOME | VYNModifier.CTRL);
  expect(scrolled()).toEqual([0, 0]);
  // On a slow line, the news of what one did before comes later.
  receive(cursorAt(20, 60));
  receive(cursorAt(0, 0));
  expect(scrolled()).toEqual([0, 0]);
  // Who then writes one cell below the other goes on from there.
  press(enter, 13);
  receive(cursorAt(0, 60));
  expect(scrolled()[1]).toBeGreaterThan(0);
});

test.each([
  ['goes to the start once the core has closed its cell', 'cursorvisible: false', [0, 0]],
  ['stays at its cell while that is open', 'cursorvisible: true', [500, 1500]],
])('after Ctrl+Home right behind a figure, the view %s', async (_what, news, expected) => {
  const { map, socket, receive, press, scrolled } = openCells();
  receive('statechanged: .vyn:FreezePanesColumn=1', 'statechanged: .vyn:FreezePanesRow=1');
  map.isCursorVisible = true;
  map.fire('scrollto', { x: 500, y: 1500 });
  // The mock keeps the callback from running by itself, so the test can let the news about the
  // open cell come in first.
  const whenTold = vi.spyOn(socket.delivery, 'whenTold').mockReturnValue();
  press(VYNKey.HOME | VYNModifier.CTRL);
  // Lets waiting promise callbacks run before the news arrives.
  await Promise.resolve();
  receive(news);
  whenTold.mock.lastCall![0]();
  expect(scrolled()).toEqual(expected);
});

test('what the core tells at once shows the last cell, as close as the others', () => {
  const { map, receive, receiveTogether, scrolled } = openCells();
  map.isCursorVisible = true;
  receiveTogether(cursorAt(0, 60), cursorAt(0, 0));
  expect(scrolled()).toEqual([0, 0]);
  receive(caretAt(1));
  const row = Math.floor(map.getSize().y / 17);
  // In either order.
  for (const news of [
    [cursorAt(0, row), caretAt(row)],
    [caretAt(row + 1), cursorAt(0, row + 1)],
  ]) {
    // Takes only the vertical position. The second round uses the next row, because the first has
    // already brought its own into sight.
    const { 1: before } = scrolled();
    receiveTogether(...news);
    expect(scrolled()[1]).toBeGreaterThan(before);
    expect(scrolled()[1]).toBeLessThan(before + 2 * 17);
  }
});

test('a selection is followed where keys lead its end, but not to the end of whole columns', () => {
  const { map, layer, receive, press, scrolled } = openCells();
  const select = (rows: number): void => receive(`cellselectionarea: 0, 0, 1279, ${rows * 256 - 1}`);
  press(VYNKey.DOWN | VYNModifier.SHIFT | VYNModifier.CTRL);
  select(60);
  const [, y] = scrolled();
  // The lower edge of 60 rows is at 1020 pixels, and half a row, 8.5 pixels, is left below it.
  expect(y).toBe(Math.round(60 * 17 - map.getSize().y + 17 / 2));
  select(50);
  expect(scrolled()).toEqual([0, y]);
  // Also as it gets smaller, up to a single cell.
  select(20);
  // Row 19 is now the end and lies above the view. It begins at 323 pixels, and half a row above
  // it gives 314.5, rounded to 315.
  expect(scrolled()[1]).toBe(Math.round(19 * 17 - 17 / 2));
  receive('cellselectionarea: EMPTY');
  expect(scrolled()).toEqual([0, 0]);
  // Some cores tell the last cell first.
  const lastRow = layer.sheetGeometry!.rows.getMaxIndex();
  receive(`textselectionend: 0, ${lastRow * 256}, 1279, 255`);
  expect(scrolled()).toEqual([0, 0]);
  select(1_000_000);
  expect(scrolled()).toEqual([0, 0]);
});

test('the view goes one way with a selection that grows, also from a cell that is wider than the view', () => {
  const { receive, press, scrolled } = openCells();
  receive('cellcursor: 0, 0, 14999, 255, 0, 0');
  // The cell is 15000 twips wide, and each key adds a column of 1280: 16280, 17560 and so on.
  const places = [1, 2, 3, 4].map((count) => {
    press(VYNKey.RIGHT | VYNModifier.SHIFT);
    receive(`cellselectionarea: 0, 0, ${15_000 + count * 1280 - 1}, 255`);
    return scrolled()[0];
  });
  expect(places[0]).toBeGreaterThan(0);
  // Equal neighbours pass as well; only a step back to the left fails. The sorted list is a copy,
  // so the places keep their order.
  expect(places).toEqual(places.toSorted((one, other) => one - other));
});

test.each([
  ['a larger font', 'vyn .vyn:FontHeight {"FontHeight.Height":{"type":"float","value":"20"}}'],
  ["a colleague's new row", undefined],
  ['what is pasted', 'paste mimetype=text/plain'],
])('the view stays when %s moves the far end of a selection', (_what, message) => {
  const { map, socket, receive, press, scrolled } = openCells();
  receive(cursorAt(0, 59));
  press(VYNKey.UP | VYNModifier.SHIFT | VYNModifier.CTRL);
  receive(`cellselectionarea: 0, 0, 1279, ${60 * 256 - 1}`);
  expect(scrolled()).toEqual([0, 0]);
  if (message) socket.sendMessage(message);
  else vi.spyOn(map, 'isNewsOfOthers', 'get').mockReturnValue(true);
  // The keys led the upper end, but now the lower one moves, from 60 rows to 61. Following it
  // would take the view away from the top.
  receive(`cellselectionarea: 0, 0, 1279, ${61 * 256 - 1}`);
  expect(scrolled()).toEqual([0, 0]);
});

test('what one selects by keys is followed up to the first row below the frozen ones', () => {
  const { map, receive, press, scrolled } = openCells();
  receive('statechanged: .vyn:FreezePanesColumn=0', 'statechanged: .vyn:FreezePanesRow=2');
  const select = (first: number, last: number): void => {
    press(VYNKey.UP | VYNModifier.SHIFT);
    receive(`cellselectionarea: 0, ${first * 256}, 1279, ${(last + 1 - first) * 256 - 1}`);
  };
  receive(cursorAt(0, 60));
  map.fire('scrollto', { x: 0, y: 800 });
  // It would be the first row in sight, if the frozen ones did not cover it.
  select(48, 60);
  // Row 48 begins at 816 pixels, in sight at 800 but for the two frozen rows, which cover 34. It
  // comes clear of them at 782 or less, and the 700 below rules out a jump to the start.
  expect(scrolled()[1]).toBeLessThanOrEqual((48 - 2) * 17);
  expect(scrolled()[1]).toBeGreaterThan(700);
  select(0, 60);
  expect(scrolled()).toEqual([0, 0]);
  // What is all frozen leaves the others where they are.
  receive(cursorAt(0, 0), 'cellselectionarea: EMPTY');
  map.fire('scrollto', { x: 0, y: 800 });
  select(0, 1);
  expect(scrolled()).toEqual([0, 800]);
  // Row 2 is the first that scrolls, so one row more than before is enough to bring the view back.
  select(0, 2);
  expect(scrolled()).toEqual([0, 0]);
});

test('only a cursor that moves takes the keyboard back from the formula bar, and the input help away', () => {
  const { map, receive } = openCells();
  const gotFocus = vi.fn();
  map.on('editorgotfocus', gotFocus);
  vi.spyOn(map, 'editorHasFocus').mockReturnValue(false);
  // The cursor is told again at the cell where it already is, which must neither take the focus
  // nor close the help.
  receive('validityinputhelp: {"title":"<b>Month</b>","content":"One of twelve"}', cursorAt(0, 0));
  // The tags have to show up as text, which proves that the title is not read as markup.
  expect(document.getElementById('input-help-title')!.textContent).toBe('<b>Month</b>');
  expect(gotFocus).not.toHaveBeenCalled();
  receive(cursorAt(0, 1));
  expect(document.getElementById('input-help-title')).toBeNull();
  expect(gotFocus).toHaveBeenCalledOnce();
});

test('who writes in a cell reaches what lies over its corner, and not the marker for filling cells', () => {
  const { map, layer } = openCells();
  const marker = layer.cells.autoFill!;
  // Counts how often the marker keeps an event to itself. A drag that starts gives 2, one for the
  // press and one for the release. While the caret is visible no drag starts, so the release is
  // let through too.
  const press = (): number => {
    const event = new MouseEvent('mousedown');
    const kept = vi.spyOn(event, 'stopPropagation');
    marker.onMouseDown([1, 1], event);
    marker.onMouseUp([1, 1], event);
    return kept.mock.calls.length;
  };
  map.isCursorVisible = true;
  expect(press()).toBe(0);
  map.isCursorVisible = false;
  expect(press()).toBe(2);
});
