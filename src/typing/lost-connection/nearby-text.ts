import type { LatLngBounds } from '../../base/lat-lng-bounds';
import { VYNKey, VYNModifier } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { messageToPress } from './cell-text';

export type Side = 'before' | 'behind';

const keys = { before: VYNKey.LEFT, behind: VYNKey.RIGHT };

/** Stands for a picture, or whatever else is no text. Nobody types it. */
const noText = '\ufffc';

/**
 * Reads up to `length` letters next to the caret, and no further than to a picture. The core tells only what is selected,
 * so they are selected for a moment. Never resolves when the connection is lost.
 */
export async function readNearbyText(map: Map, side: Side, length: number): Promise<string> {
  const all = await readSelected(map, side, length);
  if (all !== undefined) return all;
  // The core does not tell where the picture is.
  let text = '';
  let [readable, unreadable] = [0, length];
  while (unreadable - readable > 1) {
    const middle = Math.floor((readable + unreadable) / 2);
    const read = await readSelected(map, side, middle);
    if (read === undefined) unreadable = middle;
    else [readable, text] = [middle, read];
  }
  return side === 'before' ? noText + text : text + noText;
}

/** Undefined when more than text stands there. */
async function readSelected(map: Map, side: Side, length: number): Promise<string | undefined> {
  const reading = new AbortController();
  let text: string | undefined = '';
  // Others ask, too, and get theirs as a page. Where nothing can be selected, theirs is the only answer. On a slide, what
  // the core tells of the shape says that it has no text itself.
  const isOther = /^$|^\s*<(!doctype|html)/i;
  map.on('selectioncontent', ({ content }) => isOther.test(content) || (text = content), reading.signal);
  map.on('complexselection', () => (text = undefined), reading.signal);
  pressKey(keys[side] | VYNModifier.SHIFT, length);
  app.socket!.delivery.send('gettextselection mimetype=text/plain;charset=utf-8');
  await untilAnswered();
  reading.abort();
  // Where nothing is selected, the key would move the caret.
  if (text !== '') leaveSelection(side);
  return text;
}

/** Not every core answers. */
const longestWaitMs = 5000;

/** False when the core does not answer. One that is known to do so may be busy, and gets all the time that it needs. */
export function isAnswered(): Promise<boolean> {
  const answered = untilAnswered().then(() => true);
  return app.socket!.delivery.hasAnswered ? answered : Promise.race([answered, tooLate()]);
}

/** What the user does must not wait for ever. */
export function tooLate(): Promise<false> {
  return new Promise((resolve) => setTimeout(() => resolve(false), longestWaitMs));
}

/** Never resolves when the connection is lost, even if nobody has noticed yet. */
export function untilAnswered(): Promise<void> {
  const socket = app.socket!;
  return new Promise((resolve) => socket.delivery.whenArrived(() => socket.connected() && resolve()));
}

/** The same when the core has told what came of it, too, and the page has heard that. */
export async function untilNewsIsHere(): Promise<void> {
  await new Promise<void>((resolve) => app.socket!.delivery.whenNewsIsHere(resolve));
  await untilAnswered();
}

/** Puts the caret back to where it was before it read on this side. */
export function leaveSelection(side: Side): void {
  pressKey(keys[side === 'before' ? 'behind' : 'before']);
}

/** To the left when that is less than nothing. */
export function moveCaretRight(letters: number): void {
  pressKey(letters < 0 ? VYNKey.LEFT : VYNKey.RIGHT, Math.abs(letters));
}

/** Asks the core to put the caret where it was. */
export function placeCaret(map: Map, caret: LatLngBounds): void {
  const place = map.docLayer!.latLngToTwips({ lat: caret.getCenter().lat, lng: caret.west });
  // A little less would be beside the shape that the text is in, and end writing there.
  const [x, y] = [Math.round(place.x), Math.round(place.y)];
  for (const type of ['buttondown', 'buttonup'])
    app.socket!.delivery.send(`mouse type=${type} x=${x} y=${y} count=1 buttons=1 modifier=0`);
}

export function pressKey(key: number, count = 1): void {
  for (let time = 0; time < count; time += 1) app.socket!.delivery.send(messageToPress(key));
}
