import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { commandLabelTable } from '../src/base/command-label-table';
import german from './de/vyn-localizations.json';

const labels = Object.values(commandLabelTable)
  .flatMap((components) => Object.values(components))
  .flatMap((wordings) => Object.values(wordings));

test('every command label has a German translation, and no translation is left over', () => {
  expect(Object.keys(german).sort()).toEqual([...new Set(labels)].sort());
});

const catalogues = readdirSync('l10n/de').map((name) => [name, readTable(name)] as const);

test('every text that the code and the welcome page ask to translate has a German translation', () => {
  const translated = new Set(catalogues.flatMap(([, table]) => Object.keys(table)));
  const missing = [...textsInCode(), ...textsOfWelcomePage()].filter((text) => !translated.has(text));
  expect(missing).toEqual([]);
});

test.each(catalogues)('the German %s keeps what the English texts carry besides words', (_name, table) => {
  const damaged = Object.entries(table).filter(
    ([english, translation]) => carriedParts(english) !== carriedParts(translation),
  );
  expect(damaged).toEqual([]);
});

function readTable(name: string): Record<string, string> {
  return JSON.parse(readFileSync(`l10n/de/${name}`, 'utf8'));
}

/** The literal texts in calls of `_`. */
function textsInCode(): string[] {
  return readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((path) => path.endsWith('.ts') && !path.endsWith('.test.ts'))
    .flatMap((path) => [
      ...readFileSync(`src/${path}`, 'utf8').matchAll(/(?<![\w$])_\(\s*(['"`])((?:\\.|(?!\1).)*)\1/g),
    ])
    .map(([, , text]) => text!.replaceAll(/\\(.)/g, '$1'));
}

function textsOfWelcomePage(): string[] {
  const page = readFileSync('page/welcome/welcome.html', 'utf8');
  return Array.from(page.matchAll(/data-translate="true"\s*>([^<]*)</g), ([, text]) => text!.trim());
}

/** Placeholders, closing dots and the number of access keys, in a form that can be compared. */
function carriedParts(label: string): string {
  const placeholders = label.match(/%\w+|\$\d/g)?.sort() ?? [];
  const accessKeys = label.match(/~(?=[\p{L}\d])/gu) ?? [];
  return [...placeholders, label.endsWith('...') ? '...' : '', ...accessKeys].join(' ');
}
