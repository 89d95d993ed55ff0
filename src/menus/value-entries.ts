import { createCommandEntry, createSeparator } from './menu-entry';

// Entries for what the core lists: its languages, and the page styles of the document. Each menu that takes them is found
// by the entry that it always has.

const languageMenus = [
  ['menu-noneselection', 'Current_'],
  ['menu-noneparagraph', 'Paragraph_'],
  ['menu-nonelanguage', 'Default_'],
] as const;

/** In the order of their labels. The values are English names, each with ";" and a code behind it. */
export function listLanguages(values: readonly unknown[]): { name: string; label: string }[] {
  const languages = values.map((value) => {
    const [name = ''] = String(value).split(';');
    return { name, label: _(name) };
  });
  return languages.sort((a, b) => (a.label < b.label ? -1 : Number(a.label > b.label)));
}

export function fillLanguageMenus(bar: HTMLElement, values: readonly unknown[]): void {
  const languages = listLanguages(values);
  for (const [id, scope] of languageMenus) {
    const none = bar.querySelector(`#${id}`);
    const createLanguage = (label: string, name: string): HTMLLIElement =>
      createCommandEntry(label, `.vyn:LanguageStatus?Language:string=${encodeURIComponent(scope + name)}`);
    none?.parentElement?.replaceChildren(
      none,
      ...languages.map(({ name, label }) => createLanguage(label, name)),
      createSeparator(),
      createLanguage(_('Reset to Default Language'), 'RESET_LANGUAGES'),
    );
  }
}

const pageStyleMenus = [
  ['menu-insertheader', '.vyn:InsertPageHeader'],
  ['menu-insertfooter', '.vyn:InsertPageFooter'],
] as const;

export function fillPageStyleMenus(bar: HTMLElement, styles: readonly unknown[]): void {
  for (const [id, command] of pageStyleMenus) {
    const allPages = bar.querySelector(`#${id}`);
    allPages?.parentElement?.replaceChildren(
      allPages,
      ...[...new Set(styles.map(String))].map((style) =>
        createCommandEntry(_(style), `${command}?PageStyle:string=${encodeURIComponent(style)}&`, style),
      ),
    );
  }
}
