/*
 * Pans a map and measures where its markers really are, to check when the pane moves along and
 * when it may stay behind.
 */
import { expect, test } from 'vitest';
import { giveLayer } from '../channel/test-layer';
import { Marker } from '../overlay/marker';
import { createTestMap } from './test-map';
import '../../page/styles/map.css';

test('what lies over the document is at its place whenever one could see it', () => {
  const { map } = createTestMap();
  giveLayer(map);
  const addAt = (y: number): (() => number) => {
    // A marker without this class counts as in sight anywhere, and the pane would never stay
    // behind.
    const marker = new Marker(map.unproject([100, y]), { className: 'caret-handle' });
    marker.element.style.position = 'absolute';
    map.addLayer(marker);
    return () => marker.element.getBoundingClientRect().top;
  };
  const findFirst = addAt(50);
  const start = findFirst();
  map.panBy([0, 40]);
  expect(findFirst()).toBe(start - 40);
  // The marker was in sight until now, so the pane moves once more.
  map.panBy([0, 5000]);
  expect(findFirst()).toBe(start - 5040);

  // Nobody sees it now, so that the browser has nothing to move until there is more.
  map.panBy([0, 5000]);
  expect(findFirst()).toBe(start - 5040);
  // 10100 - 10040 = 60, which is 10 below the first marker's start.
  const findSecond = addAt(10_100);
  expect([findFirst(), findSecond()]).toEqual([start - 10_040, start + 10]);
  map.panBy([0, -10_040]);
  expect([findFirst(), findSecond()]).toEqual([start, start + 10_050]);
});
