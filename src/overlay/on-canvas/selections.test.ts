/*
 * Paints one selection over a white document and reads back a pixel inside it, at (150, 150), and
 * one left of it, at (50, 150). Each kind goes through the same life: shown, cleared, set again
 * and removed.
 */
import { expect, test } from 'vitest';
import { Bounds, Point } from '../../base/geometry';
import type { StyleData } from '../../canvas/style-data';
import { PointSet } from './point-set';
import { SelectionPaths, type SelectionKind } from './selections';
import { createTestOverlay, nextFrame } from './test-overlay';

const white = '255 255 255';
const outline = () => PointSet.fromBounds(new Bounds([100, 100], [200, 200]));

function createSelection(kind: SelectionKind, viewId?: number) {
  const { map, overlay, colorAt } = createTestOverlay();
  map.addView({ id: 3, userid: '3', username: 'Ann', color: 0x00ff00, readonly: '0' });
  // Half of blue over white gives 127 127 255; view 3 gets the same from its green. The darkness
  // of "ole" ignores this style: a quarter of black leaves 191 of 255.
  const values: Record<string, string> = { 'background-color': 'rgb(0, 0, 255)', opacity: '0.5' };
  const styleData = {
    getPropValue: (name: string) => values[name],
    getFloatPropValue: () => 1,
  } as unknown as StyleData;
  const selection = new SelectionPaths(overlay, { kind, styleData, viewId, pointSet: outline() });
  return { selection, colorAt };
}

test.each<[name: string, kind: SelectionKind, viewId: number | undefined, inside: string, outside: string]>([
  ['our text', 'text', undefined, '127 127 255', white],
  ["another user's text", 'text', 3, '127 255 127', white],
  ['our cells', 'cell', undefined, '127 127 255', white],
  ['an object that is edited in its place', 'ole', undefined, white, '191 191 191'],
])('%s has its own look, until it is not selected any more', async (_name, kind, viewId, inside, outside) => {
  const { selection, colorAt } = createSelection(kind, viewId);
  // Setting points changes no pixel at once, so each look at the canvas waits for a frame.
  await nextFrame();
  expect([colorAt(150, 150), colorAt(50, 150)]).toEqual([inside, outside]);
  expect(selection.contains(new Point(150, 150))).toBe(kind !== 'ole');
  selection.clear();
  await nextFrame();
  expect([colorAt(150, 150), colorAt(50, 150), selection.empty()]).toEqual([white, white, true]);
  // Without points set again, the white pixels below would prove only `clear`, not `remove`.
  selection.setPointSet(outline());
  selection.remove();
  await nextFrame();
  expect([colorAt(150, 150), colorAt(50, 150)]).toEqual([white, white]);
});
