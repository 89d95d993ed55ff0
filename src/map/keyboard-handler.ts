import {
  isForInputMethod,
  isReload,
  keyCodes,
  modifierKeys,
  modifiersOf,
  toCoreKey,
  writesText,
} from './browser-keys';
import { isAnyDialogActive } from '../kit/dialog';
import { isAtSmallSlides, isControlFocused, leadsBack } from './control-focus';
import { Handler } from './handler';
import { VYNKey, VYNModifier } from '../channel/key-codes';
import { isReadingKey, onReadingKey } from './reading-keys';
import {
  isHelpKey,
  isPageWide,
  isPrintKey,
  isSearchKey,
  isSelectAllKey,
  presentSlides,
  runShortcut,
} from './shortcuts';

/**
 * Without Ctrl or Alt, only these keys are sent from here. The text input takes all that types or deletes, and the
 * browser keeps the rest: it searches, goes around its window and opens its tools with the other function keys.
 */
const sentWithoutModifier = new Set([
  ...[keyCodes.TAB, keyCodes.ESCAPE, keyCodes.INSERT, keyCodes.PAUSE, keyCodes.CAPSLOCK],
  ...[keyCodes.F2, keyCodes.F4, keyCodes.F8, keyCodes.F9],
  ...[keyCodes.pageUp, keyCodes.pageDown, keyCodes.HOME, keyCodes.END],
  ...[keyCodes.LEFT, keyCodes.RIGHT, keyCodes.UP, keyCodes.DOWN],
]);

/** Volume keys and the like are none of the document's. */
const documentKeys = /^(.|Enter|Tab|Backspace|Delete|F[24589]|Arrow\w+|Home|End|Page\w+)$/u;

/** Sends the core all keys that are not text, and carries out the page's own shortcuts. */
export class Keyboard extends Handler {
  readonly keyCodes = keyCodes;
  /** The modifiers of the last key, in the core's bits. */
  modifier = 0;

  /** Keys that went down here. What an input method, a menu or a dialog took is not ours when it is released, either. */
  private readonly heldKeys = new Set<string>();
  private isAltGrHeld = false;

  protected override addHooks(signal: AbortSignal): void {
    const { map } = this;
    const container = map.getContainer();
    // So that the Tab key gets here.
    if (container.tabIndex === -1) container.tabIndex = 0;
    container.addEventListener('focus', () => this.onTabbedTo(), { signal });
    container.addEventListener('keydown', this.onKey, { signal });
    container.addEventListener('keyup', this.onKey, { signal });
    document.addEventListener('keydown', this.onPageKey, { signal });
    document.addEventListener('keydown', this.onKeyAnywhere, { signal, capture: true });
  }

  /** When editing is allowed, the text field gets the focus, so that one can type at once. */
  private onTabbedTo(): void {
    const { map } = this;
    if (map.isPermissionEdit()) map.focus(map.canAcceptKeyboardInput());
  }

  /** Hears of the keys in the hidden text field, too. */
  readonly onKey = (event: KeyboardEvent): void => {
    const { map } = this;
    if (map.uiManager.isUIBlocked() || (map.isPermissionReadOnly() && !isForReaders(event))) return;
    // Keys of the document don't get any further, so the dialogs are asked here.
    if (event.type === 'keydown' && this.goesToDialog(event)) return;
    if (event.type === 'keydown' && !modifierKeys.has(event.key)) map.lastActionByUser = true;
    const { type, charCode } = event;
    const trace = app.socket?.traces.complete('Keyboard.onKey', {
      type,
      charCode: String(charCode),
    });
    // What is typed into a window of the core may be a password.
    app.console.debug('keyboard handler:', type, map.editorHasFocus() ? event.key : '', charCode);
    if (!this.isTaken(event)) this.handle(event);
    if (map.docLayer) {
      if (type === 'keydown' && event.shiftKey) map.docLayer.shiftKeyPressed = true;
      else if (type === 'keyup' && event.keyCode === keyCodes.SHIFT) map.docLayer.shiftKeyPressed = false;
    }
    trace?.finish();
  };

  /** What no control has taken for itself. */
  private readonly onPageKey = (event: KeyboardEvent): void => {
    const { map } = this;
    if (this.goesToDialog(event) || event.defaultPrevented || event.isComposing) return;
    if (map.hasFocus() || isAnyDialogActive()) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      map.focus();
    } else if (isAtSmallSlides() && event.key !== 'Tab' && !modifierKeys.has(event.key)) {
      // Shortcuts leave the keyboard there. Who writes means the large slide.
      if (writesText(event)) map.focus(true);
      this.onKey(event);
    }
  };

  /** Before menus and fields keep their keys to themselves. */
  private readonly onKeyAnywhere = (event: KeyboardEvent): void => {
    const { map } = this;
    if (this.reachesNothing(event)) {
      map.focus(true);
      this.onKey(event);
      event.stopPropagation();
      return;
    }
    if (!isPageWide(event) || map.uiManager.isUIBlocked() || map.slideShow.fullscreen) return;
    if (map.isPermissionReadOnly() && !isForReaders(event)) return;
    if (runShortcut(map, event) !== 'done') return;
    event.preventDefault();
    event.stopPropagation();
  };

  /** What one types then is for the document. */
  private reachesNothing(event: KeyboardEvent): boolean {
    const { map } = this;
    if (map.hasFocus() || isAnyDialogActive()) return false;
    const isForDocument = leadsBack(event) && !map.comments?.isAtOtherCell;
    if (isControlFocused(map) && !isForDocument) return false;
    return documentKeys.test(event.key) && map.isPermissionEdit() && !map.uiManager.phonePanel?.isOpen();
  }

  /** Escape closes a dialog wherever the focus is. */
  private goesToDialog(event: KeyboardEvent): boolean {
    const { uiManager, dialogs } = this.map;
    if (uiManager.isUIBlocked() || !dialogs?.hasDialogOpened()) return false;
    if (!dialogs.handleKeyEvent(event)) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }

  private isTaken(event: KeyboardEvent): boolean {
    const isTaken = isForInputMethod(event);
    const wasHeld = this.heldKeys.delete(event.code);
    if (event.type === 'keyup') return isTaken || !wasHeld;
    if (!isTaken) this.heldKeys.add(event.code);
    return isTaken;
  }

  private handle(event: KeyboardEvent): void {
    const { map } = this;
    map.wakeUp();
    if (map.slideShow.fullscreen) return;
    this.modifier = modifiersOf(event);
    if (this.isWithAltGr(event)) return;
    if ((event.ctrlKey || event.metaKey) && this.handleWithCtrl(event)) return;
    // Alt types characters on a Mac and opens menus elsewhere; with the other keys it is for the core.
    const isAltOnly = (this.modifier & ~VYNModifier.SHIFT) === VYNModifier.ALT;
    if (isAltOnly && event.keyCode >= keyCodes.NUM0) this.modifier &= ~VYNModifier.ALT;
    if (event.type === 'keydown' && this.handleFunctionKey(event)) return;

    const key = toCoreKey(event.keyCode) | this.modifier;
    if (event.type === 'keydown' && this.isCombination(event)) {
      this.press(event, key);
      return;
    }
    if (map.stateChangeHandler.getItemValue('SlideMasterPage') === 'true') {
      event.preventDefault();
      return;
    }
    if (map.isPermissionEdit()) this.edit(event, key);
    else if (event.type === 'keydown') onReadingKey(map, event, key);
    event.stopPropagation();
  }

  /** Some browsers report AltGr as Ctrl and Alt, but who holds it types. */
  private isWithAltGr(event: KeyboardEvent): boolean {
    if (!event.ctrlKey || !event.altKey) return false;
    if (event.key === 'AltGraph') this.isAltGrHeld = true;
    else if (event.location === KeyboardEvent.DOM_KEY_LOCATION_LEFT) this.isAltGrHeld = false;
    return this.isAltGrHeld || event.getModifierState('AltGraph');
  }

  /** True when the core does not get the key. */
  private handleWithCtrl(event: KeyboardEvent): boolean {
    if (event.type !== 'keydown' || event.keyCode === keyCodes.CTRL) return true;
    const outcome = runShortcut(this.map, event);
    if (outcome === 'done') event.preventDefault();
    return outcome !== 'core';
  }

  private handleFunctionKey(event: KeyboardEvent): boolean {
    const { map } = this;
    if (isHelpKey(event)) {
      event.preventDefault();
      map.showHelp('online-help');
      return true;
    }
    if (event.keyCode === keyCodes.F10 && event.altKey && goToToolbar()) {
      event.preventDefault();
      return true;
    }
    if (event.key === 'ContextMenu' || (event.key === 'F10' && this.modifier === VYNModifier.SHIFT)) {
      if (this.map.docLayer?.sheets?.sections.openHeaderMenu()) event.preventDefault();
      else this.press(event, VYNKey.CONTEXTMENU);
      return true;
    }
    if (event.keyCode !== keyCodes.F5) return false;
    // Nobody wants to load the document anew in the middle of a sentence.
    event.preventDefault();
    presentSlides(map);
    return true;
  }

  private isCombination(event: KeyboardEvent): boolean {
    // Here, Ctrl+End only moves the view.
    if (this.map.isPermissionReadOnly() && isReadingKey(event)) return false;
    if (this.modifier !== VYNModifier.SHIFT) return this.modifier !== 0;
    // Without a text cursor, Shift and Space select rather than type.
    return event.keyCode === keyCodes.SPACE && !this.map.isCursorVisible;
  }

  private edit(event: KeyboardEvent, key: number): void {
    const layer = this.map.docLayer;
    layer?.tilePrefetch.restart();
    // Alt and F4 close the window.
    const isSentHere = sentWithoutModifier.has(event.keyCode) && !event.altKey;
    if (!isCutOrPaste(event)) {
      if (event.type === 'keydown' && isSentHere) this.press(event, key);
      if (event.type === 'keyup' && (isSentHere || this.modifier || key === VYNKey.RETURN))
        layer?.inputForwarding.postKey('up', 0, key);
    }
    // The focus stays in the document.
    if (event.keyCode === keyCodes.TAB) event.preventDefault();
  }

  /** While the document is away, one can still load the page anew. */
  private press(event: KeyboardEvent, key: number): void {
    const { docLayer: layer, docLoaded } = this.map;
    if (!layer || (isReload(event) && !docLoaded)) return;
    event.preventDefault();
    layer.inputForwarding.postKey('input', 0, key);
  }
}

const keysForAll = [isHelpKey, isPrintKey, isSearchKey, isSelectAllKey, isReadingKey];

/** Help, printing, searching, copying and moving are there for everybody, whatever the document allows. */
function isForReaders(event: KeyboardEvent): boolean {
  return keysForAll.some((isMeant) => isMeant(event));
}

/** The arrow keys go on from there, and Escape leads back. */
function goToToolbar(): boolean {
  const buttons = document.querySelectorAll<HTMLElement>('#toolbar-up [tabindex="0"]');
  // Of tabs, only one shows its tools.
  const button = [...buttons].find((element) => element.checkVisibility());
  button?.focus();
  return button !== undefined;
}

/** The browser makes a cut or a paste of these two. */
function isCutOrPaste({ keyCode, shiftKey }: KeyboardEvent): boolean {
  return shiftKey && (keyCode === keyCodes.INSERT || keyCode === keyCodes.DELETE);
}
