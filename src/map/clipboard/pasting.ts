import { waitForAnswer } from '../../channel/answers';
import { remindOfOutage } from '../../channel/notices';
import type { Turns } from '../../channel/turns';
import { showAlert } from '../../kit/alert';
import { VYNKey } from '../../channel/key-codes';
import type { DocumentMap } from '../map';
import type { Clipboard } from './clipboard';
import { encodeHtml, encodeTransfer } from './clipboard-content';
import { isStub, isTextOfStub } from './clipboard-html';
import { formWith } from './clipboard-request';
import { imageFilesOf, isOnlyNaming, messageWith } from './image-files';
import { readOrigin } from './origin';

export interface PasteOptions {
  /** The user chooses the form of the content in a dialog of the core. */
  isSpecial?: boolean;
  /** Of the window that has the keyboard. Those that the core paints take the key and not the command. */
  windowId?: number;
}

/**
 * Pastes always end in the core, which takes the content from this view's clipboard on the server. Here we see to it
 * that it is there. Nothing of it ever becomes part of the page.
 */
export class Pasting {
  constructor(
    private readonly map: DocumentMap,
    private readonly clip: Clipboard,
  ) {}

  readonly onEvent = (event: ClipboardEvent): void => {
    const { map, clip } = this;
    if (!map.isPermissionEdit() || clip.isFieldInUse() || map.isSearching()) return;
    event.preventDefault();
    if (!event.clipboardData) return;
    if (this.bringsStubOnly(event.clipboardData)) clip.filterExecCopyPaste('.vyn:PasteSpecial');
    else this.paste(event.clipboardData, { windowId: map.getWinId() });
    map.textInput.abortComposition();
  };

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
    this.clip.eventCount += 1;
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
    const { map, clip } = this;
    if (map.isAway) {
      remindOfOutage(map);
      return true;
    }
    const html = transfer.getData('text/html');
    const { address, copying } = clip;
    const origin = readOrigin(html, address.pseudonym);
    const isOnlyHere = copying.isOnlyHere(origin);
    if (options.mayBeOurs && !isOnlyHere && address.isOwn(origin)) {
      this.pasteFromCore(options);
      return true;
    }
    if (origin && !isOnlyHere) {
      void this.takeTurn((signal) => this.fetch(html, options, signal));
      return false;
    }
    if (isStub(html)) this.tellToCopyAgain();
    else this.pasteForeign(transfer, html, options);
    return true;
  }

  /** Pastes content that is not from a document of ours. */
  private pasteForeign(transfer: DataTransfer, html: string, options: PasteOptions): void {
    const content = isOnlyNaming(transfer, html) ? undefined : encodeTransfer(transfer);
    if (content) {
      void this.takeTurn(async (signal) => {
        await this.upload('file', content, signal);
        return () => this.pasteFromCore(options);
      });
      return;
    }
    const { windowId } = options;
    // Who writes in the line above a sheet is in the sheet. All other windows take text alone.
    const isInDocument = !windowId || this.map.coreWindows.isFormulaBar(windowId);
    const images = isInDocument ? imageFilesOf(transfer) : [];
    void this.takeTurn(async () => {
      if (images.length === 0) throw new Error('There is nothing that can be pasted here.');
      const messages = await Promise.all(images.map(messageWith));
      return () => messages.forEach((message) => app.socket?.sendMessage(message));
    });
  }

  /** Holds back what is typed right after a paste, so that it comes behind it. */
  private async takeTurn(prepare: Parameters<Turns['take']>[0]): Promise<void> {
    const isPasted = await app.socket?.turns.take(prepare);
    if (!isPasted) this.map.uiManager.showSnackbar(_('Nothing was pasted.'));
  }

  /** Makes the core paste what is on this view's clipboard. */
  private pasteFromCore({ windowId, isSpecial }: PasteOptions): void {
    if (windowId) app.socket?.sendMessage(`windowkey id=${windowId} type=input char=0 key=${VYNKey.PASTE}\n`);
    else {
      const wasPopupOpen = this.clip.closePasteSpecialPopup();
      this.clip.send(isSpecial || wasPopupOpen ? '.vyn:PasteSpecial' : '.vyn:Paste');
    }
  }

  /** Brings the content from the clipboard of another view, perhaps on another server, to ours. */
  private async fetch(html: string, options: PasteOptions, signal: AbortSignal): Promise<() => void> {
    const { largeCopy } = this.clip;
    const content = await largeCopy
      .transfer({ address: readOrigin(html), signal }, (percent) => percent / 2)
      .catch((error: unknown) => app.console.warn('The copied content cannot be fetched:', error));
    if (!content && isStub(html)) return () => this.tellToCopyAgain();
    const toBar = (percent: number): number => 50 + percent / 2;
    try {
      await this.upload('data', content || new Blob([html]), signal, toBar);
    } catch (error) {
      if (content) throw error;
      app.console.warn('The copied HTML is not taken as it is:', error);
      await this.upload('file', encodeHtml(html), signal);
    }
    return () => this.pasteFromCore(options);
  }

  private async upload(
    field: 'data' | 'file',
    content: Blob,
    signal: AbortSignal,
    toBar?: (percent: number) => number,
  ): Promise<void> {
    const { address, largeCopy, copying } = this.clip;
    // It takes another way than messages do, and must not overtake an earlier paste.
    if (!app.socket!.delivery.isSettled) await waitForAnswer();
    copying.markOnlyHere();
    await largeCopy.transfer({ address: address.current, form: formWith(field, content), signal }, toBar);
  }

  private tellToCopyAgain(): void {
    showAlert(_('Failed to download clipboard, please re-copy'), () => this.map.focus());
  }
}
