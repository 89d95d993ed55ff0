/*
 * Checks that runs stay correct through edits in their middle, and that hidden or filtered rows
 * add nothing to positions.
 */
import { expect, test } from 'vitest';
import { Axis } from './axis';
import { Runs } from './runs';

test('runs keep a value for each of a million rows', () => {
  const runs = Runs.of(1_048_576, 255).with(3, 5, () => 500);
  expect([2, 3, 5, 6, 1_048_575, 1_048_576].map((row) => runs.at(row))).toEqual([
    255,
    500,
    500,
    255,
    255,
    undefined,
  ]);
  // Two more rows of 500 make rows 3 to 7; without these five, the 255s on both sides must join
  // into one run.
  expect(runs.insert(4, Runs.of(2, 500)).remove(3, 5).all).toEqual(Runs.of(1_048_573, 255).all);
});

test('rows that are hidden or filtered take no room', () => {
  const rows = Axis.of(10, 255);
  const axis = rows.with({
    hidden: rows.hidden.with(1, 2, () => true),
    filtered: rows.filtered.with(2, 4, () => true),
    groups: [[{ start: 1, end: 4, isCollapsed: true }]],
  });
  expect(axis.encoded).toEqual({
    sizes: '255:9 ',
    hidden: '0:0 2 9 ',
    filtered: '0:1 4 9 ',
    groups: '1:4:1:1, ',
  });
  // Row 0 alone precedes row 5; at 20 twips, 255 rounds down to 12, twice.
  expect([axis.layoutAt().positionOf(5), axis.layoutAt(20).positionOf(6)]).toEqual([255, 24]);
  expect([-5, 254, 255, 99_999].map((place) => axis.layoutAt().indexAt(place))).toEqual([0, 0, 5, 9]);
});
