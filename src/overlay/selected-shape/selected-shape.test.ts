/*
 * Drives drags of a SelectedShape with synthetic mouse events and checks what it tells its
 * listeners, what reaches the map and where the frame is seen. Tests build their shape through
 * createGroup, press on the frame and then send moves and releases to the document. The results
 * are read from a list of start and end events, a list of the map's mouse events, and the distance
 * the frame has moved on the page.
 */
import { expect, test } from 'vitest';
import '../../../page/styles/map.css';
import '../../../page/styles/markers.css';
import { Point } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { giveLayer } from '../../channel/test-layer';
import { createTestMap } from '../../map/test-map';
import type { PieSlide } from './drag-constraint';
import { SelectedShape, type SelectedShapeOptions } from './selected-shape';

/** A shape over the document's pixels from 100, 50 to 200, 100. Its events are noted with their pixel. */
function createGroup({
  isCaretVisible = false,
  ...options
}: Partial<SelectedShapeOptions & { isCaretVisible: boolean }> = {}) {
  const { map } = createTestMap();
  giveLayer(map, { ownCaret: { isVisible: () => isCaretVisible } });
  const bounds = new LatLngBounds(map.unproject([100, 50]), map.unproject([200, 100]));
  const group = new SelectedShape(bounds, { draggable: true, ...options });
  map.addLayer(group);
  const seen: unknown[] = [];
  const note = (name: string) => (event: { pos: { lat: number; lng: number } }) => {
    // Positions do not change with scrolling, so the corner of the view is taken off to get the
    // pixel on the visible map.
    const { x, y } = map.project(event.pos).subtract(map.getTopLeftPoint());
    seen.push([name, Math.round(x), Math.round(y)]);
  };
  group.on('graphicmovestart', note('start'));
  group.on('graphicmoveend', note('end'));
  const onMap: string[] = [];
  for (const type of ['mousedown', 'mouseup'] as const) map.on(type, () => onMap.push(type));
  const frame = document.querySelector('.shape-frame')!;
  const corner = map.getContainer().getBoundingClientRect();
  /** A pointer at this place of the map. */
  const point = (
    type: string,
    x: number,
    y: number,
    more: MouseEventInit = {},
    target: EventTarget = document,
  ) =>
    target.dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX: corner.x + x,
        clientY: corner.y + y,
        buttons: type === 'mousemove' ? 1 : 0,
        ...more,
      }),
    );
  // The frame is named as the target, so the place need not lie on it: 20, 20 is outside the
  // shape, and only the way from there counts.
  const press = (x: number, y: number) => point('mousedown', x, y, {}, frame);
  const start = frame.getBoundingClientRect();
  const moved = (): number[] => {
    const { x, y } = frame.getBoundingClientRect();
    return [x - start.x, y - start.y].map(Math.round);
  };
  return { map, group, seen, onMap, frame, point, press, moved };
}

test('a drag tells where it began and ended, wherever the button is released', () => {
  const { map, group, seen, onMap, press, point, moved } = createGroup();
  press(20, 20);
  point('mousemove', 60, 50);
  expect(moved()).toEqual([40, 30]);
  // Another button changes nothing.
  point('mouseup', 60, 50, { button: 2 });
  point('mousemove', 70, 60);
  point('mouseup', 70, 60);
  point('mousemove', 90, 90);
  expect([seen, onMap]).toEqual([
    [
      ['start', 20, 20],
      ['end', 70, 60],
    ],
    [],
  ]);
  // It stays there until the core has moved the shape.
  expect([moved(), map.project(group.getBounds().getNorthWest())]).toEqual([[50, 40], { x: 150, y: 90 }]);
});

test('the document may scroll under a shape that is dragged to its edge, which stays under the pointer', () => {
  const { map, group, press, point, moved } = createGroup();
  const scrolling: unknown[] = [];
  map.on('handleautoscroll', ({ pos }) => scrolling.push([pos.x, pos.y]));
  map.on('scrollvelocity', ({ vx, vy }) => scrolling.push([vx, vy]));
  press(20, 20);
  point('mousemove', 60, 50);
  // The map scrolls by 25 while the pointer rests. On the screen the shape stays 40, 30 away, but
  // in the document it has gone 40, 55, so its corner ends at 140, 105.
  map.panBy([0, 25], { animate: false });
  expect(moved()).toEqual([40, 30]);
  point('mouseup', 60, 50);
  expect(map.project(group.getBounds().getNorthWest())).toEqual({ x: 140, y: 105 });
  expect(scrolling).toEqual([
    [60, 50],
    [0, 0],
  ]);
});

test('over frozen cells, a shape stays where one sees it dragged to, below them', () => {
  const { map, group, seen, press, point, moved } = createGroup();
  const splitPanes = { getSplitPos: () => new Point(0, 30), getPxBoundList: () => [] };
  giveLayer(map, { getSplitPanesContext: () => splitPanes });
  map.panBy([0, 500], { animate: false });
  press(60, 80);
  point('mousemove', 60, 10);
  // The frame was first measured before the map scrolled, which accounts for 500 of these pixels;
  // the drag from 80 to 10 adds the other 70.
  expect(moved()).toEqual([0, -570]);
  point('mouseup', 60, 10);
  expect(seen).toEqual([
    ['start', 60, 80],
    ['end', 60, 10],
  ]);
  // 50 - 70 is -20. The pointer over the frozen rows counts as document pixel 510; taken as 10, it
  // would throw the shape 500 pixels further up.
  expect(map.project(group.getBounds().getNorthWest())).toEqual({ x: 100, y: -20 });
});

test('a click is for the document, and so is every press while the caret stands in the shape', () => {
  const { seen, onMap, press, point } = createGroup();
  press(20, 20);
  // The press is held back until it is clear whether a drag follows. Without a move, the release
  // hands both events to the map in their order, after graphicmoveend.
  expect(onMap).toEqual([]);
  point('mouseup', 20, 20);
  expect([onMap, seen.length]).toEqual([['mousedown', 'mouseup'], 2]);
  const withCaret = createGroup({ isCaretVisible: true });
  withCaret.press(20, 20);
  // Here the press is not stopped at the frame: it bubbles to the map by itself, and no start is
  // fired.
  expect([withCaret.onMap, withCaret.seen]).toEqual([['mousedown'], []]);
});

test('a shape that changes under the pointer ends the drag', () => {
  const { map, group, seen, press, point } = createGroup();
  press(20, 20);
  map.removeLayer(group);
  point('mouseup', 60, 50);
  // Only the start is there: removing the shape drops the drag, so the release finds none to end.
  expect(seen).toHaveLength(1);
});

// The first two events carry no coordinates, so the end is told at the last move, 60, 50. The
// third is a move itself and gives its own place.
test.each([
  ['a window that loses the pointer', [60, 50], () => window.dispatchEvent(new Event('blur'))],
  ['a pointer that the system takes', [60, 50], () => document.dispatchEvent(new Event('pointercancel'))],
  [
    'a pointer that comes back without its button',
    [80, 70],
    (point: ReturnType<typeof createGroup>['point']) => point('mousemove', 80, 70, { buttons: 0 }),
  ],
] as const)('%s ends the drag', (_name, end, interrupt) => {
  const { seen, press, point, onMap } = createGroup();
  press(20, 20);
  point('mousemove', 60, 50);
  interrupt(point);
  point('mouseup', 90, 90);
  expect([seen.slice(1), onMap]).toEqual([[['end', ...end]], []]);
});

// ---- The preview ----------------------------------------------------------------------------------------------

const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><defs><linearGradient id="map"/></defs>
  <rect width="9" height="9" fill="url(#map)"/></svg>`;

test('the preview fills the shape and is seen while one drags it, also when it comes or changes then', () => {
  const { group, frame, press, point } = createGroup();
  group.setPreview(picture);
  const previews = () => [...frame.parentNode!.querySelectorAll('svg')];
  const isSeen = () =>
    previews().map((preview) => preview.checkVisibility({ opacityProperty: true, visibilityProperty: true }));
  press(20, 20);
  expect(isSeen()).toEqual([false]);
  point('mousemove', 60, 50);
  expect(isSeen()).toEqual([true]);
  const { width, height } = previews()[0]!.getBoundingClientRect();
  // The square view box is stretched to the shape's 100 by 50, which needs preserveAspectRatio to
  // be none.
  expect([width, height]).toEqual([100, 50]);
  // A new picture in the middle of a drag must replace the old one and be seen at once.
  group.setPreview(picture);
  expect(isSeen()).toEqual([true]);
  point('mouseup', 60, 50);
  // The document has yet to show it there.
  expect(isSeen()).toEqual([true]);
  group.hidePreview();
  expect(isSeen()).toEqual([false]);
});

test('what the preview calls its parts is none of the page, and it finds them', () => {
  createGroup().group.setPreview(picture);
  const rectangle = document.querySelector('.control-buttons-disabled rect')!;
  // The prefix holds a running count of pictures, so the id is read from the fill rather than
  // written down here.
  const [, id] = /^url\(#(.*)\)$/.exec(rectangle.getAttribute('fill')!)!;
  expect([document.querySelectorAll('#map').length, document.getElementById(id!)?.localName]).toEqual([
    1,
    'linearGradient',
  ]);
});

// ---- Segments of a pie ----------------------------------------------------------------------------------------

/** A quarter out already; 100 pixels to the right are the whole way. */
const slide: PieSlide = {
  dragMethod: 'PieSegmentDragging',
  initialOffset: 0.25,
  dragDirection: new Point(100, 0),
  range2: 10000,
};

test('a segment slides out of its pie and back, and no further', () => {
  const { press, point, moved } = createGroup({ dragConstraint: slide });
  press(20, 20);
  const goTo = (x: number, y: number) => {
    point('mousemove', x, y);
    return moved();
  };
  // 40 pixels to the right add 0.4 to the 0.25, and the 70 downwards are dropped. 100 would give
  // 1.25 and -50 would give -0.25; both lie outside 0 to 1, so the segment keeps its last place.
  expect([goTo(60, 90), goTo(120, 20), goTo(90, 20), goTo(-30, 20)]).toEqual([
    [40, 0],
    // It does not go as far as it could.
    [40, 0],
    [70, 0],
    [70, 0],
  ]);
});

test('its drag ends where the pointer leaves it', () => {
  const { seen, onMap, press, point, frame } = createGroup({ dragConstraint: slide });
  press(20, 20);
  point('mousemove', 60, 20);
  // Here it only comes to its part in another pane.
  point('mouseout', 60, 20, { relatedTarget: frame }, frame);
  // Now the pointer goes to no other frame, and the drag ends. The end tells where the pointer is,
  // 60, 90, although the segment has slid only sideways.
  point('mouseout', 60, 90, {}, frame);
  point('mouseup', 80, 90);
  expect([seen.slice(1), onMap]).toEqual([[['end', 60, 90]], []]);
});
