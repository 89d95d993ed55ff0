import type { DocumentMap } from '../../map/map';
import { messageToPress } from '../../channel/key-codes';

/** The middle of a caret, in twips. */
export interface Place {
  part: number;
  x: number;
  y: number;
}

/** Where one writes; undefined where nobody can. */
export function findPlace({ docLayer: layer, isCursorVisible }: DocumentMap): Place | undefined {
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
export function placeCaret({ x, y }: Place, count = 1): void {
  for (const type of ['buttondown', 'buttonup'])
    app.socket!.delivery.send(`mouse type=${type} x=${x} y=${y} count=${count} buttons=1 modifier=0`);
}

/** In the user's place, as all here. */
export function pressKey(key: number, count = 1): void {
  for (let time = 0; time < count; time += 1) app.socket!.delivery.send(messageToPress(key));
}
