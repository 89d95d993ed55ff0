/*
 * Checks how the map turns positions on the screen into places in the document and back, and how
 * its view pans, scrolls, glides, zooms and follows the size of its container. The tests build a
 * map with openView, change it, and compare either the corner of the view in pixels or the events
 * that record has gathered. Where the map needs a document, giveLayer puts one in with the members
 * that the test is about. Zoom levels are steps of 1.2 with level 10 at 100 %, which is where a
 * map from openView stands.
 */
import { describe, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { MapEvents } from './events';
import type { DocumentMap } from './map';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from './test-map';
import '../../page/styles/map.css';
import '../../page/styles/skeleton.css';

/** A map of 900 by 500 pixels on a document of the given size, at 100 %. */
function openView(width = 2000, height = 3000, corner = [0, 0]) {
  const { map } = createTestMap();
  const bounds = new LatLngBounds(map.unproject([0, 0]), map.unproject([width, height]));
  map.setMaxBounds(bounds);
  // The centre lies half of 900 by 500 pixels from the corner: corner [300, 400] needs centre
  // [750, 650].
  map.setView(map.unproject([corner[0]! + 450, corner[1]! + 250]));
  return map;
}

const cornerOf = (map: DocumentMap): number[] => {
  const { x, y } = map.getTopLeftPoint();
  return [x, y];
};

/**
 * The list is handed out at once and goes on filling, repeats included, so read it only after the
 * change under test. What fired before the call, such as the events of openView, is not in it.
 */
function record(map: DocumentMap, ...types: (keyof MapEvents)[]): string[] {
  const fired: string[] = [];
  for (const type of types) map.on(type, () => fired.push(type));
  return fired;
}

/**
 * The order counts: the test of a view that is set anew compares with it.
 */
const viewEvents = [
  'movestart',
  'zoomstart',
  'viewreset',
  'load',
  'move',
  'zoomend',
  'zoomlevelschange',
  'moveend',
] as const;

describe('places', () => {
  test('a place keeps its position however the view was moved there', () => {
    const map = openView();
    const place = map.unproject([700, 300]);
    expect(map.latLngToContainerPoint(place)).toEqual(new Point(700, 300));
    map.panBy([100, 50]);
    // A pan moves the window over the document: 700 - 100 = 600 and 300 - 50 = 250. Layer points
    // count from the pixel origin, which a pan leaves alone, so they stay.
    expect(map.latLngToContainerPoint(place)).toEqual(new Point(600, 250));
    expect(map.latLngToLayerPoint(place)).toEqual(new Point(700, 300));
    const { left, top } = map.getContainer().getBoundingClientRect();
    // Pointers count from the edge of the browser's window, so the container's own offset goes on
    // top.
    const pointed = map.project(map.mouseEventToLatLng({ clientX: left + 600, clientY: top + 250 }));
    expect(pointed).toEqual(new Point(700, 300));
    // Only the horizontal position changes its sign.
    expect(map.project(map.negateLatLng(place))).toEqual(new Point(-700, 300));
  });

  test('setting the view to where it is moves nothing, at any size and zoom', () => {
    const map = openView();
    // Half of an odd size is no whole pixel, here 450.5 and 251.5. A rounding that always went the
    // same way would make the view creep, which five repetitions at each level bring to light.
    map.getContainer().style.width = '901px';
    map.getContainer().style.height = '503px';
    map.invalidateSize();
    for (const zoom of [11, 7, 13]) {
      map.setView(map.getCenter(), zoom);
      const corner = cornerOf(map);
      for (let i = 0; i < 5; i += 1) map.setView(map.getCenter());
      expect(cornerOf(map)).toEqual(corner);
    }
  });

  test('frozen rows and columns stay where they are while the rest scrolls', () => {
    const map = openView();
    const splitPanes = { getSplitPos: () => new Point(100, 40), getPxBoundList: () => [] };
    const layer = giveLayer(map, { getSplitPanesContext: () => splitPanes });
    // Layer points count from the pixel origin; adding it gives pixels of the document, which are
    // easier to compare.
    const inDocument = (x: number, y: number, pressed?: [number, number]): Point =>
      map.containerPointToLayerPoint([x, y], pressed)._add(map.getPixelOrigin());
    map.panBy([300, 200]);
    // The split at [100, 40] is judged for each axis alone. At [160, 30] only x is past it, so x
    // gets the scrolled 300 and y stays 30. A point exactly on the split belongs to the scrolling
    // part: [100, 40] becomes [400, 240].
    expect(inDocument(60, 30)).toEqual(new Point(60, 30));
    expect(inDocument(160, 30)).toEqual(new Point(460, 30));
    expect(inDocument(100, 40)).toEqual(new Point(400, 240));
    // What one drags there from the others goes on below them, and what one drags out of them comes to what one sees.
    expect(inDocument(60, 30, [160, 130])).toEqual(new Point(360, 230));
    expect(inDocument(160, 130, [60, 30])).toEqual(new Point(460, 330));
    expect(map.layerPointToContainerPoint([60, 30])).toEqual(new Point(60, 30));
    expect(map.layerPointToContainerPoint([460, 330])).toEqual(new Point(160, 130));

    // From the right edge of a sheet that runs from right to left.
    layer.isSheetRTL = () => true;
    // Counted from the right edge, 900 - 840 = 60 is less than 100 and therefore frozen.
    expect(inDocument(840, 30)).toEqual(new Point(60, 30));
  });

  test('a pointer that leaves a sheet without frozen cells is just outside the view', () => {
    const map = openView();
    const splitPanes = { getSplitPos: () => new Point(0, 0), getPxBoundList: () => [] };
    giveLayer(map, { getSplitPanesContext: () => splitPanes });
    map.panBy([300, 200]);
    // With the split at 0, a negative position must not pass for a frozen one: -5 + 300 = 295, and
    // not -5.
    expect(map.containerPointToLayerPoint([-5, -10])._add(map.getPixelOrigin())).toEqual(new Point(295, 190));
  });
});

describe('moves', () => {
  test.each([
    ['inside stays where it is', [2000, 3000], [300, 400], [300, 400]],
    ['beyond the end comes back to it', [2000, 3000], [1500, 2900], [1100, 2500]],
    ['before the start comes back to it', [2000, 3000], [-50, -80], [0, 0]],
    ['of a narrow document has it in the middle', [600, 3000], [0, 100], [-150, 100]],
    ['of a small document has it in the middle', [600, 400], [70, 90], [-150, -50]],
    ['for a while lower than before has it where it was', [600, 400], [70, 90], [-150, -70], 40],
    ['for a while hardly high enough has it as a whole', [600, 400], [70, 90], [-150, -100], 140],
  ])('a view that is %s', (_name, [width, height], from, to, noticeHeight = 0) => {
    // The furthest corner is the document less the view: 2000 - 900 = 1100 and 3000 - 500 = 2500.
    // A smaller document is centred: (600 - 900) / 2 = -150. A notice counts as height that the
    // view still had: (400 - 500 - 40) / 2 = -70. With 140 that would be -120 and push the
    // document's last 20 pixels out of sight, so it stops at 400 - 500 = -100.
    const map = openView(width, height, from);
    map.noticeHeight = noticeHeight;
    map.panInsideBounds(map.options.maxBounds);
    expect(cornerOf(map)).toEqual(to);
    // A second call finds the view in place and must not fire again.
    const moved = record(map, 'move');
    map.panInsideBounds(map.options.maxBounds);
    expect(moved).toEqual([]);
  });

  test('scrolling goes to a place or by a distance, and tells the new offset only to who wants it', () => {
    const map = openView(600, 3000, [-150, 0]);
    const tellOffset = vi.fn();
    giveLayer(map, { updateScrollOffset: tellOffset });
    map.scrollTop(700, { update: true });
    expect(tellOffset).toHaveBeenCalledOnce();
    map.scroll(0, 30);
    expect(tellOffset).toHaveBeenCalledOnce();
    // A distance that is not a number voids the whole call: y stays 730 and does not become 760.
    map.scroll(NaN, 30);
    // What is left of a narrow document does not count.
    expect(map.scrollOffset()).toEqual({ x: 0, y: 730 });
    // The view's real corner still has the margin: -150 + 20 = -130.
    map.scrollLeft(20);
    expect(cornerOf(map)).toEqual([-130, 730]);
  });

  test('a glide arrives where it was sent, and stops at once when told to', async () => {
    const map = openView();
    const ended = record(map, 'moveend');
    map.panBy([120, 80], { animate: true });
    expect(map.isPanning()).toBe(true);
    await vi.waitUntil(() => !map.isPanning());
    expect(cornerOf(map)).toEqual([120, 80]);
    map.panBy([500, 0], { animate: true });
    // No frame has run since the glide began, so the corner has not moved yet. The stopped glide
    // still fires its moveend, which makes two.
    map.stop();
    expect(cornerOf(map)).toEqual([120, 80]);
    expect(ended).toHaveLength(2);
  });
});

describe('zoom', () => {
  test('a view that is set anew tells so in a fixed order', () => {
    const map = openView();
    const fired = record(map, ...viewEvents);
    map.setView(map.getCenter(), 11);
    // The map has had its first view in openView, so load does not come again. Taking everything
    // out of the list lets the next call start from an empty one.
    expect(fired.splice(0)).toEqual(viewEvents.filter((type) => type !== 'load'));
    map.setView(map.getCenter());
    expect(fired).toEqual(['movestart', 'viewreset', 'move', 'moveend']);
  });

  test.each([
    ['in at the highest', 18, (map: DocumentMap) => map.zoomIn()],
    ['out at the lowest', 1, (map: DocumentMap) => map.zoomOut()],
  ])('zooming %s level leaves the view where it is, and sets it all the same', (_name, zoom, change) => {
    // So large a document still exceeds the view at level 1, with about 19,400 pixels a side, so
    // its edges do not shift the corner.
    const map = openView(100_000, 100_000);
    map.setView(map.unproject([4000, 4000]), zoom);
    giveLayer(map, {
      ownCaret: { bounds: new LatLngBounds(map.getCenter(), map.getBounds().getNorthWest()) },
    });
    const corner = cornerOf(map);
    const fired = record(map, 'viewreset');
    change(map);
    expect([map.getZoom(), cornerOf(map), fired.length]).toEqual([zoom, corner, 1]);
  });

  test.each<[what: string, kept: [number, number], caret?: [number, number], shape?: [number, number]]>([
    ['a caret in sight', [700, 500], [700, 500]],
    ['the middle when the caret is out of sight', [850, 550], [2500, 2500]],
    ['the middle when one has last written on another slide', [850, 550]],
    ['a selected shape', [1000, 400], undefined, [1000, 400]],
  ])('a zoom leaves %s where it is on the screen', (_what, kept, caret, shape) => {
    // The view shows x from 400 to 1300 and y from 300 to 800, with [850, 550] in the middle. The
    // caret at [2500, 2500] is thus out of sight.
    const map = openView(5000, 5000, [400, 300]);
    const boundsAt = ([x, y]: [number, number]): LatLngBounds =>
      new LatLngBounds(map.unproject([x - 9, y - 9]), map.unproject([x + 9, y + 9]));
    giveLayer(map, {
      ownCaret: { bounds: boundsAt(caret ?? [700, 500]) },
      graphicSelection: { isAny: shape !== undefined, bounds: boundsAt(shape ?? [0, 0]) },
    });
    // In the rows without a caret its box still lies in sight at [700, 500], but this flag keeps
    // the zoom from holding on to it.
    map.isCursorVisible = caret !== undefined;
    const place = map.unproject(kept);
    const before = map.latLngToContainerPoint(place);
    map.setZoom(13);
    // Positions are rounded to pixels, hence the tolerance.
    expect(map.latLngToContainerPoint(place).distanceTo(before)).toBeLessThan(2);
  });

  test('an animated zoom scales around a point that leads to the new view, also at the edge', () => {
    const map = openView(2000, 3000, [1000, 0]);
    const run = vi.fn();
    giveLayer(map, { painter: { runZoomAnimation: run } });
    const from = map.getCenter();
    map.setZoom(8, { animate: true });
    // The mocked painter runs no animation, so the map stays at level 10 until the test calls
    // updateView itself.
    const { zoom, center: fixed, updateView } = run.mock.lastCall![0];
    expect([zoom, map.getZoom()]).toEqual([8, 10]);
    updateView();
    expect(cornerOf(map)[1]).toBe(0);
    const scale = map.getZoomScale(8, 10);
    // Going from 10 to 8 shows 1.44 times as much. The view's middle goes from y 250 to 250 * 1.44
    // = 360 in pixels of level 10, and only a fixed point at y 0, the top edge, leads there.
    expect(map.getCenter().lat).toBeCloseTo(fixed.lat + (from.lat - fixed.lat) / scale, 0);
  });

  test('without a level, the last one that was asked for comes back', () => {
    const map = openView();
    giveLayer(map);
    map.setZoom();
    expect(map.getZoom()).toBe(10);
    map.setZoom(12);
    // A level set along with a view is not one that was asked for, so 12 is what comes back.
    map.setView(map.getCenter(), 9);
    map.setZoom();
    expect(map.getZoom()).toBe(12);
  });

  test('scales and levels belong together', () => {
    const map = openView();
    expect(map.zoomToFactor(12)).toBeCloseTo(1.44);
    expect(map.getZoomScale(9)).toBeCloseTo(1 / 1.2);
    // 1.2 to the third power is 1.728, three levels above 10.
    expect(map.getScaleZoom(1.728)).toBeCloseTo(13);
  });
});

describe('size', () => {
  test('many changes of the size end in one moveend, and a page beside the map counts, too', async () => {
    // However slow the machine is, both changes come in one go.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const map = openView();
    const fired = record(map, 'move', 'moveend', 'resize');
    for (const [before, after] of [
      [900, 800],
      [800, 700],
    ]) {
      // Listening must begin before the width changes, or the event could be missed.
      const resized = new Promise((resolve) => map.on('resize', resolve));
      map.getContainer().style.width = `${after}px`;
      expect(await resized).toMatchObject({ oldSize: { x: before }, newSize: { x: after } });
    }
    // The moveend waits on a timer that each new size puts off; now its time is up.
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
    expect(fired).toEqual(['move', 'resize', 'move', 'resize', 'moveend']);
  });
});
