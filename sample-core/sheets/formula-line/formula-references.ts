import { readReference, type Reference } from '../model/formulas/references';
import { readTokens } from '../model/formulas/tokens';

export interface ColouredReference {
  /** Where it stands in the formula. */
  start: number;
  end: number;
  reference: Reference;
  color: string;
}

const colours = ['1a5fb4', 'c01c28', '613583', '26a269', 'a2570f', '9141ac', '0e7c86', 'b5179e'];

/** The references in a formula that may still be in the making; the same cells have the same colour. */
export function referencesIn(text: string): ColouredReference[] {
  if (!text.startsWith('=')) return [];
  // A text that has only begun makes no sense yet, but what stands before it does.
  const tokens = readTokens(text) ?? readTokens(text.slice(0, Math.max(1, text.lastIndexOf('"')))) ?? [];
  const names: string[] = [];
  return tokens
    .filter(({ kind }) => kind === 'reference')
    .map(({ text: written, start }) => {
      const name = written.replaceAll('$', '').toUpperCase();
      if (!names.includes(name)) names.push(name);
      const color = colours[names.indexOf(name) % colours.length]!;
      return { start, end: start + written.length, reference: readReference(written), color };
    });
}

export interface Piece {
  text: string;
  /** Undefined for what is no reference. */
  color?: string;
}

/** A part of a formula, cut where another colour begins. */
export function colouredPieces(text: string, start = 0, end = text.length): Piece[] {
  const pieces: Piece[] = [];
  let next = start;
  const add = (until: number, color?: string): void => {
    if (until > next) pieces.push({ text: text.slice(next, until), ...(color && { color: `#${color}` }) });
    next = Math.max(next, until);
  };
  for (const reference of referencesIn(text)) {
    add(Math.min(end, reference.start));
    add(Math.min(end, reference.end), reference.color);
  }
  add(end);
  return pieces;
}
