import { hasRoomForSidebar, savedDecks } from './sidebar-expected';
import type { UIManager } from './ui-manager';

/** Brings the sidebar back as the user left it, or away. The core shows it at first. */
export function restoreSidebar(manager: UIManager): void {
  if (!mode.isDesktop() || ThisIsAMobileApp) {
    if (mode.isChromebook()) send('.vyn:SidebarHide');
    return;
  }
  // The page around ours may show its frame only once the document is there.
  if (innerWidth === 0) {
    window.addEventListener('resize', () => restoreSidebar(manager), { once: true });
    return;
  }
  // In a narrow window, it comes when the user asks for it.
  if (hasRoomForSidebar()) showDeck(manager);
  if (!manager.getSavedStateOrDefault('ShowSidebar')) send('.vyn:SidebarHide');
}

/** The one that was open. */
function showDeck(manager: UIManager): void {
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
}

function send(command: string): void {
  app.socket?.sendMessage(`vyn ${command}`);
}
