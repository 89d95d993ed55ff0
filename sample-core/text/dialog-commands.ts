/*
 * Ties commands to the dialogs, the sidebar and the folibar that they open. Most entries come from
 * opens, which makes a new dialog for the session and the view at each run. The sidebar differs:
 * it is looked up by its view, so one command can show it and close it again.
 */
import type { Dialog } from '../shared/dialogs/dialog';
import { switchFolibar } from '../shared/dialogs/folibar';
import { findSidebar } from '../shared/dialogs/sidebar';
import { SymbolDialog } from '../shared/dialogs/symbol-dialog';
import { FontDialog } from './dialogs/font-dialog';
import { TextFolibar } from './dialogs/folibar';
import { ParagraphDialog } from './dialogs/paragraph-dialog';
import { SearchDialog } from './dialogs/search-dialog';
import { showSidebar } from './dialogs/sidebar';
import { WordCountDialog } from './dialogs/word-count-dialog';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

export const dialogCommands: CommandEntry[] = [
  ...aboutFormats([
    ['.vyn:FontDialog', opens(FontDialog)],
    ['.vyn:ParagraphDialog', opens(ParagraphDialog)],
    [
      '.vyn:Sidebar',
      {
        // Whether it is open is asked of the view each time, so closing it in another way leaves
        // nothing out of step.
        run: (session, view) => {
          const sidebar = findSidebar(view);
          if (sidebar) sidebar.close();
          else showSidebar(session, view);
        },
        state: (_looks, _session, view) => findSidebar(view) !== undefined,
      },
    ],
    ['.vyn:SidebarShow', { run: showSidebar }],
    ['.vyn:SidebarHide', { run: (_session, view) => findSidebar(view)?.close() }],
  ]),
  ['.vyn:ToolbarMode', { run: switchFolibar(TextFolibar), isForReaders: true }],
  ['.vyn:InsertSymbol', opens(SymbolDialog)],
  ['.vyn:SearchDialog', opens(SearchDialog)],
  ['.vyn:WordCountDialog', { ...opens(WordCountDialog), isForReaders: true }],
];

/**
 * A function declaration, because the list above calls it while the module loads.
 */
function opens(KindOfDialog: new (session: TextSession, view: TextView) => Dialog): TextCommand {
  return { run: (session, view) => new KindOfDialog(session, view).open() };
}
