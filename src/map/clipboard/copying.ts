import type { Map } from '../map';
import type { Clipboard } from './clipboard';
import { contentStub, disabledCopyStub } from './clipboard-html';
import { linkToAddress } from './link-address';
import { stripHTML } from './plain-text';
import { UserPause } from './user-pause';
import { writeSystemClipboard, type ClipboardTexts } from './system-clipboard';

export type CopyCommand = '.vyn:Copy' | '.vyn:Cut';

const longestWaitMs = 2000;

/** Copies to two places at once: the core fills the clipboard on the server, and we fill the system's. */
export class Copying {
  private readonly pause = new UserPause();
  private copiedHtml = '';

  constructor(
    private readonly map: Map,
    private readonly clip: Clipboard,
  ) {}

  readonly onEvent = (event: ClipboardEvent): void => {
    if (this.clip.isFieldInUse()) return;
    event.preventDefault();
    const { html, text } = this.takeTexts();
    // An empty text would count as none.
    event.clipboardData?.setData('text/plain', text || ' ');
    event.clipboardData?.setData('text/html', html);
    // Who reads copies with both keys.
    this.finish(event.type === 'cut' && this.map.isPermissionEdit() ? '.vyn:Cut' : '.vyn:Copy');
  };

  /** For browsers that don't copy on command. Nothing is cut unless it could be copied. */
  async write(command: CopyCommand): Promise<void> {
    await writeSystemClipboard(this.takeTexts());
    this.finish(command);
  }

  /**
   * The core tells what is selected a moment later. Whoever was quicker to copy gets it as soon as it is here, unless
   * they have done something else since: then it may be another selection.
   */
  onSelection(): void {
    const { _selectionType, largeCopy } = this.clip;
    if (!this.pause.isOn || !_selectionType) return;
    if (_selectionType === 'complex' && largeCopy.status !== 'closed') return;
    const { copiedHtml } = this;
    const texts = this.takeTexts();
    if (texts.html === copiedHtml || !texts.text) return;
    writeSystemClipboard(texts).catch((error: unknown) =>
      app.console.warn('The selection came too late to be copied:', error),
    );
  }

  private finish(command: CopyCommand): void {
    this.clip._clipboardSerial += 1;
    this.clip.holdsForeignContent = false;
    // What is cut can't be asked for later, and what we hold may be the selection before.
    if (command === '.vyn:Cut' && this.map._docLoaded)
      app.socket?.sendMessage('gettextselection mimetype=text/html');
    this.clip.send(command);
    this.pause.start(longestWaitMs);
  }

  private takeTexts(): ClipboardTexts {
    this.clip.largeCopy.closeOffer();
    const html = this.chooseHtml();
    this.copiedHtml = html;
    return { html, text: stripHTML(html) };
  }

  private chooseHtml(): string {
    const { _selectionType, _selectionContent, address, largeCopy, commands } = this.clip;
    if (this.map.wopi.DisableCopy) return disabledCopyStub(address.pseudonym);
    if (_selectionType === 'text' && _selectionContent) {
      const isLink = commands.underWay === '.vyn:CopyHyperlinkLocation';
      return isLink ? linkToAddress(_selectionContent) : _selectionContent;
    }
    if (_selectionType === 'complex' || this.map._docLayer?.hasGraphicSelection())
      largeCopy.offer(address.currentHtml);
    return contentStub(address.current);
  }
}
