/*
 * Runs `loadCatalogues` against link elements in the page's head and a faked `fetch`, and checks
 * the joined table and the page's `lang` and `dir`. The tests set `language` and `files`, which
 * the fakes read when they are called.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { loadCatalogues } from './catalogues';

const root = 'https://server.example/l10n/';
let files: Record<string, unknown>;
let language: string;

beforeEach(() => {
  // The links stand in another order than `catalogueOrder`, so the right winner shows that
  // addresses are sorted by rank.
  document.head.insertAdjacentHTML(
    'beforeend',
    ['vyn-localizations-override', 'localizations', 'qocore-localizations', 'vyn-localizations']
      .map((name) => `<link rel="localizations" href="${root}${name}.json">`)
      .join(''),
  );
  vi.stubGlobal('fetch', (address: string) =>
    Promise.resolve(address in files ? Response.json(files[address]) : new Response('', { status: 404 })),
  );
  Object.assign(globalThis, { LOCALIZATIONS: undefined, getParameterByName: () => language });
  // `useTable` sets `dir` and never clears it, so Hebrew's would last into the next test.
  return () => {
    vi.unstubAllGlobals();
    for (const link of document.querySelectorAll('link[rel="localizations"]')) link.remove();
    document.documentElement.lang = 'en';
    document.documentElement.dir = '';
  };
});

test('catalogues are joined, the more special one wins, and one that is missing costs only its own texts', async () => {
  language = 'de_AT';
  // The first index gives an address relative to itself, the others hold their tables. `Save` goes
  // from Sichern to Speichern to Ablegen; the `qocore` catalogue answers 404 and adds nothing.
  files = {
    [`${root}localizations.json`]: { de: 'de/localizations.json' },
    [`${root}de/localizations.json`]: { Save: 'Sichern', Accept: 'Annehmen', Close: 'Schließen' },
    [`${root}vyn-localizations.json`]: { de: { Accept: 'Akzeptieren', Save: 'Speichern' } },
    [`${root}vyn-localizations-override.json`]: { de: { Save: 'Ablegen' } },
  };
  await loadCatalogues();
  expect(LOCALIZATIONS).toEqual({ Save: 'Ablegen', Accept: 'Akzeptieren', Close: 'Schließen' });
  expect(document.documentElement.lang).toBe('de');
});

test('Swiss people read no "ß"', async () => {
  language = 'de_CH';
  files = { [`${root}localizations.json`]: { de: { Close: 'Schließen' } } };
  await loadCatalogues();
  expect(LOCALIZATIONS).toEqual({ Close: 'Schliessen' });
});

test('the page says which way its language runs', async () => {
  language = 'he';
  files = { [`${root}localizations.json`]: { he: { Save: 'שמירה' } } };
  await loadCatalogues();
  expect(document.documentElement).toMatchObject({ lang: 'he', dir: 'rtl' });
});

test('a page without translations stays English', async () => {
  // Arabic would turn the page around, but with an empty table `useTable` returns before it
  // touches the page.
  language = 'ar';
  files = {};
  await loadCatalogues();
  expect(document.documentElement).toMatchObject({ lang: 'en', dir: '' });
  language = '';
  expect(loadCatalogues()).toBeUndefined();
});
