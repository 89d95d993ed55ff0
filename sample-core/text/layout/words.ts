import type { Stretch } from '../../shared/search';
import type { TextLayout } from './text-layout';

/** The word that a place is in or touches; an empty stretch where there is none. */
export function wordAt(layout: TextLayout, offset: number): Stretch {
  const { start, text } = layout.paragraphAt(offset);
  const place = offset - start;
  for (const { 0: word, index } of text.matchAll(wordPattern))
    if (index <= place && place <= index + word.length)
      return { start: start + index, end: start + index + word.length };
  return { start: offset, end: offset };
}

export const wordPattern = /[\p{L}\p{M}\p{N}]+(?:['’][\p{L}\p{M}]+)*/gu;
