import type { DocumentMap } from '../map/map';
import { showAbout } from './about-dialog';
import { showDocumentRepair } from './document-repair';
import { type HelpSubject, showHelp } from './help-dialog';
import { showLinkDialog } from './hyperlink-dialog';

declare module '../map/map' {
  interface DocumentMap {
    showHelp(subject: HelpSubject): void;
    showQOAboutDialog(): void;
    showHyperlinkDialog(): void;
    /** The core has told what can be undone or redone at once. */
    showDocumentRepair(answer: object): void;
  }
}

/** Put on the map by the start-up. */
export const dialogFeatures = {
  showHelp(this: DocumentMap, subject: HelpSubject): void {
    void showHelp(this, subject);
  },
  showQOAboutDialog(this: DocumentMap): void {
    showAbout(this);
  },
  showHyperlinkDialog(this: DocumentMap): void {
    showLinkDialog(this);
  },
  showDocumentRepair(this: DocumentMap, answer: object): void {
    showDocumentRepair(this, answer);
  },
};
