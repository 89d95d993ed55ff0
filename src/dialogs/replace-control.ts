import type { WiredialogBuilder } from './builder';
import { search } from './element-index';
import type { WidgetNode } from './nodes';

/**
 * Builds a widget anew in the place of the one with its id, and leaves the user where they were in it. False when there
 * is none.
 */
export function replaceControl(
  container: HTMLElement,
  control: WidgetNode,
  builder: WiredialogBuilder,
): boolean {
  const id = control.id ?? '';
  const old = search(container, id);
  if (!old) return false;
  const { scrollTop, scrollLeft } = old;
  const restoreFocus = rememberFocus(container);
  // The old one leaves the page first, so that the new one can have its ids.
  const place = document.createComment('');
  old.replaceWith(place);

  const holder = document.createElement('div');
  builder.build(holder, [control], false);
  let built = search(holder, id);
  if (!built) {
    // A plain container has no element of its own but its cell.
    built = holder;
    built.id = id;
    built.classList.add(...[...old.classList].filter((name) => name !== 'hidden'));
  }
  place.replaceWith(built);
  built.scrollTo(scrollLeft, scrollTop);
  restoreFocus();
  return true;
}

const focusable = 'input, select, textarea, button, a[href], [tabindex]';

/** The element itself may go; then the one in its place gets the focus, and a field the same selection. */
export function rememberFocus(container: HTMLElement): () => void {
  const focused = document.activeElement;
  const owner = focused?.closest('[id]');
  if (!focused || !owner || owner === container || !container.contains(owner)) return () => {};
  const position = [...owner.querySelectorAll(focusable)].indexOf(focused);
  const { selectionStart = null, selectionEnd = null } = isField(focused) ? focused : {};
  return () => {
    if (container.contains(document.activeElement) && document.activeElement !== container) return;
    const newOwner = search(container, owner.id);
    const element =
      position < 0 ? newOwner : newOwner?.querySelectorAll<HTMLElement>(focusable).item(position);
    element?.focus({ preventScroll: true });
    if (isField(element) && selectionStart !== null) element.setSelectionRange(selectionStart, selectionEnd);
  };
}

function isField(element: unknown): element is HTMLInputElement | HTMLTextAreaElement {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
