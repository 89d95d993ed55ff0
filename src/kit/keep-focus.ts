const fields = 'input, textarea, select, [contenteditable]';

/**
 * A press inside the element leaves the focus where it is, so that the document keeps its selection and phones their
 * keyboard. Fields take it as ever, and so does whatever the keyboard goes to.
 */
export function keepFocusInDocument(element: HTMLElement): void {
  element.addEventListener('mousedown', (event) => {
    if (event.target instanceof Element && !event.target.closest(fields)) event.preventDefault();
  });
}
