import { isIOS } from '../base/ios';
import { isAnyDialogActive } from '../kit/dialog';
import type { DocumentMap } from '../map/map';

type Device = 'iPhone' | 'Chromebook' | 'phone' | 'tablet' | 'other';

/**
 * Gives the document the keyboard. Phones and tablets show theirs as soon as a field has the focus, and half the page is
 * gone, so there the field only gets it when there is something to write. Keys of a keyboard that is plugged in find their
 * way from the page.
 */
export class KeyboardFocus {
  /** The last focus was meant for writing. Whether a keyboard really shows, browsers do not tell. */
  accepts = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly field: HTMLTextAreaElement,
  ) {}

  /** Without `acceptInput` the document gets the focus, and what the user wants is not known. */
  take(acceptInput?: boolean): void {
    const { map } = this;
    if (isAnyDialogActive()) return;
    // In a frame, we would take the keyboard from the page around us whenever the caret moves.
    if (!document.hasFocus()) return;
    if (!map.isPermissionEdit()) {
      // Readers need keys only to scroll.
      this.accepts = false;
      const container = map.getContainer();
      container.style.outline = 'none';
      container.focus({ preventScroll: true });
      return;
    }
    switch (deviceOf()) {
      case 'iPhone':
        this.accepts = acceptInput ?? true;
        if (acceptInput) this.focusField();
        break;
      case 'Chromebook':
        this.accepts = acceptInput ?? true;
        this.focusField();
        break;
      case 'phone':
        this.accepts = acceptInput ?? false;
        if (acceptInput) this.focusField();
        else this.leaveWithoutKeyboard();
        break;
      case 'tablet':
        // Who has chosen something in a bar goes on as before.
        this.accepts = acceptInput ?? this.accepts;
        if (this.accepts) this.focusField();
        else if (!isIOS()) this.leaveWithoutKeyboard();
        else if (!map.hasFocus() && document.activeElement instanceof HTMLElement)
          document.activeElement.blur();
        break;
      case 'other':
        this.accepts = true;
        // Browsers lay the whole page out before they look whether anything changes.
        if (document.activeElement !== this.field) this.focusField();
    }
  }

  drop(): void {
    this.accepts = false;
    const device = deviceOf();
    // On an iPhone or iPad the keyboard would not come back when it is wanted.
    if (device !== 'iPhone' && device !== 'Chromebook' && !isIOS()) this.field.blur();
  }

  private focusField(): void {
    this.field.focus({ preventScroll: true });
  }

  /** Takes the focus from wherever it is. Nothing shows a keyboard for a field that can only be read. */
  private leaveWithoutKeyboard(): void {
    this.field.readOnly = true;
    this.focusField();
    this.field.blur();
    this.field.readOnly = false;
  }
}

function deviceOf(): Device {
  if (globalThis.ThisIsTheiOSApp || navigator.platform === 'iPhone') return 'iPhone';
  if (mode.isChromebook()) return 'Chromebook';
  if (ThisIsAMobileApp || mode.isMobile()) return 'phone';
  return mode.isDesktop() ? 'other' : 'tablet';
}
