/*
 * Feeds messages of the core to a sheet layer and checks what it asks for in return, which sheet
 * it selects and where the view ends up. Each case opens its own document with the sheets One, Two
 * and Three. Messages go in through receive, the places of rows and columns through
 * receiveGeometry, and socket.take hands out what has been sent since it was last called, so a
 * call without a check clears the way for the next one. The order of the messages matters: what
 * the core says counts for the sheet that it named last, and until arrive has ended the way to a
 * chosen sheet, a status that names another one does not change the selection.
 */
import { expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { arrive } from '../pages/test-way';
import { geometryReply } from './geometry/test-geometry';
import { openTestSheet, statusOf } from './test-sheet';

/**
 * What queryOf makes of { all: true }: both axes, then all four kinds of data, because no kind is
 * named. It is compared as text, so the order counts too.
 */
const everything = 'columns=1&rows=1&sizes=1&hidden=1&filtered=1&groups=1';
const geometryRequest = 'commandvalues command=.vyn:SheetGeometryData';

/** What was asked for about rows and columns: the words behind the question mark. */
function geometryRequests(messages: string[]): string[] {
  // The one character more that is cut off is the question mark. A request without a query gives
  // an empty text, which asks for everything of both axes.
  return messages
    .filter((message) => message.startsWith(geometryRequest))
    .map((message) => message.slice(geometryRequest.length + 1));
}

test('a sheet is asked for and drawn from its first cell cursor on', () => {
  const { socket, receive } = openTestSheet();
  expect(app.sectionContainer!.drawingAllowed()).toBe(false);
  const before = socket.take();
  expect(before.filter((message) => message.startsWith('tilecombine'))).toEqual([]);
  expect(before).toContain(
    'commandvalues command=.vyn:CellCursor?outputHeight=256&outputWidth=256&tileHeight=3840&tileWidth=3840',
  );
  // An empty cursor only starts the timer of three seconds. Drawing stays off until that ends or a
  // real cursor comes.
  receive('cellcursor: EMPTY');
  expect(app.sectionContainer!.drawingAllowed()).toBe(false);

  // The answer to the layer's own question counts as much as a cursor that the core tells unasked.
  // It ends the wait, asks for tiles and then turns drawing on.
  receive('commandvalues: {"commandName":".vyn:CellCursor","commandValues":"0, 0, 1280, 256, 0, 0"}');
  expect(app.sectionContainer!.drawingAllowed()).toBe(true);
  expect(socket.take().join()).toContain('tilecombine');
});

test('a sheet without a cell cursor is drawn a little later', () => {
  vi.useFakeTimers();
  const { receive } = openTestSheet();
  receive('commandvalues: {"commandName":".vyn:CellCursor","commandValues":"EMPTY"}');
  vi.advanceTimersByTime(2000);
  expect(app.sectionContainer!.drawingAllowed()).toBe(false);
  // With the 2000 before, this reaches the 3000 milliseconds of longestWaitForCursorMs.
  vi.advanceTimersByTime(1000);
  expect(app.sectionContainer!.drawingAllowed()).toBe(true);
  vi.useRealTimers();
});

test('a copy gets the formula that the cell has now, unless the host forbids copying', () => {
  const { map, receive } = openTestSheet();
  const clip = map.clipboard!;
  vi.spyOn(clip, 'setTextSelectionText').mockImplementation((text) => void (clip.cellInput = text));
  receive('cellformula: =A1<B1', 'celladdress: C1');
  expect(clip.cellInput).toBe('=A1<B1');
  // No address comes this time. The formula alone replaces the text, because cellInput is set
  // already, as when somebody else changes the cell that one is in.
  receive('cellformula: 5');
  expect(clip.cellInput).toBe('5');
  clip.clearSelection();
  // With nothing selected for copying, onCellFormula leaves the clipboard alone, and
  // onCellAddress, which would fill it, stops at DisableCopy.
  Object.assign(map.wopi, { DisableCopy: true });
  receive('cellformula: 6', 'celladdress: C2');
  expect(clip.cellInput).toBeUndefined();
});

test('the parts around the document hear of the sheets once for each status', () => {
  const { map, layer, receive } = openTestSheet();
  const heard = vi.fn();
  map.on('updateparts', heard);
  const status = statusOf(1, 'hiddenparts=2 rtlparts=1');
  // The second status equals lastStatusMessage and is dropped before its list is taken, so
  // updateparts fires once.
  receive(status, status);
  expect(heard).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      selectedPart: 1,
      partNames: ['One', 'Two', 'Three'],
      hiddenParts: [2],
      source: 'status',
    }),
  );
  expect([layer.hiddenSheets, layer.rtlParts]).toEqual([[2], [1]]);
  // A status that names no hidden or mirrored sheets means that there are none. The lists from the
  // status before must not linger.
  receive(statusOf(0));
  expect([layer.hiddenSheets, layer.rtlParts]).toEqual([[], []]);
});

test('rows and columns are asked for once at the start, and then as far as they have changed', () => {
  const { map, socket, layer, receive, receiveGeometry } = openTestSheet();
  // Nothing goes out for this call: there is no geometry yet, and the first question is still
  // under way. Only the one from the start is found below.
  layer.geometryUpdates.request();
  expect(geometryRequests(socket.take())).toEqual([everything]);
  // The answer was lost with the connection.
  map.fire('docloaded', { status: false });
  receive(statusOf(0));
  layer.geometryUpdates.request();
  expect(geometryRequests(socket.take())).toEqual(['']);

  receiveGeometry();
  receive(
    'invalidatesheetgeometry: rows',
    'invalidatesheetgeometry: columns sizes',
    'invalidatesheetgeometry:',
  );
  // An axis without a kind brings all four kinds, "columns sizes" only the sizes. No word at all
  // names no axis, so the query stays empty and everything is asked for.
  expect(geometryRequests(socket.take())).toEqual([
    'rows=1&sizes=1&hidden=1&filtered=1&groups=1',
    'columns=1&sizes=1',
    '',
  ]);
  // The core has gone to another sheet by itself.
  receive(statusOf(2));
  // The geometry is still that of sheet 0 while the status selects sheet 2. That difference alone
  // makes the layer ask again.
  expect(geometryRequests(socket.take())).toEqual(['']);
});

test('new sheets move no cells, however long the page takes to hear all that comes of them', () => {
  vi.useFakeTimers();
  const { map, socket, receive } = openTestSheet();
  // Settles the questions that are still open, so that the single pong further down answers the
  // one that the longer list makes the layer ask.
  while (socket.delivery.onPong());
  const onMove = vi.fn();
  map.on('cellsmoved', onMove);
  vi.advanceTimersByTime(1000);
  receive(`${statusOf(0).replace('parts=3', 'parts=4')}\nFour`);
  // After this second, the span of togetherMs is over. What still holds the event back is that the
  // core's last answer, toldMs, is older than the new list, listedMs.
  vi.advanceTimersByTime(1000);
  receive('invalidatesheetgeometry: all');
  expect(onMove).not.toHaveBeenCalled();
  // Now toldMs has caught up with listedMs, so the same message as before counts as a real move of
  // cells.
  socket.delivery.onPong();
  receive('invalidatesheetgeometry: all');
  expect(onMove).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

test('a refused first answer leaves room for a better one, which brings the headers', () => {
  const { layer, receiveGeometry } = openTestSheet();
  const hasHeaders = (): boolean => app.sectionContainer!.doesSectionExist('column header');
  // Without maxtiledrow the geometry is not usable. The layer then keeps neither it nor the text
  // of the answer and adds no headers, so the next answer starts from nothing.
  receiveGeometry({ ...geometryReply({}), maxtiledrow: undefined });
  expect([layer.sheetGeometry, hasHeaders()]).toEqual([undefined, false]);
  receiveGeometry();
  expect([layer.sheetGeometry?.getPart(), hasHeaders()]).toEqual([0, true]);
});

test('a sheet with the same sizes turns when it runs from right to left', () => {
  const { layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const header = app.sectionContainer!.getSectionWithName('row header')!;
  const [left] = header.myTopLeft;
  // The 0 is the number of the mirrored sheet, not a count of none. The same geometry is then
  // taken a second time only because the layout no longer fits the direction; otherwise onReply
  // would drop it as known.
  receive(statusOf(0, 'rtlparts=0'));
  receiveGeometry();
  expect([layer.isSheetRTL(), header.myTopLeft[0] > left + 500]).toEqual([true, true]);
  receive(statusOf(0));
  receiveGeometry();
  expect([layer.isSheetRTL(), header.myTopLeft[0]]).toEqual([false, left]);
});

test('outline groups get room only in a sheet that has some', () => {
  const { receiveGeometry } = openTestSheet();
  const groups = { groups: '0:5:0:1, ' };
  const bands = (): string[] =>
    ['corner group', 'row group', 'column group'].filter((name) =>
      app.sectionContainer!.doesSectionExist(name),
    );
  receiveGeometry({ rows: groups });
  // The corner lies where both bands meet, so groups on one axis alone do not bring it.
  expect(bands()).toEqual(['row group']);
  receiveGeometry({ rows: groups, columns: groups });
  expect(bands()).toEqual(['corner group', 'row group', 'column group']);
  // Every answer that is taken adds or removes the bands anew, so one without groups clears them
  // all.
  receiveGeometry();
  expect(bands()).toEqual([]);
});

// More than 1,000,000 rows count as whole columns, so 1,048,576 do and exactly 1,000,000 do not.
// Whole rows need a count equal to 1,024 or to all columns of the geometry.
test.each([
  ['Selected: 1,048,576 rows, 1 column', true, false],
  ['Selected: 1 row, 1,024 columns', false, true],
  ['Selected: 1,000,000 rows, 1 column', false, false],
  ['', false, false],
  ['Sum=5', true, true],
])('"%s" selects whole columns: %s, whole rows: %s', (state, isColumns, isRows) => {
  const { map } = openTestSheet();
  // Both begin as true to tell two cases apart: an empty state gives NaN for both counts and
  // clears them, while "Sum=5" is not about a selection and leaves them as they are.
  Object.assign(map, { wholeColumnSelected: true, wholeRowSelected: true });
  map.fire('commandstatechanged', { commandName: '.vyn:RowColSelCount', state });
  expect([map.wholeColumnSelected, map.wholeRowSelected]).toEqual([isColumns, isRows]);
});

test.each([
  ['letters have opened it', [], true],
  ['a click has led away from there', ['mouse type=buttondown x=1 y=1 count=1 buttons=1 modifier=0'], false],
  ['Enter has led away from there', ['key type=input char=13 key=1280'], false],
])(
  'what one writes in a cell is entered before a sheet is added, also while the core has yet to tell that %s',
  (_name, steps, isEntered) => {
    const { layer, socket, receive, receiveGeometry } = openTestSheet();
    receiveGeometry();
    receive('cellcursor: 1280, 256, 1279, 255, 1, 1');
    // The messages are noted as sent, but no InsertMode state comes back, so isWriting stays
    // false. finishWriting must go by the last step alone: a letter means that the cell at column
    // 1, row 1 is being written in, and it is entered by going to B2.
    for (const message of ['textinput id=0 text=a', ...steps]) socket.delivery.note(message);
    socket.take();
    layer.finishWriting();
    expect(socket.take().some((message) => message.includes('"B2"'))).toBe(isEntered);
  },
);

test('ranges of cells and the caret in a cell are where the tiles show them', () => {
  // At 12.5 twips for a pixel, a column of 1280 twips has 102 pixels, which are 1275 twips.
  const { layer, receiveGeometry, receive } = openTestSheet();
  receiveGeometry();
  layer.sheetGeometry!.setTileGeometryData(3200, 3200, 256);
  receive('cellcursor: 0, 0, 1279, 255, 0, 0', 'textselection: 1280, 256, 1279, 255');
  // Rows are rounded like the columns: 256 twips make 20 whole pixels, which are 250 twips.
  expect(layer.getTextSelectionRectangles('1280, 256, 1279, 255')[0]!.toRectangle()).toEqual([
    1275, 250, 1275, 250,
  ]);
  const caret = { rectangle: '0, 0, 0, 0', relrect: '50, 10, 0, 236', refpoint: '1280, 256' };
  // Only the reference point is moved to the tiles, from 1280, 256 to 1275, 250. The distance is
  // added as it is: 1275 + 50 and 250 + 10.
  expect(layer.getCaretRectangle(caret)!.toRectangle()).toEqual([1325, 260, 0, 236]);
  expect(layer.cellSelections).toHaveLength(1);
  // Who writes in a cell selects text.
  layer.isWriting = true;
  receive('textselection: EMPTY');
  expect(layer.cellSelections).toHaveLength(1);
});

test('what the core still tells of a sheet that one has left takes nobody back', async () => {
  const sheet = openTestSheet();
  const { layer, receive, receiveGeometry } = sheet;
  receiveGeometry();
  for (const part of [1, 2]) layer.selectSheet(part);
  const wide = { columns: { sizes: '3000:1023 ' } };
  receive('setpart: part=1', statusOf(1), 'cellcursor: 0, 256, 1279, 255, 0, 1');
  receiveGeometry(wide);
  // The core is at sheet 1 and the user at 2, so cursor and geometry are held back. The cursor has
  // no cell yet, which is -1, and the geometry is still that of sheet 0.
  expect([layer.selectedPart, layer.cells.cursor.cell.y, layer.sheetGeometry!.getPart()]).toEqual([2, -1, 0]);
  receive('setpart: part=2', statusOf(2), 'cellcursor: 0, 256, 1279, 255, 0, 1');
  receiveGeometry(wide);
  expect([layer.selectedPart, layer.cells.cursor.cell.y, layer.sheetGeometry!.getPart()]).toEqual([2, 1, 2]);
  await arrive(sheet);
  // From now on the core can go elsewhere by itself.
  receive(statusOf(0));
  expect(layer.selectedPart).toBe(0);
});

test('what a core tells of a sheet holds there, also when it says only then that it has gone there', () => {
  const { layer, socket, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0', 'cellformula: old');
  layer.selectSheet(1);
  const range = '0, 256, 1279, 511';
  // The formula is taken at once, as it is not among the kinds in aboutCoreSheet. The others wait
  // in earlyNews, one message for each kind.
  receive(
    'cellformula: new',
    'cellcursor: 0, 256, 1279, 255, 0, 1',
    `cellselectionarea: ${range}`,
    `textselection: ${range}`,
    'cellautofillarea: 1250, 740, 60, 60',
    'statechanged: .vyn:FreezePanesColumn=2',
  );
  receiveGeometry();
  const { range: selected } = layer.cells;
  expect([selected.area, layer.frozenPanes.current!.splitCell.x]).toEqual([undefined, 0]);
  socket.take();
  receive('setpart: part=1');
  // Once the core is there, the layer asks for geometry and cursor again instead of using those
  // that it held back. The other early messages are read after that.
  expect(socket.take().join()).toMatch(/SheetGeometryData.*CellCursor/);
  receiveGeometry();
  expect([layer.lastFormula, layer.cellSelections.length]).toEqual(['new', 1]);
  // Row 1 begins at 256 twips. At 15 twips for a pixel, that is pixel 17.
  expect(selected.toPixels(selected.area!).min.y).toBe(17);
  expect(selected.autoFillCorePixels).toBeDefined();
  expect(layer.frozenPanes.current!.splitCell.x).toBe(2);
});

test('who goes to a sheet ends where the core is when that does not go there', async () => {
  const sheet = openTestSheet();
  sheet.layer.selectSheet(2);
  await Promise.resolve();
  sheet.receive(statusOf(1));
  expect(sheet.layer.selectedPart).toBe(2);
  // When the way ends with the core at sheet 1, the layer reads the last status again, and this
  // time the sheet named there is selected.
  await arrive(sheet);
  expect(sheet.layer.selectedPart).toBe(1);
});

test('a hidden sheet that the core names leads nowhere, and the cursor goes on', () => {
  const { layer, receive, receiveGeometry } = openTestSheet('hiddenparts=2');
  receiveGeometry();
  // If the hidden sheet were taken as the place of the core, the cursor that follows would be held
  // back as news of another sheet.
  receive('setpart: part=2', 'cellcursor: 0, 256, 1279, 255, 0, 1');
  expect([layer.selectedPart, layer.cells.cursor.cell.y]).toEqual([0, 1]);
});

test('the places of comments are asked for whenever the core has heard the zoom, as after an outage', () => {
  const { socket, layer, receive } = openTestSheet();
  // The zoom has to go out first, because the places of comments depend on it.
  const expected = /clientzoom.*ViewAnnotationsPosition/;
  receive('cellcursor: 0, 256, 1279, 255, 0, 1');
  expect(socket.take().join()).toMatch(expected);
  layer.toldView.forget();
  layer.toldView.tell();
  expect(socket.take().join()).toMatch(expected);
});

test('after an outage, one is at the same sheet, also with a core that has forgotten it', async () => {
  const sheet = openTestSheet();
  const { map, layer, receive } = sheet;
  layer.selectSheet(2);
  receive('setpart: part=2', statusOf(2));
  map.fire('docloaded', { status: false });
  map.fire('docloaded', { status: true });
  // This core begins again at its first sheet. Its status must not take the user there, since the
  // way to sheet 2 is open again.
  receive(statusOf(0));
  expect(layer.selectedPart).toBe(2);
  receive('setpart: part=2', statusOf(2));
  expect(await arrive(sheet)).toEqual(['setclientpart part=2']);
});

// After the name come the new list, the sheet that the core names first, and the place that
// "Three" has in the new list. "Three" was at 2 when the user chose it.
test.each([
  ['another one comes before it', ['One', 'Two', 'New', 'Three'], 2, 3],
  ['it moves', ['Three', 'One', 'Two'], 1, 0],
  ['the one before it goes', ['One', 'Three'], 0, 1],
])('who goes to a sheet just as %s gets there', async (_change, names, current, part) => {
  const sheet = openTestSheet();
  const { map, layer, receive } = sheet;
  const tell = (now: number): string =>
    [
      `status: type=spreadsheet parts=${names.length} current=${now} width=60000 height=60000 viewid=0`,
      ...names,
    ].join('\n');
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  layer.selectSheet(2);
  // It names the sheet that it has not left yet. What it heard first led to another one.
  receive(`setpart: part=${current}`, tell(current), 'setpart: part=2', tell(2));
  // The wanted sheet is followed by its name. The old number 2 now belongs to another sheet or to
  // none, so the core's arrival there does not count.
  expect(layer.selectedPart).toBe(part);
  receive(`setpart: part=${part}`, tell(part));
  expect(await arrive(sheet)).toEqual([`setclientpart part=${part}`]);
  expect(layer.selectedPart).toBe(part);
});

test('a sheet that one comes back to is at once where it was left, and stays there', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const cursor = (row: number): string => `cellcursor: 0, ${row * 256}, 1279, 255, 0, ${row}`;
  receive(cursor(0));
  map.fire('scrollto', { x: 0, y: 1500 });
  const { min } = map.getPixelBounds();
  expect(min.y).toBe(1500);
  layer.selectSheet(1);
  // At 15 twips for a pixel, 9000 twips are 600 pixels. The view at 1500 that is to come back lies
  // beyond the end of this sheet.
  receive('setpart: part=1', statusOf(1).replace('height=60000', 'height=9000'), cursor(3));
  // The headers of this one are wider.
  map.getContainer().style.width = `${map.getSize().x - 30}px`;
  map.invalidateSize();
  layer.selectSheet(0);
  expect(map.getPixelBounds().min).toEqual(min);
  // This one is longer, which the core may tell last.
  layer.updateMaxBounds(true);
  // No status of sheet 0 has come yet, so the size is still the 600 pixels of the other sheet. The
  // view must not be pushed back into it.
  expect(map.getPixelBounds().min).toEqual(min);
  // A cursor in row 0 is out of sight here and would normally pull the view to the top.
  receive('setpart: part=0', cursor(0));
  expect(map.getPixelBounds().min).toEqual(min);
  // From now on the view follows the cursor again.
  expect(layer.sheetSwitch.tryRestore(false, 0)).toBe(true);
});

test.each([
  ['was one letter further', true],
  ['is, as far as it has told', false],
])('another sheet opens at its start, though the caret of the one before %s', (_where, isToldLate) => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const caretAt = (x: number): string =>
    `invalidatecursor: ${JSON.stringify({ viewId: 0, relrect: `${x}, 0, 0, 236`, refpoint: '0, 25600' })}`;
  receive('cellcursor: 0, 25600, 1279, 255, 0, 100', 'cursorvisible: true', caretAt(50));
  layer.selectSheet(1);
  // A caret is not held back like a cell cursor, so this one, of the sheet before, does get
  // through. It does not lead the view, because selectSheet has set leadsOn to false.
  if (isToldLate) receive(caretAt(90));
  receive('setpart: part=1');
  receiveGeometry({ rows: { ...geometryReply({}).rows, sizes: '300:999999 ' } });
  // This cell is in sight, however far the others were scrolled.
  receive('statechanged: .vyn:FreezePanesRow=1', 'cellcursor: 0, 0, 1279, 299, 0, 0', 'cursorvisible: false');
  expect(map.getPixelBounds().min.y).toBe(0);
});

test('who points at a cell of another sheet in a formula comes back to where it is written', async () => {
  const sheet = openTestSheet();
  const { map, layer, receive, receiveGeometry } = sheet;
  receiveGeometry();
  const cursor = (row: number): string => `cellcursor: 0, ${row * 256}, 1279, 255, 0, ${row}`;
  receive(cursor(100));
  map.fire('scrollto', { x: 0, y: 1500 });
  layer.selectSheet(1);
  receive('setpart: part=1', statusOf(1), cursor(3));
  await arrive(sheet);
  map.fire('scrollto', { x: 0, y: 300 });
  // Nobody calls selectSheet here: the core goes by itself, and the status alone makes the layer
  // keep the view of one sheet and bring back that of the other. That the cursor is now a row
  // further changes nothing.
  receive('setpart: part=0', statusOf(0), cursor(101));
  expect(map.getPixelBounds().min.y).toBe(1500);
  receive('setpart: part=1', statusOf(1), cursor(20));
  expect(map.getPixelBounds().min.y).toBe(300);
});

test('when a sheet is deleted, the next one has its own rows and begins at its start, and the view stays when one is only moved', () => {
  const { map, socket, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  const status = (current: number, ...names: string[]): string =>
    [
      `status: type=spreadsheet parts=${names.length} current=${current} width=60000 height=60000 viewid=0`,
      ...names,
    ].join('\n');
  const cursor = 'cellcursor: 0, 0, 1279, 255, 0, 0';
  receive(cursor);
  map.fire('scrollto', { x: 0, y: 1500 });
  // First "One" goes to the end, then it comes back to the start as "1". Its number or its name
  // changes, but it is the same sheet, so the view has to stay.
  receive(status(2, 'Two', 'Three', 'One'), cursor, status(0, '1', 'Two', 'Three'), cursor);
  expect(map.getPixelBounds().min.y).toBe(1500);
  receiveGeometry();
  socket.take();
  // This row is in sight wherever the others are.
  receive(status(0, 'Two', 'Three'), 'statechanged: .vyn:FreezePanesRow=1', cursor);
  expect(map.getPixelBounds().min.y).toBe(0);
  // The deleted sheet had number 0, and so has the one that follows it. The number of the geometry
  // therefore looks right, and only the comparison of the names shows that its rows must be asked
  // for again.
  expect(socket.take()).toContain(geometryRequest);
});

test('readers see what the search has found, also beside frozen columns and on another sheet', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0', 'statechanged: .vyn:FreezePanesColumn=7');
  map.options.permission = 'readonly';
  const mark = vi.spyOn(layer.canvasOverlay, 'initPath');
  const find = (part: number, x: number, y: number): void => {
    const found = { part: String(part), rectangles: `${x}, ${y}, 1279, 255` };
    receive(
      `searchresultselection: ${JSON.stringify({ searchString: 'a', searchResultSelection: [found] })}`,
    );
  };
  const sees = (x: number, y: number): boolean =>
    layer
      .getPaneLatLngRectangles()
      .at(-1)!
      .contains(layer.twipsToLatLng(new Point(x, y)));
  find(0, 20 * 1280, 0);
  expect(mark).toHaveBeenCalledOnce();
  expect(sees(20 * 1280, 0)).toBe(true);

  // The place is told while sheet 0 is still shown. It has to be kept until the status brings
  // sheet 1.
  find(1, 0, 200 * 256);
  receive('setpart: part=1', statusOf(1));
  expect(sees(0, 200 * 256)).toBe(true);
  map.fire('scrollto', { x: 0, y: 0 });
  // The added word makes this status differ from the last one, so it is not dropped as a
  // repetition. Being about the same sheet, it must not lead back to what was found.
  receive(statusOf(1, 'lastcolumn=9'));
  expect(map.getPixelBounds().min.y).toBe(0);
});

test('print ranges go along with their sheet', () => {
  const { layer, receive } = openTestSheet();
  receive('printranges: {"printranges":[{"sheet":1,"ranges":[[0,0,5,9]]}]}');
  // "New" comes after "One", so "Two" moves from 1 to 2 and its ranges with it. Nothing may stay
  // behind at 1, which is now the new sheet.
  receive(statusOf(0).replace('parts=3', 'parts=4').replace('One', 'One\nNew'));
  expect([...layer.printRanges]).toEqual([undefined, undefined, [[0, 0, 5, 9]]]);
});

test('corners of tiles are converted to hundredths of a millimetre', () => {
  const { layer } = openTestSheet();
  // (1440 * 127 + 36) / 72 is 2540.5: an inch of 2540 hundredths, and the half that the 36 adds,
  // which is not rounded away.
  expect(layer.twipsToHMM(1440)).toBe(2540.5);
  // No geometry has come here, so the point stays as it is, with its fraction.
  expect(layer.convertSheetTileTwips(new Point(1.5, 2), new Point(0, 0))).toEqual(new Point(1.5, 2));
});
