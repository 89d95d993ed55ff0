import {
  canonicalLanguage,
  pageLanguage,
  tableForLanguage,
  writeAsSwiss,
  type Localizations,
} from '../base/translation';
import { catalogueOrder } from './catalogue-order';

/** Each language's table, or the table's address beside the index. */
type CatalogueIndex = Partial<Record<string, Localizations | string>>;

/**
 * Loads the translations into the page's language and puts them in force. Without a language in the page's address
 * there is nothing to wait for.
 */
export function loadCatalogues(): Promise<void> | undefined {
  const language = tableForLanguage((ThisIsAMobileApp ? LANG : canonicalLanguage()) ?? '');
  if (!language || !pageLanguage()) {
    globalThis.LOCALIZATIONS = {};
    return undefined;
  }
  return ThisIsAMobileApp ? runPhoneTable(language) : loadLanguage(language);
}

async function loadLanguage(language: string): Promise<void> {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel="localizations"]')];
  const addresses = links.map((link) => link.href).sort((one, other) => rank(one) - rank(other));
  const tables = await Promise.all(addresses.map((address) => loadTable(address, language)));
  const table: Localizations = Object.assign({}, ...tables);
  if (canonicalLanguage() === 'de-CH')
    for (const [text, translation] of Object.entries(table)) table[text] = writeAsSwiss(translation);
  useTable(language, table);
}

function rank(address: string): number {
  return catalogueOrder.indexOf(address.slice(address.lastIndexOf('/') + 1));
}

/** A catalogue that doesn't come leaves its texts in English. */
async function loadTable(address: string, language: string): Promise<Localizations> {
  try {
    const table = ((await fetchJson(address)) as CatalogueIndex)[language] ?? {};
    if (typeof table !== 'string') return table;
    return (await fetchJson(new URL(table, address).href)) as Localizations;
  } catch (error) {
    app.console.warn(`No translations from ${address}:`, error);
    return {};
  }
}

async function fetchJson(address: string): Promise<unknown> {
  // English soon is better than a page that waits for a server that hangs.
  const response = await fetch(address, { signal: AbortSignal.timeout(5000) });
  if (!response.ok) throw new Error(`status ${response.status}`);
  return response.json();
}

/** A page from a file can't fetch others. So the phone app has each language's table as a script, which sets it. */
async function runPhoneTable(language: string): Promise<void> {
  const script = document.createElement('script');
  script.src = `l10n/${language}.js`;
  await new Promise((resolve) => {
    for (const end of ['load', 'error']) script.addEventListener(end, resolve);
    document.head.append(script);
  });
  useTable(language, globalThis.LOCALIZATIONS ?? {});
}

const rightToLeftLanguages = ['ar', 'he'];

function useTable(language: string, table: Localizations): void {
  globalThis.LOCALIZATIONS = table;
  // An untranslated page is English, whatever was asked for; screen readers go by this.
  if (Object.keys(table).length === 0) return;
  document.documentElement.lang = language;
  if (rightToLeftLanguages.includes(language)) document.documentElement.dir = 'rtl';
}
