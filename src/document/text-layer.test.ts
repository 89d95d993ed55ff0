/*
 * Runs a text layer in a test document and checks what it sends to the core, fires on the map and
 * shows. The tests feed it messages or move the map, then compare the outcome. Many call
 * `socket.take()` first to drop earlier messages, so that the next call returns what the tested
 * step has sent.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { Aims } from '../channel/aims';
import type { CommentRecord } from '../comments/records';
import type { MapEvents } from '../map/events';
import { openTestDocument } from './test-document';
import { TextLayer } from './text-layer';

// Otherwise a spied getter, such as that of `devicePixelRatio`, would keep its false value in the
// tests that follow.
afterEach(() => void vi.restoreAllMocks());

/**
 * The size is the one that `openTestDocument` has already told, so the news lies in the text that
 * is added.
 */
const status = (text: string): string => `status: type=text width=15000 height=30000 ${text}`;

test('when it is added, the layer asks for what the bars and the comments show', () => {
  const { map, layer, socket } = openTestDocument();
  // The layer was added while the document opened. Taking it off and adding it again shows the
  // questions of that step alone.
  map.removeLayer(layer);
  socket.take();
  map.addLayer(layer);
  const toolbar = ['.vyn:StyleApply', '.vyn:CharFontName'];
  const asked = socket.take().filter((message) => message.startsWith('commandvalues'));
  // The order counts, and so does the repetition: the values for the toolbar are asked for at both
  // ends.
  expect(asked.map((message) => message.split('=')[1])).toEqual([
    ...toolbar,
    '.vyn:AcceptTrackedChanges',
    '.vyn:LanguageStatus',
    '.vyn:ViewAnnotations',
    ...toolbar,
  ]);
});

test('the zoom level that a user has chosen holds when the first bar appears beside the document', () => {
  const { map, layer } = openTestDocument();
  map.setZoom(12);
  // The view was 900 wide. The next line measures it at once instead of waiting for the page to
  // report the change.
  document.getElementById('document-container')!.style.width = '600px';
  layer.paneGeometry.syncSize();
  expect(map.getSize().x).toBe(600);
  expect(map.getZoom()).toBe(12);
});

test('a phone shows a text as wide as its view, and has no tiles of another level painted before', () => {
  const { map, layer: before, socket } = openTestDocument();
  map.removeLayer(before);
  vi.stubGlobal('mode', { ...mode, isDesktop: () => false, isMobile: () => true });
  map.isPermissionEdit = () => false;
  // Built after `mode` is replaced, so that the layer finds a phone from its constructor on.
  const layer = new TextLayer(before.options);
  map.docLayer = layer;
  map.addLayer(layer);
  socket.take();
  layer.onMessage(status('viewid=0'));
  // Messages other than tile requests yield an empty list, which `flatMap` drops. One entry in the
  // result thus means one request.
  const widths = socket
    .take()
    .flatMap((message) => /^tilecombine .* tilewidth=(\d+)/.exec(message)?.[1] ?? []);
  // A tile covers 3840 twips at level 10 and 1.2 times as much, 4608, at level 9. The text of 1000
  // pixels shrinks to about 833 there and fits into the 900 of the view.
  expect([map.getZoom(), widths]).toEqual([9, ['4608']]);
});

test('a removed layer leaves nothing on the page and says nothing more', async () => {
  const { map, layer, socket } = openTestDocument();
  map.removeLayer(layer);
  expect(document.getElementById('canvas-container')).toBeNull();
  socket.take();
  const fire = vi.spyOn(layer.tileRequests, 'update');
  map.panBy([0, 100]);
  map.setZoom(12);
  // Real time passes here, so that timers which outlived the layer would go off before the checks.
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(fire).not.toHaveBeenCalled();
  expect(socket.take()).toEqual([]);
});

test('after a reconnection the view has another id, although the document has its size', () => {
  const { layer, receive } = openTestDocument();
  // The size is the same as before, so a layer that looked at the status only when the size
  // changed would keep the id 0.
  receive(status('viewid=7'));
  expect(layer.viewId).toBe(7);
});

test('the page of the caret and the page in sight are told when they change', () => {
  const { map, receive } = openTestDocument();
  const told: MapEvents['pagenumberchanged'][] = [];
  map.on('pagenumberchanged', (record) => told.push(record));
  receive(status('parts=3 current=2 pagerectangles=0,0,15000,10000;0,10000,15000,10000;0,20000,15000,10000'));
  // The status and "setpart: 2" name the same page, which must be told once between them.
  receive('setpart: 2', 'setpart: 0');
  // A page of 10000 twips is about 667 pixels high, so a view that starts at 700 shows the second
  // page, index 1.
  map.panBy([0, 700]);
  expect(told.map(({ currentPage, pages }) => [currentPage, pages])).toEqual([
    [2, 3],
    [0, 3],
    [1, 3],
  ]);
});

test('comments and changes go to the list of comments, other values to the bars', () => {
  const { map, receive } = openTestDocument();
  const listeners = { comments: vi.fn(), trackedchanges: vi.fn(), commandvalues: vi.fn() };
  map.on('comments', listeners.comments);
  map.on('trackedchanges', listeners.trackedchanges);
  map.on('commandvalues', listeners.commandvalues);
  receive(
    'commandvalues: {"comments":[{"id":1,"parent":0}]}',
    'commandvalues: {"redlines":[{"index":1}]}',
    'commandvalues: {"redlines":[]}',
    'commandvalues: {"commandName":"x"}',
  );
  expect(listeners.comments.mock.calls).toEqual([[[{ id: 1, parent: 0 }]]]);
  // The empty list has to arrive as well, or the last change would stay listed after it is gone.
  expect(listeners.trackedchanges.mock.calls).toEqual([[[{ index: 1 }]], [[]]]);
  expect(listeners.commandvalues).toHaveBeenCalledOnce();
});

test('a new comment stands at the caret, or at the selected shape', () => {
  const { map, layer, receive } = openTestDocument();
  const placeOfNew = (): number[] => {
    // This place stands for what the comment brings along, and remains when there is neither a
    // visible caret nor a selected shape.
    const comment = { anchorPos: [7, 8, 0, 0] } as CommentRecord;
    layer.newAnnotation(comment);
    return comment.anchorPos.slice(0, 2).map(Math.round);
  };
  receive('invalidatecursor: {"viewId":"0","rectangle":"1500, 3000, 15, 300"}');
  // The right edge of the caret, 1500 + 15, at its top.
  expect(placeOfNew()).toEqual([1515, 3000]);
  map.isCursorVisible = false;
  expect(placeOfNew()).toEqual([7, 8]);
  receive('graphicselection: 1500, 4500, 3000, 1500');
  // The lower left corner of the shape: 4500 + 1500 is 6000.
  expect(placeOfNew()).toEqual([1500, 6000]);
});

test('on a display of another pixel ratio the document keeps its size and its caret, and gets new tiles', () => {
  const { layer, socket, receive } = openTestDocument();
  receive('invalidatecursor: {"viewId":"0","rectangle":"1500, 3000, 15, 300"}');
  const width = (): number => app.file.size.pixels[0] / app.dpiScale;
  const before = width();
  vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(2);
  app.sectionContainer!.onResize();
  // With two device pixels to a CSS pixel, a tile of as many pixels covers half the length, 1920
  // instead of 3840 twips.
  expect([width(), layer.tileWidthTwips, layer.tileStore.tiles.size > 0]).toEqual([before, 1920, true]);
  // In device pixels: 1500 twips are 100 CSS pixels and 3000 are 200, both doubled.
  expect(layer.ownCaret.marker!.getPosition()).toEqual({ x: 200, y: 400 });
  // The pattern also fixes the order: the core must hear of the new zoom before it is asked for
  // tiles.
  expect(socket.take().join()).toMatch(
    /clientzoom .*tiletwipwidth=1920 .*tilecombine .* tileposx=0,\S+ tileposy=0,.*tilewidth=1920/,
  );
});

test.each([
  ['a wheel', true],
  ['a finger', false],
])('where %s moves the document, the canvas shows it in the same display frame', async (_, isDesktop) => {
  const { map, layer: first } = openTestDocument();
  map.removeLayer(first);
  vi.stubGlobal('mode', { ...mode, isDesktop: () => isDesktop });
  const layer = new TextLayer(first.options);
  map.docLayer = layer;
  map.addLayer(layer);
  // The timeline's time stands still within a display frame, so it serves as the frame's name.
  const frame = (): number => Number(document.timeline.currentTime);
  const place = (): number => map.getMapPanePos().y;
  const shown = new Map<number, number>();
  // Notes where the document stood at the last redraw of a frame, and draws nothing.
  vi.spyOn(layer.painter.sections, 'requestReDraw').mockImplementation(
    () => void shown.set(frame(), place()),
  );
  // The new layer's own moves are over.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const places = new Map<number, number>();
  await new Promise<void>((resolve) => {
    const step = (): void => {
      // The sixth call ends the wait but still moves the document and records its place.
      if (places.size === 5) resolve();
      else requestAnimationFrame(step);
      map.fire('movestart', {});
      map.rawPanBy(new Point(0, 10));
      map.fire('move', {});
      places.set(frame(), place());
    };
    // Something else has moved the document before.
    map.fire('movestart', {});
    requestAnimationFrame(step);
  });
  // Leaves out the first frame, and the sixth, in which the wait ended.
  const known = [...places].slice(1, 5);
  expect(known.map(([frame]) => [frame, shown.get(frame)])).toEqual(known);
});

test.each([
  ['the word before a letter that is new', 1500, 360, false],
  ['what follows that letter', 7000, 360, true],
  ['a line beside the page, when two have moved', -300, 720, true],
])('beside others, a click on %s may have missed, or not', (_what, x, height, isUnseen) => {
  const { map, receive } = openTestDocument();
  vi.spyOn(map, 'isAlone', 'get').mockReturnValue(false);
  const end = new AbortController();
  const aims = new Aims(map);
  aims.listen(end.signal);
  // Everything from 1000 downwards has moved, which includes the click at 1100.
  map.fire('othersmoved', { top: 1000, bottom: Infinity });
  // At a height of 360 the click's x decides: 1500 lies before the repainted part, which starts at
  // 6000, and 7000 lies in it. At 720 even -300 counts as unseen.
  receive(`invalidatetiles: part=0 x=6000 y=1000 width=3000 height=${height}`);
  expect(aims.isUnseen({ x, y: 1100 })).toBe(isUnseen);
  end.abort();
});
