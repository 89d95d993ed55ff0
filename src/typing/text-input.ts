import { setPosition } from '../base/element-position';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import { CaretHandle } from './caret-handle';
import { ConnectionGap } from './lost-connection/connection-gap';
import type { TypedText } from './lost-connection/typed-text';
import { GuardedField } from './guarded-field';
import { nearestInSight } from './in-sight';
import { KeyboardFocus } from './keyboard-focus';
import { TypedMessages } from './typed-messages';
import { Typing } from './typing';
import { traceTyping } from './typing-trace';

/**
 * Where the user types: a field that nobody sees has the keyboard, and the caret shows where the text goes. Keys that are
 * not text belong to the map's keyboard handler, which keeps the browser from acting on them.
 */
export class TextInput {
  /** On the map while one can drag the caret. */
  readonly caretHandle = new CaretHandle();

  private readonly field = new GuardedField();
  private map!: Map;
  private messages!: TypedMessages;
  private typing!: Typing;
  private gap!: ConnectionGap;
  private keyboard!: KeyboardFocus;
  private readonly hooks = new AbortController();
  /** The last thing that the user did was a key, or a word from the keyboard on the screen. */
  isUserTyping = false;
  /** Where the caret is, or was last. */
  private place: LatLngBounds | undefined;

  onAdd(map: Map): void {
    const { field } = this;
    const { textArea } = field;
    const { signal } = this.hooks;
    this.map = map;
    this.messages = new TypedMessages(map);
    this.typing = new Typing(map, field, this.messages);
    this.gap = new ConnectionGap(map, this.messages, () => this.typing.abortComposition());
    this.gap.listen(signal);
    this.keyboard = new KeyboardFocus(map, textArea);

    map.getContainer().append(field.wrapper);
    this.typing.listen(signal);
    traceTyping(map, textArea, signal);
    for (const type of ['copy', 'cut', 'paste'])
      textArea.addEventListener(type, (event) => map.handleDOMEvent(event), { signal });
    for (const type of ['focus', 'blur'])
      textArea.addEventListener(type, () => map.notifyActive(), { signal });
    for (const type of ['keydown', 'input'])
      textArea.addEventListener(type, () => (this.isUserTyping = true), { signal });
    // Some keep their presses to themselves.
    for (const type of ['mousedown', 'touchstart'])
      document.addEventListener(type, () => this.onPress(), { signal, passive: true, capture: true });

    // To move it with each display frame would take the browser a tenth of the frame.
    map.on('moveend', () => this.update(), signal);
    map.on('updatepermission', ({ perm }) => this.followPermission(perm === 'edit'), signal);
    map.on('commandresult', ({ commandName }) => this.onCommandResult(commandName), signal);
    if (globalThis.ThisIsTheiOSApp) this.listenToHardwareKeyboard(signal);
  }

  onRemove(map: Map): void {
    this.hooks.abort();
    this.field.wrapper.remove();
    map.removeLayer(this.caretHandle);
  }

  /** What the user has written in the line above a sheet, whether or not it has arrived. */
  get writtenFormula(): TypedText {
    return this.gap.cells.writtenText;
  }

  /** The connection was lost, and the caret has yet to come back to its place. */
  get isComingBack(): boolean {
    return this.gap.isOpen;
  }

  /** Where the core has its caret and what is selected there is not for the user's eyes. */
  get isFindingPlace(): boolean {
    return this.gap.isFindingPlace;
  }

  whenBack(callback: () => void): void {
    this.gap.whenOver(callback);
  }

  activeElement(): HTMLTextAreaElement {
    return this.field.textArea;
  }

  // ---- Focus ------------------------------------------------------------------------------------------------

  focus(acceptInput?: boolean): void {
    // A phone would put its keyboard away for a moment, and lose the letters of that moment.
    const isWriting = this.isComingBack && this.keyboard.accepts && this.map.isPermissionEdit();
    this.keyboard.take(isWriting || acceptInput);
  }

  blur(): void {
    this.keyboard.drop();
  }

  setAcceptInput(acceptInput: boolean): void {
    this.keyboard.accepts = acceptInput;
  }

  canAcceptKeyboardInput(): boolean {
    return this.keyboard.accepts;
  }

  enable(): void {
    this.field.textArea.disabled = false;
  }

  disable(): void {
    this.field.textArea.disabled = true;
  }

  /** Whoever is at the document when it may be edited types on, without a click first. */
  private followPermission(canEdit: boolean): void {
    const { activeElement } = document;
    if (canEdit) this.enable();
    else this.disable();
    if (activeElement === this.field.textArea || activeElement === this.map.getContainer())
      this.focus(this.keyboard.accepts);
  }

  // ---- What is typed ----------------------------------------------------------------------------------------

  /** Browsers copy and cut only where something is selected. What was typed is not what the user means. */
  select(): void {
    this.startAnew();
    this.field.textArea.select();
  }

  /** The text around the caret is another one now. */
  startAnew(noSelect = false): void {
    this.typing.startAnew(!noSelect);
  }

  /** Forgets what an input method has begun. */
  abortComposition(): void {
    this.typing.abortComposition();
  }

  /** Goes to the window that has the keyboard. */
  sendKey(charCode: number, keyCode: number, type?: 'input' | 'up'): void {
    this.messages.key(charCode, keyCode, type);
  }

  /** Wherever the user presses, the caret or the text before it may change. */
  private onPress(): void {
    this.isUserTyping = false;
    this.abortComposition();
  }

  /** The keyboard on the screen would go on suggesting what fits the text that is gone. */
  private onCommandResult(commandName: string): void {
    if (mode.isDesktop() || !/^\.vyn:(Undo|Redo)$/.test(commandName)) return;
    // It would write a word once more that is emptied under its hands.
    if (!this.hasTypedSinceStep) this.typing.startAnew();
  }

  /** Since the last Undo or Redo, which a slow core answers late. */
  private get hasTypedSinceStep(): boolean {
    const step = /^vyn \.vyn:(Undo|Redo)/;
    const { delivery } = app.socket!;
    const isSent = delivery.findLast(step) !== undefined;
    const last = delivery.findLast(/^(textinput|removetextcontext|vyn \.vyn:(Undo|Redo))/);
    return this.isComingBack || (isSent && !step.test(last!));
  }

  /** The page does not hear of the Command shortcuts of a hardware keyboard, but the app's native part does. */
  private listenToHardwareKeyboard(signal: AbortSignal): void {
    globalThis.MagicToGetHWKeyboardWorking = () => {
      globalThis.MagicKeyDownHandler = this.typing.onKeyDown;
      globalThis.MagicKeyUpHandler = this.typing.onKeyUp;
    };
    signal.addEventListener('abort', () => {
      globalThis.MagicToGetHWKeyboardWorking = undefined;
      globalThis.MagicKeyDownHandler = undefined;
      globalThis.MagicKeyUpHandler = undefined;
    });
    postMobileMessage('FOCUSIFHWKBD');
  }

  // ---- The caret --------------------------------------------------------------------------------------------

  showCursor(): void {
    const { map } = this;
    const { ownCaret, textSelections } = map.docLayer ?? {};
    const { marker: caret, bounds } = ownCaret ?? {};
    if (!caret || !bounds) return;
    caret.add();
    caret.setMouseCursor();
    // The handles of a selection take the place of this one.
    if (Browser.touch && textSelections?.text.empty()) this.caretHandle.showBelow(bounds, map);
    else map.removeLayer(this.caretHandle);
    this.place = bounds;
    this.update();
    map.fire('handlerstatus', { hidden: true });
    if (mode.isMobile() && map.docLoaded && map.docLayer?.isSpreadsheet()) map.fire('formulabarfocus');
  }

  hideCursor(): void {
    const { map } = this;
    const caret = map.docLayer?.ownCaret.marker;
    if (!caret) return;
    caret.remove();
    map.removeLayer(this.caretHandle);
    // Without a connection, one writes on in the shape.
    if (map.docLoaded) map.fire('handlerstatus', { hidden: false });
  }

  /** Input methods open their windows below the field's own caret, so it is where the caret is, and as high. */
  update(): void {
    const { map, place, field } = this;
    if (!place) return;
    // Browsers scroll the page to a field that is typed into out of sight.
    setPosition(field.wrapper, nearestInSight(map, place).round());
    const height =
      map.latLngToLayerPoint(place.getSouthWest()).y - map.latLngToLayerPoint(place.getNorthWest()).y;
    // In a field without any height, Chromium puts other blanks in place of those that guard the text.
    field.wrapper.style.setProperty('--caret-height', `${Math.max(1, height)}px`);
  }

  /** Shows the field, for developers. */
  debug(isShown: boolean): void {
    this.field.show(isShown);
  }
}
