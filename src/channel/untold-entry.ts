type Field = HTMLInputElement | HTMLTextAreaElement;

/** These tell the core of what is entered once that is finished. */
const fields = '.spinfield, .ui-edit, .ui-textarea';
/** One may go on with a number that ends with a point or a nought behind it. */
const finishedNumber = /^-?\d+([.,]\d*[1-9])?$/;

/** The field that one is in, if it holds something that the core has yet to hear. */
export function findUntoldField(): Field | undefined {
  const field = document.activeElement;
  const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  return isField && field.matches(fields) && field.value !== field.defaultValue ? field : undefined;
}

/** Whatever one does next counts on what one has entered, also where it leaves one in the field. */
export function tellEntry(field = findUntoldField()): void {
  field?.dispatchEvent(new Event('change', { bubbles: true }));
}

/** Who reaches for the document sees what a number changes there before they click. */
export function tellFinishedNumber(): void {
  const field = findUntoldField();
  if (field?.role === 'spinbutton' && finishedNumber.test(field.value)) tellEntry(field);
}
