/*
 * Checks how a command's label is chosen, translated and freed of its access key. The code under
 * test reads the globals vynCommandsArray and _, so the tests stub them before calling it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { buildCommandLabels, labelOf, removeAccessKey } from './command-labels';

const table = {
  InsertAnnotation: {
    global: { context: 'Insert Comment', menu: 'Comme~nt' },
    presentation: { menu: 'Comme~nt' },
    spreadsheet: { context: 'Insert Co~mment', menu: 'Comm~ent' },
  },
  AddPrintArea: { spreadsheet: { menu: '~Add' } },
};

// Otherwise the upper-casing _ and the small table would leak into later tests.
afterEach(() => vi.unstubAllGlobals());

// The presentation entry has no context wording, so its menu wording wins over the global context
// one; drawing has no entry and falls back to global. "constructor" exists on every plain object,
// but not as the table's own key.
test.each([
  ['InsertAnnotation', 'presentation', true, 'Comment'],
  ['InsertAnnotation', 'drawing', true, 'Insert Comment'],
  ['InsertAnnotation', 'spreadsheet', true, 'Insert Comment'],
  ['InsertAnnotation', 'spreadsheet', false, 'Comment'],
  ['InsertAnnotation', undefined, undefined, 'Comment'],
  ['AddPrintArea', 'text', false, 'AddPrintArea'],
  ['constructor', 'text', false, 'constructor'],
])('labels %s (document: %s, context: %s) "%s"', (name, component, isContext, label) => {
  vi.stubGlobal('vynCommandsArray', table);
  expect(labelOf(`.vyn:${name}`, component, isContext)).toBe(label);
});

test('translates every label with its access key', () => {
  vi.stubGlobal('_', (text: string) => text.toUpperCase());
  expect(buildCommandLabels(table)['InsertAnnotation']).toEqual({
    global: { context: 'INSERT COMMENT', menu: 'COMME~NT' },
    presentation: { menu: 'COMME~NT' },
    spreadsheet: { context: 'INSERT CO~MMENT', menu: 'COMM~ENT' },
  });
});

// Brackets go only when they hold nothing but the key, and only the first "~" left after that is
// removed.
test.each([
  ['To Cell (~resize with cell)', 'To Cell (resize with cell)'],
  ['貼り付け(~P)...', '貼り付け...'],
  ['~One ~two', 'One ~two'],
])('removes the access key of "%s"', (label, expected) => {
  expect(removeAccessKey(label)).toBe(expected);
});
