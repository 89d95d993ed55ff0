import { isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { deletionIn, isClick, isPicture, isUndoOrRedo, keyOf, plainKeyOf } from './typed-text';

/** An object as the core tells of it: a shape, a picture or a chart. Lengths are in twips. */
export interface ObjectState {
  /** No two objects have the same. */
  id: string;
  x: number;
  y: number;
  width: number;
  height: number;
  /** In hundredths of a degree. */
  angle: number;
  /** The core's number of the handle in its lower right corner, if it has one. */
  lastHandle: number | undefined;
  /** Where it is depends on the text around it. */
  isInText: boolean;
}

/**
 * What a message does to the selected object, or on a slide where nobody writes:
 * - `none`: nothing.
 * - `step`: takes back what was done last, or does it again.
 * - `same`: comes to the same when it is done twice, such as a colour, or a place to go to.
 * - `place`: moves, resizes or turns it from where it is.
 * - `other`: more than that, of which nobody can tell whether it was done.
 * - `insertion`: the new object is the selected one from then on.
 * - `deletion` and `escape`: nothing is selected any more.
 */
export type Effect = 'none' | 'step' | 'same' | 'place' | 'other' | 'insertion' | 'deletion' | 'escape';

const arrows = [VYNKey.LEFT, VYNKey.RIGHT, VYNKey.UP, VYNKey.DOWN];
const deletionKeys = [VYNKey.DELETE, VYNKey.BACKSPACE];

/** To click at more would take too long. */
const mostPlaces = 3;

const commands: [pattern: RegExp, effect: Effect][] = [
  // Comments have their own way back.
  [/^(Copy|Save|ToolbarMode|NotesMode|ExecuteSearch|SpellOnline|\w*(Annotation|Comment))\b/, 'none'],
  // These show a part of the sidebar.
  [/^(Sidebar|SlideMasterPage|SlideChangeWindow|CustomAnimation|MasterSlidesPanel|ModifyPage)/, 'none'],
  [/^(Delete|Cut)$/, 'deletion'],
  [/^(\w+Shapes\b|InsertTable\b|((Vertical)?Text|Paste)$)/, 'insertion'],
  [/^(Insert|Duplicate|Delete)/, 'other'],
  [/^(MoveShapeHandle|RotateLeft|RotateRight)\b|TransformRotationDeltaAngle/, 'place'],
  [/ \{|^\w+\?|^(ObjectAlign\w+|Align(Up|Middle|Down|Center)|BringToFront|SendToBack)$/, 'same'],
];

/** Undefined for what may select something else. */
export function effectOf(message: OutgoingMessage): Effect | undefined {
  const text = String(message);
  if (isUndoOrRedo(message)) return 'step';
  if (/^(key type=up|mouse type=(buttonup|move)|save) ?/.test(text)) return 'none';
  if (keyOf(message) === VYNKey.ESCAPE) return 'escape';
  if (arrows.includes(plainKeyOf(message))) return 'place';
  if (deletionKeys.includes(keyOf(message)) || deletionIn(message)) return 'deletion';
  if (isPicture(message)) return text.endsWith(' type=selectbackground') ? 'other' : 'insertion';
  const [, command] = /^vyn \.vyn:(.*)$/s.exec(text) ?? [];
  if (command === undefined || /^(PasteSpecial|SelectAll|GoToCell)/.test(command)) return undefined;
  return commands.find(([pattern]) => pattern.test(command))?.[1] ?? 'other';
}

export function isStepBack(message: OutgoingMessage): boolean {
  return effectOf(message) === 'step';
}

export function isChange(message: OutgoingMessage): boolean {
  return !['none', 'step', 'escape', undefined].includes(effectOf(message));
}

/** Without a caret, it is about what is selected. */
export function isObjectCommand(message: OutgoingMessage): boolean {
  return isCommand(message) && isChange(message);
}

export function isCommand(message: OutgoingMessage): boolean {
  return String(message).startsWith('vyn ') && !isAction(message);
}

/** Nothing is selected any more. */
export function deselects(message: OutgoingMessage): boolean {
  return ['deletion', 'escape'].includes(effectOf(message)!);
}

/** Does something to the selected object, or else nothing good. */
function needsObject(message: OutgoingMessage): boolean {
  return (
    ['place', 'deletion'].includes(effectOf(message)!) || String(message).includes('.vyn:TransformDialog')
  );
}

/** From wherever the object is by now. What is to be deleted may have been moved or not. */
export function canBeginAgain(steps: readonly OutgoingMessage[]): boolean {
  const effects = steps.map(effectOf);
  const harmless = effects.includes('deletion') ? ['none', 'deletion', 'same', 'place'] : ['none'];
  return effects.every((effect) => harmless.includes(effect ?? ''));
}

/** So many messages come before one that may select something else. What follows a step back may be about any object. */
export function countSteps(messages: readonly OutgoingMessage[]): number {
  const firstBack = messages.findIndex(isStepBack);
  const end = messages.findIndex(
    (message, index) =>
      effectOf(message) === undefined || (index > firstBack && firstBack >= 0 && isChange(message)),
  );
  return end < 0 ? messages.length : end;
}

/** Once the object is gone, its deletion and the like would be about something else. */
export function withoutGone(messages: readonly OutgoingMessage[], isGone: boolean): OutgoingMessage[] {
  return messages.filter((message) => {
    const isLeft = !isGone || !needsObject(message);
    if (deselects(message)) isGone = true;
    if (effectOf(message) === 'insertion') isGone = false;
    return isLeft;
  });
}

/**
 * For each message whether it does something to an object that was clicked, of which the page does not know which one that
 * is. With `isSame`, the document is as it was then, but a step back still may lead to any object.
 */
function areOnOthers(messages: readonly OutgoingMessage[], isSame: boolean): boolean[] {
  let isOnOther = false;
  let isKnown = isSame;
  return messages.map((message) => {
    const effect = effectOf(message);
    if (isClick(message) || effect === 'insertion') isKnown = isSame;
    if (effect === 'step') isKnown = false;
    if (isClick(message)) isOnOther = / count=1 /.test(message);
    // It opens the text, or selects what is new.
    else if (effect === undefined || effect === 'insertion') isOnOther = false;
    else if (isOnOther && !isKnown && (isChange(message) || isDrag(message))) {
      // Without that, other objects may lie where the user clicks next.
      isSame = false;
      return true;
    }
    return false;
  });
}

export function stepsOnOthers(messages: readonly OutgoingMessage[], isSame = false): OutgoingMessage[] {
  const areOn = areOnOthers(messages, isSame);
  return messages.filter((_message, index) => areOn[index]);
}

export function withoutStepsOnOthers(
  messages: readonly OutgoingMessage[],
  isSame = false,
): OutgoingMessage[] {
  const areOn = areOnOthers(messages, isSame);
  return messages.filter((_message, index) => !areOn[index]);
}

function isDrag(message: OutgoingMessage): boolean {
  return String(message).startsWith('mouse type=move');
}

/** Where to click for it, the likeliest first: `last` is where the core had it last. Something may lie over its middle. */
export function placesAfter(last: ObjectState, steps: readonly OutgoingMessage[]): ObjectState[] {
  const moved = movesIn(steps).map(([, x, y]) => ({ ...last, x: Number(x), y: Number(y) }));
  const corner = { ...last, width: last.width / 4, height: last.height / 4 };
  return [last, corner, ...moved.slice(-mostPlaces).reverse()];
}

/** It may also be somewhere else then. */
export function mayBeAstray(steps: readonly OutgoingMessage[]): boolean {
  return (
    movesIn(steps).length > mostPlaces || steps.some((step) => /MoveShapeHandle|Align/.test(String(step)))
  );
}

function movesIn(steps: readonly OutgoingMessage[]): RegExpExecArray[] {
  const moves = steps.map((step) => /"TransformPosX".*?"value":(-?\d+).*?"value":(-?\d+)/.exec(String(step)));
  return moves.filter((move) => move !== null);
}

export interface Repetition {
  messages: OutgoingMessage[];
  /** Nothing is missing. */
  isSure: boolean;
}

/**
 * The connection died while these steps were under way, and only where the object is tells which ones have arrived. Where
 * it has moved, it goes back to where it was `before`, and they are done once more from there.
 */
export function repeatSteps(
  steps: readonly OutgoingMessage[],
  before: ObjectState | undefined,
  now: ObjectState | undefined,
  isAlone = true,
): Repetition {
  const isResized = steps.some((step) => String(step).includes('.vyn:MoveShapeHandle'));
  const way = before && now ? wayBack(now, before, isResized) : [];
  const hasMoved = way === undefined || way.length > 0;
  const isPlacing = (step: OutgoingMessage): boolean => effectOf(step) === 'place' || isMove(step);
  const firstPlacing = steps.findIndex(isPlacing);
  let isSure = true;
  const messages = steps.filter((step, index) => {
    const effect = effectOf(step);
    if (effect !== 'other' && !(effect === 'place' && !way)) return true;
    const isAfterPlacing = firstPlacing >= 0 && firstPlacing < index;
    // What came before a move that has arrived is there, and what came behind one that has not isn't.
    if (effect === 'other' && firstPlacing > index && hasMoved && isAlone) return false;
    if (effect === 'other' && isAfterPlacing && !hasMoved) return true;
    isSure = false;
    return false;
  });
  const isFromThere = messages.some((step) => effectOf(step) === 'place');
  return { messages: isFromThere ? [...way!, ...messages] : messages, isSure };
}

function isMove(message: OutgoingMessage): boolean {
  return /TransformPosX/.test(String(message));
}

/** Undefined when there is none. */
function wayBack(now: ObjectState, before: ObjectState, isResized: boolean): string[] | undefined {
  const { x, y, width, height, angle } = before;
  // Of what has been turned, nobody sees how wide it is.
  if (now.angle !== angle && isResized) return undefined;
  const way: string[] = [];
  if (now.angle !== angle)
    way.push(
      command('TransformDialog ', {
        TransformRotationDeltaAngle: angle - now.angle,
        TransformRotationX: Math.round(now.x + now.width / 2),
        TransformRotationY: Math.round(now.y + now.height / 2),
      }),
    );
  else if (now.width !== width || now.height !== height) {
    // The corners of what is turned lie elsewhere.
    if (angle !== 0 || now.lastHandle === undefined) return undefined;
    way.push(
      command('MoveShapeHandle', {
        HandleNum: now.lastHandle,
        NewPosX: now.x + width,
        NewPosY: now.y + height,
      }),
    );
  }
  const isElsewhere = !now.isInText && (now.x !== x || now.y !== y);
  if (isElsewhere || (way.length > 0 && !now.isInText))
    way.push(command('TransformDialog ', { TransformPosX: x, TransformPosY: y }));
  return way;
}

function command(name: string, numbers: Record<string, number>): string {
  const fields = Object.entries(numbers).map(([key, value]) => [key, { type: 'long', value }]);
  return `vyn .vyn:${name} ${JSON.stringify(Object.fromEntries(fields))}`;
}
