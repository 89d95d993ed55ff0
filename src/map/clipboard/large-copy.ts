import { productName } from '../../base/product-name';
import { showAlert } from '../../kit/alert';
import type { DocumentMap } from '../map';
import type { Clipboard } from './clipboard';
import { requestClipboard, type ClipboardRequest } from './clipboard-request';
import { DownloadProgress, type DownloadStatus } from './download-progress';
import { stripHTML } from './plain-text';
import { writeSystemClipboard } from './system-clipboard';

/** The user has read how copying of large content works, perhaps on another day. */
const warnedKey = 'warnedAboutLargeCopy';

/**
 * A large selection stays on the server. Pastes into our documents fetch it there; for other programs the user
 * downloads it first, and then confirms the copy.
 */
export class LargeCopy {
  private readonly control: DownloadProgress;
  private hideTimer: ReturnType<typeof setTimeout> | undefined;
  private address = '';
  /** What was fetched last. */
  downloaded = '';
  private latestDownload = new AbortController();
  private hasExplained = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly clip: Clipboard,
  ) {
    this.control = new DownloadProgress(map, {
      onStart: () => void this.download(),
      onConfirm: () => this.confirm(),
    });
  }

  get status(): DownloadStatus {
    return this.control.currentStatus;
  }

  /** Offers the content at `address`. */
  offer(address: string): void {
    this.address = address;
    // What was downloaded before is not what the user wants to copy now.
    if (this.status === 'closed' || this.status === 'confirmPasteButton') {
      this.explainOnce();
      this.control.show();
    } else if (this.status === 'progress') {
      this.tell(
        _(
          'A download due to a large copy/paste operation has already started. Please, wait for the current download or cancel it before starting a new one',
        ),
      );
    }
  }

  /** Closes an offer that nobody has taken up after a while. */
  closeOfferSoon(seconds: number): void {
    if (this.status === 'closed' || this.hideTimer !== undefined) return;
    const { eventCount: serial } = this.clip;
    this.hideTimer = setTimeout(() => {
      this.hideTimer = undefined;
      if (serial === this.clip.eventCount) this.closeOffer();
    }, seconds * 1000);
  }

  closeOffer(): void {
    if (this.status === 'downloadButton') this.close();
  }

  close(): void {
    clearTimeout(this.hideTimer);
    this.hideTimer = undefined;
    this.control.close();
  }

  /** Runs a request while the user sees how far it is. `toBar` gives it its part of the bar. */
  async transfer(
    request: Omit<ClipboardRequest, 'onProgress'>,
    toBar = (percent: number) => percent,
  ): Promise<Blob> {
    if (this.status === 'closed') {
      this.control.show();
      this.control.startProgressMode();
    }
    try {
      return await requestClipboard({
        ...request,
        onProgress: (percent) => this.control.setValue(toBar(percent)),
      });
    } finally {
      if (this.status === 'progress') this.control.close();
    }
  }

  private async download(): Promise<void> {
    const { selectionChanges } = this.clip;
    // An earlier download may still run after its panel was closed. Its end would be taken for that of this one.
    this.latestDownload.abort();
    this.latestDownload = new AbortController();
    const { signal } = this.latestDownload;
    this.control.startProgressMode();
    try {
      const content = await requestClipboard({
        address: this.address,
        signal,
        onProgress: (percent) => this.control.setValue(percent / 2),
      });
      const text = await content.text();
      this.downloaded = text.slice(Math.max(0, text.indexOf('<!DOCTYPE HTML')));
    } catch (error) {
      if (signal.aborted) return;
      app.console.warn('The copied content cannot be downloaded:', error);
      this.control.close();
      this.tell(_('Failed to download clipboard, please re-copy'));
      return;
    }
    // What the user has selected since then must not be copied as this.
    const isStillSelected = selectionChanges === this.clip.selectionChanges;
    if (isStillSelected || this.clip.selectionType === null) this.clip.setTextSelectionHTML(this.downloaded);
    this.control.complete();
  }

  private confirm(): void {
    const html = this.downloaded;
    if (this.clip.selectionContent === html) this.clip.filterExecCopyPaste('.vyn:Copy');
    else writeSystemClipboard({ html, text: stripHTML(html) }).catch(() => this.clip.showWarning());
    this.control.close();
  }

  private explainOnce(): void {
    if (this.hasExplained) return;
    this.hasExplained = true;
    if (isLocalStorageAllowed) {
      if (localStorage.getItem(warnedKey)) return;
      localStorage.setItem(warnedKey, '1');
    }
    const explanation = _(
      'If you would like to share larger elements of your document with other applications it is necessary to first download them onto your device. To do that press the "Start download" button below, and when complete click "Confirm copy to clipboard".',
    );
    const exception = _(
      'If you are copy and pasting between documents inside %productName, there is no need to download.',
    );
    this.tell(`${explanation}\n\n${exception.replace('%productName', productName)}`);
  }

  private tell(message: string): void {
    showAlert(message, () => this.map.focus());
  }
}
