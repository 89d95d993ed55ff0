/*
 * Puts together the menu for a click with the right button and sends it to the page. Each group
 * depends on what is at the caret and on what the view may do, and a group that does not fit is
 * left empty. The states of all commands go along to writeMenu. The lists of items are constants
 * further down, which works because they are read only when a menu is told, after the module has
 * loaded.
 */
import { clipboardItems, type MenuItem, menuItem, writeMenu } from '../shared/context-menu';
import { linkAt } from './commands/links';
import { mistakeAt } from './commands/spelling';
import { statesOf } from './text-commands';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

/** What one can do where one has clicked with the right button. The page puts its own labels to most commands. */
export function tellContextMenu(session: TextSession, view: TextView): void {
  // The order here is the order handed to writeMenu, with spelling first.
  const groups = [
    spellingItems(session, view),
    linkAt(session, view.caret.offset) ? linkItems : [],
    clipboardItems,
    session.canFormat(view) ? formatItems : [],
    session.layout.isInTable(view.caret.offset) ? tableItems : [],
    listItems,
  ];
  view.send(writeMenu(groups, statesOf(session, view)));
}

const linkItems = [
  menuItem('~Open Hyperlink', 'OpenHyperlinkOnCursor'),
  menuItem('Copy Hyperlink ~Location', 'CopyHyperlinkLocation'),
  menuItem('~Edit Hyperlink...', 'EditHyperlink'),
  menuItem('~Remove Hyperlink', 'RemoveHyperlink'),
];

const formatItems = [
  menuItem('Clone ~Formatting', 'FormatPaintbrush'),
  menuItem('C~lear Formatting', 'ResetAttributes'),
];

const listItems = [menuItem('~Demote', 'IncrementLevel'), menuItem('P~romote', 'DecrementLevel')];

/**
 * Each command named inside the two submenus has its entry in tableCommands.
 */
const tableItems: MenuItem[] = [
  {
    type: 'menu',
    text: 'Insert',
    command: '.vyn:TableInsertMenu',
    menu: [
      menuItem('Rows ~Above', 'InsertRowsBefore'),
      menuItem('Rows ~Below', 'InsertRowsAfter'),
      { type: 'separator' },
      menuItem('Columns Be~fore', 'InsertColumnsBefore'),
      menuItem('Columns Af~ter', 'InsertColumnsAfter'),
    ],
  },
  {
    type: 'menu',
    text: 'Delete',
    command: '.vyn:TableDeleteMenu',
    menu: [
      menuItem('~Rows', 'DeleteRows'),
      menuItem('~Columns', 'DeleteColumns'),
      menuItem('~Table', 'DeleteTable'),
    ],
  },
];

function spellingItems(session: TextSession, view: TextView): MenuItem[] {
  // Without the right to edit no mistake is looked up, as its items would change the text.
  const mistake = session.canEdit(view) ? mistakeAt(session, view.caret.offset) : undefined;
  if (!mistake) return [];
  // The suggested word is both the label and a part of the command, so choosing it sends the word
  // back.
  return [
    ...mistake.suggestions.map((word) =>
      menuItem(word, `SpellCheckApplySuggestion?ApplyRule:string=Spelling_${word}`),
    ),
    { type: 'separator' },
    menuItem('~Ignore All', 'SpellCheckIgnoreAll'),
  ];
}
