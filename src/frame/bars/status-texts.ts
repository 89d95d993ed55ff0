import { formattingLocale } from '../../base/translation';
import type { DocumentType } from '../../document/document-layer';

/** Puts what the core reports in English into the user's language. */

const insertModes: Record<string, () => string> = {
  true: () => _('Insert', 'typing'),
  false: () => _('Overwrite', 'typing'),
};

const selectionModes = [
  () => _('Standard selection'),
  () => _('Extending selection'),
  () => _('Adding selection'),
  () => _('Block selection'),
];

export interface StatusField {
  /** The id of its element. */
  id: string;
  describe(state: string, docType: DocumentType): string;
  /** Shown dimmed while the core reports nothing. */
  inactive?(): string;
}

/** The fields of the status bar by the commands that fill them. */
export const statusFields = new Map<string, StatusField>([
  [
    '.vyn:StatusDocPos',
    { id: 'StatusDocPos', describe: (state) => toLocalePattern('Sheet %1 of %2', state) },
  ],
  [
    '.vyn:RowColSelCount',
    {
      id: 'RowColSelCount',
      describe: (state) => {
        const counts = toLocalePattern('Selected: %1 rows?, %2 columns?', state, selectionPattern(state));
        const selected = toLocalePattern('$1 rows, $2 columns selected', counts);
        return toLocalePattern('$1 of $2 records found', selected);
      },
      inactive: () => _('Select multiple cells'),
    },
  ],
  [
    '.vyn:InsertMode',
    {
      id: 'InsertMode',
      describe: (state) => insertModes[state]?.() ?? state,
      inactive: () => _('Insert mode: inactive'),
    },
  ],
  ['.vyn:StatusSelectionMode', selectionMode()],
  ['.vyn:SelectionMode', selectionMode()],
  ['.vyn:StateTableCell', { id: 'StateTableCell', describe: localizeStateTableCell }],
  [
    '.vyn:StatePageNumber',
    { id: 'StatePageNumber', describe: (state) => toLocalePattern('Page %1 of %2', state) },
  ],
  [
    '.vyn:StateWordCount',
    {
      id: 'StateWordCount',
      describe: (state) => toLocalePattern('%1 words, %2 characters', state, wordCountPattern(state)),
    },
  ],
  [
    '.vyn:PageStatus',
    {
      id: 'PageStatus',
      // The core counts slides in drawings, too.
      describe: (state, docType) =>
        toLocalePattern('Slide %1 of %2', state, docType === 'presentation' ? undefined : 'Page %1 of %2'),
    },
  ],
]);

/** The core says "1 words". */
function wordCountPattern(state: string): string {
  const words = state.startsWith('1 words') ? '%1 word' : '%1 words';
  return `${words}, ${state.endsWith(' 1 characters') ? '%2 character' : '%2 characters'}`;
}

function selectionPattern(state: string): string {
  const rows = state.includes(' 1 row,') ? '%1 row' : '%1 rows';
  return `Selected: ${rows}, ${state.endsWith(' 1 column') ? '%2 column' : '%2 columns'}`;
}

function selectionMode(): StatusField {
  return {
    id: 'StatusSelectionMode',
    describe: (state) => selectionModes[Number(state)]?.() ?? state,
    inactive: () => _('Selection mode: inactive'),
  };
}

/**
 * Translates a text with two numbers in it, given its English pattern; `shown` is another pattern to show. A core that
 * speaks another language is shown in its own words.
 */
export function toLocalePattern(pattern: string, text: string, shown = pattern): string {
  const expression = new RegExp(pattern.replaceAll(/[%$]\d/g, String.raw`([\d,]+)`));
  const [, ...numbers] = expression.exec(text) ?? [];
  if (numbers.length === 0) return text;
  const [first = '', second = ''] = numbers.map(formatNumber);
  return _(shown)
    .replace(/[%$]1/, () => first)
    .replace(/[%$]2/, () => second);
}

let numberFormat: Intl.NumberFormat | undefined;

/**
 * Call this once the page rests: to learn how a language writes numbers takes the browser longer than a whole bar. Until
 * then they stand as the core writes them.
 */
export function learnNumbers(): void {
  numberFormat ??= new Intl.NumberFormat(formattingLocale());
}

function formatNumber(digits: string): string {
  return numberFormat?.format(Number.parseInt(digits.replaceAll(',', ''), 10)) ?? digits;
}

/** "Average: 2; Sum: 6": the labels are ours to translate. A value may hold colons, too. */
export function localizeStateTableCell(text: string): string {
  return text
    .split(';')
    .map((piece) => {
      const end = piece.indexOf(':');
      return end < 0 ? piece.trim() : `${_(piece.slice(0, end).trim())}:${piece.slice(end + 1)}`;
    })
    .join('; ');
}
