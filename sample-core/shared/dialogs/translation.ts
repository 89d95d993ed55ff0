import { german } from './german';
import type { Widget } from './widgets';

/** Where what a text's file says and what users read differ in English, too. */
const english: Record<string, string> = { 'Text body': 'Text Body' };

/** Where what is translated has a place for a number or a word. */
const placeholder = '%1';

/** The text in the user's language, or in English when we have no words for it. */
export function translate(language: string, text: string, value = placeholder): string {
  // Access keys are chosen for the English words.
  const translation = wordsOf(language)[text.replace('~', '')];
  return (translation ?? text).replace(placeholder, () => value);
}

function wordsOf(language: string): Record<string, string> {
  return isGerman(language) ? german : english;
}

function isGerman(language: string): boolean {
  return /^de\b/.test(language);
}

/** What was chosen from a list, as we call it. */
export function originalOf(language: string, translation: string): string {
  const words = wordsOf(language);
  return Object.keys(words).find((text) => words[text] === translation) ?? translation;
}

/** These hold what the user has written. */
const typedInto = new Set(['edit', 'multilineedit', 'combobox']);

/** A window as the page gets it, with all its labels and lists in the user's language. */
export function writeTree(language: string, tree: Widget): string {
  return JSON.stringify(tree, function (this: Partial<Widget> | string[], key, value: unknown) {
    // What one ticks in a list is what the user has written.
    if (!Array.isArray(this) && 'state' in this) return value;
    const isLabel =
      Array.isArray(this) ||
      key === 'title' ||
      key === 'placeholder' ||
      (key === 'text' && !typedInto.has(this.type!));
    return isLabel && typeof value === 'string' ? translate(language, value) : value;
  });
}

/** As people write it, and nothing for none. Fields for numbers take a decimal point instead. */
export function writeNumber(language: string, number: number | undefined): string {
  return number?.toLocaleString(isGerman(language) ? 'de' : 'en-US') ?? '';
}
