import { Bounds } from '../base/geometry';

/** What the core tells of anybody's caret. */
export interface CaretMessage {
  /** Whose caret it is, or, of our own, who has moved it. */
  viewId?: number | string;
  /** "x, y, width, height" in twips. */
  rectangle?: string;
  part?: number | string;
  /** "1" in a word that the spelling check does not know. */
  mispelledWord?: string;
  hyperlink?: { text?: string; link?: string };
  /** Sheets only: the rectangle from a point that lies in the same cell. */
  relrect?: string;
  refpoint?: string;
}

/** What every document but a sheet knows of the caret's place. */
export function readCaretRectangle(message: CaretMessage): Bounds | undefined {
  if (typeof message === 'object' && message?.rectangle !== undefined) return Bounds.parse(message.rectangle);
  app.console.error('invalid edit cursor message');
  return undefined;
}
