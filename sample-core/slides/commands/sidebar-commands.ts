/*
 * Opens, closes and toggles the sidebar of a view, and switches its toolbar. Whether a sidebar is
 * open is asked of the view each time, so no state is kept here that could disagree with it.
 */
import type { Command } from '../../shared/commands';
import { Folibar, switchFolibar } from '../../shared/dialogs/folibar';
import { findSidebar } from '../../shared/dialogs/sidebar';
import { showSidebar } from '../dialogs/slide-sidebar';
import type { SlideSession } from '../slide-session';
import type { SlideView } from '../slide-view';

export const sidebarCommands: [name: string, command: Command<SlideSession, SlideView>][] = [
  [
    '.vyn:Sidebar',
    (session, view) => {
      const sidebar = findSidebar(view);
      if (sidebar) sidebar.close();
      else showSidebar(session, view);
    },
  ],
  ['.vyn:ToolbarMode', switchFolibar(Folibar<SlideSession, SlideView>)],
  ['.vyn:SidebarShow', showSidebar],
  ['.vyn:SidebarHide', (_session, view) => findSidebar(view)?.close()],
];
