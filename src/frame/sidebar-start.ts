import type { DocumentType } from '../document/document-layer';
import { hasRoom, savedDecks } from './sidebar';
import type { UIManager } from './ui-manager';

/** Whether the core will show the sidebar once the document is there, as far as the page can know. */
export function isSidebarExpected(manager: UIManager, docType: DocumentType): boolean {
  if (!mode.isDesktop() || ThisIsAMobileApp || app.file.disableSidebar || !hasRoom()) return false;
  const { options, wopi } = manager.map;
  // Readers have none, and in a plain text there is nothing that it could change.
  if (options.permission !== 'edit' || /\.(txt|csv)$/i.test(wopi.BaseFileName)) return false;
  const decks = docType === 'presentation' ? savedDecks : savedDecks.slice(0, 1);
  return (
    Boolean(manager.getSavedStateOrDefault('ShowSidebar')) &&
    decks.some(([id]) => manager.getSavedStateOrDefault(id, id === 'PropertyDeck'))
  );
}

/** Brings the sidebar back as the user left it, or away. The core shows it at first. */
export function restoreSidebar(manager: UIManager): void {
  if (!mode.isDesktop() || ThisIsAMobileApp) {
    if (mode.isChromebook()) send('.vyn:SidebarHide');
    return;
  }
  if (!hasRoom()) return;
  const { map } = manager;
  if (manager.getSavedStateOrDefault('PropertyDeck')) send('.vyn:SidebarShow');
  if (map.docLayer?.docType === 'presentation') {
    const deck = savedDecks.find(([id, command]) => command && manager.getSavedStateOrDefault(id, false));
    if (deck?.[1]) {
      send('.vyn:SidebarShow');
      send(deck[1]);
      map.sidebar?.setupTargetDeck(deck[1]);
    }
  }
  if (!manager.getSavedStateOrDefault('ShowSidebar')) send('.vyn:SidebarHide');
}

function send(command: string): void {
  app.socket?.sendMessage(`vyn ${command}`);
}
