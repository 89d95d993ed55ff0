import type { DocumentType } from '../document/document-layer';
import { readSetting } from './saved-state';

/** The decks of a presentation that come back when it is opened again, with the commands that switch to them. */
export const savedDecks = [
  ['PropertyDeck', undefined],
  ['ZdSlideTransitionDeck', '.vyn:SlideChangeWindow'],
  ['ZdCustomAnimationDeck', '.vyn:CustomAnimation'],
  ['ZdMasterPagesDeck', '.vyn:MasterSlidesPanel'],
] as const;

/** In a narrower window it would take more than a third from the document, so there it waits until one asks for it. */
export const hasRoomForSidebar = (): boolean => innerWidth >= 900;

/** Whether the core will show the sidebar once the document is there, as far as the page can know. */
export function isSidebarExpected(docType: DocumentType, permission: string, fileName: string): boolean {
  if (!mode.isDesktop() || ThisIsAMobileApp || !hasRoomForSidebar()) return false;
  // Readers have none, and in a plain text there is nothing that it could change.
  if (permission !== 'edit' || /\.(txt|csv)$/i.test(fileName)) return false;
  const decks = docType === 'presentation' ? savedDecks : savedDecks.slice(0, 1);
  return (
    Boolean(readSetting(docType, 'ShowSidebar', true)) &&
    decks.some(([id]) => readSetting(docType, id, id === 'PropertyDeck'))
  );
}
