import { languageCommand } from '../dialogs/languages';
import type { Command, MenuRow } from './menu-definition';
import { slideCommands } from '../slides/slide-commands';

/** Entries that several menus have. */

export const insertPicture = (): MenuRow[] => [
  { type: 'action', id: 'insertgraphic', name: _('Local Image...') },
  { type: 'action', id: 'insertgraphicremote', label: '.vyn:InsertGraphic' },
];

export const insertComment: MenuRow = {
  type: 'action',
  id: 'insertcomment',
  label: '.vyn:InsertAnnotation',
  shortcut: 'COMMENT',
};

export const insertLink: MenuRow = { type: 'action', id: 'inserthyperlink', label: '.vyn:HyperlinkDialog' };

export const letterStyles: MenuRow[] = [
  { vyn: '.vyn:Bold', shortcut: 'BOLD' },
  { vyn: '.vyn:Italic', shortcut: 'ITALIC' },
  { vyn: '.vyn:Underline', shortcut: 'UNDERLINE' },
  { vyn: '.vyn:UnderlineDouble', shortcut: 'DOUBLE_UNDERLINE' },
  { vyn: '.vyn:Strikeout', shortcut: 'STRIKETHROUGH' },
  '.vyn:Overline',
  '-',
  { vyn: '.vyn:SuperScript', shortcut: 'SUPERSCRIPT' },
  { vyn: '.vyn:SubScript', shortcut: 'SUBSCRIPT' },
];

export const changeCase: MenuRow[] = [
  '.vyn:ChangeCaseToUpper',
  '.vyn:ChangeCaseToLower',
  '.vyn:ChangeCaseRotateCase',
  '-',
  '.vyn:ChangeCaseToSentenceCase',
  '.vyn:ChangeCaseToTitleCase',
  '.vyn:ChangeCaseToToggleCase',
];

export const verticalAlignment: MenuRow[] = [
  '.vyn:CommonAlignTop',
  '.vyn:CommonAlignVerticalCenter',
  '.vyn:CommonAlignBottom',
];

/** The languages follow once they are known. */
export function noLanguage(id: string, scope: 'Current' | 'Paragraph' | 'Default'): MenuRow {
  return {
    vyn: languageCommand(scope, 'LANGUAGE_NONE'),
    id,
    name: _('None (Do not check spelling)'),
  };
}

/** Texts have more, as each of their paragraphs can have a language. */
export const spelling = (): MenuRow[] => [
  '.vyn:SpellDialog',
  '.vyn:SpellOnline',
  { type: 'menu', label: '.vyn:LanguageMenu', menu: [noLanguage('nonelanguage', 'Default')] },
];

export const runMacro: MenuRow = { vyn: '.vyn:RunMacro', id: 'runmacro' };

export const insertField = (): MenuRow => ({
  type: 'menu',
  id: 'insertfield',
  label: '.vyn:InsertField',
  menu: [
    '.vyn:InsertPageNumberField',
    '.vyn:InsertPageCountField',
    '.vyn:InsertDateField',
    '.vyn:InsertTimeField',
    '.vyn:InsertTitleField',
    '.vyn:InsertAuthorField',
    '.vyn:InsertTopicField',
  ],
});

/** Phones send the command of an entry as it is; elsewhere the rest is added when one chooses it. */
export const headerAndFooter = (rest = ''): MenuRow => ({
  type: 'menu',
  id: 'insertheaderfooter',
  label: '.vyn:InsertHeaderFooterMenu',
  menu: [
    {
      type: 'menu',
      id: 'insertpageheader',
      label: '.vyn:InsertPageHeader',
      menu: [onAllPages('header', rest)],
    },
    {
      type: 'menu',
      id: 'insertpagefooter',
      label: '.vyn:InsertPageFooter',
      menu: [onAllPages('footer', rest)],
    },
  ],
});

/** An entry for each page style follows it once these are known. */
function onAllPages(place: 'header' | 'footer', rest: string): MenuRow {
  const vyn = place === 'header' ? '.vyn:InsertPageHeader?' : '.vyn:InsertPageFooter?';
  return { vyn: vyn + rest, id: `insert${place}`, name: _('All', 'pages'), tag: '_ALL_', disabled: true };
}

export const formattingMarks: MenuRow = {
  type: 'menu',
  id: 'formattingmark',
  label: '.vyn:FormattingMarkMenu',
  menu: [
    '.vyn:InsertNonBreakingSpace',
    '.vyn:InsertHardHyphen',
    '.vyn:InsertSoftHyphen',
    '.vyn:InsertZWSP',
    '.vyn:InsertZWNBSP',
    '.vyn:InsertLRM',
    '.vyn:InsertRLM',
  ],
};

/** What one does with whole slides, or pages of a drawing. */
export const slideEntries = (kind: 'presentation' | 'drawing'): MenuRow[] =>
  slideCommands.map(({ id, slide, page }) =>
    kind === 'presentation'
      ? { type: 'action', id, label: slide }
      : { type: 'action', id, name: _VYN(page, 'presentation') },
  );

/** Many labels are there for presentations only, and fit drawings as well. */
export const namedAsInPresentations = (...commands: Command[]): MenuRow[] =>
  commands.map((vyn) => ({ vyn, name: _VYN(vyn, 'presentation') }));

/** Menus with lines between their groups have one before what counts slides or pages. */
export const insertFieldOnSlides = (kind: 'presentation' | 'drawing', ...line: '-'[]): MenuRow => ({
  type: 'menu',
  id: 'insertfield',
  // Only texts have a label for it.
  name: _VYN('.vyn:InsertField', 'text'),
  menu: [
    ...namedAsInPresentations(
      '.vyn:InsertDateFieldFix',
      '.vyn:InsertDateFieldVar',
      '.vyn:InsertTimeFieldFix',
      '.vyn:InsertTimeFieldVar',
    ),
    ...line,
    ...(kind === 'presentation'
      ? slideFields
      : namedAsInPresentations('.vyn:InsertPageField', '.vyn:InsertPageTitleField', '.vyn:InsertPagesField')),
  ],
});

const slideFields: MenuRow[] = [
  { vyn: '.vyn:InsertPageField', label: '.vyn:InsertSlideField' },
  { vyn: '.vyn:InsertPageTitleField', label: '.vyn:InsertSlideTitleField' },
  { vyn: '.vyn:InsertPagesField', label: '.vyn:InsertSlidesField' },
];
