import { remindOfOutage } from '../../channel/outage';
import { isAtSmallSlides } from '../control-focus';
import type { DocumentMap } from '../map';
import type { Clipboard } from './clipboard';
import { contentStub, disabledCopyStub } from './clipboard-html';
import { linkToAddress } from './link-address';
import { readOrigin } from './origin';
import { stripHTML } from './plain-text';
import { PromisedCopy } from './promised-copy';
import { UserPause } from './user-pause';
import { writeSystemClipboard, type ClipboardTexts } from './system-clipboard';

export type CopyCommand = '.vyn:Copy' | '.vyn:Cut';

const longestWaitMs = 2000;

/** Copies to two places at once: the core fills the clipboard on the server, and we fill the system's. */
export class Copying {
  private readonly pause = new UserPause();
  /** Since the core told what is selected. */
  private readonly pauseAfterSelection = new UserPause();
  /** When we asked what is selected. What the user does after that changes nothing in the answer. */
  private askedMs = -Infinity;
  private copiedHtml = '';
  /** The core has something else on its clipboard than what was copied last, or may never have got to copy that. */
  private isLost = false;
  private readonly promised = new PromisedCopy();
  /** One after the other: of two at once, Chromium keeps the HTML and loses the text. */
  private lateCopy = Promise.resolve();

  constructor(
    private readonly map: DocumentMap,
    private readonly clip: Clipboard,
  ) {}

  /** What was copied last is on its way to the system's clipboard. */
  get isUnderWay(): boolean {
    return this.promised.isOpen;
  }

  /** Whether nothing is left of that copy but its HTML, since the core has lost the full content. */
  isOnlyHere(origin: string): boolean {
    const { address } = this.clip;
    return (
      this.isLost && (address.isOwn(origin) || origin === readOrigin(this.copiedHtml, address.pseudonym))
    );
  }

  markOnlyHere(): void {
    this.isLost = true;
  }

  readonly onEvent = (event: ClipboardEvent): void => {
    this.askedMs = -Infinity;
    if (this.clip.isFieldInUse()) return;
    event.preventDefault();
    // All clipboards keep what they have.
    if (this.isNothingSelected) return;
    const mayBeNew = this.maySelectionBeNew();
    if (this.promised.isPossible && mayBeNew) this.promise();
    else {
      const { html, text } = this.takeTexts();
      // An empty text would count as none.
      event.clipboardData?.setData('text/plain', text || ' ');
      event.clipboardData?.setData('text/html', html);
    }
    // For readers, the key to cut copies.
    this.finish(event.type === 'cut' && this.map.isPermissionEdit() ? '.vyn:Cut' : '.vyn:Copy', mayBeNew);
  };

  /**
   * By its keys, who has a caret copies nothing but selected text, and who is on a slide no slide: the small ones are for that.
   * The core has told that there is nothing.
   */
  private get isNothingSelected(): boolean {
    const { isCursorVisible, docLayer: layer } = this.map;
    if (!layer || this.clip.commands.underWay || !app.socket!.delivery.isCellKnown) return false;
    const { text, ole } = layer.textSelections;
    const hasCaret = isCursorVisible && layer.ownCaret.bounds !== undefined;
    const isOnSlide = layer.slides && !isAtSmallSlides() && !layer.graphicSelection.isAny && ole.empty();
    return Boolean(hasCaret || isOnSlide) && text.empty();
  }

  private maySelectionBeNew(): boolean {
    const { selectionType, cellInput, commands } = this.clip;
    if (this.map.isAway || this.map.wopi.DisableCopy || selectionType === 'complex') return false;
    if (cellInput?.startsWith('=')) return true;
    // A menu takes the user longer than the core needs to tell.
    return !selectionType || !(this.pauseAfterSelection.isOn || commands.underWay);
  }

  private promise(): void {
    this.promised
      .make(() => this.takeTexts())
      .catch((error: unknown) => {
        app.console.warn('The browser does not wait for the selection:', error);
        this.clip.showWarning();
      });
  }

  /** For browsers that don't copy on command. Nothing is cut unless it could be copied. */
  async write(command: CopyCommand): Promise<void> {
    await writeSystemClipboard(this.takeTexts());
    this.finish(command);
  }

  /**
   * The core tells what is selected a moment later. Whoever was quicker to copy gets it as soon as it is here. After
   * the first answer, what comes may be another selection, unless the user has done nothing since.
   */
  onSelection(): void {
    const { selectionType, selectionContent, cellInput, largeCopy } = this.clip;
    this.pauseAfterSelection.start();
    // That nothing is selected any more says nothing of what was.
    if (!selectionType || (selectionType === 'text' && !selectionContent)) return;
    const isAnswer = performance.now() - this.askedMs < longestWaitMs;
    // The core tells of the cell where one began to select, too.
    if (cellInput === undefined) this.askedMs = -Infinity;
    if (this.promised.fulfil(() => this.takeTexts())) return;
    if (!isAnswer && !this.pause.isOn) return;
    if (selectionType === 'complex' && largeCopy.status !== 'closed') return;
    const { copiedHtml } = this;
    const texts = this.takeTexts();
    if (texts.html === copiedHtml || !texts.text) return;
    this.lateCopy = this.lateCopy
      .then(() => writeSystemClipboard(texts))
      .catch((error: unknown) => app.console.warn('The selection came too late to be copied:', error));
  }

  private finish(command: CopyCommand, mayBeNew = false): void {
    this.clip.eventCount += 1;
    const isCut = command === '.vyn:Cut';
    if (!this.map.isAway) {
      // What is cut can't be asked for later.
      if (isCut || mayBeNew) this.ask();
      this.clip.send(command);
      this.pause.start(longestWaitMs);
    } else if (isCut) remindOfOutage(this.map);
    // The page may have noticed only now.
    this.isLost = this.map.isAway;
  }

  private ask(): void {
    const askedMs = performance.now();
    this.askedMs = askedMs;
    app.socket?.sendMessage('gettextselection mimetype=text/html');
    // It says nothing of a slide, for example. What is told later has been selected since then.
    app.socket?.delivery.whenNewsIsHere(() => {
      if (this.askedMs === askedMs) this.askedMs = -Infinity;
    });
  }

  private takeTexts(): ClipboardTexts {
    this.clip.largeCopy.closeOffer();
    const html = this.chooseHtml();
    this.copiedHtml = html;
    return { html, text: stripHTML(html) };
  }

  private chooseHtml(): string {
    const { selectionType, selectionContent, address, largeCopy, commands } = this.clip;
    if (this.map.wopi.DisableCopy) return disabledCopyStub(address.pseudonym);
    if (selectionType === 'text' && selectionContent) {
      const isLink = commands.underWay === '.vyn:CopyHyperlinkLocation';
      return isLink ? linkToAddress(selectionContent) : selectionContent;
    }
    const isLarge = selectionType === 'complex' || this.map.docLayer?.graphicSelection.isWhole;
    // While the document is away, nothing can be downloaded.
    if (isLarge && !this.map.isAway) largeCopy.offer(address.currentHtml);
    return contentStub(address.current);
  }
}
