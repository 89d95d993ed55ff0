/*
 * Runs each item through `hideRestrictedItems` twice on the same button, first with the list set
 * for an unrestricted user, then for a restricted one, and looks for the class.
 */
import { expect, test } from 'vitest';
import type { RestrictableItem } from './restrictions';
import { openTestMap } from './test-map';

// The first filled field decides: Bold as `command` outweighs a listed `id`. Names match whole, so
// Italic with arguments is not on the list.
test.each<[item: RestrictableItem, isRestricted: boolean]>([
  ['.vyn:Italic', true],
  [{ command: '.vyn:Italic', id: 'x' }, true],
  [{ command: '.vyn:Bold', id: '.vyn:Italic' }, false],
  [{ vyn: { textCommand: '.vyn:Bold', objectCommand: '.vyn:Italic' } }, true],
  [{ vyn: '.vyn:Italic?Now:bool=true' }, false],
  [{ id: 'print' }, true],
  [{}, false],
])('hides %j from a restricted user: %s', (item, isRestricted) => {
  const { map } = openTestMap();
  const element = document.createElement('button');
  const RestrictedCommandList = ['.vyn:Italic', 'print'];
  map.setRestrictions({ IsRestrictedUser: false, RestrictedCommandList });
  map.hideRestrictedItems(item, element);
  expect(element.className).toBe('');
  map.setRestrictions({ IsRestrictedUser: true, RestrictedCommandList });
  map.hideRestrictedItems(item, element);
  expect(element.className).toBe(isRestricted ? 'restricted-item' : '');
  // Another document of the same page would have its own.
  expect(openTestMap().map.isRestrictedUser()).toBe(false);
});
