import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { messageToPress } from './cell-text';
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

/** In front of other letters, one types without moving it, as in a line that ends at the right margin. */
export function isPushed(map: Map): boolean {
  return isOn(map, isOn(map, 'ParaRightToLeft') ? 'LeftPara' : 'RightPara');
}

export function isInList(map: Map): boolean {
  return isOn(map, 'DefaultBullet') || isOn(map, 'DefaultNumbering');
}

export function isRecording(map: Map): boolean {
  return isOn(map, 'TrackChanges');
}

function isOn({ stateChangeHandler: states }: Map, command: string): boolean {
  return states.getItemValue(`.vyn:${command}`) === 'true';
}

export function isSamePlace(one: Place | undefined, other: Place | undefined): boolean {
  return one !== undefined && one.part === other?.part && one.x === other.x && one.y === other.y;
}

const clickAt = ({ x, y }: Place): string =>
  `mouse type=buttondown x=${x} y=${y} count=1 buttons=1 modifier=0`;

/** Asks the core to put the caret there. */
export function placeCaret(place: Place): void {
  for (const message of withRelease(clickAt(place))) app.socket!.delivery.send(message);
}

/** The same on a slide, where no text may be open. */
export function openText(place: Place): void {
  for (const message of withRelease(openingClick(clickAt(place)))) app.socket!.delivery.send(message);
}

const opening = ' opens';

/** Stands for a click that opens a text. */
export function openingClick(click: string): string {
  return click.replace(/ count=\d+ /, ' count=1 ') + opening;
}

export function opensText(action: string): boolean {
  return action.endsWith(opening);
}

/** The release of a button may have gone with the press, and without it the next move would select. */
export function withRelease(message: string): string[] {
  if (!isClick(message)) return [message];
  if (!opensText(message)) return [message, message.replace('buttondown', 'buttonup')];
  const click = message.slice(0, -opening.length);
  // In a text that is open, the second click would select a word.
  return [
    messageToPress(VYNKey.ESCAPE),
    ...withRelease(click),
    ...withRelease(click.replace(' count=1 ', ' count=2 ')),
  ];
}
