import type { Format } from '../../shared/format';
import type { Stretch } from '../../shared/search';
import type { TextDocument } from '../text-document';

/** The letters that a place is in or touches, as far as they have the same value, if they have one. */
export function stretchAround(
  { text, content }: TextDocument,
  offset: number,
  valueOf: (letters: Format) => string | undefined,
): (Stretch & { value: string }) | undefined {
  const valueAt = (index: number): string | undefined =>
    text[index] === '\n' ? undefined : valueOf(content.formatAt(index));
  const value = valueAt(offset) ?? valueAt(offset - 1);
  if (!value) return undefined;
  let start = offset;
  let end = offset;
  while (start > 0 && valueAt(start - 1) === value) start -= 1;
  while (end < text.length && valueAt(end) === value) end += 1;
  return { start, end, value };
}
