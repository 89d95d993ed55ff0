/*
 * Checks that presentations and drawings get menus worded for them, by building the menus,
 * flattening the trees and comparing the names.
 */
import { expect, test, vi } from 'vitest';
import { commandLabelTable } from '../base/command-label-table';
import { buildCommandLabels, labelOf } from '../base/command-labels';
import type { MenuDefinition } from './menu-definition';
import { menusOf } from './menus';

/**
 * Puts an entry before those of its submenu, at any depth. An entry without a submenu ends the
 * recursion.
 */
const flatten = (entries: MenuDefinition[]): MenuDefinition[] =>
  entries.flatMap((entry) => [entry, ...flatten(entry.menu ?? [])]);

test.each([
  ['presentation', 'Slide', ['Slide Number', 'New Slide'], ['Page Number']],
  ['drawing', 'Page', ['Page Number', 'New Page'], ['Slide Number', 'New Slide']],
] as const)('all menus of a %s have names that fit it', (docType, ownMenu, fitting, foreign) => {
  // The menu functions call _VYN while they build, so the globals must be in place before menusOf
  // runs.
  vi.stubGlobal('_VYN', labelOf);
  vi.stubGlobal('vynCommandsArray', buildCommandLabels(commandLabelTable));
  vi.stubGlobal('Params', { revHistoryEnabled: '' });
  vi.stubGlobal('mode', { isTablet: () => false });
  const menus = menusOf(docType);
  expect(menus.map(({ name }) => name)).toContain(ownMenu);
  // Separators have to go, as a missing name counts as empty and would fail the next check.
  const entries = flatten(menus).filter(({ type }) => type !== 'separator');
  // Without a label, a command is shown by its own name.
  expect(entries.filter(({ name = '' }) => /^([A-Z][a-z]+){2,}$|^$/.test(name))).toEqual([]);
  const names = entries.map(({ name }) => name);
  expect(names).toEqual(expect.arrayContaining([...fitting]));
  for (const name of foreign) expect(names).not.toContain(name);
});
