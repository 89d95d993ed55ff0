import { VYNKey, VYNModifier } from '../map/key-codes';
import type { Map } from '../map/map';
import type { Marker } from './marker';

/** What the field always holds, with the caret in the middle: browsers only tell of a deletion that deletes. */
const guards = '  ';

/**
 * The hidden field that takes the document's typing. Whatever it takes goes to the core at once. It listens to what
 * the browser is about to do to the field, not to keys, so that on-screen keyboards and input methods work, too; keys
 * that are not text belong to the map's keyboard handler, which keeps the browser from acting on them.
 */
export class TextInput {
  /** What one drags the caret with on a touch screen, once there is one. */
  _cursorHandler: Marker | undefined;

  private readonly field = document.createElement('textarea');
  private map!: Map;
  private acceptsInput = false;
  private isComposing = false;
  private isShiftHeld = false;

  constructor() {
    this.field.setAttribute('aria-label', _('Document'));
    this.field.autocapitalize = 'off';
    this.field.spellcheck = false;
    // It stays in place, so that typing does not make the browser scroll it into sight.
    this.field.style.cssText = 'position: fixed; width: 1px; height: 1px; opacity: 0; pointer-events: none';
    this.field.addEventListener('keydown', ({ shiftKey }) => (this.isShiftHeld = shiftKey));
    this.field.addEventListener('beforeinput', this.onBeforeInput);
    this.field.addEventListener('compositionstart', () => (this.isComposing = true));
    this.field.addEventListener('compositionend', this.onCompositionEnd);
    this.reset();
  }

  onAdd(map: Map): void {
    this.map = map;
    map.getContainer().append(this.field);
    map.on('updatepermission', ({ perm }) => this.followPermission(perm === 'edit'));
  }

  onRemove(): void {
    this.field.remove();
  }

  activeElement(): HTMLTextAreaElement {
    return this.field;
  }

  /** Who may only read gets the pages focused instead, and scrolls them with the keyboard. */
  focus(acceptInput = false): void {
    if (this.map.dialogs.isAnyDialogActive()) return;
    const container = this.map.getContainer();
    container.style.outline = 'none';
    const canEdit = this.map.isPermissionEdit();
    // Phones show their keyboard as soon as a field that can be written in has the focus, and hide half the page.
    const isPhone = ThisIsAMobileApp || mode.isMobile();
    this.acceptsInput = canEdit && (acceptInput || !isPhone);
    this.field.readOnly = !this.acceptsInput;
    (canEdit ? this.field : container).focus({ preventScroll: true });
  }

  blur(): void {
    this.acceptsInput = false;
    this.field.blur();
  }

  _setAcceptInput(acceptInput: boolean): void {
    this.acceptsInput = acceptInput;
  }

  canAcceptKeyboardInput(): boolean {
    return this.acceptsInput;
  }

  enable(): void {
    this.field.disabled = false;
  }

  disable(): void {
    this.field.disabled = true;
  }

  /** Browsers copy and cut only where something is selected. */
  select(): void {
    this.field.select();
  }

  /** The document has its caret, and what is typed goes there. */
  showCursor(): void {
    const caret = this.map._docLayer?._cursorMarker;
    if (!caret?.isDomAttached()) caret?.add();
  }

  hideCursor(): void {
    const caret = this.map._docLayer?._cursorMarker;
    if (caret?.isDomAttached()) caret.remove();
  }

  /** Forgets what an input method has begun. */
  _abortComposition(): void {
    this.isComposing = false;
    this.reset();
  }

  /** Goes to the window that has the keyboard. */
  _sendKeyEvent(charCode: number, keyCode: number, type: 'input' | 'up' = 'input'): void {
    const { map } = this;
    const target = map.editorHasFocus() ? 'key' : `windowkey id=${map.getWinId()}`;
    app.socket?.sendMessage(`${target} type=${type} char=${charCode} key=${keyCode}\n`);
  }

  /**
   * While the connection is away we take nothing, rather than lose it: the caret is gone then, and the page says
   * what it waits for. The field keeps the focus, so that the user types on as soon as the document is back.
   */
  private canSend(): boolean {
    const { map } = this;
    map.wakeUp();
    const isThere = map._docLoaded && map.connection.active && app.socket?.connected();
    return Boolean(isThere) && !map.connection.fatal && !map.uiManager?.isUIBlocked();
  }

  /** Whoever is at the document when it may be edited types on, without a click first. */
  private followPermission(canEdit: boolean): void {
    const { activeElement } = document;
    this.field.disabled = !canEdit;
    if (activeElement === this.field || activeElement === this.map.getContainer())
      this.focus(this.acceptsInput);
  }

  private reset(): void {
    this.field.value = guards;
    this.field.setSelectionRange(1, 1);
  }

  private readonly onBeforeInput = (event: InputEvent): void => {
    // An input method needs its text in the field until the user has chosen.
    if (this.isComposing || event.isComposing || event.inputType === 'insertCompositionText') return;
    event.preventDefault();
    if (!this.canSend()) return;
    const { inputType } = event;
    if (/^insert(LineBreak|Paragraph)$/.test(inputType)) this.sendLineBreak(this.isShiftHeld);
    else if (/^delete.*Backward$/.test(inputType)) this.sendDeletion(1, 0);
    else if (/^delete.*Forward$/.test(inputType)) this.sendDeletion(0, 1);
    else this.sendText(event.data ?? event.dataTransfer?.getData('text/plain') ?? '');
  };

  private readonly onCompositionEnd = (event: CompositionEvent): void => {
    if (!this.isComposing) return;
    this._abortComposition();
    if (event.data && this.canSend()) this.sendText(event.data);
  };

  private sendText(text: string): void {
    for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
      if (index > 0) this.sendLineBreak();
      if (line)
        app.socket?.sendMessage(`textinput id=${this.map.getWinId()} text=${encodeURIComponent(line)}`);
    }
  }

  private sendDeletion(before: number, after: number): void {
    app.socket?.sendMessage(`removetextcontext id=${this.map.getWinId()} before=${before} after=${after}`);
  }

  /** The keyboard handler tells of the key's release. */
  private sendLineBreak(withShift = false): void {
    this._sendKeyEvent(13, VYNKey.RETURN | (withShift ? VYNModifier.SHIFT : 0));
  }
}
