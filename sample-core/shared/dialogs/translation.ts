import { existsSync, readFileSync } from 'node:fs';
import { getOrCreate } from '../get-or-create';
import type { Widget } from './widgets';

/** Where what a text's file says and what users read differ in English, too. */
const english: Record<string, string> = { 'Text body': 'Text Body' };

/** The text in the user's language, or in English where the page has no words for it. */
export function translate(language: string, text: string): string {
  return wordsOf(language).get(bareText(text)) ?? text;
}

const tables = new Map<string, Map<string, string>>();

function wordsOf(language: string): Map<string, string> {
  return getOrCreate(
    tables,
    language,
    () => new Map([...Object.entries(english), ...readCatalogues(language)]),
  );
}

/** What the page itself says, so that windows and menus use the same words. */
function readCatalogues(language: string): [string, string][] {
  if (!language) return [];
  const { language: name, region } = new Intl.Locale(language);
  const folder = [`${name}-${region}`, name]
    .map((folderName) => new URL(`../../../l10n/${folderName}/`, import.meta.url))
    .find((url) => existsSync(url));
  if (!folder) return [];
  return ['localizations', 'vyn-localizations', 'qocore-localizations']
    .map(
      (name) => JSON.parse(readFileSync(new URL(`${name}.json`, folder), 'utf8')) as Record<string, string>,
    )
    .flatMap(Object.entries<string>)
    .map(([text, translation]) => [bareText(text), bareText(translation)]);
}

/** Without the access key, which is chosen for menus, and without the dots that say that a window will open. */
function bareText(text: string): string {
  return text.replace(/\(~[A-Z]\)|~/, '').replace(/\.\.\.$/, '');
}

/** Which of these texts the user has chosen by its translation. */
export function originalOf(language: string, translation: string, texts: readonly string[]): string {
  return texts.find((text) => translate(language, text) === translation) ?? translation;
}

/** These hold what the user has written. */
const typedInto = new Set(['edit', 'combobox']);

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
  return number?.toLocaleString(language || 'en-US', { numberingSystem: 'latn' }) ?? '';
}

/** Pages may also spell it "pt_BR". Nothing for what is no language. */
export function readLanguage(code: string): string {
  try {
    return Intl.getCanonicalLocales(code.replaceAll('_', '-'))[0] ?? '';
  } catch {
    return '';
  }
}
