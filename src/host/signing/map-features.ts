import type { BarEntry, BarItem } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { Signing } from './signing';
import { createItems } from './signing-bar';

let signing: Signing | undefined;

/** There is one on a page, as there is one map. */
function signingOn(map: DocumentMap): Signing {
  if (signing?.map !== map) signing = new Signing(map);
  return signing;
}

declare module '../../map/map' {
  interface DocumentMap {
    showSignDocument(): void;
    signingInitializeBar(): void;
    /** Does what a click on an item of the bar, or on an entry of its menu, is for. */
    handleSigningClickEvent(id: string, entry?: BarEntry): false;
    setupSigningToolbarItems(): BarItem[];
    /** The core has checked the document's signatures. */
    onChangeSignStatus(status: string): void;
    onSigiloreUploadStatus(result: string): void;
  }
}

/** Put on the map by the start-up. */
export const signingFeatures = {
  showSignDocument(this: DocumentMap): void {
    signingOn(this).show();
  },
  signingInitializeBar(this: DocumentMap): void {
    signingOn(this).showBar(false);
  },
  handleSigningClickEvent(this: DocumentMap, id: string, entry?: BarEntry): false {
    signingOn(this).click(id, entry);
    return false;
  },
  setupSigningToolbarItems: createItems,
  onChangeSignStatus(this: DocumentMap, status: string): void {
    signingOn(this).onStatus(status);
  },
  onSigiloreUploadStatus(this: DocumentMap, result: string): void {
    signingOn(this).onUploaded(result);
  },
};
