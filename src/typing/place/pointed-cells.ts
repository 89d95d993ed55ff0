import { addressOf, columnLetters } from '../../base/cell-address';
import { Point } from '../../base/geometry';
import { placeIn, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { SheetGeometry } from '../../sheet/geometry/sheet-geometry';
import type { TextOffer } from './text-offer';
import { messageToType } from './typed-text';

/** Cells, or whole columns or rows. */
const reference = /(?:[A-Z]+\d+(?::[A-Z]+\d+)?|[A-Z]+:[A-Z]+|\d+:\d+)$/;

/** Where a formula misses something at its end, what one points at belongs there; and so does the next click, in place of that. */
export function isPointing(offer: TextOffer): boolean {
  const { textHere } = offer;
  // Who types an address does so letter by letter, and a click behind that ends the formula.
  const typed = (typingIn(offer.typedIn().at(-1) ?? '')?.text ?? '').replace(/^:/, '');
  const isPointed = typed !== '' && reference.exec(typed)?.[0] === typed;
  return textHere.startsWith('=') && (isPointed || /[=(;,+\-*/^&<>]\s*$/.test(textHere));
}

/** What the user does, with the address of what they point at in place of a click that means no more than that. */
export function meaningOf(
  message: OutgoingMessage,
  offer: TextOffer,
  { docLayer }: DocumentMap,
): OutgoingMessage[] {
  const [, button] = /^mouse type=button(\w+) /.exec(String(message)) ?? [];
  const range = /^vyn \.vyn:CurrentFormulaRange\?(.*)&Table=/.exec(String(message))?.[1];
  const geometry = docLayer?.sheetGeometry;
  // It comes a moment after its sheet.
  const isInSight = geometry?.getPart() === docLayer?.selectedPart;
  if (!(button || range) || !geometry || !isInSight || !isPointing(offer)) return [message];
  const [last] = reference.exec(offer.textHere) ?? [];
  const inPlace = (address: string): OutgoingMessage[] => [
    ...(last ? [`removetextcontext id=0 before=${last.length} after=0`] : []),
    messageToType(address),
  ];
  if (range) return inPlace(nameRange(range, geometry));
  const { x, y } = placeIn(message)!;
  const address = addressOf(geometry.getCellFromPos(new Point(x, y), 'tiletwips'));
  if (button === 'up') return last === address ? [message] : [messageToType(`:${address}`)];
  return inPlace(address);
}

function nameRange(range: string, { columns, rows }: SheetGeometry): string {
  const [left, top, right, bottom] = Array.from(range.matchAll(/\d+/g), Number) as [
    number,
    number,
    number,
    number,
  ];
  if (top === 0 && bottom === rows.getMaxIndex())
    return `${columnLetters(left + 1)}:${columnLetters(right + 1)}`;
  if (left === 0 && right === columns.getMaxIndex()) return `${top + 1}:${bottom + 1}`;
  return [...new Set([addressOf({ x: left, y: top }), addressOf({ x: right, y: bottom })])].join(':');
}
