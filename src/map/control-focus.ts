import type { DocumentMap } from './map';

/** Who clicks one of the small slides, or goes there with the keyboard, goes on there. */
export function isAtSmallSlides(): boolean {
  return document.activeElement?.matches('.preview-frame') ?? false;
}

/** Whoever has selected words of a comment is about to copy them. */
export function isCommentSelected(): boolean {
  const selection = getSelection();
  const box = document.activeElement?.closest('.mivo-annotation');
  return selection?.isCollapsed === false && Boolean(box?.contains(selection.anchorNode));
}

let isPressed = false;
/** What has the focus since the mouse has pressed it. Browsers take it for reached by keyboard from the next key on. */
let pressed: EventTarget | null = null;
addEventListener('mousedown', () => (isPressed = true), { capture: true });
addEventListener('mouseup', () => (isPressed = false), { capture: true });
addEventListener('focusin', ({ target }) => (pressed = isPressed ? target : null), { capture: true });

/**
 * Whether the user is at something beside the document, which must leave the keyboard there. Who came to a button with
 * the mouse has pressed it, and is back at the document. With the keyboard, or in a dialog, one stays.
 */
export function isControlFocused(map: DocumentMap): boolean {
  const focused = document.activeElement;
  if (!focused || map.hasFocus()) return false;
  if (focused.matches('input, textarea') || isAtSmallSlides() || isCommentSelected()) return true;
  if (focused.closest('#mobile-wizard-popup')) return true;
  const controls = '.wiredialog, .wiredialog-container, .popup, .popup *, #mobile-wizard *';
  const isReached = focused !== pressed && focused.matches(':focus-visible');
  return !map.getContainer().contains(focused) && (isReached || focused.matches(controls));
}

/** The page that asks what people think. */
export function isFeedbackOpen(): boolean {
  return [...document.getElementsByClassName('iframe-dialog-modal')].some((dialog) =>
    dialog.checkVisibility({ visibilityProperty: true }),
  );
}
