import { Bounds } from '../base/geometry';
import { deletionNewsMs, reactionMs } from '../channel/aims';
import { hasOwnPlace, isEdit, isTyping, isUndo } from '../channel/message-kinds';
import { tellAstray } from '../channel/notices';
import type { IsMeant } from '../channel/turns';
import type { DocumentMap } from '../map/map';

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
}

/**
 * Whoever moves somebody's caret out of what they had selected, to where that began, has deleted it. All else that others do takes the
 * caret along with its text. When they have only deleted what stood before it, it is still in its place.
 */
export function isDeletion({ before, now, selected }: CaretMove): boolean {
  const [first, last] = [selected[0], selected.at(-1)];
  if (!first || !last || before.min.equals(now.min)) return false;
  const start = around(now);
  const isAtStart = start.intersects(first) && start.contains([first.min.x, start.min.y]);
  const { min, max } = around(before);
  const goesOn = last.min.y > min.y || last.max.x > max.x;
  return isAtStart && selected.some((area) => area.intersects([min, max])) && goesOn;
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
 * Whoever takes text back, or deletes it with a key, has selected nothing. Where it was, their caret stands now. When the user's has come
 * back there, and only what they have just written themselves is between the two, all around that is gone. The core tells of the two carets,
 * and of a table that has lost a row, in any order.
 */
export class TakenText {
  /** What the user has just written in front of their caret. */
  private writtenTwips = 0;
  /** How others have just moved it. */
  private move: { writerId: number; before: Bounds; now: Bounds } | undefined;
  /** The table where the user writes has just lost a row. */
  private isTableShrunk = false;
  private forgetting: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onTaken: () => void) {}

  onOwnMove(before: Bounds, now: Bounds): void {
    const isWriting = isTyping(app.socket!.delivery.findLast(() => true) ?? '') && isOnLineOf(now, before);
    this.writtenTwips = isWriting ? Math.max(0, this.writtenTwips + now.min.x - before.min.x) : 0;
  }

  onMoveBy(writerId: number, before: Bounds, now: Bounds): void {
    this.move = { writerId, before, now };
    this.checkTable();
  }

  onTableShrunk(): void {
    this.isTableShrunk = true;
    this.checkTable();
  }

  /** Above a row that is gone, the caret is in another cell, and not at the same place in the same one. */
  private checkTable(): void {
    const { move, isTableShrunk } = this;
    this.forgetSoon();
    if (move && isTableShrunk && move.before.min.x !== move.now.min.x) this.tell();
  }

  /** On a busy page, the rest of the news may come long after. So may this timer. */
  private forgetSoon(): void {
    clearTimeout(this.forgetting);
    this.forgetting = setTimeout(() => {
      this.move = undefined;
      this.isTableShrunk = false;
    }, deletionNewsMs);
  }

  check(writerId: number, writer: Bounds | undefined, writerBefore = writer): void {
    const { move, writtenTwips } = this;
    if (!writer || move?.writerId !== writerId) return;
    const { before, now } = move;
    const backTwips = before.min.x - now.min.x;
    const hasLeftLine = now.min.y < before.min.y && !isOnLineOf(before, now);
    // Who was in front, or there as well, may have deleted a single letter.
    const leastTwips = isBehind(writerBefore!, before) ? 0 : 0.6 * (now.max.y - now.min.y);
    const isBack = hasLeftLine ? backTwips !== 0 : backTwips > leastTwips;
    const distance = now.min.x - writer.min.x;
    const isThere = distance > -toleranceTwips && distance < writtenTwips + toleranceTwips;
    if (isBack && isThere && isOnLineOf(writer, now)) this.tell();
  }

  private tell(): void {
    this.move = undefined;
    this.onTaken();
  }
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
