/**
 * Shows titles as tooltips, those of the element and of everything inside it: when a mouse rests there, when the
 * keyboard gets there, and after a long press on touch devices.
 */
export function enableTooltip(element: HTMLElement): void {
  throw new Error(`To come: ${element.id}`);
}

/** Hides the tooltip; given an element, only that of this element. */
export function hideTooltip(of?: Element): void {
  throw new Error(`To come: ${of?.id}`);
}
