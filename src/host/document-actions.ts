import { remindOfOutage } from '../channel/notices';
import { bars } from '../kit/toolbar';
import { keyCodes } from '../map/browser-keys';
import { VYNKey } from '../channel/key-codes';
import type { DocumentMap } from '../map/map';

declare module '../map/map' {
  interface DocumentMap {
    save(options?: SaveOptions): void;
    /** Saves the document under another name or address; the core answers with the new document's address. */
    saveAs(target: string, format?: string): void;
    renameFile(fileName: string): void;
    /** The core answers when the file is ready, and the id decides what becomes of it. */
    downloadAs(name: string, format: string, id?: DownloadId): void;
    print(): void;

    /** The page around ours asks for the new name, shares the document, or shows its earlier versions. */
    openSaveAs(): void;
    openShare(): void;
    openRevisionHistory(): void;

    /** The user chose a picture, to stand in the document or behind the slide. */
    insertFile(file: File): void;
    insertURL(url: string): void;

    /** Takes over what was typed into the formula bar ("acceptformula"), or drops it ("cancelformula"). */
    dispatch(action: string): void;
    /** True when the page carries out this command itself. */
    messageNeedsToBeRedirected(command: string): boolean;
  }
}

interface SaveOptions {
  /** A cell or form that one writes in stays open. */
  keepsEditing?: boolean;
  onlyIfModified?: boolean;
  /** For the storage, encoded. */
  extendedData?: string;
}

export type DownloadId = 'export' | 'print' | 'slideshow';

/** The menu that the command is in closes first. */
const hyperlinkDialogDelayMs = 500;

/** Put on the map by the start-up. */
export const documentActionFeatures = {
  save({ keepsEditing = false, onlyIfModified = false, extendedData }: SaveOptions = {}): void {
    const data = extendedData ? ` extendedData=${extendedData}` : '';
    app.socket?.sendMessage(
      `save dontTerminateEdit=${Number(keepsEditing)} dontSaveIfUnmodified=${Number(onlyIfModified)}${data}`,
    );
  },

  saveAs(this: DocumentMap, target: string, format = ''): void {
    if (!target) return;
    const message = `saveas url=wopi:${encodeURIComponent(target)} format=${format} options=`;
    // A host page that waits for the copy would take the next save for it.
    if (!request(this, _('Saving...'), message))
      this.fire('postMessage', { msgId: 'Action_Save_Resp', args: { success: false } });
  },

  renameFile(this: DocumentMap, fileName: string): void {
    if (!fileName) return;
    request(this, _('Renaming...'), `renamefile filename=${encodeURIComponent(fileName)}`);
  },

  downloadAs(this: DocumentMap, name: string, format: string, id: DownloadId = 'export'): void {
    if (this.connection.fatal) return;
    const { DisablePrint, DisableExport } = this.wopi;
    if ((id === 'print' && DisablePrint) || (id === 'export' && DisableExport)) {
      this.hideBusy();
      return;
    }
    request(
      this,
      ThisIsAMobileApp ? '' : _('Downloading...'),
      `downloadas name=${encodeURIComponent(name)} id=${id} format=${format} options=`,
    );
  },

  print(this: DocumentMap): void {
    if (globalThis.ThisIsTheiOSApp || globalThis.ThisIsTheAndroidApp) postMobileMessage('PRINT');
    else this.downloadAs('print.pdf', 'pdf', 'print');
  },

  openSaveAs(this: DocumentMap): void {
    this.fire('postMessage', { msgId: 'UI_SaveAs' });
  },

  openShare(this: DocumentMap): void {
    this.fire('postMessage', { msgId: 'UI_Share' });
  },

  openRevisionHistory(this: DocumentMap): void {
    // Older host pages know only the first.
    this.fire('postMessage', { msgId: 'rev-history', args: { Deprecated: true } });
    this.fire('postMessage', { msgId: 'UI_FileVersions' });
  },

  insertFile(this: DocumentMap, file: File): void {
    this.fire('insertfile', { file });
  },

  insertURL(this: DocumentMap, url: string): void {
    this.fire('inserturl', { url });
  },

  dispatch(this: DocumentMap, action: string): void {
    if (action === 'acceptformula') {
      this.focus();
      this.docLayer?.inputForwarding.postKey('input', keyCodes.enter, VYNKey.RETURN);
    } else if (action === 'cancelformula') this.sendVynCommand('.vyn:Cancel');
    else return;
    if (!mode.isMobile()) return;
    // On phones, the two take the place of others while one types a formula.
    const bar = bars.get('actionbar');
    bar?.hide('acceptformula', 'cancelformula');
    bar?.show('undo', 'redo');
  },

  messageNeedsToBeRedirected(this: DocumentMap, command: string): boolean {
    if (command !== '.vyn:EditHyperlink') return false;
    setTimeout(() => this.showHyperlinkDialog(), hyperlinkDialogDelayMs);
    return true;
  },
};

/**
 * For what takes the server a while. Returns false when the document is away, or the user: nothing would come of it then, and
 * nobody waits for it.
 */
function request(map: DocumentMap, busyWith: string, message: string): boolean {
  if (map.isAway || !map.connection.active) {
    map.hideBusy();
    // The host page may have asked for it by itself.
    remindOfOutage(map, { isAside: true });
    return false;
  }
  if (busyWith) map.showBusy(busyWith);
  app.socket?.sendMessage(message);
  return true;
}
