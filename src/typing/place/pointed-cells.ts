import { addressOf } from '../../base/cell-address';
import { Point } from '../../base/geometry';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { TextOffer } from './text-offer';
import { messageToType } from './typed-text';

/**
 * Where a formula misses something at its end, a click on a cell means its address, and leads nowhere else; and so does the next click, in
 * place of that. Tells what one could type instead, which works without the core, too. Undefined for all else.
 */
export function typePointed(
  message: OutgoingMessage,
  offer: TextOffer,
  { docLayer }: DocumentMap,
): string[] | undefined {
  const [, button, x, y] = /^mouse type=button(\w+) x=(-?[\d.]+) y=(-?[\d.]+)/.exec(String(message)) ?? [];
  const geometry = docLayer?.sheetGeometry;
  if (!button || !geometry) return undefined;
  const { textHere } = offer;
  // Who types an address does so letter by letter, and a click behind that ends the formula.
  const isPointed = / text=(%3A)?[A-Z]+\d+$/.test(String(offer.typedIn().at(-1)));
  if (!textHere.startsWith('=') || !(isPointed || /[=(;,+\-*/^&<>]\s*$/.test(textHere))) return undefined;
  const address = addressOf(geometry.getCellFromPos(new Point(Number(x), Number(y)), 'tiletwips'));
  const [last] = /[A-Z]+\d+(:[A-Z]+\d+)?$/.exec(textHere) ?? [];
  if (button === 'up') return last === address ? [] : [messageToType(`:${address}`)];
  return [...(last ? [`removetextcontext id=0 before=${last.length} after=0`] : []), messageToType(address)];
}
