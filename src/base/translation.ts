/** English source texts and their translations. */
export type Localizations = Record<string, string>;

/**
 * The translation of an English text, or the text itself. Placeholders and access-key marks stay in it. A text that means
 * two things is told apart by a context.
 */
export function translate(text: string, context?: string): string {
  const table = globalThis.LOCALIZATIONS;
  const key = context ? `${context}|${text}` : text;
  if (!table || !Object.hasOwn(table, key)) return context ? translate(text) : text;
  const translation = table[key]!;
  return globalThis.LANG === 'de-CH' ? writeAsSwiss(translation) : translation;
}

export function writeAsSwiss(german: string): string {
  return german.replaceAll('ß', 'ss');
}

/** Languages whose table serves all their countries. */
const sharedTables = new Set(
  'ar cs da de el es fr he hu is it ja ko nb nl nn pl pt ru sk sl sv tr uk'.split(' '),
);

/** Tables for one country alone. There is none for Chinese as such, and English is what we translate from. */
const countryTables: Record<string, string[]> = {
  'en-GB': ['en-GB', 'en_GB'],
  'pt-BR': ['pt-BR', 'pt_BR'],
  'zh-CN': ['zh-CN', 'zh-Hans-CN', 'zh_CN', 'zh_Hans_CN'],
  'zh-TW': ['zh-TW', 'zh-Hant-TW', 'zh_TW', 'zh_Hant_TW'],
};

/** The name of the table that serves a language code, such as "de" for "de-AT"; none if English stays. */
export function tableForLanguage(code: string): string | undefined {
  const country = Object.keys(countryTables).find((name) => countryTables[name]!.includes(code));
  if (country) return country;
  const language = code.replace(/(?<=.)[-_].*/, '');
  return sharedTables.has(language) ? language : undefined;
}

/** The language that the page was asked to show, as the address has it; empty when it has none. */
export function pageLanguage(): string {
  return getParameterByName('lang');
}

/** The same, as `Intl` takes it; undefined when it is none. The address may also spell it "en_GB". */
export function canonicalLanguage(): string | undefined {
  try {
    return Intl.getCanonicalLocales(pageLanguage().replaceAll('_', '-'))[0];
  } catch {
    return undefined;
  }
}

/** What stands in for a locale that the browser lacks. Norwegians share their words, and Iceland writes numbers as Germany does. */
const similarLocales: Record<string, string> = { nn: 'nb', is: 'de' };

/** Dates and numbers are written as the words around them. Without a language in the address, the browser's own holds. */
export function formattingLocale(): string | undefined {
  const language = canonicalLanguage();
  if (!language || /^en\b/.test(language)) return language;
  // `Intl` takes "pt" alone for the Portuguese of Brazil.
  if (language === 'pt') return 'pt-PT';
  const table = tableForLanguage(language);
  if (!table) return 'en';
  return isKnown(language) ? language : (similarLocales[table] ?? language);
}

function isKnown(locale: string): boolean {
  return Intl.DateTimeFormat.supportedLocalesOf(locale).length > 0;
}

/** Whether the browser can write months and days as words. Some can't in Icelandic. */
export function hasWordsForTimes(): boolean {
  const language = canonicalLanguage();
  return language === undefined || !/^is\b/.test(language) || isKnown(language);
}

export function createDateFormat(options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const inNumbers = { ...options, weekday: undefined, month: 'numeric' } as const;
  return new Intl.DateTimeFormat(formattingLocale(), hasWordsForTimes() ? options : inNumbers);
}

/** The day and the minute. */
export function writeDateTime(timeMs: number): string {
  return createDateFormat({
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  }).format(timeMs);
}

/** "9.5" as the page's language writes it: "9,5" in German. */
export function writeDecimal(number: string): string {
  const hasComma = number.includes('.') && (1.5).toLocaleString(formattingLocale()).includes(',');
  return hasComma ? number.replace('.', ',') : number;
}
