/*
 * Checks the translation catalogues under `l10n` against the code, the welcome page, the menus and
 * each other. Each language becomes a set of tables from English text to translation, and German
 * is the yardstick: it is compared with what the program asks for, and the other languages are
 * compared with German. The tests collect offending entries and expect an empty list, so a failure
 * names the texts to mend. Paths are relative, so the tests have to run from the folder that holds
 * `l10n`, `src` and `page`.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { commandLabelTable } from '../src/base/command-label-table';
import type { DocumentType } from '../src/document/document-layer';
import type { MenuDefinition } from '../src/menus/menu-definition';
import { menusOf } from '../src/menus/menus';

const kinds = ['localizations', 'vyn-localizations', 'qocore-localizations', 'help-localizations'] as const;
type Catalogues = Record<(typeof kinds)[number], Record<string, string>>;

/**
 * One file is enough to count as a language here, but `readCatalogues` throws unless the files of
 * all four kinds are there.
 */
const languages = readdirSync('l10n').filter((name) => existsSync(`l10n/${name}/localizations.json`));
const german = readCatalogues('de');

test('every command label has a German translation, and no translation is left over', () => {
  const labels = Object.values(commandLabelTable)
    .flatMap((components) => Object.values(components))
    .flatMap((wordings) => Object.values(wordings));
  // Commands may share a label, hence the set. Comparing whole sorted lists finds both missing and
  // leftover translations.
  expect(Object.keys(german['vyn-localizations']).sort()).toEqual([...new Set(labels)].sort());
});

test('every text that the code and the welcome page ask to translate has a German translation', () => {
  const translated = join(german);
  expect([...textsInCode(), ...textsOfWelcomePage()].filter((text) => !translated.has(text))).toEqual([]);
});

test.each(languages)('%s has the same texts as German, and nothing in them is damaged', (language) => {
  const catalogues = readCatalogues(language);
  for (const kind of kinds) {
    const texts = Object.keys(catalogues[kind]);
    const known = new Set(Object.keys(german[kind]));
    expect(texts.filter((text) => !known.has(text))).toEqual([]);
    // British people read the others as they are.
    if (language !== 'en-GB') expect([...known].filter((text) => !texts.includes(text))).toEqual([]);
  }
  // Looks at pairs of all catalogues together. A blank translation counts as damaged even if the
  // English text carries no parts.
  const damaged = [...join(catalogues)].filter(
    ([english, translation]) => carriedParts(english) !== carriedParts(translation) || !translation.trim(),
  );
  expect(damaged).toEqual([]);
});

test.each(languages)('in %s, no two entries of a menu have the same access key', (language) => {
  const words = join(readCatalogues(language));
  const clashes = Object.entries(readMenus()).flatMap(([menu, labels]) => {
    // "~File" gives "f". A label without a translation is judged by its English text, and one
    // without "~" gives undefined, which the filter below skips.
    const keys = labels.map((label) => /~(.)/.exec(words.get(label) ?? label)?.[1]?.toLowerCase());
    // Reports second and later uses: of f, e, f, only the last is a clash, since `indexOf` finds 0
    // for index 2.
    return keys.filter((key, index) => key && keys.indexOf(key) !== index).map((key) => `${menu}: ${key}`);
  });
  expect(clashes).toEqual([]);
});

test.each(languages)('the help in %s calls menus and buttons what the page calls them', (language) => {
  const catalogues = readCatalogues(language);
  const words = new Map<string, Set<string>>();
  // The help texts are left out, since they are what is being checked against these names.
  for (const [english, translation] of join({ ...catalogues, 'help-localizations': {} })) {
    const name = bareName(english);
    // Labels that differ only in access key, case or closing dots share a bare name, so any of
    // their translations will do.
    words.set(name, (words.get(name) ?? new Set()).add(bareName(translation)));
  }
  const wrong = Object.entries(catalogues['help-localizations']).flatMap(([english, translation]) => {
    const named = namedInHelp(translation);
    // Names that no catalogue knows are passed over, as there is nothing to compare them with.
    return namedInHelp(english).filter((name) => {
      const translations = words.get(name);
      return translations && !named.some((own) => translations.has(own));
    });
  });
  expect(wrong).toEqual([]);
});

function readCatalogues(language: string): Catalogues {
  const tables = kinds.map((kind) => [
    kind,
    JSON.parse(readFileSync(`l10n/${language}/${kind}.json`, 'utf8')) as Record<string, string>,
  ]);
  return Object.fromEntries(tables) as Catalogues;
}

function join(catalogues: Catalogues): Map<string, string> {
  // A text in several catalogues keeps the translation from the last of them, in the order of
  // `kinds`.
  return new Map(Object.values(catalogues).flatMap((table) => Object.entries(table)));
}

/** The literal texts in calls of `_`. */
function textsInCode(): string[] {
  // A second argument in single quotes is the context and becomes part of the key: `_('Open',
  // 'menu')` gives "menu|Open".
  return readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((path) => path.endsWith('.ts') && !path.endsWith('.test.ts'))
    .flatMap((path) => [
      ...readFileSync(`src/${path}`, 'utf8').matchAll(
        /(?<![\w$])_\(\s*(['"`])((?:\\.|(?!\1).)*)\1(?:,\s*'(\w+)')?/g,
      ),
    ])
    .map(([, , text, context]) => (context ? `${context}|` : '') + text!.replaceAll(/\\(.)/g, '$1'));
}

function textsOfWelcomePage(): string[] {
  const page = readFileSync('page/welcome/welcome.html', 'utf8');
  return Array.from(page.matchAll(/data-translate="true"\s*>([^<]*)</g), ([, text]) => text!.trim());
}

/** Placeholders, markup, closing dots and the number of access keys, in a form that can be compared. */
function carriedParts(label: string): string {
  // Sorted, because a translation may need its placeholders in another order. "~Open $1..."
  // becomes "$1 ... ~", and a "~" before a space is no access key.
  const marks = label.match(/%\w+%?|\$\d|<[^>]+>/g)?.sort() ?? [];
  const accessKeys = label.match(/~(?=[\p{L}\d])/gu) ?? [];
  return [...marks, label.endsWith('...') ? '...' : '', ...accessKeys].join(' ');
}

/** The labels of each menu of all kinds of documents, in English and with their access keys. */
function readMenus(): Record<string, string[]> {
  // Both globals have to stand before `menusOf` is called below. The label comes from the entry
  // for the document type, or else from the global one.
  vi.stubGlobal('Params', { revHistoryEnabled: true });
  vi.stubGlobal('_VYN', (command: string, docType = '') => {
    const components = commandLabelTable[command.slice('.vyn:'.length)];
    return (components?.[docType] ?? components?.global)?.menu;
  });
  const menus: Record<string, string[]> = {};
  const add = (path: string, entries: MenuDefinition[]): void => {
    // Entries without a name drop out. Submenus get a path of their own, such as "text › ~File",
    // so keys are compared only within one menu.
    menus[path] = entries.flatMap(({ name }) => name ?? []);
    for (const { name, menu } of entries) if (menu) add(`${path} › ${name}`, menu);
  };
  const docTypes: DocumentType[] = ['text', 'spreadsheet', 'presentation', 'drawing'];
  for (const docType of docTypes) add(docType, menusOf(docType));
  return menus;
}

/** "Insert › Function" in the help means what two entries of menus say. */
function namedInHelp(text: string): string[] {
  return Array.from(text.matchAll(/<span class="ui">(.*?)<\/span>/g), ([, path]) => path!.split(/[›‹]/))
    .flat()
    .map((name) => bareName(name.replaceAll('&amp;', '&')));
}

function bareName(label: string): string {
  // Some translations append the key, so "Datei (~D)..." becomes "datei", just as "~Datei" does.
  return label
    .replace(/\(~\w\)|~/, '')
    .replace(/(\.\.\.|:)$/, '')
    .trim()
    .toLowerCase();
}
