/*
 * Plays the core's selection messages into a test document and checks what comes of them: the
 * outlines of text and cells, the handles, the clipboard and what is sent back. A selection comes
 * as its start, its end and then its rectangles, and TextSelections handles them in that order.
 * Most checks read its outlines or what the fake socket has collected, which a take hands over.
 * The later tests change the slide or the permission and look at what is still selected.
 */
import { expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { openTestDocument } from './test-document';

/**
 * In a sheet, this message decides how the next selection is read: with a visible caret it is
 * text, without one it is cells.
 */
const caret = 'invalidatecursor: {"viewId":"0","rectangle":"1500, 1500, 15, 300"}';
/** From (100, 100) to (300, 120) in CSS pixels. */
const selection = [
  'textselectionstart: 1500, 1500, 15, 300',
  'textselectionend: 4500, 1500, 15, 300',
  'textselection: 1500, 1500, 3000, 300',
];
/**
 * Yields no rectangles, so the outline it leaves is an empty one.
 */
const nothing = 'textselection: EMPTY';
/**
 * Goes out only after a pause of 100 ms in which no other selection has arrived.
 */
const request = 'gettextselection mimetype=text/html';

test('a selection that grows asks once for its content, when it has come to rest', () => {
  // The pause is a timer, so the test must move the clock itself to stop 1 ms short of its end.
  vi.useFakeTimers();
  const { socket, receive } = openTestDocument();
  receive(caret);
  for (let step = 0; step < 3; step += 1) {
    receive(...selection);
    // One millisecond less than the pause. Each round cancels the timer of the round before, so
    // after 3 × 99 = 297 ms nothing has been asked yet.
    vi.advanceTimersByTime(99);
  }
  expect(socket.take()).not.toContain(request);
  vi.advanceTimersByTime(1);
  // The whole list is compared, so a request left over from one of the first two rounds would show
  // up here.
  expect(socket.take()).toEqual([request]);
  vi.useRealTimers();
});

test('what can be copied is what is selected, also after a zoom', () => {
  const { map, receive } = openTestDocument();
  const clip = map.clipboard!;
  receive(caret, ...selection, 'textselectioncontent: <b>bold</b>');
  // A zoom replays the saved messages. The clipboard must be left alone during that, or the
  // content would be cleared although the same text is still selected.
  map.setZoom(12);
  expect(clip.selectionContent).toBe('<b>bold</b>');
  receive(nothing);
  expect(clip.selectionContent).toBe('');
});

// Each row has what the core sends after the outage and the clipboard's selection type once the
// user's place is found.
test.each([
  ['a text that was selected before it, and is not any more', [nothing], null],
  [
    'a shape that the core has selected again',
    [nothing, 'cursorvisible: false', 'graphicselection: 1500, 1500, 3000, 300'],
    'text',
  ],
])('after an outage, the clipboard knows of %s', (_what, messages, selectionType) => {
  const { map, receive } = openTestDocument();
  receive(caret, 'cursorvisible: true', ...selection, 'textselectioncontent: <b>bold</b>');
  map.fire('docloaded', { status: false });
  // Without a place, a selection message is only noted: it is neither painted nor told to the
  // clipboard, which therefore still says text below.
  const isPlaceless = vi.spyOn(map.textInput, 'isPlaceless', 'get').mockReturnValue(true);
  map.fire('docloaded', { status: true });
  receive(...messages);
  // Tools would be for all of the shape in whose text the user writes.
  expect(map.clipboard!.selectionType).toBe('text');
  isPlaceless.mockReturnValue(false);
  // Now the clipboard catches up. With no text noted it is cleared, which gives null, but not
  // while a whole shape is selected, whose type has to survive.
  map.fire('userplace');
  expect(map.clipboard).toMatchObject({ selectionType });
});

test('in a sheet, whoever writes or searches selects text, and everybody else cells', () => {
  const { layer, receive } = openTestDocument('spreadsheet');
  // Tells whether each kind is empty, text first, so [true, false] means that only cells are
  // selected.
  const kinds = (): boolean[] => [layer.textSelections.text.empty(), layer.textSelections.cells.empty()];
  receive(...selection);
  expect(kinds()).toEqual([true, false]);
  receive(caret, ...selection);
  // The same rectangles now count as text, and the cells of before are emptied, so that the two
  // kinds are not shown together.
  expect(kinds()).toEqual([false, true]);
  receive(nothing);
  expect(kinds()).toEqual([true, true]);

  // The selection is taken for a search result by the id of the focused element, and an element
  // can only take the focus once it is in the page.
  const field = Object.assign(document.createElement('input'), { id: 'search-input' });
  document.body.append(field);
  field.focus();
  // The caret is hidden first, so that the focused field alone makes this text.
  receive('cursorvisible: false', ...selection);
  expect(kinds()).toEqual([false, true]);
});

test.each([1, 2])('finds what is selected at %d pixels of the display for each of the page', (dpiScale) => {
  const { layer, receive } = openTestDocument();
  app.dpiScale = dpiScale;
  receive(caret, ...selection);
  const isSelected = (x: number, y: number): boolean =>
    layer.textSelections.contains(layer.twipsToLatLng(new Point(x, y)));
  // The selection reaches from 1500 to 4500 across and from 1500 to 1800 down. So (3000, 1600) is
  // inside, 4600 is too far right and 1900 too far down.
  expect([isSelected(3000, 1600), isSelected(4600, 1600), isSelected(3000, 1900)]).toEqual([
    true,
    false,
    false,
  ]);
});

test('what others have selected shows on their slide only', () => {
  const { map, layer, receive } = openTestDocument('presentation');
  const goTo = (selectedPart: number): void => {
    layer.selectedPart = selectedPart;
    map.fire('updateparts', { selectedPart, parts: 3, docType: 'presentation' });
  };
  receive('textviewselection: {"viewId":"1","part":"2","selection":"1500, 1500, 3000, 300"}');
  const record = layer.viewSelections.all[1]!;
  // The document is not at part 2 yet, so no outline has been made. After a visit there it exists,
  // and leaving the slide empties it.
  expect(record.selection).toBeUndefined();
  goTo(2);
  expect(record.selection!.empty()).toBe(false);
  goTo(0);
  expect(record.selection!.empty()).toBe(true);
});

test('who may only read selects text, too, but gets no handles to change it', () => {
  const { layer, receive } = openTestDocument('text', 'view');
  receive(caret, ...selection);
  expect(layer.textSelections.text.empty()).toBe(false);
  // The carets at both ends are kept only for those who may edit, so the handles have no place to
  // stand.
  expect(layer.selectionHandles.markers.end.getMap()).toBeUndefined();
});

test('nothing stays selected when one may only read any more', () => {
  const { map, layer, socket, receive } = openTestDocument();
  receive(caret, ...selection);
  map.fire('updatepermission', { perm: 'view' });
  expect(socket.take()).toContain('resetselection');
  // The zoom would bring the selection back from the saved messages, had empty ones not taken
  // their place.
  map.setZoom(12);
  expect(layer.textSelections.text.empty()).toBe(true);
  expect(layer.textSelections.start).toBeUndefined();
  expect(layer.selectionHandles.markers.start.getMap()).toBeUndefined();
});

test('a shape does not stay selected either, but who writes in one goes on there', () => {
  const { map, layer, socket, receive } = openTestDocument('presentation');
  receive('cursorvisible: true', caret, 'graphicselection: 1500, 1500, 3000, 3000');
  map.fire('updatepermission', { perm: 'readonly' });
  // The visible caret means that the user is writing in the shape. Once it is hidden, the same
  // shape counts as selected itself and is given up.
  expect(socket.take()).not.toContain('resetselection');
  receive('cursorvisible: false', 'graphicselection: 1500, 1500, 3000, 3000');
  map.fire('updatepermission', { perm: 'readonly' });
  expect(socket.take()).toContain('resetselection');
  expect(layer.graphicSelection.isAny).toBe(false);
});
