/*
 * Tries out the handles around a selected shape: resizing, turning, moving single points, and when
 * handles and outlines come and go. showHandles sets up a map, a layer and a shape with handles
 * enabled, and gives back helpers that press, move and release at pixels of the document. Events
 * that end a scaling or a turn are noted in one list, from which drag returns the latest. Other
 * checks count elements on the page, read their transforms and paths, or ask handleAt directly.
 */
import { expect, test, vi } from 'vitest';
import '../../../page/styles/map.css';
import '../../../page/styles/markers.css';
import '../../../page/styles/shape-handles.css';
import { Point, type LatLng } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { giveLayer } from '../../channel/test-layer';
import { createTestMap } from '../../map/test-map';
import type { HandleRecord } from './handle-places';
import type { TransformOptions } from './shape-handles';
import { SelectedShape } from './selected-shape';

type Place = [x: number, y: number];

const handle = (id: number, [x, y]: Place, more = {}) => ({ id, point: { x, y }, ...more });

/** Around a shape from 100, 100 to 300, 200, or wherever `place` takes it. */
const around = (place = (at: Place): Place => at): HandleRecord => {
  // The places run row by row, so index 4 is the middle, where no handle stands. The ids then go
  // from 1 at the top left to 8 at the bottom right, with 4 and 5 on the left and right sides.
  const places: Place[] = [100, 150, 200].flatMap((y) => [100, 200, 300].map((x): Place => [x, y]));
  const outer = places.filter((_place, index) => index !== 4);
  return {
    rectangle: Object.fromEntries(outer.map((at, index) => [index + 1, [handle(index + 1, place(at))]])),
  };
};

const all = { custom: { 22: [handle(9, [120, 100])] }, anchor: { 21: [handle(10, [100, 300])] } };

/** All places are pixels of the document. */
function showHandles(options: Partial<TransformOptions> = {}) {
  const { map } = createTestMap();
  // The document's corner is that of the window.
  map.setView(map.unproject(map.getSize()._divideBy(2)));
  const layer = giveLayer(map, {
    shiftKeyPressed: false,
    // The core's units are taken one to one as pixels, so the numbers in the handle records are
    // also places in the document.
    twipsToLatLng: (point: Point) => map.unproject(point),
    convertSheetTileTwips: (point: Point) => point,
  });
  const group = new SelectedShape(new LatLngBounds(map.unproject([100, 100]), map.unproject([300, 200])), {
    draggable: true,
  });
  map.addLayer(group);
  group.handles.enable({ handles: around(), uniformScaling: false, ...options });
  const seen: unknown[] = [];
  const pixelOf = (position: LatLng): Place => {
    const { x, y } = map.project(position);
    return [Math.round(x), Math.round(y)];
  };
  group.on('scaleend', ({ pos, handleId, ordNum }) =>
    seen.push([handleId, pixelOf(pos), ...(ordNum ? [ordNum] : [])]),
  );
  group.on('rotateend', ({ rotation }) => seen.push(Math.round((rotation * 180) / Math.PI)));
  const point = (type: string, at: Place, target: EventTarget = document): void => {
    const button = { buttons: type === 'mouseup' ? 0 : 1 };
    target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX: at[0], clientY: at[1], ...button }),
    );
  };
  // The press goes to whatever is on top at that place, so the styles and the stacking of the
  // handles are tested, too.
  const press = (at: Place): void => point('mousedown', at, document.elementFromPoint(...at)!);
  const drag = (from: Place, ...way: Place[]): unknown => {
    press(from);
    for (const place of way) point('mousemove', place);
    point('mouseup', way.at(-1) ?? from);
    // This empties the list and gives its last event, or undefined if no handle has reported one.
    return seen.splice(0).at(-1);
  };
  const count = (selector: string): number => document.querySelectorAll(selector).length;
  return { map, layer, group, seen, point, press, drag, count };
}

// Where proportions are kept, the distances from the opposite corner count: 400 / 223.6 is 1.789,
// so 300, 200 goes to 100 + 200 * 1.789 and 100 + 100 * 1.789, rounded to 458, 279. A press at
// 303, 202 keeps its distance of 3, 2 from the handle, hence 400, 200. Turns are reported
// counter-clockwise, so a quarter clockwise is 270.
test.each<[string, Place, Place, Partial<TransformOptions>, { shift?: boolean }, unknown]>([
  ['a corner goes where the pointer goes', [300, 200], [400, 220], {}, {}, [8, [400, 220]]],
  ['a side moves in one direction only', [100, 150], [50, 10], {}, {}, [4, [50, 150]]],
  ['a corner may be dragged past the opposite one', [300, 200], [50, 20], {}, {}, [8, [50, 20]]],
  [
    'with Shift, a corner keeps the proportions',
    [300, 200],
    [500, 100],
    {},
    { shift: true },
    [8, [458, 279]],
  ],
  [
    'some shapes keep them by themselves',
    [300, 200],
    [500, 100],
    { uniformScaling: true },
    {},
    [8, [458, 279]],
  ],
  [
    'and with Shift they do not',
    [300, 200],
    [500, 100],
    { uniformScaling: true },
    { shift: true },
    [8, [500, 100]],
  ],
  [
    'a tilted shape keeps them by its sides, too',
    [300, 150],
    [400, 150],
    { isRotated: true },
    {},
    [5, [400, 150]],
  ],
  ['a press alone leaves the handle where it is', [300, 200], [300, 200], {}, {}, [8, [300, 200]]],
  ['a press beside the middle makes no jump', [303, 202], [403, 202], {}, {}, [8, [400, 200]]],
  ['a quarter turn clockwise', [200, 80], [270, 150], {}, {}, 270],
  ['a quarter turn counter-clockwise', [200, 80], [130, 150], {}, {}, 90],
])('%s', (_what, from, to, options, { shift = false }, expected) => {
  const { layer, drag } = showHandles(options);
  layer.shiftKeyPressed = shift;
  expect(drag(from, [from[0] + 2, from[1]], to)).toEqual(expected);
});

test('no handle covers the middle of a thin shape', () => {
  const { drag } = showHandles({ handles: around(([x, y]) => [x, 100 + (y - 100) / 10]) });
  expect(drag([300, 110], [320, 110])).toEqual([8, [320, 110]]);
  // The upper and lower handles are only 10 pixels apart here. A press between them must fall to
  // the shape, so no handle reports anything.
  expect(drag([200, 107], [200, 150])).toBeUndefined();
});

test('while a side is dragged, the shape is shown as it will be, and so it stays with its handles until the core has answered', () => {
  const { group, drag, press, point, count } = showHandles({ handles: { ...around(), ...all } });
  const [shape] = document.querySelectorAll('g');
  expect([
    count('.drag-transform-marker'),
    count('.transform-handler--rotate'),
    count('.anchor-marker'),
  ]).toEqual([8, 2, 1]);
  press([300, 150]);
  point('mousemove', [400, 150]);
  // The right side goes from 300 to 400 while the left one stays at 100: 300 / 200 is 1.5, and the
  // height is kept.
  expect(shape!.getAttribute('transform')).toMatch(/^matrix\(1.5, 0, 0, 1, /);
  expect([count('.transform-handler--rotate'), count('.anchor-marker')]).toEqual([0, 0]);
  point('mouseup', [400, 150]);
  // After the release the new bounds themselves hold the change; a transform left over would apply
  // it twice.
  expect(shape!.getAttribute('transform')).toBe('');
  expect([count('.transform-handler--rotate'), count('.anchor-marker')]).toEqual([2, 1]);
  expect(drag([400, 150], [395, 150])).toEqual([5, [395, 150]]);
  expect(group.getBounds().contains(group.map!.unproject([390, 150]))).toBe(true);
});

test('handles of their own kind go wherever they are dragged', () => {
  const { group, drag, press, point } = showHandles({ handles: { ...around(), ...all } });
  press([120, 100]);
  // The press alone sets this, before any move.
  expect(group.isDragged).toBe(true);
  point('mouseup', [120, 100]);
  expect(group.isDragged).toBe(false);
  expect(drag([120, 100], [170, 130])).toEqual([9, [170, 130]]);
  expect(drag([170, 130], [90, 130])).toEqual([9, [90, 130]]);
  // The anchor goes where the pointer is: the dot in its middle stands there.
  expect(drag([109, 309], [205, 405])).toEqual([10, [205, 405]]);
});

test('points of lines move as the core says, and are tied to the shape on which they are dropped', () => {
  const poly = {
    9: [
      handle(1, [100, 100], { pointer: 38 }),
      // Level with the other end, and free to leave that height.
      handle(2, [300, 100], { pointer: 38 }),
      handle(3, [200, 150], { pointer: 10 }),
    ],
  };
  const glue = [0, 1].map((index) => ({
    ordnum: 7 + index,
    gluepoints: [{ point: { x: 400 + 50 * index, y: 250 } }],
  }));
  const { drag, count } = showHandles({ handles: { ...around(), rectangle: '', poly }, shapes: glue });
  expect(count('.transform-handler--rotate')).toBe(0);
  // The 40 pixels downwards are dropped: this point moves only sideways.
  expect(drag([200, 150], [250, 190])).toEqual([3, [250, 150]]);
  expect(drag([300, 100], [320, 180])).toEqual([2, [320, 180]]);
  // Passing near the glue point at 400, 250 ties nothing, since only the place where the drag ends
  // counts. The next drag passes it too, but ends near 450, 250 and so reports that shape's
  // number, 8.
  expect(drag([320, 180], [402, 252], [350, 250])).toEqual([2, [350, 250]]);
  expect(drag([350, 250], [402, 252], [452, 248])).toEqual([2, [452, 248], 8]);
  const line = showHandles({ handles: { poly }, shapeType: 2 });
  // A press without a move draws no line. Calling drag also empties the list, so that seen holds
  // only the second drag below.
  line.drag([300, 100]);
  expect(line.count('.shape-line')).toBe(0);
  line.press([300, 100]);
  line.point('mousemove', [320, 180]);
  expect(document.querySelector('.shape-line')!.getAttribute('d')).toMatch(/^M(\S+ \S+)L\S+ \S+L\1$/);
  line.point('mouseup', [320, 180]);
  // It shows where the line is until the core has answered.
  expect([line.seen, line.count('.shape-line')]).toEqual([[[2, [320, 180]]], 1]);
  line.group.handles.disable();
  expect(line.count('.shape-line')).toBe(0);
});

test('of a polygon, lines show the corner that is dragged, and the rest stays', () => {
  const corners: Place[] = [
    [100, 100],
    [300, 100],
    [200, 200],
  ];
  const poly = { 9: corners.map((place, index) => handle(index + 1, place, { pointer: 38 })) };
  const { drag, press, point } = showHandles({ handles: { poly } });
  press([300, 100]);
  point('mousemove', [350, 120]);
  // The path runs from one neighbour through the dragged corner to the other. The transform is
  // null, not empty, since none was ever set on the group.
  expect([
    document.querySelector('.shape-line')!.getAttribute('d'),
    document.querySelector('g')!.getAttribute('transform'),
  ]).toEqual(['M100 100L350 120L200 200', null]);
  point('mouseup', [350, 120]);
  expect(drag([200, 200], [210, 250])).toEqual([3, [210, 250]]);
});

test('a selection that changes ends the drag without a word', () => {
  const { map, group, seen, press, point, count } = showHandles({ handles: { ...around(), ...all } });
  press([300, 200]);
  point('mousemove', [350, 250]);
  group.handles.disable();
  map.removeLayer(group);
  point('mousemove', [360, 250]);
  point('mouseup', [360, 250]);
  expect(seen).toEqual([]);
  expect(count('.vector-shapes > *, .map-marker-icon')).toBe(0);
});

test('handles make way for the caret and for a drag of the shape, which only its outline shows', () => {
  const { map, count, press, point } = showHandles();
  map.fire('handlerstatus', { hidden: true });
  expect(count('.drag-transform-marker')).toBe(0);
  map.fire('handlerstatus', { hidden: false });
  expect(count('.drag-transform-marker')).toBe(8);
  // This place is inside the shape and away from its handles, so the press drags the shape itself,
  // by 10, 5.
  press([250, 130]);
  point('mousemove', [260, 135]);
  expect([count('.drag-transform-marker'), count('.shape-line')]).toEqual([0, 1]);
  expect(document.querySelector('.shape-line')!.getAttribute('transform')).toBe('matrix(1, 0, 0, 1, 10, 5)');
  point('mouseup', [260, 135]);
  expect(count('.drag-transform-marker')).toBe(8);
});

test('a table can be resized to the right and downwards only', () => {
  const { map, group } = showHandles({ scaleSouthAndEastOnly: true, rotation: false });
  const isFound = (at: Place): boolean =>
    group.handles.handleAt(map.latLngToLayerPoint(map.unproject(at))) !== undefined;
  const places: Place[] = [
    [300, 150],
    [300, 200],
    [200, 200],
    [100, 100],
    [300, 100],
    [200, 80],
  ];
  // The right side, the lower right corner and the bottom remain. The upper corners have no
  // handle, nor has 200, 80, where other tests take hold of the rotation handle.
  expect(places.map(isFound)).toEqual([true, true, true, false, false, false]);
});

test('a finger drags a small shape by its middle, and resizes it by its corners', () => {
  vi.stubGlobal('Browser', { touch: true });
  const { map, group } = showHandles({
    handles: around(([x, y]) => [200 + (x - 200) / 5, 150 + (y - 150) / 5]),
  });
  const find = (at: Place): unknown => group.handles.handleAt(map.latLngToLayerPoint(map.unproject(at)));
  expect(find([203, 152])).toBe(undefined);
  // The shape's handles span only 40 by 20 pixels. 230, 165 lies 10 and 5 pixels outside the
  // corner at 220, 160 and must still find the same handle as a place right beside it.
  expect(find([230, 165])).toBe(find([221, 161]));
  // Without this, two misses would pass as the same handle.
  expect(find([230, 165])).toBeDefined();
  // The stub is global and would otherwise stay in place for the next test.
  vi.unstubAllGlobals();
});

test('a turned shape has its rotation handle above its own top, and pointers that show where its sides go', () => {
  const { drag } = showHandles({ handles: around(([x, y]) => [200 - (y - 150), 150 + (x - 200)]) });
  const cursorOf = (index: number): string =>
    document.querySelector<SVGElement>(`.drag-marker--${index}`)!.style.cursor;
  // What was its top is at its right now.
  expect([cursorOf(3), cursorOf(1)]).toEqual(['ew-resize', 'ns-resize']);
  // The quarter turn puts the former top at x 250, so the rotation handle stands 20 pixels beyond
  // it, at 270, 150. From there to 200, 220 is a further quarter clockwise, which is again
  // reported as 270.
  expect(drag([270, 150], [200, 220])).toBe(270);
});
