import type { Actions } from '../../channel/delivery';
import type { Map } from '../../map/map';
import {
  findPlace,
  isSamePlace,
  opensText,
  openText,
  type Place,
  placeCaret,
  withRelease,
} from './caret-place';
import { isAnswered, moveCaretRight, NearbyText, tooLate, untilNewsIsHere } from './nearby-text';
import { longestLine, placesIn, unknown } from './step-back';
import {
  countBeforeLeap,
  leastOdds,
  type Outcome,
  sumOf,
  TypedHistory,
  type Weighed,
  type Witness,
} from './typed-history';
import {
  follow,
  hasOwnPlace,
  isFormat,
  isMove,
  isSelecting,
  isTyping,
  leadsToLineEdge,
  leavesAsIs,
  nothing,
  split,
  type TypedText,
} from './typed-text';
import {
  checkedLength,
  isSameText,
  isUnshared,
  isUserKnown,
  type ReturnedCaret,
  witnessOfCaret,
  witnessOfClick,
  witnessOfLeap,
  withReturn,
} from './witnesses';

/** What we know from before the connection went. */
export interface LastSeen {
  actions: Actions;
  viewId: number | undefined;
  /** Nobody else had the document open. */
  isAlone: boolean;
  /** Where the caret was last. */
  place: Place | undefined;
  /** Where it was before the first of the uncertain actions, if the core had told that by then. */
  start: Place | undefined;
  /** Another answer has shown that this was no old news. */
  isStartCertain: boolean;
  /** Commands may have moved it since then, such as to centre its line. */
  mayShift: boolean;
  /** It was in an item of a list, which some keys move. */
  isInList: boolean;
  /** Changes were recorded. */
  isRecording: boolean;
  wasSelected: boolean;
  /** The user, or a step back that was taken again, may have closed the text that the uncertain actions have opened. */
  mayBeClosed: boolean;
}

/** Of so many actions, the text is looked for at once. */
const longestStretch = 100;

/**
 * Finds out over a new connection what the core got over the last one, and puts the caret behind that. A core that still
 * knows the user has its caret there. Otherwise, we go the user's way once more from where we saw the caret last. When the
 * connection is lost meanwhile, the same search runs again.
 */
export class CaretSearch {
  private readonly nearby: NearbyText;
  /** Since it is back, the core has told that the user can undo something: it still has the document from before. */
  private canUndo = false;
  /** Where the core had its caret when it first came back. */
  private returnedTo: Place | undefined;
  /** What stands there. */
  private returned: ReturnedCaret | undefined;
  /** How well each count of arrived actions fits that place. Nothing when it may not be the user's. */
  private weightsThere: Weighed[] = [];
  /** We have moved that caret, and it tells nothing any more. */
  private hasLeft = false;
  /** The core still knew the user, and no text was open there: the click that opens one had not arrived. */
  private wasClosed = false;

  constructor(
    private readonly map: Map,
    private readonly last: LastSeen,
  ) {
    this.nearby = new NearbyText(map);
  }

  /**
   * How many of the uncertain actions have arrived; undefined when the caret may be anywhere. It never comes when the
   * connection is lost, which also aborts `signal`.
   */
  async run(signal: AbortSignal): Promise<number | undefined> {
    const { map, last } = this;
    const { arrived, uncertain } = last.actions;
    this.canUndo = false;
    map.on(
      'commandstatechanged',
      ({ commandName, state }) => {
        if (commandName === '.vyn:Undo') this.canUndo = state === 'enabled';
      },
      signal,
    );
    if (!last.place || !(await this.isCaretBack(last.place, signal))) return undefined;
    const canBeFollowed = uncertain.every(
      (action) => isTyping(action) || isMove(action) || leavesAsIs(action),
    );
    if (!findPlace(map) || !map.isPermissionEdit()) return undefined;
    const openings = uncertain.filter(opensText);
    if (this.wasClosed && !last.mayBeClosed && openings.length === 1) return uncertain.indexOf(openings[0]!);
    if (!canBeFollowed) return this.giveUp();
    const isFirstReturn = !this.returnedTo;
    this.returnedTo ??= findPlace(map);
    const isUnmoved = isFirstReturn && last.isStartCertain && isSamePlace(last.start, this.returnedTo);
    const isSelected = isFirstReturn && !map.docLayer!.textSelections.text.empty();
    // What was selected may look different already, and would change back.
    if (uncertain.some(isFormat) && (isSelected || last.wasSelected || uncertain.some(isSelecting)))
      return this.giveUp();
    // The first key that had arrived would have ended it.
    const isSame = isUnmoved || (isUserKnown(map, last) && !uncertain.some(isSelecting));
    if (isSelected && (!uncertain.some(isMove) || (last.wasSelected && isSame))) return 0;
    // It can't be selected again, and keys lead elsewhere from there. That does not matter once it is written over.
    if (last.wasSelected && (isSelected || !isTyping(uncertain[0] ?? ''))) return this.giveUp();
    // Reading ends the format of the next letter, which is chosen again and must not be there twice.
    if (isUnmoved && uncertain.length === 0 && !isFormat(arrived.at(-1) ?? '')) return 0;

    this.hasLeft ||= isSelected;
    const count = await (this.hasLeft ? this.searchOnWay() : this.searchAtCaret());
    // Whoever asks next where the caret is wants to hear where it has come to rest.
    await untilNewsIsHere();
    // The next letter may be for what was selected.
    const wasSelected = last.wasSelected || isSelecting(arrived.at(-1) ?? '');
    return count === 0 && wasSelected ? undefined : count;
  }

  /** The core is being led to another slide, which closes the text. If it comes back from there, that tells nothing. */
  leave(): void {
    this.hasLeft = true;
  }

  /** False when the core does not tell where it is. */
  private async isCaretBack(place: Place, signal: AbortSignal): Promise<boolean> {
    const { map, last } = this;
    const told = new Promise<true>((resolve) => map.on('caretplaced', () => resolve(true), signal));
    if (!(await isAnswered())) return false;
    const isOnSlide = map.isPresentationOrDrawing();
    const untilLate = isOnSlide ? untilNewsIsHere().then(() => false) : tooLate();
    // What is selected comes behind the caret.
    if (await Promise.race([told, untilLate])) return isAnswered();
    // A core that has forgotten the user has no caret on a slide until a text is open.
    if (!isOnSlide || !map.isPermissionEdit()) return false;
    this.wasClosed ||= isUserKnown(map, last) && !this.hasLeft && !findPlace(map);
    openText(place);
    this.hasLeft = true;
    await untilNewsIsHere();
    return findPlace(map) !== undefined;
  }

  /** A core that has forgotten the user would take the view to the beginning of the document. */
  private async giveUp(): Promise<undefined> {
    const { map, last } = this;
    const { selectedPart, textSelections } = map.docLayer!;
    const isSelectionGone =
      last.wasSelected && last.actions.uncertain.length === 0 && textSelections.text.empty();
    if ((isUserKnown(map, last) && !isSelectionGone) || last.place!.part !== selectedPart) return;
    placeCaret(last.place!);
    await untilNewsIsHere();
  }

  private async searchAtCaret(): Promise<number | undefined> {
    const { map, last } = this;
    const history = new TypedHistory(last.actions, last);
    const text = await this.nearby.read(Math.min(history.reach, longestLine));
    // At the very beginning is who has just come.
    if (text.before === '' && !map.isPresentationOrDrawing()) return this.searchOnWay();
    const outcomes = countsUpTo(last.actions.uncertain.length).map((count) => ({ count, text }));
    const { isCaretKept } = this;
    const witness = witnessOfCaret(map, last, text, { place: this.returnedTo!, isCaretKept });
    const weighed = history.weighAll(outcomes, witness);
    const [found] = history.chooseFrom(weighed, witness.elsewhere);
    this.returned = { text, elsewhere: witness.elsewhere };
    if (isUserKnown(map, last)) this.weightsThere = weighed;
    const { uncertain } = last.actions;
    // What has arrived may have moved the text under the old place, and this caret is the best one to insert an offer at.
    const isBest = isCaretKept && (uncertain.some(isTyping) || !uncertain.some(hasOwnPlace));
    return found || isBest ? found?.count : this.searchOnWay();
  }

  /** A core that has read a text anew may give out the same number, and a caret from the file. */
  private get isCaretKept(): boolean {
    const { map, last } = this;
    // Where nobody else has written, the user's own way leads back, whatever has become of the caret.
    const isOthersText = !map.isAlone || (!last.isAlone && this.canUndo);
    return isUserKnown(map, last) && (isOthersText || map.isPresentationOrDrawing());
  }

  private async searchOnWay(): Promise<number | undefined> {
    const { map, last } = this;
    const { uncertain } = last.actions;
    this.hasLeft = true;
    const firstTyping = uncertain.findIndex(isTyping);
    const ownPlace = uncertain.slice(0, firstTyping < 0 ? undefined : firstTyping).findLastIndex(hasOwnPlace);
    if (ownPlace >= 0) return firstTyping < 0 ? ownPlace : this.searchBehindLeap(ownPlace);
    const place = last.start ?? last.place!;
    if (place.part !== map.docLayer!.selectedPart) return undefined;
    placeCaret(place);
    await untilNewsIsHere();
    // Of the last letter, the core may have told when the line was dead.
    const isHit = last.isStartCertain && isSamePlace(place, findPlace(map));
    const isStart = place === last.start;
    const hear = (text: TypedText): Witness => witnessOfClick(map, last, text, { isHit, isStart });
    const found = await this.searchFrom(0, hear);
    if (found !== undefined || isUnshared(map, last)) return found;
    // What others have written above has moved the line, and the one that is there now may be a long one.
    placeCaret(place);
    await untilNewsIsHere();
    return this.searchFrom(0, hear, longestLine);
  }

  /** All before this action has arrived. Whether it has, too, does not matter: it is done once more. */
  private async searchBehindLeap(index: number): Promise<number | undefined> {
    const leap = this.last.actions.uncertain[index]!;
    // What the next letter has taken the place of can't be seen any more.
    if (isSelecting(leap)) return undefined;
    for (const message of withRelease(leap)) app.socket!.delivery.send(message);
    return this.searchFrom(index + 1, (text) => witnessOfLeap(this.map, this.last, text, leap));
  }

  /** So many actions have arrived, and the caret is near where they have led. */
  private async searchFrom(
    done: number,
    hear: (text: TypedText) => Witness,
    furtherReach = 0,
  ): Promise<number | undefined> {
    const { actions } = this.last;
    const rest = actions.uncertain.slice(done);
    const arrived = [...actions.arrived, ...actions.uncertain.slice(0, done)];
    const length = Math.min(countBeforeLeap(rest), longestStretch);
    const history = new TypedHistory({ arrived, uncertain: rest.slice(0, length) }, this.last);
    const reach = history.reach + furtherReach;
    const text = await this.nearby.read(reach);
    const outcomes = placesIn(text).flatMap((text) => countsUpTo(length).map((count) => ({ count, text })));
    // After the whole stretch, more may have followed. And what has led here may not have arrived itself.
    const isDone = this.isFarLikelier(
      (count) => count >= done,
      (count) => count < done,
    );
    const isLast = ({ count }: Outcome): boolean =>
      (count > 0 || isDone) && (count < length || length === rest.length);
    const found = history.choose(outcomes, withReturn(hear(text), this.returned, isLast));
    const isComplete = ({ count }: Outcome): boolean => !rest.slice(count, length).some(isTyping);
    // Then the text here does not tell what was done next.
    const later = rest.slice(length);
    const isFollowed = later.some(isTyping);
    const complete = isFollowed ? found.find(isComplete) : undefined;
    const outcome = complete ?? found[0];
    if (!outcome) return undefined;
    // What seems not to have arrived may have been selected since, and written over.
    if (!complete && isFollowed && isSelecting(later[0]!)) return undefined;
    // Or the user has come back, and written in between.
    if (!complete && isWrittenNext(later, outcome.text)) return undefined;
    // Or the next key has led nowhere, such as down from the last line, and more was written here.
    if (!complete && isFollowed && isWrittenNear(rest.slice(outcome.count), text)) return undefined;
    // Or the user has come back and written over some of it.
    const isFound = (count: number): boolean => count === done + outcome.count;
    if (!complete && !this.isFarLikelier(isFound, (count) => count > done + length)) return undefined;
    // What followed may have led on to what was not read.
    const next = rest.slice(outcome.count, length);
    const reachLeft = reach - (next.some(leadsToLineEdge) ? longestLine : checkedLength);
    if (!(await this.stepTo(outcome.text, text, reachLeft))) return undefined;
    if (!complete) return done + outcome.count;
    if (length === longestStretch) return undefined;
    for (const move of next.filter(isMove)) app.socket!.delivery.send(move);
    return this.searchBehindLeap(done + length);
  }

  /** By what stands at the caret that came back, so many actions have arrived rather than so many others. */
  private isFarLikelier(one: (count: number) => boolean, other: (count: number) => boolean): boolean {
    const weigh = (isMeant: (count: number) => boolean): number =>
      sumOf(this.weightsThere.filter(({ outcome }) => isMeant(outcome.count)));
    return weigh(one) >= weigh(other) * leastOdds.ofTyping;
  }

  /** From one place in the text that was read to another. False when others have written in between meanwhile. */
  private async stepTo(goal: TypedText, from: TypedText, mostLetters: number): Promise<boolean> {
    const letters = split(goal.before).length - split(from.before).length;
    if (Math.abs(letters) > mostLetters) return false;
    moveCaretRight(letters);
    if (letters === 0 || this.map.isAlone) return true;
    return isSameText(await this.nearby.read(checkedLength), goal);
  }
}

function countsUpTo(most: number): number[] {
  return Array.from({ length: most + 1 }, (_, count) => count);
}

/** What stands right behind that place was typed by these actions. Three letters are rarely the same by chance. */
function isWrittenNext(actions: readonly string[], { behind }: TypedText): boolean {
  const typed = actions.map((action) => (isTyping(action) && follow(action, nothing)!.before) || unknown);
  const next = behind.slice(0, 3);
  return next.length === 3 && !next.includes(unknown) && typed.join('').includes(next);
}

/** The first letters that these actions have typed stand somewhere in this text. */
function isWrittenNear(actions: readonly string[], { before, behind }: TypedText): boolean {
  const typed = actions.filter(isTyping).reduce((text, action) => follow(action, text)!, nothing);
  const first = typed.before.slice(0, 3);
  return first.length === 3 && (before + behind).includes(first);
}
