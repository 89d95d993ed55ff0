/** A language that the core can check the spelling in. */
export interface Language {
  /** As the core lists it: its English name, ";" and its code. */
  value: string;
  name: string;
  code: string;
  /** The name in the language of the page. */
  label: string;
}

/** In the order of their labels. */
export function listLanguages(values: readonly unknown[]): Language[] {
  const languages = values.map(String).map((value) => {
    const [name = '', code = ''] = value.split(';');
    return { value, name, code, label: _(name) };
  });
  return languages.sort((a, b) => (a.label < b.label ? -1 : Number(a.label > b.label)));
}

/** What is selected, its paragraphs, or all. */
export type LanguageScope = 'Current' | 'Paragraph' | 'Default';

/** "LANGUAGE_NONE" stands for no spelling, and "RESET_LANGUAGES" takes back what was chosen. */
export function languageCommand(scope: LanguageScope, name: string): string {
  return `.vyn:LanguageStatus?Language:string=${encodeURIComponent(`${scope}_${name}`)}`;
}
