import { findUntoldField } from '../channel/untold-entry';
import { focusable } from '../kit/tab-stops';
import type { WidgetBuilder } from './builder';
import { findById } from './element-index';
import type { WidgetNode } from './nodes';
import { closeGaps } from './visibility';
import { keepBranches } from './widgets/branches';
import { pagesId } from './widgets/tabs';

/**
 * Builds a widget anew in the place of the one with its id, and leaves the user where they were in it. False when there
 * is none.
 */
export function replaceControl(
  container: HTMLElement,
  control: WidgetNode,
  builder: WidgetBuilder,
  responses?: WidgetNode['responses'],
): boolean {
  const id = control.type === 'tabcontrol' ? pagesId(control.id) : (control.id ?? '');
  const old = findById(container, id);
  if (!old) return false;
  const { scrollTop, scrollLeft } = old;
  const restoreFocus = old.contains(document.activeElement) ? rememberFocus(container) : () => {};
  // The old one leaves the page first, so that the new one can have its ids.
  const place = document.createComment('');
  old.replaceWith(place);

  const holder = document.createElement('div');
  // Buttons that answer the dialog go on doing so.
  builder.build(holder, [{ type: 'dialog', responses, children: [control] }]);
  let built = findById(holder, id);
  if (!built && !holder.hasChildNodes() && !control.children) {
    // Nothing was built, which would leave a hole.
    place.replaceWith(old);
    restoreFocus();
    return false;
  }
  if (!built) {
    // A plain container has no element of its own but its cell.
    built = holder;
    built.id = id;
    built.classList.add(...[...old.classList].filter((name) => !/^(hidden|is-blank)$/.test(name)));
  }
  place.replaceWith(built);
  closeGaps(built);
  keepBranches(old, built);
  built.scrollTo({ left: scrollLeft, top: scrollTop, behavior: 'instant' });
  restoreFocus();
  return true;
}

/**
 * The element itself may go, or all of the container; then the one in its place gets the focus, and a field the same
 * selection and what the user is typing there. Call this right before the old one goes, which loses that.
 */
export function rememberFocus(container: HTMLElement): (newContainer?: HTMLElement) => void {
  const focused = document.activeElement;
  const owner = focused?.closest('[id]');
  if (!focused || !owner || owner === container || !container.contains(owner)) return () => {};
  const position = [...owner.querySelectorAll(focusable)].indexOf(focused);
  const { selectionStart = null, selectionEnd = null } = isField(focused) ? focused : {};
  const typed = takeTyped();
  return (newContainer = container) => {
    if (container.contains(document.activeElement) && document.activeElement !== container) return;
    const newOwner = findById(newContainer, owner.id);
    const element =
      position < 0 ? newOwner : newOwner?.querySelectorAll<HTMLElement>(focusable).item(position);
    element?.focus({ preventScroll: true });
    // If it is gone or disabled now, the next keys must not go into the document.
    if (!newContainer.contains(document.activeElement)) newContainer.focus({ preventScroll: true });
    if (!isField(element)) return;
    if (typed !== undefined && element === document.activeElement) typeAgain(element, typed);
    if (selectionStart !== null) element.setSelectionRange(selectionStart, selectionEnd);
  };
}

/** What the core has yet to hear. A browser that sees the field go would take it for finished. */
function takeTyped(): string | undefined {
  const field = findUntoldField();
  if (!field) return undefined;
  const { value } = field;
  field.value = field.defaultValue;
  return value;
}

/** Not by setting the value, as the browser would then not tell when the user is done. */
function typeAgain(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  field.select();
  document.execCommand(text ? 'insertText' : 'delete', false, text);
}

function isField(element: unknown): element is HTMLInputElement | HTMLTextAreaElement {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
