import { leadsElsewhere, movesCaretOnly } from '../../channel/message-kinds';
import { remindOfOutage } from '../../channel/notices';
import { isAtSmallSlides, isCommentSelected } from '../control-focus';
import type { DocumentMap } from '../map';
import type { Clipboard } from './clipboard';
import { askForSelection } from './ask-for-selection';
import { contentStub, disabledCopyStub, escapeHtml, isStub } from './clipboard-html';
import { linkToAddress } from './link-address';
import { readOrigin } from './origin';
import { stripHTML } from './plain-text';
import { writeSystemClipboard, type ClipboardTexts } from './system-clipboard';

export type CopyCommand = '.vyn:Copy' | '.vyn:Cut';

/** It takes that long to go to another window and copy something there. */
const nextCopyMs = 2000;

interface Copy extends ClipboardTexts {
  /** Of a link, its address is copied. */
  isForLink: boolean;
  isCut?: boolean;
  /** It comes from the core, and is not what is selected. */
  isFromCore: boolean;
}

/**
 * Copies to two places at once: the core fills the clipboard on the server, and we fill the system's, which takes the content at
 * that moment only. What we hold then may be older than what one sees, or not be here yet, so the core is asked each time, and
 * its answer takes the place of that.
 */
export class Copying {
  private copiedHtml = '';
  /** The core has something else on its clipboard than what was copied last, or may never have got to copy that. */
  private isLost = false;
  /** What the last copy has put on the system's clipboard, unless something else may have been copied since. */
  private latest: Copy | undefined;
  private lastWrite = Promise.resolve();
  private hasToldRefusal = false;
  /** What the core has copied by itself, while the browser is asked to take it. */
  private textFromCore: string | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly clip: Clipboard,
  ) {}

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
    const isForBrowser = isCommentSelected() && !this.map.wopi.DisableCopy;
    if (isForBrowser || this.clip.isFieldInUse()) {
      this.latest = undefined;
      return;
    }
    event.preventDefault();
    // All clipboards keep what they have.
    if (this.isNothingSelected) return;
    const held = this.takeTexts();
    // An empty text would count as none.
    event.clipboardData?.setData('text/plain', held.text || ' ');
    event.clipboardData?.setData('text/html', held.html);
    // For readers, the key to cut copies.
    const isCut = event.type === 'cut' && this.map.isPermissionEdit();
    void this.finish(isCut ? '.vyn:Cut' : '.vyn:Copy', held);
  };

  /** Nobody tells what is copied in other windows. A late answer must not replace it. */
  readonly onLeave = (): void => {
    const { latest } = this;
    // What is cut would be nowhere else.
    if (!latest || latest.isCut) return;
    const timer = setTimeout(() => {
      if (this.latest === latest) this.latest = undefined;
    }, nextCopyMs);
    window.addEventListener('focus', () => clearTimeout(timer), { once: true });
  };

  takeFromCore(text: string): void {
    this.textFromCore = text;
    void this.clip.commands.execCopyCutPaste('copy');
    this.textFromCore = undefined;
  }

  /** For browsers that don't copy on command. Nothing is cut unless it could be copied. */
  async write(command: CopyCommand): Promise<void> {
    const held = this.takeTexts();
    await writeSystemClipboard(held);
    void this.finish(command, held);
  }

  /**
   * By its keys, who has a caret copies nothing but selected text, and who is on a slide no slide: the small ones are for that.
   * The core has told that there is nothing. Of its windows it tells no such thing.
   */
  private get isNothingSelected(): boolean {
    const { isCursorVisible, docLayer: layer } = this.map;
    if (!layer || this.map.getWinId() !== 0 || this.clip.commands.underWay) return false;
    if (!this.isSelectionKnown) return false;
    const { text, ole } = layer.textSelections;
    const hasCaret = isCursorVisible && layer.ownCaret.bounds !== undefined;
    const isOnSlide = layer.slides && !isAtSmallSlides() && !layer.graphicSelection.isAny && ole.empty();
    return Boolean(hasCaret || isOnSlide) && text.empty();
  }

  /** At a caret, letters and arrow keys select nothing. Elsewhere, they may lead to another cell or shape. */
  private get isSelectionKnown(): boolean {
    const { docLayer, isCursorVisible, textInput } = this.map;
    if (docLayer?.sheets || !isCursorVisible || textInput.isPlaceless) return this.isPlaceKnown;
    const selects = (action: string): boolean => leadsElsewhere(action) && !movesCaretOnly(action);
    return app.socket!.delivery.hasTold(selects);
  }

  /** What the core has selected is what the user has pointed at last. */
  private get isPlaceKnown(): boolean {
    return app.socket!.delivery.isCellKnown && !this.map.textInput.isPlaceless;
  }

  private takeTexts(): Copy {
    const { largeCopy, commands } = this.clip;
    largeCopy.closeOffer();
    const { isForLink } = commands;
    return { ...this.toTexts(this.chooseHtml()), isForLink, isFromCore: this.textFromCore !== undefined };
  }

  private toTexts(html: string): ClipboardTexts {
    this.copiedHtml = html;
    return { html, text: stripHTML(html) };
  }

  /** A hint stands for what only the core has, and for what it has yet to tell. */
  private chooseHtml(): string {
    const { selectionType, selectionContent, cellInput, address, commands } = this.clip;
    if (this.map.wopi.DisableCopy) return disabledCopyStub(address.pseudonym);
    // It names no origin: at the next copy, the core may have something else there.
    if (this.textFromCore !== undefined) return escapeHtml(this.textFromCore);
    if (this.isPlaceKnown && !this.map.textInput.hasGoneOn) {
      // One sees what a formula gives.
      if (selectionType === 'text' && selectionContent && !cellInput?.startsWith('='))
        return commands.isForLink ? linkToAddress(selectionContent) : selectionContent;
      this.offerDownload();
    }
    return contentStub(address.current);
  }

  private offerDownload(): void {
    const { clip, map } = this;
    const isLarge = clip.selectionType === 'complex' || map.docLayer?.graphicSelection.isWhole;
    // While the document is away, nothing can be downloaded.
    if (isLarge && !map.isAway && !map.wopi.DisableCopy) clip.largeCopy.offer(clip.address.currentHtml);
  }

  // ---- What the core copies ---------------------------------------------------------------------------------

  private async finish(command: CopyCommand, held: Copy): Promise<void> {
    this.clip.eventCount += 1;
    held.isCut = command === '.vyn:Cut';
    this.latest = held;
    // Told to copy, the core would put there what is selected.
    if (held.isFromCore) {
      this.isLost = false;
      return;
    }
    const told = this.tellCore(command, held);
    // Browsers take nothing long after the key press, but wait for what was promised right after the copy event. What was promised
    // during that comes to nothing.
    await new Promise((resolve) => setTimeout(resolve));
    const { lastWrite } = this;
    const newTexts = told.then(async (texts) => {
      // Of two at once, Chromium keeps the HTML and loses the text.
      await lastWrite;
      if (!texts || texts.html === held.html || this.latest !== held)
        throw new Error('The clipboard has what it is to have.');
      return texts;
    });
    this.lastWrite = writeSystemClipboard(newTexts).catch(async (error: unknown) => {
      const isMissing = await newTexts.then(
        () => this.latest === held,
        () => false,
      );
      if (isMissing) this.onRefusal(error);
    });
  }

  /** Pages in frames may be refused. To copy once more brings what is here by now. */
  private onRefusal(error: unknown): void {
    app.console.warn('The browser does not wait for what is copied:', error);
    if (!this.hasToldRefusal)
      this.map.uiManager.showSnackbar(_('Your browser has very limited access to the clipboard'));
    this.hasToldRefusal = true;
  }

  /** Returns what it copies, if it tells that. */
  private async tellCore(command: CopyCommand, held: Copy): Promise<ClipboardTexts | undefined> {
    const { map, clip } = this;
    const { eventCount: serial } = clip;
    const isMissing = isStub(held.html);
    const isCut = command === '.vyn:Cut';
    this.isLost = map.isAway;
    let answer: Promise<string | undefined> | undefined;
    const isTold =
      !map.isAway &&
      (await app.socket!.turns.take(async () => {
        answer = this.ask(held);
        // Nothing is cut unless it could be copied.
        if (isCut && isMissing) await answer;
        return () => this.send(command);
      }));
    this.isLost = !isTold;
    if (isCut && !isTold) remindOfOutage(map);
    const html = isTold ? await answer : undefined;
    if (html) return this.toTexts(held.isForLink ? linkToAddress(html) : html);
    if (!isMissing) return undefined;
    if (html === undefined) map.uiManager.showSnackbar(_('Nothing was copied.'));
    // Who has pasted it by now needs it in no other program.
    else if (serial === clip.eventCount && clip.largeCopy.status === 'closed') this.offerDownload();
    return undefined;
  }

  private send(command: CopyCommand): void {
    const { delivery } = app.socket!;
    const { sentCount } = delivery;
    if (!this.map.textInput.isPlaceless) this.clip.send(command);
    // Others have moved what the user has selected.
    if (delivery.sentCount === sentCount) throw new Error('The core was not told.');
  }

  /** Returns nothing when the connection is lost before the answer. */
  private async ask({ html: held }: ClipboardTexts): Promise<string | undefined> {
    if (this.map.wopi.DisableCopy || held === this.clip.largeCopy.downloaded) return '';
    return askForSelection(this.map);
  }
}
