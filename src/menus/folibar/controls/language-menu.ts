/*
 * Builds a tool whose menu lists languages and sends the command of the one chosen.
 * `createEntries` makes a submenu for each scope, and `listEntries` fills it with the same
 * languages but with the commands of that scope. The entries are made anew at each click, so
 * languages and ticks that arrive later show up without building the tool again.
 */
import type { BuildWidget } from '../../../dialogs/builder';
import { languageCommand, listLanguages, type LanguageScope } from '../../../dialogs/languages';
import { buildToolButton } from '../../../dialogs/widgets/tool-button';
import { openToolMenu } from '../../../dialogs/widgets/tool-menu';
import type { MenuEntry } from '../../../kit/menu';
import type { DocumentMap } from '../../../map/map';
import { isCurrentLanguage } from '../../entry-states';

const scopes = [
  ['SetLanguageSelectionMenu', 'Current'],
  ['SetLanguageParagraphMenu', 'Paragraph'],
  ['SetLanguageAllTextMenu', 'Default'],
] as const;

/** Sets the language of what is selected, of its paragraphs, or of all. Only texts know the first two. */
export const languageMenu: BuildWidget = (parent, node, builder) => {
  const { map } = builder;
  const { face } = buildToolButton(parent, node, builder, {
    hasDropdownArrow: true,
    onClick: () => openToolMenu(map, face, createEntries(map), (id) => map.sendVynCommand(id)),
  });
  face.ariaHasPopup = 'menu';
  return false;
};

function createEntries(map: DocumentMap): MenuEntry[] {
  // A missing document layer counts as no text, so there is just the one submenu then.
  if (map.docLayer?.docType !== 'text')
    return [{ text: _VYN('.vyn:LanguageMenu'), items: listEntries(map, 'Default') }];
  return scopes.map(([name, scope]) => ({
    text: _VYN(`.vyn:${name}`, 'text'),
    items: listEntries(map, scope),
  }));
}

function listEntries(map: DocumentMap, scope: LanguageScope): MenuEntry[] {
  const entry = (name: string, text: string): MenuEntry => {
    // The command that a click sends is also what the tick is worked out from.
    const id = languageCommand(scope, name);
    return { id, text, checked: isCurrentLanguage(map, id) };
  };
  const none = entry('LANGUAGE_NONE', _('None (Do not check spelling)'));
  const languages = listLanguages(map.docLayer?.commandValues.languages ?? []);
  // With no languages known, neither the separator nor the reset is offered.
  if (languages.length === 0) return [none];
  return [
    none,
    ...languages.map(({ name, label }) => entry(name, label)),
    { type: 'separator' },
    entry('RESET_LANGUAGES', _('Reset to Default Language')),
  ];
}
