import { isControlFocused } from './control-focus';
import type { FocusableDialog } from './events';
import type { DocumentMap } from './map';

/** Which window has the keyboard: the document, or one of those that the core paints. */
export class WindowFocus {
  /** 0 is the document. */
  winId = 0;
  /** Who owns the window, unless it is the document. */
  dialog: FocusableDialog | undefined;
  /** Somebody searches and wants to go on typing there. */
  isSearching = false;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    map.on('editorgotfocus', () => this.toEditor());
    map.on('changefocuswidget', ({ winId, dialog, acceptInput }) => {
      if (Number(winId) === 0) this.toEditor();
      else this.change(dialog, winId, acceptInput);
    });
    map.on('searchstart', () => (this.isSearching = true));
    // The page around ours may have it. The press itself moves no focus where we prevent what the browser would do.
    window.addEventListener('pointerdown', () => window.focus(), { signal, capture: true });
    window.addEventListener('pointerup', () => this.takeBackFromPage(), { signal });
  }

  get isInFormulaBar(): boolean {
    return this.winId !== 0 && (this.dialog?.isFormulaBar(this.winId) ?? false);
  }

  /** `acceptInput` is given when the window wants to be typed into, or not. */
  change(dialog: FocusableDialog | undefined, winId: number | string, acceptInput?: boolean): void {
    const { map } = this;
    if (!map.isViewSet) return;
    this.winId = Number(winId);
    this.dialog = dialog;
    this.isSearching = false;
    if (this.winId === 0) map.docLayer?.ownCaret.showOrHide();
    else if (acceptInput !== undefined) {
      map.focus(acceptInput);
      // The caret is in the window now.
      map.textInput.hideCursor();
    }
  }

  /** Gives the keyboard back to the window that had it last, unless the user is at something beside the document. */
  restore(): void {
    if (isControlFocused(this.map)) return;
    if (this.winId === 0) this.map.fire('editorgotfocus');
    else this.dialog?.focus(this.winId);
    // While the document is away, it shows no caret that would take it.
    this.takeBackFromPage();
  }

  /** A click on a title or an empty spot takes the focus from the document for nothing, and what is typed next. */
  private takeBackFromPage(): void {
    if (mode.isDesktop() && document.activeElement === document.body) this.map.focus();
  }

  /**
   * Off while a zoom ends: a caret that moves meanwhile would be drawn in the wrong place. The field takes what is typed
   * all the same, since people zoom in the middle of a word.
   */
  setTextInput(isOn: boolean): void {
    const { docLayer: layer } = this.map;
    if (!layer) return;
    this.map.isCaretHeld = !isOn;
    if (isOn) layer.ownCaret.update({ keepsView: true });
  }

  private toEditor(): void {
    const { map } = this;
    this.change(undefined, 0);
    const formulaBar = map.coreWindows.formulaInputBar;
    if (!formulaBar) return;
    map.coreWindows.updateTextSelection(formulaBar.id);
    map.fire('formulabarblur');
  }
}
