import { linkAt } from './links';
import { mistakeAt } from './spelling';
import { statesOf } from './text-commands';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

interface MenuItem {
  type: 'command' | 'separator' | 'menu';
  /** With a "~" before the letter of its access key. */
  text?: string;
  command?: string;
  enabled?: string;
  menu?: MenuItem[];
}

/** What one can do where one has clicked with the right button. The page puts its own labels to most commands. */
export function tellContextMenu(session: TextSession, view: TextView): void {
  const groups = [
    spellingItems(session, view),
    linkAt(session, view.caret.offset) ? linkItems : [],
    clipboardItems,
    session.canFormat(view) ? formatItems : [],
    session.layout.isInTable(view.caret.offset) ? tableItems : [],
    listItems,
  ];
  const states = statesOf(session, view);
  const menu = groups
    .filter((items) => items.length > 0)
    .flatMap((items, index): MenuItem[] => (index > 0 ? [{ type: 'separator' }, ...items] : items))
    .map((item) => ({ ...item, ...enabledOf(item, states) }));
  view.send(`contextmenu: ${JSON.stringify({ menu })}`);
}

function enabledOf({ command = '' }: MenuItem, states: Record<string, unknown>): Partial<MenuItem> {
  const state = states[command.replace('.vyn:', '').replace(/\?.*/, '')];
  return state === undefined ? {} : { enabled: String(state !== 'disabled') };
}

function item(text: string, command: string): MenuItem {
  return { type: 'command', text, command: `.vyn:${command}` };
}

const clipboardItems = [item('Cu~t', 'Cut'), item('~Copy', 'Copy'), item('~Paste', 'Paste')];

const linkItems = [
  item('~Open Hyperlink', 'OpenHyperlinkOnCursor'),
  item('~Edit Hyperlink...', 'EditHyperlink'),
  item('~Remove Hyperlink', 'RemoveHyperlink'),
];

const formatItems = [
  item('Clone ~Formatting', 'FormatPaintbrush'),
  item('C~lear Formatting', 'ResetAttributes'),
];

const listItems = [item('~Demote', 'IncrementLevel'), item('P~romote', 'DecrementLevel')];

const tableItems: MenuItem[] = [
  {
    type: 'menu',
    text: 'Insert',
    command: '.vyn:TableInsertMenu',
    menu: [
      item('Rows ~Above', 'InsertRowsBefore'),
      item('Rows ~Below', 'InsertRowsAfter'),
      { type: 'separator' },
      item('Columns Be~fore', 'InsertColumnsBefore'),
      item('Columns Af~ter', 'InsertColumnsAfter'),
    ],
  },
  {
    type: 'menu',
    text: 'Delete',
    command: '.vyn:TableDeleteMenu',
    menu: [item('~Rows', 'DeleteRows'), item('~Columns', 'DeleteColumns'), item('~Table', 'DeleteTable')],
  },
];

function spellingItems(session: TextSession, view: TextView): MenuItem[] {
  const mistake = session.canEdit(view) ? mistakeAt(session, view.caret.offset) : undefined;
  if (!mistake) return [];
  return [
    ...mistake.suggestions.map((word) =>
      item(word, `SpellCheckApplySuggestion?ApplyRule:string=Spelling_${word}`),
    ),
    { type: 'separator' },
    item('~Ignore All', 'SpellCheckIgnoreAll'),
  ];
}
