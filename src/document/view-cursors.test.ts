/*
 * Feeds messages of the core to a test document and checks what becomes of other users' carets:
 * whether they are attached to the page, where they stand and in which colour. The document opens
 * with Ann as view 1 beside our own view 0, while Ben has to be brought in by a `viewinfo`
 * message. Places are written in CSS pixels and sent as twips, 15 to the pixel.
 */
import { expect, test, vi } from 'vitest';
import { openTestDocument, type TestDocument } from './test-document';

/** Ann's caret, at a place in CSS pixels. */
const caretOfAnn = (x: number, y: number, part = 0): string =>
  `invalidateviewcursor: {"viewId":"1","rectangle":"${x * 15}, ${y * 15}, 15, 300","part":"${part}"}`;

/**
 * A view without a record and a record without a marker both count as not shown.
 */
const isShown = ({ layer }: TestDocument): boolean =>
  layer.viewCursors.all[1]?.marker?.isDomAttached() ?? false;

test('a caret comes with its first place and goes with its user', () => {
  const document = openTestDocument();
  const { map, layer, receive } = document;
  const removed = vi.fn();
  map.on('removeview', removed);
  // The first `false` finds no record to keep it in, so it is lost, and the place that follows
  // makes a visible caret. The same message hides the caret further down, because there is a
  // record by then.
  receive('viewcursorvisible: {"viewId":"1","visible":"false"}', caretOfAnn(100, 100));
  expect(isShown(document)).toBe(true);
  receive('viewcursorvisible: {"viewId":"1","visible":"false"}');
  expect(isShown(document)).toBe(false);
  receive('viewcursorvisible: {"viewId":"1","visible":"true"}');
  expect(isShown(document)).toBe(true);

  // Taken out before the view leaves, since its record is deleted then and the marker could not be
  // reached for the check.
  const { marker } = layer.viewCursors.all[1]!;
  receive('textviewselection: {"viewId":"1","part":"0","selection":"1500, 1500, 600, 300"}');
  // The list names everybody who is present, so leaving Ann out of it removes her, along with her
  // caret and her selection.
  receive('viewinfo: [{"id":0,"userid":"0","username":"Me","color":255,"readonly":"0"}]');
  expect(removed).toHaveBeenCalledWith({ viewId: 1, username: 'Ann' });
  expect(marker!.isDomAttached()).toBe(false);
  expect([layer.viewCursors.all, layer.viewSelections.all]).toEqual([{}, {}]);
});

test('of a presentation, only the carets on the own slide show', () => {
  const document = openTestDocument('presentation');
  document.receive(caretOfAnn(100, 100, 2));
  expect(isShown(document)).toBe(false);
  // The part has to be set before the event, because the listeners compare each caret with
  // `selectedPart`.
  document.layer.selectedPart = 2;
  document.map.fire('updateparts', { selectedPart: 2, parts: 3, docType: 'presentation' });
  expect(isShown(document)).toBe(true);
});

test('who scrolls through all slides sees each caret and each selection on its slide', () => {
  const { layer, receive } = openTestDocument('presentation');
  app.file.fileBasedView = true;
  // Slide 2 starts at 2 * (8700 + 300) = 18000 twips, which is 1200 pixels, so what lies at 100 on
  // the slide is expected at 1300.
  Object.assign(layer, { partHeightTwips: 8700, spaceBetweenPartsTwips: 300 });
  receive(
    caretOfAnn(100, 100, 2),
    'textviewselection: {"viewId":"1","part":"2","selection":"1500, 1500, 600, 300"}',
  );
  expect(layer.viewCursors.all[1]!.marker!.getPosition()).toEqual({ x: 100, y: 1300 });
  expect(layer.viewSelections.all[1]!.selection!.getBounds().toRectangle()).toEqual([100, 1300, 40, 20]);
});

test.each([
  ['of who only reads', '"color":1,"readonly":"1"'],
  ['of a stranger', undefined],
])('a caret %s does not show', (_name, fields) => {
  // The reader gets a record but no marker. The stranger is in no list, so the message is dropped
  // before a record is made. The optional chaining at the end covers both.
  const document = openTestDocument();
  const { layer, receive } = document;
  receive(`viewinfo: [${fields ? `{"id":2,"userid":"2","username":"Ben",${fields}}` : ''}]`);
  receive('invalidateviewcursor: {"viewId":"2","rectangle":"1500, 1500, 15, 300","part":"0"}');
  expect(layer.viewCursors.all[2]?.marker).toBeUndefined();
});

test('a caret under our own is not seen until one of them moves', () => {
  const { layer, receive } = openTestDocument();
  // Ann starts elsewhere so that her marker exists and can be spied on before the two carets meet
  // at 1500, 1500 twips.
  receive('invalidatecursor: {"viewId":"0","rectangle":"1500, 1500, 15, 300"}', caretOfAnn(200, 100));
  const setOpacity = vi.spyOn(layer.viewCursors.all[1]!.marker!, 'setOpacity');
  receive(caretOfAnn(100, 100));
  expect(setOpacity).toHaveBeenLastCalledWith(0);
  receive('invalidatecursor: {"viewId":"0","rectangle":"1800, 1500, 15, 300"}');
  expect(setOpacity).toHaveBeenLastCalledWith(1);
});

test('no caret shows while a zoom goes on, and all do afterwards, wherever that has ended', () => {
  const { layer, receive } = openTestDocument();
  receive(caretOfAnn(200, 100));
  const isShown = (): boolean =>
    layer.viewCursors.all[1]!.marker!.isVisible() && layer.elements.cursorOverlay.style.opacity !== '0';
  layer.preZoomAnimation();
  expect(isShown()).toBe(false);
  // Our own caret gets a new place in the middle of the zoom, which must not keep the carets from
  // coming back.
  receive('invalidatecursor: {"viewId":"0","rectangle":"1500, 1500, 15, 300"}');
  layer.postZoomAnimation();
  expect(isShown()).toBe(true);
});

test('who follows somebody goes where they write', () => {
  const { map, receive } = openTestDocument();
  const jumps = vi.fn();
  map.on('scrollto', jumps);
  receive(caretOfAnn(700, 1000));
  expect(jumps).not.toHaveBeenCalled();
  map.setFollowing(true, 1);
  // The view is 500 pixels high, so the caret at 1000 comes to the middle with 1000 - 250 = 750.
  // From side to side it is in sight already, so x stays 0.
  expect(jumps).toHaveBeenLastCalledWith({ x: 0, y: 750 });
  receive(caretOfAnn(700, 1500));
  expect(jumps).toHaveBeenLastCalledWith({ x: 0, y: 1250 });
});

test('a user without a colour gets the dark one of their view, but stays black in a text', () => {
  const newcomer = 'viewinfo: [{"id":5,"userid":"5","username":"Ben","color":0,"readonly":"0"}]';
  const sheet = openTestDocument('spreadsheet');
  sheet.receive(newcomer);
  expect(sheet.map.getViewColor(5)).toBe(0x8c8400);
  const text = openTestDocument();
  text.receive(newcomer);
  expect(text.map.getViewColor(5)).toBe(0);
});
