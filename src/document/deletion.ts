import { Bounds } from '../base/geometry';
import { reactionMs } from '../channel/aims';
import { hasOwnPlace, isEdit, isTyping, isUndo } from '../channel/message-kinds';
import { tellAstray } from '../channel/notices';
import type { IsMeant } from '../channel/turns';
import type { DocumentMap } from '../map/map';

/** All that the core tells of one deletion is here by then. */
export const newsMs = 50;
/** A caret may stand so far from the edge of what is selected there. */
const toleranceTwips = 30;

/** Half way up a caret. */
function around(caret: Bounds): Bounds {
  const { y } = caret.getCenter();
  return new Bounds([caret.min.x - toleranceTwips, y], [caret.min.x + toleranceTwips, y]);
}

interface CaretMove {
  before: Bounds;
  now: Bounds;
  /** What was selected by whoever has moved it. */
  selected: readonly Bounds[];
  /** The caret's own user had selected something up to there, which is gone. */
  wasSelecting: boolean;
}

/**
 * Whoever moves somebody's caret out of what they had selected, to where that began, has deleted it. All else that others do takes the
 * caret along with its text. When they have only deleted what stood before it, it is still in its place.
 */
export function isDeletion({ before, now, selected, wasSelecting }: CaretMove): boolean {
  const [first, last] = [selected[0], selected.at(-1)];
  if (!first || !last || before.min.equals(now.min)) return false;
  const start = around(now);
  const isAtStart = start.intersects(first) && start.contains([first.min.x, start.min.y]);
  const { min, max } = around(before);
  const goesOn = last.min.y > min.y || last.max.x > max.x;
  return isAtStart && selected.some((area) => area.intersects([min, max])) && (goesOn || wasSelecting);
}

/** Where somebody's caret is, and was until the last news. */
export class CaretStep {
  private readonly startMs = Date.now();

  constructor(
    private readonly from: Bounds,
    readonly now: Bounds,
  ) {}

  get before(): Bounds {
    return Date.now() - this.startMs < newsMs ? this.from : this.now;
  }
}

function isOnLineOf(one: Bounds, other: Bounds): boolean {
  const { y } = one.getCenter();
  return y > other.min.y && y < other.max.y;
}

/** Further on in the text. */
function isBehind(one: Bounds, other: Bounds): boolean {
  const distance = isOnLineOf(one, other) ? one.min.x - other.min.x : one.min.y - other.min.y;
  return distance > toleranceTwips;
}

/**
 * Whoever takes back what they have written has selected nothing. When their caret was behind the user's and is in front of it now, what was
 * around that is gone. So is its line when both have come to the end of the one above.
 */
export function isTakenBack(user: CaretStep, writer: CaretStep): boolean {
  const { before, now } = user;
  if (!isBehind(before, now) || !isOnLineOf(writer.now, now) || isBehind(writer.now, now)) return false;
  const hasLeftLine = !isOnLineOf(before, now) && before.min.x !== now.min.x;
  return isBehind(writer.before, before) || (hasLeftLine && !isBehind(now, writer.now));
}

/**
 * Others have just deleted what the user is at. What the core has yet to answer comes after that, as it works in order, and has changed
 * something else: all that one can do is to say so. What follows comes to nothing, until one can have seen what has happened. `isAboutIt`
 * tells what needs the place, and `leadsOn` what is meant for another one.
 */
export function onDeletion(
  map: DocumentMap,
  isAboutIt: IsMeant = isEdit,
  leadsOn: IsMeant = hasOwnPlace,
): void {
  const { turns, delivery } = app.socket!;
  // Where nobody answers, nobody knows.
  const underWay = delivery.hasAnswered ? delivery.uncertainActions : [];
  const isOffered = (action: string): boolean => isTyping(action) && map.textInput.isPlaceless;
  const isMeantThere = (action: string): boolean =>
    isAboutIt(action) && isEdit(action) && !isUndo(action) && !isOffered(action);
  const first = underWay.find((action) => leadsOn(action) || isMeantThere(action));
  const isAstray = first !== undefined && !leadsOn(first);
  map.fire('placedeleted');
  if (isAstray) tellAstray(map);
  if (map.textInput.isCutOff || underWay.some(leadsOn)) return;
  const drop = (): void => {
    const lost = turns.drop(leadsOn);
    // A picture may still be on its way to the server.
    if (lost.length === 0 && !(turns.isEditing && isAboutIt('paste '))) return;
    map.fire('placegone', { lost });
    // The other notice would take its place.
    if (isAstray) tellAstray(map);
  };
  drop();
  const untilSeen = async (signal: AbortSignal): Promise<void> => {
    await new Promise((resolve) => setTimeout(resolve, reactionMs));
    if (!signal.aborted) drop();
  };
  void turns.take(untilSeen, { passes: (action) => !isAboutIt(action), isEdit: false });
}
