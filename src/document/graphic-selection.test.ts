/*
 * Feeds a GraphicSelection the messages the core would send and the events its frame would fire,
 * then checks the commands, the frame and the state that result. `createSelection` builds one map,
 * layer and socket for a test and returns helpers that close over them. A test usually calls
 * `send` with a shape first, because that message makes the marker on which `fire` then acts; what
 * goes out is read back from the socket. Places are in twips throughout, and the layer's real unit
 * conversion turns them into pixels or map positions, so the expected numbers can be worked out by
 * hand.
 */
import { expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { createQuietLayer } from '../channel/test-layer';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import { createTestMap } from '../map/test-map';
import { PointSet } from '../overlay/on-canvas/point-set';
import type { SelectedShapeEvents } from '../overlay/selected-shape/selected-shape';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { DocumentLayerOptions } from './document-layer';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import { DocumentUnits } from './document-units';
import { GraphicSelection } from './graphic-selection';

/** Stands in for the layer; where things are is the real thing. A CSS pixel is 15 twips. */
class TestLayer extends DocumentUnits {
  /**
   * These two limit how far a shape can be dragged: one of 1500 by 750 twips gets no further than
   * x = 15000 - 1500 = 13500 and y = 30000 - 750 = 29250.
   */
  docWidthTwips = 15000;
  docHeightTwips = 30000;
  /**
   * `text.empty` reads `isTextSelected` when it is called, so a test can set that field after the
   * selection was made. `ole` keeps a real point set, from which the outline of the dark area can
   * be read back.
   */
  textSelections = {
    text: { empty: () => !this.isTextSelected },
    cells: { empty: () => true },
    ole: new TestSelection(),
    cancelContentRequest: vi.fn(),
  };
  hyperlinkPopup = { close: vi.fn() };
  /**
   * Has to exist before the GraphicSelection is made, whose constructor hooks its `docloaded`
   * listener to this signal.
   */
  ended = new AbortController();
  replay = { save: vi.fn() };
  /**
   * By the id of the view. A test puts bounds in here to say that somebody else has the same shape
   * selected.
   */
  graphicViewSelections = { all: {} as Record<number, { bounds?: LatLngBounds }> };
  /**
   * Receives the empty `textselectioncontent:` with which the selection makes the layer forget its
   * copied text.
   */
  onMessage = vi.fn();
  ownCaret = createQuietLayer().ownCaret;
  toldView = createQuietLayer().toldView;
  ownSteps = createQuietLayer().ownSteps;
  isTextSelected = false;
  tableSelection = { isAny: false };
  /** Whether the document shows all that has changed. */
  tileRequests = { isComplete: true };
}

/**
 * Holds the outline of what is edited in place. An empty point set means that nothing is, and the
 * selection relies on that to decide whether a zoom or a newly selected shape must redraw the dark
 * area.
 */
class TestSelection {
  pointSet = new PointSet();
  empty = (): boolean => this.pointSet.empty();
  clear = (): void => this.setPointSet(new PointSet());
  setPointSet = (pointSet: PointSet): void => void (this.pointSet = pointSet);
}

/**
 * With 3840 twips to a tile, the shape at 3000, 6000 lies at 200, 400 in CSS pixels. `options`
 * come last, so that a test can turn the text document into a spreadsheet. The permission is set
 * on the map and on the layer alike, but whether there is a frame depends on the map's.
 */
function createSelection(options: Partial<DocumentLayerOptions> = {}) {
  const { map, socket } = createTestMap({ permission: 'edit' });
  app.view = { commentHasFocus: false, size: { pixels: [0, 0] } };
  const layer = new TestLayer({
    docType: 'text',
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    ...options,
  });
  layer.map = map;
  map.docLayer = layer as unknown as CanvasTileLayer;
  const selection = new GraphicSelection(map, layer as unknown as CanvasTileLayer);
  // Goes through `onMessage` with the prefix, as a message of the core does. Without `isReplay`,
  // it counts as news from the core; with it, as the last message handled again after a zoom.
  const send = (text: string, isReplay?: boolean): void =>
    selection.onMessage(`graphicselection: ${text}`, isReplay);
  /** Fires what the frame fires, with its position in twips. */
  const fire = <K extends keyof SelectedShapeEvents>(
    type: K,
    [x, y]: [number, number],
    more?: Partial<SelectedShapeEvents[K]>,
  ): void => {
    const record = { pos: layer.twipsToLatLng(new Point(x, y)), ...more };
    // The marker exists once a shape with its info was sent while editing is allowed. It stays in
    // its field after the frame was taken down, but a newly shown shape replaces it, so it is
    // looked up anew for each event.
    selection.marker!.fire(type, ...([record] as never));
  };
  const frames = (): Element[] => [...document.querySelectorAll('.shape-frame')];
  /** The arguments of the last command, without their types. */
  const command = (): Record<string, unknown> => {
    // Takes the last message, since a request for a preview can come before the command. It needs
    // a command with arguments: they are found by their first brace.
    const message = socket.take().at(-1)!;
    const values: [string, { value: unknown }][] = Object.entries(
      JSON.parse(message.slice(message.indexOf('{'))),
    );
    return Object.fromEntries(values.map(([name, { value }]) => [name, value]));
  };
  return { map, layer, socket, selection, send, fire, frames, command };
}

/**
 * A message for a shape of 100 by 50 CSS pixels, with the angle in hundredths of a degree. The
 * order matters to the tests that call `replace` on it, which changes the first match only: '3000'
 * is x and '1500' is the width.
 */
const shape = (info: object = {}, angle = 0): string =>
  `3000, 6000, 1500, 750, ${angle}, ${JSON.stringify({ id: 's1', ...info })}`;

test('frames the selected shape and asks for its preview', () => {
  const { map, socket, selection, send, frames } = createSelection();
  send(shape());
  expect(socket.take()).toEqual(['rendershapeselection mimetype=image/svg+xml']);
  const [frame] = frames();
  const { width, height } = frame!.getBoundingClientRect();
  // At 15 twips to a pixel, 1500 by 750 twips are 100 by 50 pixels.
  expect([width, height, selection.isAny]).toEqual([100, 50, true]);
  selection.onPreviewMessage('shapeselectioncontent: <svg xmlns="http://www.w3.org/2000/svg"/>');
  expect(map.shapePictures.s1).toContain('<svg');
  // Its preview is there at once the next time.
  send(shape());
  // The second message builds a new marker, which gets its preview from `shapePictures` by the
  // shape's id. One picture, not two, shows that the old marker has left the page.
  expect(frames()[0]!.parentNode!.querySelectorAll('svg')).toHaveLength(1);
  send('EMPTY');
  expect([frames(), selection.isAny]).toEqual([[], false]);
});

test('keeps the previews that were seen last, as far as there is room', () => {
  const { map, selection, send } = createSelection();
  const see = (id: string, length: number): void => {
    send(shape({ id }));
    // The selection cuts off the prefix and one space, so that exactly `length` characters are
    // counted.
    selection.onPreviewMessage(`shapeselectioncontent: ${'x'.repeat(length)}`);
  };
  // Seeing 'a' again moves it to the end, which leaves b, c, a. With the photo, counting goes back
  // from the newest: 500,000, then 1,100,000 with a, 1,700,000 with c and 2,300,000 with b. That
  // is above 2,000,000, so only b goes.
  for (const id of ['a', 'b', 'c', 'a']) see(id, 600_000);
  see('photo', 500_000);
  expect(Object.keys(map.shapePictures)).toEqual(['c', 'a', 'photo']);
  // Alone above the limit, it pushes out all others but is kept itself, because the limit is only
  // applied to the older ones.
  see('poster', 3_000_000);
  expect(Object.keys(map.shapePictures)).toEqual(['poster']);
});

test('a name in the document is no state of the selection', () => {
  const { send, frames } = createSelection();
  // States are looked for only before the first brace, where the core's own words are; the name
  // comes after it.
  send(shape({ name: 'EMPTY INPLACE EXIT' }));
  expect(frames()).toHaveLength(1);
});

test('without the right to edit, or without a word on what may be done, there is no frame', () => {
  const { map, selection, send, frames } = createSelection();
  // Without the JSON part, there is no info to set up handles from. The bounds are known all the
  // same, so the shape counts as selected.
  send('3000, 6000, 1500, 750');
  expect([frames().length, selection.isAny]).toEqual([0, true]);
  map.options.permission = 'view';
  send(shape());
  expect(frames()).toHaveLength(0);
});

test.each([
  ['a shape takes the place of the text in the clipboard', shape(), false, false, true],
  ['but not when it is only shown anew', shape(), true, false, false],
  ['nor does it when none is selected and text is', 'EMPTY', false, true, false],
])('%s', (_name, text, isReplay, isTextSelected, isForgotten) => {
  const { layer, send } = createSelection();
  layer.isTextSelected = isTextSelected;
  // The copied text is forgotten unless the message is a replay, or is EMPTY while text is
  // selected. In that last case, the text is what one would copy now.
  send(text, isReplay);
  expect(layer.textSelections.cancelContentRequest).toHaveBeenCalledTimes(isForgotten ? 1 : 0);
  expect(layer.onMessage.mock.calls).toEqual(isForgotten ? [['textselectioncontent:']] : []);
});

test('all but an object that is edited in place is dark, at every zoom level', () => {
  const { map, layer, selection, send, frames } = createSelection();
  const outline = () => layer.textSelections.ole.pointSet.getPointArray()?.[0];
  send(shape());
  // This message has no rectangle, so the outline is that of the shape sent before: 3000 / 15 =
  // 200 and 6000 / 15 = 400. The bounds are emptied afterwards, which is why no frame is left.
  send('INPLACE');
  expect([outline(), frames()]).toEqual([{ x: 200, y: 400 }, []]);
  // Half the twips to a tile is a zoom to 7.5 twips a pixel. The outline is kept in twips and only
  // drawn in pixels, so that 3000 and 6000 now give 400 and 800.
  layer.tileWidthTwips = layer.tileHeightTwips = 1920;
  selection.onZoomEnd();
  expect(outline()).toEqual({ x: 400, y: 800 });
  send(`1500, 1500, 150, 150`);
  // Changes nothing, as an object is already being edited in place. It was the shape's message
  // before it that moved the outline, to 1500 / 7.5 = 200.
  send('INPLACE');
  expect(outline()).toEqual({ x: 200, y: 200 });
  send('INPLACE EXIT');
  expect([outline(), map.getZoom()]).toEqual([undefined, 10]);
});

test.each([
  ['goes where it is dragged', [1500, 300], [4500, 6300]],
  ['stays inside at the end', [90000, 90000], [13500, 29250]],
  ['stays inside at the start', [-90000, -90000], [0, 0]],
])('a shape %s', (_name, [x, y], [newX, newY]) => {
  const { send, fire, command, selection } = createSelection();
  send(shape());
  fire('graphicmovestart', [3000, 6000]);
  expect(selection.marker!.isDragged).toBe(true);
  fire('graphicmoveend', [3000 + x!, 6000 + y!]);
  const position = command();
  expect(position.TransformPosX).toBeCloseTo(newX!);
  expect(position.TransformPosY).toBeCloseTo(newY!);
  expect(selection.marker!.isDragged).toBe(false);
});

test('a shape that sticks out of the document may do so, but no further', () => {
  const { send, fire, command } = createSelection();
  const moveBy = (x: number, y: number): unknown[] => {
    // This shape begins 300 twips left of the document and ends at 30450, which is 450 below it.
    // Moving it inwards gives -150 and 29550. Moving it outwards would give -450 and 29850, but it
    // is held at the place it already had.
    send('-300, 29700, 1500, 750, 0, {}');
    fire('graphicmovestart', [3000, 6000]);
    fire('graphicmoveend', [3000 + x, 6000 + y]);
    return Object.values(command()).map((value) => Math.round(Number(value)));
  };
  expect([moveBy(150, -150), moveBy(-150, 150)]).toEqual([
    [-150, 29550],
    [-300, 29700],
  ]);
});

test('on a slow line, one drag goes on from where the last one ended, and no answer interrupts it', async () => {
  const { layer, selection, send, fire, command } = createSelection();
  const places: unknown[] = [];
  const drag = (way: number, whileDragged?: () => void): void => {
    fire('graphicmovestart', [3000, 6000]);
    whileDragged?.();
    fire('graphicmoveend', [3000 + way, 6000]);
    // A drag of no length sends no command, so there would be none to read.
    if (way) places.push(Math.round(Number(command().TransformPosX)));
  };
  send(shape());
  drag(1500);
  // The answer to the first drag arrives during the second. It is put off, as one drag is still
  // unanswered, and then dropped when the second ends with a command of its own. The place is thus
  // 4500 + 600 = 5100.
  drag(600, () => send(shape().replace('3000', '4500')));
  expect(places).toEqual([4500, 5100]);
  // It is shown after a mere click.
  drag(0, () => send(shape().replace('3000', '5115')));
  // The click tells the core nothing, so the answer that was put off is shown, but in a microtask
  // after the event; hence the wait. 5115 differs from the 5100 reached by dragging, which proves
  // that the number is the core's.
  await vi.waitFor(() => expect(selection.boundsTwips.min.x).toBe(5115));
  drag(600, () => {
    // No drag is unanswered by now, but the text is the same as the last one shown, and such a
    // repetition must not end a drag either.
    send(shape().replace('3000', '5115'));
    expect(selection.marker!.isDragged).toBe(true);
  });
  // Answers the drag from 5115 by 600, after which no drag is unanswered.
  send(shape().replace('3000', '5715'));
  // The core itself has followed an earlier drag, and tells each step of it.
  drag(600, () => {
    for (const x of ['6000', '6300']) send(shape().replace('3000', x));
    expect(selection.marker!.isDragged).toBe(true);
  });
  send(shape().replace('3000', '6900'));
  // What others do is no answer.
  drag(0, () => {
    layer.graphicViewSelections.all[1] = { bounds: selection.bounds };
    send(shape().replace('3000', '7500'));
    expect([selection.boundsTwips.min.x, selection.marker!.isDragged]).toEqual([7500, false]);
  });
});

test('a connector is dragged while others move what it could be tied to, also when they have selected it, too', () => {
  const { map, layer, selection, send, fire } = createSelection();
  // Only the glue point differs between two such messages; the id stays 's1', so it is still the
  // same shape.
  const connector = (x: number): string =>
    shape({ GluePoints: { shapes: [{ ordnum: 1, gluepoints: [{ point: { x, y: 0 } }] }] } });
  send(connector(300));
  layer.graphicViewSelections.all[1] = { bounds: selection.bounds };
  fire('graphicmovestart', [3000, 6000]);
  send(connector(600));
  expect(selection.marker!.isDragged).toBe(true);
  expect(map.uiManager.showSnackbar).not.toHaveBeenCalled();
});

test.each([
  ['others have deleted the shape', true, undefined, 1],
  ['others have, and the last drag is unanswered', true, 'vyn .vyn:TransformDialog  {}', 1],
  ['the user has just taken back a change', true, 'vyn .vyn:Undo', 0],
  ['the core says so, and nothing of others', false, undefined, 0],
])('a drag ends when %s', async (_name, isByOthers, action, noticeCount) => {
  const { map, socket, layer, selection, send, fire } = createSelection();
  const onDeletion = vi.fn();
  map.on('placedeleted', onDeletion);
  // With the cursor hidden, `isWhole` holds: the shape itself is selected and not the text in it.
  map.isCursorVisible = false;
  send(shape());
  // The layer gets this very object, so that emptying its bounds later changes what the layer
  // holds, too.
  const other = { bounds: selection.bounds };
  layer.graphicViewSelections.all[1] = other;
  if (action) socket.delivery.note(action);
  fire('graphicmovestart', [3000, 6000]);
  send('EMPTY');
  if (isByOthers) Object.assign(other, { bounds: undefined });
  map.fire('othersmoved');
  await vi.waitFor(() => expect(selection.marker!.isDragged).toBe(false));
  expect(map.uiManager.showSnackbar).toHaveBeenCalledTimes(noticeCount);
  expect(onDeletion).toHaveBeenCalledTimes(noticeCount);
});

test('a core may clear the selection before it tells where one has dragged the shape', () => {
  const { map, selection, send, fire } = createSelection();
  for (const id of [0, 1]) map.addView({ id, userid: '', username: 'Ann', color: 0 });
  send(shape());
  fire('graphicmovestart', [3000, 6000]);
  fire('graphicmoveend', [4500, 6000]);
  // One drags on before that. It may tell several steps.
  fire('graphicmovestart', [4500, 6000]);
  for (const x of ['4000', '4500']) {
    send('EMPTY');
    send(shape().replace('3000', x));
  }
  expect(selection.marker!.isDragged).toBe(true);
  fire('graphicmoveend', [6000, 6000]);
  send('EMPTY');
  send(shape().replace('3000', '6000'));
  expect(selection.boundsTwips.min.x).toBe(6000);
  expect(map.uiManager.showSnackbar).not.toHaveBeenCalled();
});

test('the frame goes when one drops a shape right after the core has told that none is selected', async () => {
  const { selection, send, fire } = createSelection();
  send(shape());
  fire('graphicmovestart', [3000, 6000]);
  send('EMPTY');
  fire('graphicmoveend', [4500, 6000]);
  await vi.waitFor(() => expect(selection.isAny).toBe(false));
});

test('what one drops stays in sight until the document shows it there', () => {
  const { layer, selection, send, fire } = createSelection();
  // A picture can be in the page and yet hidden by its inline style, so counting the elements
  // alone would not do.
  const count = (): number =>
    document.querySelectorAll('.control-buttons-disabled > svg:not([style*="none"])').length;
  const drop = (): void => {
    selection.onPreviewMessage('shapeselectioncontent: <svg xmlns="http://www.w3.org/2000/svg"/>');
    fire('scalestart', [4500, 6000], { handleId: 5 });
    fire('scaleend', [6000, 6000], { handleId: 5 });
  };
  send(shape());
  drop();
  layer.tileRequests.isComplete = false;
  // Replaces the width. The handle went from the right edge at 4500 to 6000, which makes the shape
  // 3000 wide.
  send(shape().replace('1500', '3000'));
  expect(count()).toBe(1);
  selection.onTile();
  expect(count()).toBe(1);
  layer.tileRequests.isComplete = true;
  selection.onTile();
  expect(count()).toBe(0);
  // On another slide, it has no place.
  drop();
  selection.clear();
  expect(count()).toBe(0);
});

test("a message that can't be read leaves the selection as it was", async () => {
  // Must come before the drag, whose end starts a wait with `setTimeout`.
  vi.useFakeTimers();
  const { map, selection, send, fire, frames } = createSelection();
  send(shape());
  expect(() => send('1, 2')).toThrow();
  // No answer comes, so that the frame goes back to what was told before.
  fire('graphicmovestart', [3000, 6000]);
  fire('graphicmoveend', [4500, 6000]);
  // The bounds follow the drop at once, 3000 + 1500, before the core has said anything.
  expect(selection.boundsTwips.toRectangle()).toEqual([4500, 6000, 1500, 750]);
  await vi.advanceTimersByTimeAsync(4000);
  expect(selection.boundsTwips.toRectangle()).toEqual([3000, 6000, 1500, 750]);
  // Nor does it count as told over a new connection.
  map.fire('docloaded', { status: true });
  expect(() => send('1, 2')).toThrow();
  selection.clearUntold();
  expect(frames()).toEqual([]);
  vi.useRealTimers();
});

test('a drag that ends where it began, or that never began, moves nothing', () => {
  const { socket, send, fire } = createSelection();
  // A shape that brings its own `svg` needs no preview from the core. Without it, the request for
  // one would be among the messages below.
  send(shape({ svg: '<svg/>' }));
  fire('graphicmoveend', [4500, 4500]);
  fire('graphicmovestart', [3000, 3000]);
  fire('graphicmoveend', [3000, 3000]);
  fire('scaleend', [3000, 3000], { handleId: 0 });
  expect(socket.take()).toEqual([]);
});

test('a drag that only the core understands is left to it', () => {
  const { socket, send, fire } = createSelection();
  send(shape({ dragInfo: { dragMethod: 'Other' } }));
  fire('graphicmovestart', [0, 0]);
  fire('graphicmoveend', [1500, 0]);
  // Compared as raw text, because without arguments there is no JSON for `command` to parse.
  expect(socket.take().at(-1)).toBe('vyn .vyn:TransformDialog ');
});

test.each([
  ['out all the way', 0.9, 100],
  ['in all the way', -0.3, 0],
  ['half the way out', 0.5, 70],
])('a segment slides %s', (_name, part, offset) => {
  const { send, fire, command } = createSelection();
  // The way is 3000 twips long and stands for 100, so half of it adds 50 to the initial 20. Nine
  // tenths would give 110 and is cut to 100; -0.3 would give -10 and is cut to 0.
  const dragInfo = { dragMethod: 'PieSegmentDragging', initialOffset: 20, dragDirection: [3000, 0] };
  send(shape({ dragInfo }));
  fire('graphicmovestart', [0, 0]);
  // It does not leave its way.
  fire('graphicmoveend', [3000 * part, 900]);
  expect(command()).toEqual({ Action: 'PieSegmentDragging', Offset: offset });
});

test('handles and rotations go to the core as the core counts them', () => {
  const { socket, send, fire } = createSelection();
  send(shape());
  // Drops the request for the preview, so that only the two commands remain to compare.
  socket.take();
  fire('scalestart', [3000, 6000], { handleId: 4 });
  fire('scaleend', [1500, 750], { handleId: 4, ordNum: 2 });
  fire('rotateend', [0, 0], { rotation: Math.PI / 2 });
  const long = (value: number): object => ({ type: 'long', value });
  // The handle's number, its new place and its `ordNum` are passed on as they are, in twips.
  const handle = { HandleNum: long(4), NewPosX: long(1500), NewPosY: long(750), OrdNum: long(2) };
  // A quarter turn is 9000 hundredths of a degree. It goes around the shape's middle, 3000 + 750
  // and 6000 + 375, and not around the event's position.
  const rotation = {
    TransformRotationDeltaAngle: long(9000),
    TransformRotationX: long(3750),
    TransformRotationY: long(6375),
  };
  // These are strings, so the order of the keys and the number of spaces count, too.
  expect(socket.take()).toEqual([
    `vyn .vyn:MoveShapeHandle ${JSON.stringify(handle)}`,
    `vyn .vyn:TransformDialog  ${JSON.stringify(rotation)}`,
  ]);
});

test.each([
  [0, {}, false, { uniformScaling: false, rotation: true, isRotated: false }],
  [18000, {}, false, { uniformScaling: false, isRotated: false }],
  [4500, {}, false, { uniformScaling: true, isRotated: true }],
  [0, { type: 22 }, false, { uniformScaling: true, shapeType: 22 }],
  [0, { isProselGraphic: true, isResizable: false }, false, { uniformScaling: true, scaling: false }],
  [0, {}, true, { rotation: false, scaleSouthAndEastOnly: true }],
])(
  'at an angle of %i, with %o and a table selected: %s, the handles get %o',
  (angle, info, isTable, expected) => {
    const { layer, selection, send } = createSelection();
    send(shape());
    // Each message makes a new marker with new handles, so a spy on the present ones would miss
    // the call. The first `send` is there only to get hold of their prototype.
    const enable = vi.spyOn(Object.getPrototypeOf(selection.marker!.handles), 'enable');
    layer.tableSelection.isAny = isTable;
    send(shape(info, angle));
    expect(enable).toHaveBeenCalledWith(expect.objectContaining(expected));
    // The prototype is shared with the handles of later tests.
    enable.mockRestore();
  },
);

test('a sheet from right to left has its shapes at negative x, and counts them on paper', () => {
  const { layer, selection, send, fire, command } = createSelection({
    docType: 'spreadsheet',
    printTwipsMsgsEnabled: true,
  });
  layer.layoutIsRTL = true;
  // The screen is 30 twips further along than paper, in both directions of the conversion: one is
  // needed for the core's messages, the other for the commands sent back.
  layer.sheetGeometry = {
    getTileTwipsPointFromPrint: (point) => point.add([30, 0]),
    getPrintTwipsPointFromTile: (point) => point.subtract([30, 0]),
  } as SheetGeometry;
  send(shape());
  // 3000 on paper is 3030 on the screen, mirrored to -3030. The width runs on to the left, so the
  // smaller x is -3030 - 1500 = -4530.
  expect(selection.boundsTwips.toRectangle()).toEqual([-4530, 6000, 1500, 750]);
  fire('graphicmovestart', [-3000, 6000]);
  fire('graphicmoveend', [-4500, 6000]);
  // The drag leads to -4530 - 1500 = -6030 on the screen, which is -6000 on paper.
  expect(command().TransformPosX).toBeCloseTo(-6000);
  fire('scaleend', [-1500, 750], { handleId: 1 });
  // The x of a handle goes out with its sign turned, unlike that of the shape's place above.
  expect(command().NewPosX).toBeCloseTo(1500);
  // Then the place is one on the screen already.
  send(shape({ gridOffsetX: 45, gridOffsetY: 15 }));
  // With an offset, the sheet's geometry is left out, so no 30 is added: -3000 - 45 - 1500 = -4545
  // and 6000 + 15 = 6015.
  expect(selection.boundsTwips.toRectangle()).toEqual([-4545, 6015, 1500, 750]);
  expect(selection.gridOffsetTwips).toEqual(new Point(-45, 15));
  send(shape());
  // Mirroring an offset of 0 gives -0, which `toEqual` would tell apart from 0.
  expect(selection.gridOffsetTwips.equals(new Point(0, 0))).toBe(true);
  // It can go to the very start, and no further.
  fire('graphicmovestart', [-3000, 6000]);
  fire('graphicmoveend', [90000, 6000]);
  // The right edge stops at 0, which puts the left one at -1500 on the screen and 30 less far out
  // on paper.
  expect(command().TransformPosX).toBeCloseTo(-1500 + 30);
});

test('the handles of a shape stay with it when a zoom gives the rows above it other heights', () => {
  const { layer, selection, send } = createSelection({ docType: 'spreadsheet', printTwipsMsgsEnabled: true });
  let belowRowsTwips = 30;
  layer.sheetGeometry = {
    getTileTwipsPointFromPrint: (point) => point.add([0, belowRowsTwips]),
  } as SheetGeometry;
  send(shape());
  belowRowsTwips = 270;
  // The corner was told at 6000 + 30 and is now at 6000 + 270, so the offset is 240. The second
  // replay shows that this does not add up to 480: each one starts from the offset in the message
  // and compares with the corner of the last real message.
  for (const isReplay of [true, true]) {
    send(shape(), isReplay);
    expect(selection.gridOffsetTwips).toEqual(new Point(0, 240));
  }
});
