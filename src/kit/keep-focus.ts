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

const controls = 'button, a, input[type=button], [role=button]';

/** The same for each press on a control of the page: what one types next goes on where one was. In dialogs, the keyboard goes along. */
export function keepFocusAtPresses(signal?: AbortSignal): void {
  const onPress = (event: MouseEvent): void => {
    const { target } = event;
    if (!(target instanceof Element) || !target.closest(controls)) return;
    if (
      !target.closest(
        'input:not([type=button]), textarea, select, [contenteditable], [draggable=true], dialog, [role=dialog]',
      )
    )
      event.preventDefault();
  };
  document.addEventListener('mousedown', onPress, { signal, capture: true });
}
