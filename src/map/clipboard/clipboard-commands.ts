import { isInField } from '../control-focus';
import type { DocumentMap } from '../map';
import type { Clipboard } from './clipboard';
import { readSystemClipboard } from './system-clipboard';

export type Operation = 'copy' | 'cut' | 'paste';

const hostAnswerMs = 150;

const keysToElsewhere = /^(Arrow\w+|Page\w+|Home|End|Enter|Tab)$/;

/** Copies, cuts and pastes for menus and buttons, as far as the browser lets a page do that without its own keys. */
export class ClipboardCommands {
  /** The command that copies or pastes at this moment; absent when the user has pressed the keys. */
  underWay: string | undefined;
  private warningTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly clip: Clipboard,
  ) {}

  get isForLink(): boolean {
    return this.underWay === '.vyn:CopyHyperlinkLocation';
  }

  /** Who writes in a field pastes there. Where nothing is selected in it, one copies what was found in the document. */
  isForField(command: string): boolean {
    if (!isInField(this.map)) return false;
    const { selectionStart, selectionEnd } = document.activeElement as HTMLInputElement;
    const isCopy = command === '.vyn:Copy' || command === '.vyn:Cut';
    return isCopy ? selectionStart !== selectionEnd : command.startsWith('.vyn:Paste');
  }

  /** Returns false for commands that are not ours: those go to the core as they are. */
  filterExecCopyPaste(command: string): boolean {
    if (ThisIsAMobileApp) return false;
    if (this.isForField(command)) {
      if (command === '.vyn:Copy') document.execCommand('copy');
      else if (command === '.vyn:Cut') document.execCommand('cut');
      else void this.pasteInto(document.activeElement);
      return true;
    }
    if (this.map.wopi.DisableCopy && (command === '.vyn:Copy' || command === '.vyn:Cut')) {
      this.clip.send(command);
      return true;
    }
    const isPhoneLink = command === '.vyn:CopyHyperlinkLocation' && Browser.mobile && Browser.safari;
    if (command === '.vyn:Copy' || isPhoneLink) void this.execCopyCutPaste('copy', command);
    else if (command === '.vyn:Cut') void this.execCopyCutPaste('cut', command);
    else if (command === '.vyn:Paste') void this.execCopyCutPaste('paste', command);
    else if (command === '.vyn:PasteSpecial') void this.pasteSpecial();
    else return false;
    return true;
  }

  private async pasteInto(field: Element | null): Promise<void> {
    try {
      const text = await navigator.clipboard.readText();
      if (document.activeElement === field) document.execCommand('insertText', false, text);
      else this.map.uiManager.showSnackbar(_('Nothing was pasted.'));
    } catch (error) {
      app.console.warn('The browser refuses to paste into a field:', error);
      this.clip.showWarning(true);
    }
  }

  async execCopyCutPaste(operation: Operation, command: string = operation): Promise<void> {
    const { eventCount: serial } = this.clip;
    this.underWay = command;
    const attempt = this.attempt(operation);
    this.underWay = undefined;
    try {
      await attempt;
    } catch (error) {
      app.console.warn(`The browser refuses to ${operation}:`, error);
      clearTimeout(this.warningTimer);
      this.warningTimer = setTimeout(() => {
        if (serial === this.clip.eventCount) this.clip.showWarning();
      }, hostAnswerMs);
      // A host page around us may be allowed more.
      if (operation === 'paste') this.map.fire('postMessage', { msgId: 'UI_Paste' });
    }
  }

  /** Takes what is to be copied before it waits for anything. */
  private async attempt(operation: Operation): Promise<void> {
    if (this.ask(operation) || this.clip.copyElement.select(() => this.ask(operation))) return;
    if (operation === 'paste') await this.readAndPaste();
    else await this.clip.copying.write(operation === 'cut' ? '.vyn:Cut' : '.vyn:Copy');
  }

  /** Some browsers let us read the clipboard; in the others the user's own paste brings the content. */
  private async pasteSpecial(): Promise<void> {
    try {
      await this.readAndPaste(true);
    } catch {
      this.clip.openPasteSpecialPopup();
    }
  }

  private async readAndPaste(isSpecial = false): Promise<void> {
    const { eventCount: serial } = this.clip;
    const windowId = isSpecial ? 0 : this.map.getWinId();
    const waiting = new AbortController();
    let hasGoneOn = false;
    const { signal } = waiting;
    this.map.on('placeleft', () => (hasGoneOn = true), signal);
    const onKey = ({ key }: KeyboardEvent): void => void (hasGoneOn ||= keysToElsewhere.test(key));
    window.addEventListener('keydown', onKey, { signal, capture: true });
    const transfer = await readSystemClipboard().finally(() => waiting.abort());
    // While the browser asked for permission, the user may have pasted by key.
    if (serial !== this.clip.eventCount) return;
    // It was meant for where they were.
    if (hasGoneOn) this.map.uiManager.showSnackbar(_('Nothing was pasted.'));
    else this.clip.pasting.paste(transfer, { isSpecial, windowId });
  }

  /** True when one of our handlers has run. The browser's own answer differs: some count what we prevent as refused. */
  private ask(operation: Operation): boolean {
    const { eventCount: serial } = this.clip;
    document.execCommand(operation);
    return serial !== this.clip.eventCount;
  }
}
