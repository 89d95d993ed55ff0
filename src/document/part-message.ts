import { limitParts } from '../base/core-numbers';
import { readWholeNumbers } from '../base/geometry';

/** The part, or the page of a text, that "setpart:" names. */
export function readSetPart(message: string): number | undefined {
  const [part] = readWholeNumbers(message);
  return part === undefined ? undefined : limitParts(part);
}
