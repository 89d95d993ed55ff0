import type { Map } from '../../map/map';
import { isClick } from './typed-text';

/** The middle of a caret, in twips. */
export interface Place {
  part: number;
  x: number;
  y: number;
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ docLayer: layer, isCursorVisible }: Map): Place | undefined {
  const caret = layer?.ownCaret.bounds;
  if (!caret || !isCursorVisible) return undefined;
  const { x, y } = layer.latLngToTwips({ lat: caret.getCenter().lat, lng: caret.west });
  // A little less would be beside the shape that the text is in, and a click there would end writing.
  return { part: layer.selectedPart, x: Math.round(x), y: Math.round(y) };
}

export function isSamePlace(one: Place | undefined, other: Place | undefined): boolean {
  return one !== undefined && one.part === other?.part && one.x === other.x && one.y === other.y;
}

/** Asks the core to put the caret there. */
export function placeCaret({ x, y }: Place): void {
  for (const message of withRelease(`mouse type=buttondown x=${x} y=${y} count=1 buttons=1 modifier=0`))
    app.socket!.delivery.send(message);
}

/** The release of a button may have gone with the press, and without it the next move would select. */
export function withRelease(message: string): string[] {
  return isClick(message) ? [message, message.replace('buttondown', 'buttonup')] : [message];
}
