/*
 * Feeds English state reports to the entries of `statusFields` and compares the result with German
 * texts. `_` is stubbed with the small table below, which returns a missing key unchanged, so
 * English in an expected value means that the pattern was not translated. That is how the row with
 * "1 word, 1 character" shows which singular pattern was picked.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../../document/document-layer';
import { learnNumbers, statusFields } from './status-texts';

afterEach(() => vi.unstubAllGlobals());

const german: Record<string, string> = {
  '%1 words, %2 characters': '%1 Wörter, %2 Zeichen',
  '%1 word, %2 characters': '%1 Wort, %2 Zeichen',
  '$1 rows, $2 columns selected': '$1 Zeilen, $2 Spalten ausgewählt',
  'Page %1 of %2': 'Seite %1 von %2',
  'Slide %1 of %2': 'Folie %1 von %2',
  'Block selection': 'Blockauswahl',
  Overwrite: 'Überschreiben',
  Sum: 'Summe',
};

test.each<[string, string, DocumentType, string]>([
  ['StateWordCount', '1,234 words, 12,345 characters', 'text', '1.234 Wörter, 12.345 Zeichen'],
  ['StateWordCount', '1 words, 8 characters', 'text', '1 Wort, 8 Zeichen'],
  ['StateWordCount', '1 words, 1 characters', 'text', '1 word, 1 character'],
  ['StateWordCount', '3 mots, 12 signes', 'text', '3 mots, 12 signes'],
  [
    'RowColSelCount',
    '1,048,576 rows, 2 columns selected',
    'spreadsheet',
    '1.048.576 Zeilen, 2 Spalten ausgewählt',
  ],
  ['PageStatus', 'Slide 2 of 5', 'presentation', 'Folie 2 von 5'],
  ['PageStatus', 'Slide 2 of 5', 'drawing', 'Seite 2 von 5'],
  ['StateTableCell', 'Average: 12:30:00; Sum: 6', 'spreadsheet', 'Average: 12:30:00; Summe: 6'],
  ['StatusSelectionMode', '3', 'text', 'Blockauswahl'],
  ['InsertMode', 'false', 'text', 'Überschreiben'],
])('%s: "%s" in a %s becomes "%s"', (command, state, docType, expected) => {
  vi.stubGlobal('_', (text: string) => german[text] ?? text);
  vi.stubGlobal('getParameterByName', () => 'de');
  // Numbers are grouped the German way only after this call; before it, "1,234" would keep its
  // comma. The format is built once and kept by the module, so later rows reuse the first one.
  learnNumbers();
  expect(statusFields.get(`.vyn:${command}`)?.describe(state, docType)).toBe(expected);
});
