type Field = HTMLInputElement | HTMLTextAreaElement;

/** These tell the core of what is entered once that is finished. */
const fields = '.spinfield, .ui-edit, .ui-textarea';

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
