import type { Map } from '../map/map';

declare module '../map/map' {
  interface Map {
    save(dontTerminateEdit: boolean, dontSaveIfUnmodified: boolean, extendedData?: string): void;
    /** Saves the document under another name or address; the core answers with the new document's address. */
    saveAs(target: string, format?: string, options?: string): void;
    /** Asks the host page to show its sharing panel. */
    openShare(): void;
  }
}

/** Put on the map by the start-up. */
export const documentActionFeatures = {
  save(dontTerminateEdit: boolean, dontSaveIfUnmodified: boolean, extendedData?: string): void {
    const data = extendedData ? ` extendedData=${extendedData}` : '';
    app.socket?.sendMessage(
      `save dontTerminateEdit=${Number(dontTerminateEdit)} dontSaveIfUnmodified=${Number(dontSaveIfUnmodified)}${data}`,
    );
  },

  saveAs(this: Map, target: string, format = '', options = ''): void {
    if (!target) return;
    this.showBusy(_('Saving...'), false);
    app.socket?.sendMessage(
      `saveas url=wopi:${encodeURIComponent(target)} format=${format} options=${options}`,
    );
  },

  openShare(this: Map): void {
    this.fire('postMessage', { msgId: 'UI_Share' });
  },
};
