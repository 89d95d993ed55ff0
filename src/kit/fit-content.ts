type Field = HTMLInputElement | HTMLTextAreaElement;

/** Makes a field as large as what it holds, in browsers whose styles can't do that. Call it with each change. */
export function fitToContent(field: Field): void {
  if (CSS.supports('field-sizing', 'content')) return;
  const dimension = field instanceof HTMLTextAreaElement ? 'height' : 'width';
  // It tells only what has no room.
  field.style[dimension] = '0';
  const [needed, border] =
    dimension === 'height'
      ? [field.scrollHeight, field.offsetHeight - field.clientHeight]
      : [field.scrollWidth, field.offsetWidth - field.clientWidth];
  field.style[dimension] = `${needed + border}px`;
}
