import { addressOf } from '../../base/cell-address';
import { Point } from '../../base/geometry';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { TextOffer } from './text-offer';
import { messageToType } from './typed-text';

/** Something is missing behind it. */
function isUnfinished(text: string): boolean {
  const formula = text.replaceAll(/"[^"]*"/g, '""');
  const openCount = formula.split('(').length - formula.split(')').length;
  return formula.startsWith('=') && (openCount > 0 || /[=;,+\-*/^&<>]\s*$/.test(formula));
}

/**
 * In the middle of a formula, a click on a cell means its address, and leads nowhere else. Tells what one could type instead, which works
 * without the core, too. Undefined for all else.
 */
export function typePointed(
  message: OutgoingMessage,
  offer: TextOffer,
  { docLayer }: DocumentMap,
): string[] | undefined {
  const [, button, x, y] = /^mouse type=button(\w+) x=(-?\d+) y=(-?\d+)/.exec(String(message)) ?? [];
  const geometry = docLayer?.sheetGeometry;
  if (!button || !geometry || !isUnfinished(offer.textHere)) return undefined;
  const address = addressOf(geometry.getCellFromPos(new Point(Number(x), Number(y)), 'tiletwips'));
  const [last] = /[A-Z]+\d+(:[A-Z]+\d+)?$/.exec(offer.textHere) ?? [];
  if (button === 'up') return last === address ? [] : [messageToType(`:${address}`)];
  return [...(last ? [`removetextcontext id=0 before=${last.length} after=0`] : []), messageToType(address)];
}
