import { addressOf } from '../../base/cell-address';
import { Point } from '../../base/geometry';
import { placeIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { TextOffer } from './text-offer';
import { messageToType } from './typed-text';

/** Where a formula misses something at its end, what one points at belongs there; and so does the next click, in place of that. */
export function isPointing(offer: TextOffer): boolean {
  const { textHere } = offer;
  // Who types an address does so letter by letter, and a click behind that ends the formula.
  const isPointed = / text=(%3A)?[A-Z]+\d+$/.test(String(offer.typedIn().at(-1)));
  return textHere.startsWith('=') && (isPointed || /[=(;,+\-*/^&<>]\s*$/.test(textHere));
}

/** What the user does, with the address of a cell in place of a click that means no more than that. */
export function meaningOf(
  message: OutgoingMessage,
  offer: TextOffer,
  { docLayer }: DocumentMap,
): OutgoingMessage[] {
  const [, button] = /^mouse type=button(\w+) /.exec(String(message)) ?? [];
  const geometry = docLayer?.sheetGeometry;
  // It comes a moment after its sheet.
  const isInSight = geometry?.getPart() === docLayer?.selectedPart;
  if (!button || !geometry || !isInSight || !isPointing(offer)) return [message];
  const { x, y } = placeIn(message)!;
  const address = addressOf(geometry.getCellFromPos(new Point(x, y), 'tiletwips'));
  const [last] = /[A-Z]+\d+(:[A-Z]+\d+)?$/.exec(offer.textHere) ?? [];
  if (button === 'up') return last === address ? [message] : [messageToType(`:${address}`)];
  return [...(last ? [`removetextcontext id=0 before=${last.length} after=0`] : []), messageToType(address)];
}
