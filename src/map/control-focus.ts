import { writesText } from './browser-keys';
import type { DocumentMap } from './map';

/*
 * What one types is for the document, unless one is in a field, a menu or a dialog, or has come to a control by keyboard.
 * A press beside the document leaves the keyboard where it is, so no control has to give it back, and `Keyboard` leads
 * keys that would reach nothing into the document. Of what one has clicked to read it or to choose from it, only letters lead
 * back: other keys are meant for that, and would replace or remove what is selected in the document. From a list that is closed again,
 * arrows lead back, too: they would choose something else there, unseen.
 */

/** Where one writes. */
const fields = 'input:not([type=button], [type=checkbox], [type=radio]), textarea, [contenteditable]';
const controls = 'button, a, summary, input, [role=toolbar], [role=button], .ui-iconview';
/** A press there takes the keyboard along: one goes on in a dialog, and browsers drag and open nothing without it. */
const withKeyboard = `${fields}, select, [draggable=true], dialog:modal, [role=dialog]:not(.popup, .is-beside)`;
/** What opens above the work, or in its place, has all keys. */
const withAllKeys = '.popup, [role=dialog], [role=listbox], #mobile-wizard';
/** What one reads, or chooses from. Browsers close a list that loses the keyboard. */
const besideWork = 'select, [role=treeitem], .mivo-annotation, .is-beside-work';
/** Whoever selects words of what they answer writes on in the field there. */
export const openWriting = '.modify-annotation-container, .reply-annotation-container';

/** What the keyboard, or a program that helps to use the page, has led to. */
let reached: EventTarget | null = null;
let isPressed = false;

const onPress = (event: MouseEvent): void => {
  isPressed = true;
  reached = null;
  const { target } = event;
  const control = target instanceof Element && target.closest(controls);
  if (control && !control.closest(withKeyboard)) event.preventDefault();
};

/** Phones keep their keyboard by that, too. */
export function followKeyboard(): void {
  const options = { capture: true };
  addEventListener('mousedown', onPress, options);
  // The click belongs to the press, and some presses end unheard, in a menu of the browser's.
  for (const end of ['mouseup', 'dragend'])
    addEventListener(end, () => setTimeout(() => (isPressed = false)), options);
  addEventListener('keydown', onKey, options);
  addEventListener('focusin', onFocus, options);
}

const onKey = (): void => {
  isPressed = false;
  // From nowhere, too, it leads on.
  if (document.activeElement === document.body) reached = window;
};

const onFocus = ({ target, relatedTarget }: FocusEvent): void => {
  // What one has clicked has come anew, or one is back from another window.
  const isStillClicked = relatedTarget === null && reached === null;
  reached = isPressed || isStillClicked ? null : target;
};

/** Whether the keyboard has led to where one is, and not a click. */
export function isReached(): boolean {
  return document.activeElement === reached;
}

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

/** Whether the user is in a field beside the document. */
export function isInField(map: DocumentMap): boolean {
  return !map.hasFocus() && (document.activeElement?.matches(fields) ?? false);
}

/** Whoever writes a comment or in a dialog goes on there, also when they point at something in the document. */
export function isWritingBeside(map: DocumentMap): boolean {
  return (
    isInField(map) && document.activeElement!.closest('dialog, [role=dialog], .mivo-annotation') !== null
  );
}

/** Whether the user is at something beside the document, which must leave the keyboard there. */
export function isControlFocused(map: DocumentMap): boolean {
  const focused = document.activeElement;
  if (!focused || map.hasFocus()) return false;
  if (isInField(map) || isAtSmallSlides() || focused.closest(`${withAllKeys}, ${besideWork}`)) return true;
  return isReached() && !map.getContainer().contains(focused);
}

/** Whether this key leads back into the document from what one has clicked. */
export function leadsBack(event: KeyboardEvent): boolean {
  const focused = document.activeElement;
  if (isReached() || !focused?.closest(besideWork) || focused.closest(`${withAllKeys}, ${openWriting}`))
    return false;
  // While it is open, a list has all keys, and the page hears of none.
  if (focused.matches('select') && /^(Arrow|Home|End|Page)/.test(event.key)) return true;
  // In the help, a blank turns the page.
  return writesText(event) && !(event.key === ' ' && focused.closest('.is-beside-work'));
}

/** The page that asks what people think. */
export function isFeedbackOpen(): boolean {
  return [...document.getElementsByClassName('iframe-dialog-modal')].some((dialog) =>
    dialog.checkVisibility({ visibilityProperty: true }),
  );
}
