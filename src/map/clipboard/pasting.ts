import { remindOfOutage } from '../../channel/outage';
import { showAlert } from '../../kit/alert';
import { VYNKey } from '../../channel/key-codes';
import type { Map } from '../map';
import type { Clipboard } from './clipboard';
import { encodeHtml, encodeTransfer } from './clipboard-content';
import { isStub, isTextOfStub } from './clipboard-html';
import { formWith } from './clipboard-request';
import { imageFilesOf, sendImages } from './image-files';
import { readOrigin } from './origin';

export interface PasteOptions {
  /** The user chooses the form of the content in a dialog of the core. */
  isSpecial?: boolean;
  /** For windows that the core paints: they take the key and not the command. */
  usesPasteKey?: boolean;
}

/**
 * Pastes always end in the core, which takes the content from this view's clipboard on the server. Here we see to it
 * that it is there. Nothing of it ever becomes part of the page.
 */
export class Pasting {
  /** What was pasted last. A core that forgets who comes back needs it once more when the connection is lost meanwhile. */
  private pastedHtml = '';

  constructor(
    private readonly map: Map,
    private readonly clip: Clipboard,
  ) {}

  readonly onEvent = (event: ClipboardEvent): void => {
    const { map, clip } = this;
    if (!map.isPermissionEdit() || clip.isFieldInUse() || map.isSearching()) return;
    event.preventDefault();
    if (!event.clipboardData) return;
    if (this.bringsStubOnly(event.clipboardData)) clip.filterExecCopyPaste('.vyn:PasteSpecial');
    else this.paste(event.clipboardData, { usesPasteKey: !map.editorHasFocus() });
    map.textInput.abortComposition();
  };

  /** Nothing has to be uploaded, so that the paste can wait for the document. */
  private isWithCore(html: string): boolean {
    return this.clip.address.isOwn(readOrigin(html)) && !this.clip.holdsForeignContent;
  }

  /**
   * A paste without formats does not bring the HTML that leads to the real content. Pasting specially gets at it, and
   * there the user can still choose the text alone.
   */
  private bringsStubOnly(transfer: DataTransfer): boolean {
    const isTextOnly = !transfer.types.includes('text/html');
    const canChoose = this.map.editorHasFocus() && !this.clip.pasteSpecialPopup;
    return isTextOnly && canChoose && isTextOfStub(transfer.getData('text/plain'));
  }

  paste(transfer: DataTransfer, options: PasteOptions): void {
    const { map } = this;
    this.clip.eventCount += 1;
    this.pastedHtml = transfer.getData('text/html');
    if (!map.docLoaded && !this.isWithCore(this.pastedHtml)) {
      remindOfOutage(map);
      return;
    }
    this.clip.largeCopy.closeOffer();
    const isComplete = this.pasteTransfer(transfer, { mayBeOurs: true, ...options });
    if (isComplete) this.clip.largeCopy.close();
  }

  /** What is dropped is new, also where it comes from a document of ours. */
  drop(transfer: DataTransfer): void {
    this.pasteTransfer(transfer, { mayBeOurs: false });
  }

  /** Returns false when the content comes from another server, and the user sees how far that is. */
  private pasteTransfer(transfer: DataTransfer, options: PasteOptions & { mayBeOurs: boolean }): boolean {
    const html = transfer.getData('text/html');
    const { address, copying } = this.clip;
    const origin = readOrigin(html, address.pseudonym);
    // A core that took the page for a new one when it came back was asked to copy that once more.
    const isOurs = address.isOwn(origin) || (copying.hasMoved(origin) && isStub(html));
    const isOwn = options.mayBeOurs && (copying.isUnderWay || isOurs);
    if (isOwn && !this.clip.holdsForeignContent) {
      this.pasteFromCore(options);
      return true;
    }
    if (origin && !isOwn) {
      this.takeTurn(() => this.fetchAndPaste(html, options));
      return false;
    }
    // Something else was dropped since it was copied: the core has that now, and the copy is only here.
    if (isOwn && isStub(html)) this.tellToCopyAgain();
    else this.pasteForeign(transfer, html, options);
    return true;
  }

  /** Pastes content that is not from a document of ours. */
  private pasteForeign(transfer: DataTransfer, html: string, options: PasteOptions): void {
    const content = encodeTransfer(transfer);
    // A copied picture comes as a file, and as HTML that only names its address.
    if (content && !html.startsWith('<img')) {
      this.takeTurn(() => this.uploadAndPaste(content, options));
      return;
    }
    const images = imageFilesOf(transfer);
    this.takeTurn(() => sendImages(images));
  }

  private async uploadAndPaste(content: Blob, options: PasteOptions): Promise<void> {
    try {
      await this.upload('file', content);
      this.pasteUploaded(options);
    } catch (error) {
      app.console.warn('The content cannot be pasted:', error);
    }
  }

  /** Whoever types on right after a paste writes behind it. */
  private takeTurn(paste: () => Promise<void>): void {
    app.socket?.turns.take(paste);
  }

  private pasteUploaded(options: PasteOptions): void {
    app.socket?.turns.goAhead(() => this.pasteFromCore(options));
  }

  /** Makes the core paste what is on this view's clipboard. */
  private pasteFromCore({ usesPasteKey, isSpecial }: PasteOptions): void {
    if (usesPasteKey) this.map.textInput.sendKey(0, VYNKey.PASTE);
    else {
      const wasPopupOpen = this.clip.closePasteSpecialPopup();
      this.clip.send(isSpecial || wasPopupOpen ? '.vyn:PasteSpecial' : '.vyn:Paste');
    }
  }

  /** Brings what was pasted last to a clipboard that is empty since then. False when it is gone. */
  async refill(): Promise<boolean> {
    const { pastedHtml: html } = this;
    if (!html) return false;
    try {
      return await this.bring(html);
    } catch (error) {
      app.console.warn('The copied content did not come along:', error);
      return false;
    }
  }

  private async fetchAndPaste(html: string, { isSpecial }: PasteOptions): Promise<void> {
    try {
      if (await this.bring(html)) this.pasteUploaded({ isSpecial });
      else this.tellToCopyAgain();
    } catch (error) {
      app.console.warn('The fetched content cannot be pasted:', error);
    }
  }

  /** Brings the content from the clipboard of another view, perhaps on another server, to ours. False when it is gone. */
  private async bring(html: string): Promise<boolean> {
    const { largeCopy, copying } = this.clip;
    const source = readOrigin(html);
    const content =
      source &&
      !copying.hasMoved(source) &&
      (await largeCopy
        .transfer({ address: source }, (percent) => percent / 2)
        .catch((error: unknown) => app.console.warn('The copied content cannot be fetched:', error)));
    if (!content && isStub(html)) return false;
    try {
      await this.upload('data', content || new Blob([html]), (percent) => 50 + percent / 2);
    } catch (error) {
      if (content) throw error;
      app.console.warn('The copied HTML is not taken as it is:', error);
      await this.upload('file', encodeHtml(html));
    }
    return true;
  }

  private async upload(
    field: 'data' | 'file',
    content: Blob,
    toBar?: (percent: number) => number,
  ): Promise<void> {
    const { address, largeCopy } = this.clip;
    this.clip.holdsForeignContent = true;
    await largeCopy.transfer({ address: address.current, form: formWith(field, content) }, toBar);
  }

  private tellToCopyAgain(): void {
    showAlert(_('Failed to download clipboard, please re-copy'), () => this.map.focus());
  }
}
