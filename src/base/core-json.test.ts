/*
 * Checks that values are converted by their key, at any depth.
 */
import { expect, test } from 'vitest';
import { parseCoreJson } from './core-json';

test('empty lists, and yes and no, may come as texts', () => {
  // "comment" is not a list's name, so its empty text stays.
  const text =
    '{"Undo":{"actions":""},"comment":"","isDraggable":"false","isResizable":"1","wholeList":true}';
  expect(parseCoreJson(text)).toEqual({
    Undo: { actions: [] },
    comment: '',
    isDraggable: false,
    isResizable: true,
    wholeList: true,
  });
});
