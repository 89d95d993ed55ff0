/*
 * Checks how texts are looked up, and which table and date locale a language code gets. The
 * functions read globals at each call, so the tests stub `LOCALIZATIONS`, `LANG` and
 * `getParameterByName`, and the hook after each test takes the stubs back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { decodeOrKeep } from './safe-decode';
import { formattingLocale, tableForLanguage, translate } from './translation';

afterEach(() => vi.unstubAllGlobals());

// A code without a country table is cut at the first separator that has a character before it, so
// `de_CH` becomes `de`, while `-de` stays whole and matches nothing.
test.each([
  ['de', 'de'],
  ['de-CH', 'de'],
  ['de_CH', 'de'],
  ['nb-NO', 'nb'],
  ['pt-BR', 'pt-BR'],
  ['pt_BR', 'pt-BR'],
  ['pt-PT', 'pt'],
  ['en_GB', 'en-GB'],
  ['en-US', undefined],
  ['zh_Hant_TW', 'zh-TW'],
  ['zh-Hans-CN', 'zh-CN'],
  ['zh-HK', undefined],
  ['no', undefined],
  ['DE', undefined],
  ['-de', undefined],
  ['', undefined],
])('the language "%s" gets the table %s', (code, expected) => {
  expect(tableForLanguage(code)).toBe(expected);
});

test('translates whole texts from the chosen table and keeps the others', () => {
  expect(translate('Close')).toBe('Close');
  vi.stubGlobal('LOCALIZATIONS', { Close: 'Schließen', ' hrs': ' Std.' });
  // `constructor` is inherited by ordinary objects, so it stays untranslated only because the
  // lookup asks for own keys.
  expect(['Close', ' hrs', 'hrs', 'constructor'].map((text) => translate(text))).toEqual([
    'Schließen',
    ' Std.',
    'hrs',
    'constructor',
  ]);
  vi.stubGlobal('LANG', 'de-CH');
  // Only translations are respelt; `Straße` has no entry and keeps its ß.
  expect(['Close', 'Straße'].map((text) => translate(text))).toEqual(['Schliessen', 'Straße']);
});

test('a text that means two things is told apart by its context, where the table does so', () => {
  vi.stubGlobal('LOCALIZATIONS', { All: 'Tout', 'pages|All': 'Toutes les pages', None: 'Aucun' });
  expect([translate('All'), translate('All', 'pages')]).toEqual(['Tout', 'Toutes les pages']);
  expect([translate('None', 'function'), translate('Sum', 'function')]).toEqual(['Aucun', 'Sum']);
});

test.each([
  ['de-CH', 'de-CH'],
  ['en_GB', 'en-GB'],
  ['pt', 'pt-PT'],
  // What isn't translated is English.
  ['lt', 'en'],
  ['', undefined],
  ['d%65 !', undefined],
])('with the parameter "%s", dates are written for %s', (parameter, expected) => {
  vi.stubGlobal('getParameterByName', () => parameter);
  expect(formattingLocale()).toBe(expected);
});

test('decodes what can be decoded', () => {
  expect(['a%20b', '100%'].map(decodeOrKeep)).toEqual(['a b', '100%']);
});
