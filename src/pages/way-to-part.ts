import { reactionMs } from '../channel/aims';
import { untilAnswered, untilTold, waitForAnswer } from '../channel/answers';
import { longestNewsMs } from '../channel/delivery';
import { isUndo, kindOf, leadsToPart } from '../channel/message-kinds';
import { remindOfOutage, tellAstray, tellMoved } from '../channel/notices';
import type { OutgoingMessage } from '../channel/transport';
import { onDeletion } from '../document/deletion';
import type { DocumentMap } from '../map/map';
import { findPart, findParts, isSameList, type PartNames } from './find-part';

/** What the user sees of the slides or sheets. */
interface PartsInSight {
  /** The one that is shown. */
  part: number;
  /** Those that are selected in the strip of slides. */
  selected: readonly number[];
}

/** A slide or sheet. It stays the same one when it gets another number, or another name. */
export interface Part {
  name: string;
}

/** Which part is shown when the user has changed the list: one that they add, or where the core goes. */
export type NextPart = 'new' | 'neighbour';

/** Where the user is, or is going. */
interface Place {
  /** Undefined until the core has told which one is `next`. */
  part?: Part | undefined;
  selected: readonly Part[];
  next?: NextPart | undefined;
  shown?: number | undefined;
  /** The core has heard the numbers that they have in this list. */
  numberedIn?: readonly Part[] | undefined;
}

interface Change {
  /**
   * The part that it is about, whose number the core hears. Without one, it is about what is shown or selected, and the core knows what
   * that is. The one that is 'shown' may be yet to come.
   */
  at?: number | 'shown' | undefined;
  /** The part that something comes behind. */
  behind?: number | undefined;
  next?: NextPart | undefined;
  /** The number, in the new list, of the part that is to be shown in place of the `next` one. */
  shown?: number | undefined;
}

/**
 * Keeps the core at the slide or sheet where the user is.
 *
 * What one types needs no number: it comes to where the core is. Only numbers can miss, since others may have changed the list
 * when the core hears them. So:
 *
 * 1. `follow`: the user has gone to a part. With others there, what changes the document waits until the core is there for certain.
 *    When the number has led it to another part, it is told once more.
 * 2. `change`: the user adds, removes or moves parts. Whatever has a number waits until the core has told the new list, and so does
 *    what one types for a part that is new.
 * 3. When others delete the part where the user is, what they do before they can see that comes to nothing.
 */
export class WayToPart {
  /** Where the user has gone, until the core is there for certain. They are at the last one. */
  private goals: Place[] = [];
  /** The connection was lost, and the core has not listed the parts since. Its next list counts even if it is as before. */
  isLost = false;
  /** As the core has told them last. */
  private parts: readonly Part[] = [];
  /** Where the core is by all that we know. The user may see another part already. */
  corePart = 0;
  /** Where the user has led the core last, until it tells that it is there. Not every core does. */
  private ledTo: number | undefined;
  /** Others have just deleted the part where the user was. What is done there before one can see that is still meant for it. */
  private unseenDeletion: ReturnType<typeof setTimeout> | undefined;
  private onNewList = (): void => {};

  constructor(
    private readonly map: DocumentMap,
    private readonly look: () => PartsInSight,
    private readonly signal: AbortSignal,
    private readonly onArrival = (): void => {},
  ) {
    map.on('docloaded', ({ status }) => (this.isLost ||= !status), signal);
    map.on('documentaway', ({ isAway }) => isAway || this.onReturn(), signal);
  }

  get isUnderWay(): boolean {
    return this.goals.length > 0;
  }

  /** The user has just added or deleted a part, and it is yet to be seen which one is next. */
  get isPartComing(): boolean {
    return this.isUnderWay && !this.goals.at(-1)!.part;
  }

  private tellNext(): void {
    this.map.fire('partcoming', { next: this.isPartComing ? this.goals.at(-1)!.next : undefined });
  }

  /** The slides that are selected in the list in sight; undefined when the core knows them. */
  get selected(): number[] | undefined {
    return this.isUnderWay && !this.isPartComing ? this.findAll(this.goals.at(-1)!.selected) : undefined;
  }

  private findAll(selected: readonly Part[]): number[] {
    return selected.map((part) => this.parts.indexOf(part)).filter((number) => number >= 0);
  }

  // ---- What the user does -----------------------------------------------------------------------------------

  /** What is in sight. */
  private get place(): Place {
    const { part, selected } = this.look();
    return { part: this.partAt(part), selected: selected.map((other) => this.partAt(other)) };
  }

  /** Whoever begins something at a part and ends it a moment later, as with a menu, a question or a drag, keeps it for `ifStillAt`. */
  partAt(number: number): Part {
    return this.parts[number] ?? { name: '' };
  }

  /** The same for the part where the user is. Undefined while they wait for another one, which is then meant. */
  get shownPart(): Part | undefined {
    return this.isPartComing ? undefined : this.place.part;
  }

  /** Does something to a part that is in sight or selected. When others have deleted or hidden it, the user is told instead. */
  ifStillAt(part: Part | undefined, act: () => void): void {
    const { place } = this;
    if (!part || [place.part, ...place.selected].includes(part)) act();
    else tellMoved(this.map);
  }

  /** The user has gone to another part or selected others, and the core was told. */
  follow(): void {
    // What was typed before the document was away still has to be typed where the core is.
    if (this.map.textInput.isCutOff) return;
    const isTold = app.socket!.turns.waiting.length === 0;
    this.ledTo = this.look().part;
    if (isTold) {
      clearTimeout(this.unseenDeletion);
      this.unseenDeletion = undefined;
    }
    this.lead({ ...this.place, numberedIn: isTold ? this.parts : undefined });
  }

  /**
   * The user changes the list, and goes to the `next` part by that, if any. `act` gets the number that the part has by then. When
   * that part is gone, or the one where the user was, nothing comes of it, and the user is told.
   */
  change(act: (part: number, selected: number[]) => void, { at, behind, next, shown }: Change = {}): void {
    const { turns } = app.socket!;
    if (this.map.isAway) {
      remindOfOutage(this.map);
      return;
    }
    if (next) this.map.leaveFollowed();
    if (this.unseenDeletion) {
      // Who deletes what others have just deleted has what they want.
      if (next !== 'neighbour') tellMoved(this.map);
      return;
    }
    // A comment that is being written is about the part before.
    if (next === 'new') this.map.fire('placeleft');
    const place = typeof at === 'number' ? at : (behind ?? -1);
    const meant = this.parts[place];
    // A part that has just been added is known before this has its turn.
    const origin = this.isPartComing ? this.goals.at(-1)! : this.place;
    const goal: Place = next ? { selected: [], next, shown } : { ...origin };
    let isTold = false;
    const run = async (): Promise<void> => {
      const before = this.parts;
      const target = at === 'shown' ? origin.part : meant;
      const number = before.indexOf(target!);
      const isMeantGone = place >= 0 && number < 0;
      if (isMeantGone && next === 'neighbour') {
        Object.assign(goal, this.place);
        return;
      }
      const isOriginGone = !before.includes(origin.part!);
      if (isMeantGone || isOriginGone) {
        // What was done there since is void, too, and so is what was meant for the new part.
        if (!((isOriginGone || next) && this.dropRest())) tellMoved(this.map);
        if (isOriginGone) await this.travel(Object.assign(goal, this.place));
        return;
      }
      // Of most slides, the core knows by itself which ones are meant.
      const hasNumber = at === 'shown' || (at !== undefined && this.map.docLayer?.sheets !== undefined);
      const news = this.untilListed(at === undefined ? origin.part! : target!, next, hasNumber);
      turns.goAhead(() => act(number, this.findAll(origin.selected)));
      isTold = true;
      await news;
      if (next) await this.goOn(goal, before, origin.part!);
    };
    this.begin(goal);
    // What one does next comes after it. It comes to where the core is, and only of a new part, nobody knows yet whether that is there.
    const passes = (message: OutgoingMessage): boolean => isTold && next !== 'new' && !leadsToPart(message);
    void turns.take(run, { passes }).then((isDone) => {
      this.end(goal);
      if (!isDone) remindOfOutage(this.map);
    });
  }

  /** Called right before the core hears of the change. It may also leave all as it was. */
  private async untilListed(meant: Part, next: NextPart | undefined, hasNumber: boolean): Promise<void> {
    const { map, parts } = this;
    // The core works in order. So what it tells before this answer has come of others, unless it has led the user to a new part.
    const { delivery } = app.socket!;
    let isOwnList = map.isAlone || !delivery.hasAnswered;
    delivery.whenAnswered(() => (isOwnList = true));
    const list = new Promise<void>((resolve) => {
      this.onNewList = () => {
        const isMissed = hasNumber
          ? this.parts.indexOf(meant) !== parts.indexOf(meant)
          : !this.parts.includes(meant);
        if (!isOwnList && isMissed) tellAstray(map);
        if (isOwnList || (next === 'new' && !parts.includes(this.partAt(this.corePart)))) resolve();
      };
    });
    await Promise.race([list, waitForAnswer(untilTold(longestNewsMs))]);
  }

  /**
   * To the part that is shown next. If the core has not gone to a new one by itself, that is right behind the one where it was added, or, as
   * sheets have names, wherever it is listed.
   */
  private async goOn(goal: Place, before: readonly Part[], origin: Part): Promise<void> {
    const { parts } = this;
    const isNew = (place: number): boolean => parts[place] !== undefined && !before.includes(parts[place]);
    const listed = this.map.docLayer?.sheets ? parts.keys() : [];
    const added = [this.corePart, parts.indexOf(origin) + 1, ...listed].find(isNew);
    const usual = (goal.next === 'new' ? added : undefined) ?? this.corePart;
    const shown = parts[goal.shown ?? -1] ? goal.shown! : usual;
    const part = this.partAt(shown);
    Object.assign(goal, { part, selected: [part] });
    if (shown !== this.look().part && goal === this.goals.at(-1))
      this.map.setPart(shown, { isFromCore: true });
    if (shown !== this.corePart) await this.travel(goal);
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  /** The user has led it there, or it has gone by itself. */
  onCoreAt(part: number): void {
    this.corePart = part;
    if (part === this.ledTo) this.ledTo = undefined;
  }

  /** The core has just told this list, which is not in sight yet. Returns where the user is in it. */
  onList(names: PartNames, corePart: number): number {
    this.onCoreAt(corePart);
    const { place, isLost: wasLost, parts: before } = this;
    this.isLost = false;
    this.takeList(names, wasLost);
    if (wasLost) this.goals = [];
    const goal = wasLost ? place : this.goals.at(-1);
    const user = goal ?? place;
    const part = this.parts.indexOf(user.part!);
    // Without a goal, the user goes along when the core goes elsewhere.
    if (part < 0) {
      if (before.includes(user.part!) && !wasLost) this.onPartGone();
      return corePart;
    }
    if (wasLost && part !== corePart) this.lead(place);
    return goal ? part : corePart;
  }

  private takeList(names: PartNames, wasLost: boolean): void {
    const { parts } = this;
    const before = parts.map(({ name }) => name);
    if (isSameList(names, before)) return;
    // Sheets may get other names, and slides do when the core has read the file anew. Of what else has happened during an outage, only the
    // names tell.
    const isReadAnew = wasLost && !names.some((name) => before.includes(name));
    const mayBeRenamed = this.map.docLayer?.sheets ? !wasLost : isReadAnew;
    const numberNow = mayBeRenamed
      ? findParts(before, names)
      : (part: number) => findPart(part, before, names);
    const now: Part[] = names.map((name) => ({ name }));
    for (const [number, part] of parts.entries()) {
      const place = numberNow?.(number);
      if (place !== undefined) now[place] = Object.assign(part, now[place]);
    }
    this.parts = now;
    // The core may have heard that number when it was another part's, even if it is the right one again.
    for (const goal of this.goals)
      if (goal.numberedIn?.indexOf(goal.part!) !== now.indexOf(goal.part!)) goal.numberedIn = undefined;
    const gone = before.filter((_name, number) => !now.includes(parts[number]!));
    if (gone.length > 0 && !wasLost && !this.map.isAlone) this.map.fire('partsgone', { names: gone });
    this.onNewList();
  }

  /** The one where the user was, or was going. From now on, they are where the core is. */
  private onPartGone(): void {
    if (this.isUnderWay) {
      const shown = this.partAt(this.corePart);
      this.lead({ part: shown, selected: [shown], numberedIn: undefined });
      return;
    }
    if (this.map.isAlone || app.socket!.delivery.hasJustDone(isUndo)) return;
    clearTimeout(this.unseenDeletion);
    // On a busy page, what the user has done by then comes before that.
    this.unseenDeletion = setTimeout(() => (this.unseenDeletion = undefined), reactionMs);
    onDeletion(this.map, needsPart, leadsToPart);
  }

  // ---- The way ----------------------------------------------------------------------------------------------

  private lead(place: Place): void {
    const { turns } = app.socket!;
    const last = this.goals.at(-1);
    // Nothing was done on the way: one only leafs through.
    if (last?.part && turns.waiting.length === 0) {
      Object.assign(last, place);
      return;
    }
    this.begin(place);
    // As long as nobody else is here, the number that the core has heard is right.
    const isSure = this.map.isAlone && place.numberedIn !== undefined;
    const passes = (next: OutgoingMessage): boolean => isSure || !needsPart(next);
    // Until the user's place is found, all waits anyway.
    const travelling = this.map.textInput.isCutOff
      ? this.travel(place).then(() => true)
      : turns.take(() => this.travel(place), { passes, isEdit: false });
    void travelling.then((isDone) => (isDone ? this.end(place) : this.onOutage()));
  }

  /** Until the core is there for certain. */
  private async travel(goal: Place): Promise<void> {
    // Several messages may lead there.
    await Promise.resolve();
    // After an outage, all begins anew.
    while (this.goals.includes(goal)) {
      if (goal.numberedIn !== this.parts && !this.tell(goal)) return;
      const { part, selected, numberedIn } = goal;
      const { corePart } = this;
      // Of slides, it only tells where it has gone by itself, and not every core tells more of sheets. It may have been there and gone back.
      const arrive = (): void => {
        const hasTold = this.ledTo === undefined || this.corePart !== corePart;
        if (!this.map.docLayer?.sheets || !hasTold) this.corePart = numberedIn!.indexOf(part!);
      };
      // Where nobody answers, all would wait in vain.
      if (!app.socket!.delivery.hasAnswered) {
        arrive();
        return;
      }
      // By the order of what it tells: it may go elsewhere right after that.
      app.socket!.delivery.whenAnswered(arrive);
      // As long as nobody else is here, the numbers that we know are right.
      await waitForAnswer(this.map.isAlone ? untilAnswered() : untilTold());
      // Where several are selected, only the same list proves their numbers.
      const isThere = this.parts[this.corePart] === part && selected.length === 1;
      const isSame = goal.selected === selected && goal.numberedIn === numberedIn;
      if (isSame && (numberedIn === this.parts || isThere)) return;
    }
  }

  /** False when that part is gone. */
  private tell(goal: Place): boolean {
    const part = this.parts.indexOf(goal.part!);
    if (part < 0) {
      this.dropRest();
      return false;
    }
    goal.numberedIn = this.parts;
    this.ledTo = part;
    const selected = this.findAll(goal.selected);
    const messages = [
      `setclientpart part=${part}`,
      ...selected.filter((other) => other !== part).map((other) => `selectclientpart part=${other} how=1`),
      ...(selected.includes(part) ? [] : [`selectclientpart part=${part} how=0`]),
    ];
    // The user has pointed nowhere by that.
    for (const message of messages) app.socket!.delivery.sendAction(message);
    return true;
  }

  private begin(goal: Place): void {
    this.goals.push(goal);
    this.tellNext();
  }

  private end(goal: Place): void {
    if (!this.goals.includes(goal)) return;
    this.goals.splice(this.goals.indexOf(goal), 1);
    this.tellNext();
    if (!this.isUnderWay) this.onArrival();
  }

  /** What was done at a part that is gone, up to where the user has gone to another one. False when that was nothing. */
  private dropRest(): boolean {
    const lost = app.socket!.turns.drop(leadsToPart);
    if (lost.length > 0) this.map.fire('placegone', { lost });
    return lost.length > 0;
  }

  /** Where the user was going is uncertain now. The page keeps this like a click in vain, so what was typed since is offered. */
  private onOutage(): void {
    // The document is closed, and the next one has other parts.
    if (this.signal.aborted) return;
    app.socket!.turns.goAhead(() => app.socket!.sendMessage(`setclientpart part=${this.look().part}`));
  }

  /** While the document was away, the user may have gone elsewhere. */
  private onReturn(): void {
    const { place } = this;
    const last = this.goals.at(-1);
    // When the line was only silent, it still has its turn.
    const isThere = last ? app.socket!.turns.isTaken : this.parts[this.corePart] === place.part;
    if (this.isPartComing || (isThere && (last?.part ?? place.part) === place.part)) return;
    this.goals = [];
    this.lead(last?.part === place.part ? last! : place);
  }
}

/** Neither leads to another one, nor leaves the part as it is. */
function needsPart(message: OutgoingMessage): boolean {
  const isNothing = /^resetselection\b/.test(String(message)) || kindOf(message) === 'release';
  return !isNothing && !leadsToPart(message);
}
