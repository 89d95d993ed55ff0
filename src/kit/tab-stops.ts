/** What can have the focus, from the Tab key or from a script. */
export const focusable = 'a[href], button, input, select, textarea, iframe, [tabindex]';

/** What the Tab key goes to within an element, in its order. */
export function tabStopsIn(element: HTMLElement): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>(focusable)].filter(
    (stop) =>
      stop.tabIndex >= 0 &&
      !stop.matches(':disabled, [inert] *') &&
      !isPassedOver(stop) &&
      stop.checkVisibility({ visibilityProperty: true }),
  );
}

/** Goes there as with the Tab key: what one types takes the place of a field's text. */
export function goToStop(stop: HTMLElement): void {
  stop.focus();
  if (stop instanceof HTMLInputElement) selectFromStart(stop);
}

/** Selects all of a text, and keeps its beginning in sight where the field is too short for it. */
export function selectFromStart(field: HTMLInputElement): void {
  field.select();
  field.scrollLeft = 0;
}

/** Whether an arrow key leads on from a field: also where all of the text is selected, as it is when one comes by keyboard. */
export function isCaretAtEdge(field: HTMLElement, step: number): boolean {
  if (!(field instanceof HTMLInputElement)) return false;
  const { selectionStart, selectionEnd, value } = field;
  if (selectionStart === 0 && selectionEnd === value.length) return true;
  return selectionStart === selectionEnd && selectionStart === (step > 0 ? value.length : 0);
}

/** Of radio buttons that belong together, the keyboard goes to the chosen one. */
function isPassedOver(stop: HTMLElement): boolean {
  if (!(stop instanceof HTMLInputElement) || stop.type !== 'radio' || stop.checked || !stop.name)
    return false;
  const group = stop.form?.elements.namedItem(stop.name);
  return group instanceof RadioNodeList && group.value !== '';
}

/** From the last control the Tab key goes on to the first one, and back with Shift, instead of leaving the page. */
export function keepTabInside(element: HTMLElement): void {
  element.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab' || event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey)
      return;
    const stops = tabStopsIn(element);
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
    // A window that has the focus itself has no control before the first.
    const isAtEnd = event.target === from || (event.shiftKey && event.target === element);
    if (!to || !isAtEnd) return;
    event.preventDefault();
    goToStop(to);
  });
}
