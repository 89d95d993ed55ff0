import { languageCommand, listLanguages } from '../dialogs/languages';
import { createCommandEntry, createSeparator } from './menu-entry';

// Entries for what the core lists: its languages, and the page styles of the document. Each menu that takes them is found
// by the entry that it always has.

const languageMenus = [
  ['menu-noneselection', 'Current'],
  ['menu-noneparagraph', 'Paragraph'],
  ['menu-nonelanguage', 'Default'],
] as const;

export function fillLanguageMenus(bar: HTMLElement, values: readonly unknown[]): void {
  const languages = listLanguages(values);
  for (const [id, scope] of languageMenus) {
    const none = bar.querySelector(`#${id}`);
    const createLanguage = (label: string, name: string): HTMLLIElement =>
      createCommandEntry(label, languageCommand(scope, name));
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

export function fillPageStyleMenus(bar: HTMLElement, styles: readonly string[]): void {
  for (const [id, command] of pageStyleMenus) {
    const allPages = bar.querySelector(`#${id}`);
    allPages?.parentElement?.replaceChildren(
      allPages,
      ...styles.map((style) =>
        createCommandEntry(_(style), `${command}?PageStyle:string=${encodeURIComponent(style)}&`, style),
      ),
    );
  }
}
