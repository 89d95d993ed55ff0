/*
 * Builds the insert, format, table and tools menus of text documents as nested rows, a new tree at
 * each call. Much of the content comes from the shared entries, as constants where no wording is
 * looked up and as functions where _ or _VYN is needed. Some submenus start with a single entry,
 * and the code that fills in languages and page styles later finds them by the id of that entry.
 * These ids therefore have to stay in step with the lists there.
 */
import type { MenuRow } from './menu-definition';
import {
  changeCase,
  formattingMarks,
  headerAndFooter,
  insertComment,
  insertField,
  insertLink,
  insertPicture,
  letterStyles,
  noLanguage,
  runMacro,
  verticalAlignment,
} from './shared-entries';

/** The menus that only text documents have. */

export function insertMenu(): MenuRow {
  // headerAndFooter gives two submenus that hold just the entry for all pages, with the ids
  // 'insertheader' and 'insertfooter'. fillPageStyleMenus looks for #menu-insertheader and
  // #menu-insertfooter, keeps that entry and replaces whatever else is beside it with one entry
  // for each style. Another row put into these submenus would be lost then.
  return {
    type: 'menu',
    id: 'insert',
    label: '.vyn:InsertMenu',
    menu: [
      ...insertPicture(),
      insertComment,
      '.vyn:InsertObjectChart',
      '.vyn:FontworkGalleryFloater',
      '.vyn:DrawText',
      '.vyn:VerticalText',
      '-',
      { vyn: '.vyn:InsertSection', id: 'insertsection' },
      insertField(),
      headerAndFooter(),
      { vyn: '.vyn:InsertFootnote', shortcut: 'FOOTNOTE' },
      { vyn: '.vyn:InsertEndnote', shortcut: 'ENDNOTE' },
      '-',
      '.vyn:InsertPagebreak',
      // The label for texts begins with "Insert", which the menu says already.
      { vyn: '.vyn:InsertColumnBreak', name: _VYN('.vyn:InsertColumnBreak', 'spreadsheet') },
      '-',
      insertLink,
      '.vyn:InsertBookmark',
      '.vyn:InsertReferenceField',
      '-',
      '.vyn:InsertSymbol',
      formattingMarks,
      {
        type: 'menu',
        label: '.vyn:IndexesMenu',
        menu: ['.vyn:InsertIndexesEntry', '.vyn:InsertAuthoritiesEntry', '.vyn:InsertMultiIndex'],
      },
    ],
  };
}

/**
 * The text submenu joins shared and own groups, with the lines between them given here: 9 + 1 + 2
 * + 1 + 2 + 1 + 7 + 1 + 1 = 25 rows, 6 of them lines. A command added to letterStyles or
 * changeCase appears in spreadsheets as well, so one meant for texts alone, such as SmallCaps,
 * belongs in this list.
 */
export function formatMenu(): MenuRow {
  // The four horizontal alignments are written out because they have shortcuts here and none in
  // spreadsheets. The vertical ones are the same in both and come from the shared list.
  return {
    type: 'menu',
    id: 'format',
    label: '.vyn:FormatMenu',
    menu: [
      {
        type: 'menu',
        label: '.vyn:FormatTextMenu',
        menu: [
          ...letterStyles,
          '-',
          '.vyn:Shadowed',
          '.vyn:OutlineFont',
          '-',
          '.vyn:Grow',
          '.vyn:Shrink',
          '-',
          ...changeCase,
          '-',
          '.vyn:SmallCaps',
        ],
      },
      {
        type: 'menu',
        name: _('Text orientation'),
        menu: ['.vyn:ParaLeftToRight', '.vyn:ParaRightToLeft'],
      },
      {
        type: 'menu',
        label: '.vyn:FormatSpacingMenu',
        menu: [
          '.vyn:SpacePara1',
          '.vyn:SpacePara15',
          '.vyn:SpacePara2',
          '-',
          '.vyn:ParaspaceIncrease',
          '.vyn:ParaspaceDecrease',
          '-',
          '.vyn:IncrementIndent',
          '.vyn:DecrementIndent',
        ],
      },
      {
        type: 'menu',
        label: '.vyn:TextAlign',
        menu: [
          { vyn: '.vyn:CommonAlignLeft', shortcut: 'LEFT' },
          { vyn: '.vyn:CommonAlignHorizontalCenter', shortcut: 'CENTERED' },
          { vyn: '.vyn:CommonAlignRight', shortcut: 'RIGHT' },
          { vyn: '.vyn:CommonAlignJustified', shortcut: 'JUSTIFIED' },
          '-',
          ...verticalAlignment,
        ],
      },
      {
        type: 'menu',
        label: '.vyn:FormatBulletsMenu',
        menu: [
          '.vyn:DefaultBullet',
          '.vyn:DefaultNumbering',
          '-',
          '.vyn:DecrementLevel',
          '.vyn:IncrementLevel',
          '.vyn:DecrementSubLevels',
          '.vyn:IncrementSubLevels',
          '-',
          '.vyn:MoveDown',
          '.vyn:MoveUp',
          '.vyn:MoveDownSubItems',
          '.vyn:MoveUpSubItems',
          '-',
          '.vyn:InsertNeutralParagraph',
          '.vyn:NumberingStart',
          '.vyn:RemoveBullets',
          '-',
          '.vyn:JumpDownThisLevel',
          '.vyn:JumpUpThisLevel',
          '.vyn:ContinueNumbering',
        ],
      },
      '-',
      '.vyn:FormatPaintbrush',
      '.vyn:ResetAttributes',
      '-',
      '.vyn:FontDialog',
      '.vyn:ParagraphDialog',
      '.vyn:OutlineBullet',
      '-',
      '.vyn:PageDialog',
      '.vyn:TitlePageDialog',
      '.vyn:FormatColumns',
      '.vyn:Watermark',
      '.vyn:EditRegion',
      '-',
      '.vyn:TransformDialog',
      '.vyn:FormatLine',
      '.vyn:FormatArea',
    ],
  };
}

/**
 * Bare commands are enough here, while the table menu for slides has to give names to the same
 * commands. The two lists are separate, so a change to one does not reach the other. EntireCell,
 * SplitCell and the two entries for protection are in this one only.
 */
export function tableMenu(): MenuRow {
  return {
    type: 'menu',
    id: 'table',
    label: '.vyn:TableMenu',
    menu: [
      '.vyn:InsertTable',
      {
        type: 'menu',
        label: '.vyn:TableInsertMenu',
        menu: [
          '.vyn:InsertRowsBefore',
          '.vyn:InsertRowsAfter',
          '-',
          '.vyn:InsertColumnsBefore',
          '.vyn:InsertColumnsAfter',
        ],
      },
      {
        type: 'menu',
        label: '.vyn:TableDeleteMenu',
        menu: ['.vyn:DeleteRows', '.vyn:DeleteColumns', '.vyn:DeleteTable'],
      },
      {
        type: 'menu',
        label: '.vyn:TableSelectMenu',
        menu: ['.vyn:SelectTable', '.vyn:EntireRow', '.vyn:EntireColumn', '.vyn:EntireCell'],
      },
      '.vyn:SplitCell',
      '.vyn:MergeCells',
      '-',
      '.vyn:Protect',
      '.vyn:UnsetCellsReadOnly',
      '-',
      '.vyn:TableDialog',
    ],
  };
}

/**
 * Does not use spelling(), as the dialog for texts is another one and the language can be set for
 * three scopes.
 */
export function toolsMenu(): MenuRow {
  // Each scope has a submenu of its own, since fillLanguageMenus replaces everything beside the
  // 'none' entry. It pairs the id with the scope: 'noneparagraph' is found as #menu-noneparagraph
  // and gets commands for Paragraph. With two languages known, that submenu ends up with five
  // items: none, the two languages, a separator and the reset. The scope passed to noLanguage must
  // match the one paired with the id there, or the first entry would act on another range than
  // those after it.
  return {
    type: 'menu',
    id: 'tools',
    label: '.vyn:ToolsMenu',
    menu: [
      '.vyn:SpellingAndGrammarDialog',
      '.vyn:SpellOnline',
      '.vyn:ThesaurusDialog',
      {
        type: 'menu',
        label: '.vyn:LanguageMenu',
        menu: [
          {
            type: 'menu',
            label: '.vyn:SetLanguageSelectionMenu',
            menu: [noLanguage('noneselection', 'Current')],
          },
          {
            type: 'menu',
            label: '.vyn:SetLanguageParagraphMenu',
            menu: [noLanguage('noneparagraph', 'Paragraph')],
          },
          {
            type: 'menu',
            label: '.vyn:SetLanguageAllTextMenu',
            menu: [noLanguage('nonelanguage', 'Default')],
          },
        ],
      },
      '.vyn:WordCountDialog',
      '.vyn:AccessibilityCheck',
      '-',
      { type: 'menu', label: '.vyn:AutoFormatMenu', menu: ['.vyn:OnlineAutoFormat'] },
      '-',
      '.vyn:ChapterNumberingDialog',
      '.vyn:LineNumberingDialog',
      '.vyn:FootnoteDialog',
      '-',
      runMacro,
    ],
  };
}
