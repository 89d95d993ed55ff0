import { expect, test } from 'vitest';
import { commandLabelTable } from '../src/base/command-label-table';
import german from './de/vyn-localizations.json';

const labels = Object.values(commandLabelTable)
  .flatMap((components) => Object.values(components))
  .flatMap((wordings) => Object.values(wordings));

test('every command label has a German translation, and no translation is left over', () => {
  expect(Object.keys(german).sort()).toEqual([...new Set(labels)].sort());
});

test('German labels keep what the English ones carry besides words', () => {
  const damaged = Object.entries(german).filter(
    ([english, translated]) => carriedParts(english) !== carriedParts(translated),
  );
  expect(damaged).toEqual([]);
});

/** Placeholders, closing dots and the number of access keys, in a form that can be compared. */
function carriedParts(label: string): string {
  const placeholders = label.match(/%\w+|\$\d/g)?.sort() ?? [];
  const accessKeys = label.match(/~(?=[\p{L}\d])/gu) ?? [];
  return [...placeholders, label.endsWith('...') ? '...' : '', ...accessKeys].join(' ');
}
