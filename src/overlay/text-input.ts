import { ReadyState } from '../channel/transport';
import type { Map } from '../map/map';

const cursorKeys: Record<string, number> = {
  ArrowDown: 1024,
  ArrowUp: 1025,
  ArrowLeft: 1026,
  ArrowRight: 1027,
  Home: 1028,
  End: 1029,
  PageUp: 1030,
  PageDown: 1031,
};
const commands: Record<string, string> = {
  z: 'vyn .vyn:Undo',
  y: 'vyn .vyn:Redo',
  s: 'save dontTerminateEdit=0 dontSaveIfUnmodified=0',
};
const enterKey = 1280;
const shiftBit = 4096;
const controlBit = 8192;

/** The hidden field that takes the document's typing. Whatever it takes goes to the core at once. */
export class TextInput {
  private readonly field = document.createElement('textarea');
  private map!: Map;

  constructor() {
    this.field.setAttribute('aria-label', _('Document'));
    this.field.autocapitalize = 'off';
    this.field.spellcheck = false;
    // It stays in place, so that typing does not make the browser scroll it into sight.
    this.field.style.cssText = 'position: fixed; width: 1px; height: 1px; opacity: 0; pointer-events: none';
    this.field.addEventListener('keydown', this.onKeyDown);
    this.field.addEventListener('beforeinput', this.onBeforeInput);
    this.field.addEventListener('compositionend', this.onCompositionEnd);
  }

  onAdd(map: Map): void {
    this.map = map;
    map.getContainer().append(this.field);
  }

  onRemove(): void {
    this.field.remove();
  }

  activeElement(): HTMLTextAreaElement {
    return this.field;
  }

  /** Who may only read gets the pages focused instead, and scrolls them with the keyboard. */
  focus(acceptInput = mode.isDesktop()): void {
    if (this.map.dialogs.isAnyDialogActive()) return;
    const container = this.map.getContainer();
    container.tabIndex = -1;
    container.style.outline = 'none';
    // Phones show their keyboard as soon as a field that can be written in has the focus.
    this.field.readOnly = !acceptInput;
    const target = this.map.isPermissionEdit() ? this.field : container;
    target.focus({ preventScroll: true });
  }

  hideCursor(): void {
    this.map._docLayer?.hideCaret();
  }

  /**
   * While the connection is away we take nothing, rather than lose it: the caret is gone then, and the page says
   * what it waits for. The field keeps the focus, so that the user types on as soon as the document is back.
   */
  private canSend(): boolean {
    const { map } = this;
    map.notifyActive();
    const transport = app.socket?.socket;
    if (!map.connection.active) map.makeActive();
    // We hang up when the user leaves the page, and some then stay after all.
    else if (transport && transport.readyState >= ReadyState.closing) map.loadDocument();
    const isThere = map._docLoaded && map.connection.active && app.socket?.connected();
    return Boolean(isThere) && !map.connection.fatal && !map.uiManager?.isUIBlocked();
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (event.isComposing || event.altKey) return;
    const cursorKey = cursorKeys[event.key];
    const command = (event.ctrlKey || event.metaKey) && commands[event.key];
    if (!command && !cursorKey && !['Enter', 'Backspace', 'Delete'].includes(event.key)) return;
    event.preventDefault();
    if (!this.canSend()) return;
    const modifiers = (event.shiftKey ? shiftBit : 0) + (event.ctrlKey ? controlBit : 0);
    if (command) app.socket?.sendMessage(command);
    else if (cursorKey) sendKey(0, cursorKey + modifiers);
    else if (event.key === 'Enter') sendKey(13, enterKey + modifiers);
    else removeText(event.key === 'Backspace');
  };

  private readonly onBeforeInput = (event: InputEvent): void => {
    // An input method needs its text in the field until the user has chosen.
    if (event.isComposing || event.inputType === 'insertCompositionText') return;
    event.preventDefault();
    const text = event.data ?? event.dataTransfer?.getData('text/plain') ?? '';
    const isLineBreak = event.inputType === 'insertLineBreak' || event.inputType === 'insertParagraph';
    if (this.canSend()) sendText(isLineBreak ? '\n' : text);
  };

  private readonly onCompositionEnd = (event: CompositionEvent): void => {
    this.field.value = '';
    if (event.data && this.canSend()) sendText(event.data);
  };
}

function sendText(text: string): void {
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (index > 0) sendKey(13, enterKey);
    if (line) app.socket?.sendMessage(`textinput id=0 text=${encodeURIComponent(line)}`);
  }
}

function removeText(isBeforeCaret: boolean): void {
  const [before, after] = isBeforeCaret ? [1, 0] : [0, 1];
  app.socket?.sendMessage(`removetextcontext id=0 before=${before} after=${after}`);
}

function sendKey(character: number, key: number): void {
  for (const type of ['input', 'up'])
    app.socket?.sendMessage(`key type=${type} char=${character} key=${key}\n`);
}
