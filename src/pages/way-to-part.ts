import { waitForAnswer, untilAnswered, untilTold } from '../channel/answers';
import { longestNewsMs } from '../channel/delivery';
import { isEdit, isTyping, kindOf, leadsToPart } from '../channel/message-kinds';
import { remindOfOutage, tellAstray, tellMoved } from '../channel/outage';
import type { OutgoingMessage } from '../channel/transport';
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

/** Where the user is. */
interface Place {
  part: Part;
  selected: readonly Part[];
  /** The core has heard the numbers that they have in this list. */
  numberedIn?: readonly Part[];
}

interface Trip {
  /** Undefined until it is known which part that is: one that has just been added, or is next when one goes. */
  to?: Place | undefined;
  /** Which one is awaited. */
  next?: NextPart | undefined;
}

/** Which part is shown when the user has changed the list: one that they add, or where the core goes. */
export type NextPart = 'new' | 'neighbour';

interface Change {
  /** Which part it is about, by its number in the list in sight. Without one, it is about what is shown or selected. */
  at?: number | undefined;
  next?: NextPart | undefined;
}

/**
 * Keeps the core at the slide or sheet where the user is. The core hears numbers, which mean other parts when others have just
 * added, removed or moved some. So whatever has to do with them takes its turn, and what the user does meanwhile waits:
 *
 * 1. `follow`: the user has gone to a part. When the number has led the core to another one, it is told once more.
 * 2. `change`: the user adds, removes or moves parts, by the numbers of the list as it is then. Then the core is led to the part
 *    that is shown next.
 *
 * When the document was away, the core is led to the part in sight.
 */
export class WayToPart {
  /** The user is where the last one leads. */
  private trips: Trip[] = [];
  /** The connection was lost, and the core has not listed the parts since. Its next list counts even if it is as before. */
  isLost = false;
  /** As the core has told them last. */
  private parts: readonly Part[] = [];
  /** Where the core is by all that we know. The user may see another part already. */
  corePart = 0;
  private onNewList = (_shown: Part | undefined): void => {};

  constructor(
    private readonly map: DocumentMap,
    private readonly look: () => PartsInSight,
    signal: AbortSignal,
    private readonly onArrival = (): void => {},
  ) {
    map.on('docloaded', ({ status }) => (this.isLost ||= !status), signal);
    map.on('documentaway', ({ isAway }) => (isAway ? this.onOutage() : this.onReturn()), signal);
  }

  get isUnderWay(): boolean {
    return this.trips.length > 0;
  }

  /** The user has just added or deleted a part, and it is yet to be seen which one is next. */
  get isPartComing(): boolean {
    return this.isUnderWay && !this.trips.at(-1)!.to;
  }

  private tellNext(): void {
    this.map.fire('partcoming', { next: this.isPartComing ? this.trips.at(-1)!.next : undefined });
  }

  /** The slides that are selected in the list in sight; undefined when the core knows them. */
  get selected(): number[] | undefined {
    const place = this.trips.at(-1)?.to;
    return place && this.findAll(place.selected);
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

  /** Does something to a part that is in sight or selected. When others have deleted or hidden it, the user is told instead. */
  ifStillAt(part: Part | undefined, act: () => void): void {
    const { place } = this;
    if ([place.part, ...place.selected].includes(part!)) act();
    else tellMoved(this.map);
  }

  /** The user has gone to another part or selected others, and the core was told. */
  follow(): void {
    // What was typed before the document was away still has to be typed where the core is.
    if (this.map.isAway) return;
    const isTold = !app.socket!.turns.isHolding;
    this.lead({ ...this.place, ...(isTold && { numberedIn: this.parts }) });
  }

  /**
   * The user changes the list, and goes to the `next` part by that, if any. `act` gets the number that the part has by then. When
   * that part is gone, or the one where the user was, nothing comes of it, and the user is told.
   */
  change(act: (part: number, selected: number[]) => void, { at = -1, next }: Change = {}): void {
    const { turns } = app.socket!;
    if (this.map.isAway) {
      remindOfOutage(this.map);
      return;
    }
    const target = this.parts[at];
    // A part that has just been added is known before this has its turn.
    const origin = this.isPartComing ? this.trips.at(-1)! : { to: this.place };
    const trip: Trip = { ...(!next && origin), next };
    const run = async (): Promise<void> => {
      const before = this.parts;
      const now = before.indexOf(target!);
      const isTargetGone = now < 0 && at !== -1;
      const place = origin.to;
      const isPlaceGone = !place || !before.includes(place.part);
      // Who deletes one twice before another one is in sight does not mean that one.
      if (isPlaceGone || (isTargetGone && next !== 'neighbour')) {
        // What was done there since is void, too, and so is what was meant for the new part.
        const isRestVoid = isPlaceGone || next !== undefined;
        if (!isRestVoid || !this.dropRest()) tellMoved(this.map);
        if (isPlaceGone) await this.travel(Object.assign(trip, { to: this.place }));
        return;
      }
      if (!isTargetGone) turns.goAhead(() => act(now, this.findAll(place.selected)));
      const isOwnPart = (shown: Part): boolean => next === 'new' && !before.includes(shown);
      await this.untilListed(isOwnPart);
      if (next) await this.goOn(trip, before, place.part);
    };
    this.begin(trip);
    void turns.take(run).then((isDone) => {
      this.end(trip);
      if (!isDone) remindOfOutage(this.map);
    });
  }

  /** The core may also have left all as it was. */
  private async untilListed(isOwnPart: (shown: Part) => boolean): Promise<void> {
    const news = waitForAnswer(untilTold(longestNewsMs));
    // What the core tells before its answer may be about somebody else's change, unless it has led the user to a new part.
    let isOwnList = this.map.isAlone;
    if (!isOwnList) void waitForAnswer().then(() => (isOwnList = true));
    const list = new Promise<void>((resolve) => {
      this.onNewList = (shown) => {
        if (isOwnList || (shown && isOwnPart(shown))) resolve();
      };
    });
    await Promise.race([list, news]);
  }

  /** To the part that is shown next. A new one is right behind the one where it was added, if the core has not gone there by itself. */
  private async goOn(trip: Trip, before: readonly Part[], origin: Part): Promise<void> {
    const { parts } = this;
    const isNew = (place: number): boolean => parts[place] !== undefined && !before.includes(parts[place]);
    const behind = parts.indexOf(origin) + 1;
    const isBehind = trip.next === 'new' && !isNew(this.corePart) && isNew(behind);
    const shown = isBehind ? behind : this.corePart;
    const part = this.partAt(shown);
    trip.to = { part, selected: [part] };
    if (shown !== this.look().part && trip === this.trips.at(-1))
      this.map.setPart(shown, { isFromCore: true });
    if (shown !== this.corePart) await this.travel(trip);
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  /** The core has just told this list, which is not in sight yet. Returns where the user is in it. */
  onList(names: PartNames, corePart: number): number {
    this.corePart = corePart;
    const { place } = this;
    const wasLost = this.isLost;
    this.isLost = false;
    this.takeList(names, wasLost);
    if (wasLost) this.trips = [];
    const wanted = wasLost ? place.part : this.trips.at(-1)?.to?.part;
    if (!wanted) return corePart;
    const part = this.parts.indexOf(wanted);
    if (part < 0) {
      // What is done from now on is meant for the one that is shown instead.
      const shown = this.partAt(corePart);
      // The core works in order: what it has yet to answer came after that.
      const isAstray = (action: string): boolean => isEdit(action) && !isTyping(action);
      if (!wasLost && app.socket!.delivery.uncertainActions.some(isAstray)) tellAstray(this.map);
      this.lead({ part: shown, selected: [shown] });
      return corePart;
    }
    if (wasLost && part !== corePart) this.lead(place);
    return part;
  }

  private takeList(names: PartNames, wasLost: boolean): void {
    const { parts } = this;
    const before = parts.map(({ name }) => name);
    if (isSameList(names, before)) return;
    // Sheets may get other names. Of what has happened during an outage, only the names tell.
    const numberNow =
      wasLost || !this.map.docLayer?.sheets
        ? (part: number) => findPart(part, before, names)
        : findParts(before, names);
    const now: Part[] = names.map((name) => ({ name }));
    for (const [number, part] of parts.entries()) {
      const place = numberNow?.(number);
      if (place !== undefined) now[place] = Object.assign(part, now[place]);
    }
    this.parts = now;
    const gone = before.filter((_name, number) => !now.includes(parts[number]!));
    if (gone.length > 0 && !wasLost && !this.map.isAlone) this.map.fire('partsgone', { names: gone });
    this.onNewList(now[this.corePart]);
  }

  // ---- The way ----------------------------------------------------------------------------------------------

  private lead(place: Place): void {
    const { turns, delivery } = app.socket!;
    // Where nobody answers, all would wait in vain.
    if (delivery.isMute) return;
    const last = this.trips.at(-1);
    // Nothing was done on the way: one only leafs through.
    if (last?.to && !turns.isHolding) {
      last.to = place;
      return;
    }
    const trip = { to: place };
    this.begin(trip);
    // As long as nobody else is here, the number that the core has heard is right.
    const isSure = this.map.isAlone && place.numberedIn !== undefined;
    const passes = (next: OutgoingMessage): boolean => isSure || needNotWait(next);
    // While the document is away, all waits anyway.
    const travelling = this.map.isAway
      ? this.travel(trip).then(() => true)
      : turns.take(() => this.travel(trip), { passes, isEdit: false });
    void travelling.then((isDone) => isDone && this.end(trip));
  }

  /** Until the core is there for certain. */
  private async travel(trip: Trip): Promise<void> {
    // Several messages may lead there.
    await Promise.resolve();
    // After an outage, all begins anew.
    while (this.trips.includes(trip)) {
      const place = trip.to!;
      if (place.numberedIn !== this.parts && !this.tell(place)) return;
      const { part, selected, numberedIn } = place;
      const { corePart } = this;
      // Of slides, it only tells where it has gone by itself, and not every core tells more of sheets.
      const arrive = (): void => {
        const hasTold = this.map.docLayer?.sheets && this.corePart !== corePart;
        if (!hasTold) this.corePart = numberedIn!.indexOf(part);
      };
      // Where nobody answers, all would wait in vain.
      if (app.socket!.delivery.isMute) {
        arrive();
        return;
      }
      void waitForAnswer().then(arrive);
      // As long as nobody else is here, the numbers that we know are right.
      await waitForAnswer(this.map.isAlone ? untilAnswered() : untilTold());
      // Where several are selected, only the same list proves their numbers.
      const isThere = this.parts[this.corePart] === part && selected.length === 1;
      if (trip.to === place && (numberedIn === this.parts || isThere)) return;
    }
  }

  /** False when that part is gone. */
  private tell(place: Place): boolean {
    const part = this.parts.indexOf(place.part);
    if (part < 0) {
      this.dropRest();
      return false;
    }
    place.numberedIn = this.parts;
    const selected = this.findAll(place.selected);
    const messages = [
      `setclientpart part=${part}`,
      ...selected.filter((other) => other !== part).map((other) => `selectclientpart part=${other} how=1`),
      ...(selected.includes(part) ? [] : [`selectclientpart part=${part} how=0`]),
    ];
    // The user has pointed nowhere by that.
    for (const message of messages) app.socket!.delivery.sendAction(message);
    return true;
  }

  private begin(trip: Trip): void {
    this.trips.push(trip);
    this.tellNext();
  }

  private end(trip: Trip): void {
    if (!this.trips.includes(trip)) return;
    this.trips.splice(this.trips.indexOf(trip), 1);
    this.tellNext();
    if (!this.isUnderWay) this.onArrival();
  }

  /** What was done at a part that is gone, up to where the user has gone to another one. False when that was nothing. */
  private dropRest(): boolean {
    const lost = app.socket!.turns.drop(leadsToPart);
    if (lost.length > 0) this.map.fire('placegone', { lost });
    return lost.length > 0;
  }

  /** Where the user is going is uncertain now. The page keeps this like a click in vain, so what was typed since is offered. */
  private onOutage(): void {
    if (!this.isUnderWay) return;
    app.socket!.turns.goAhead(() => app.socket!.sendMessage(`setclientpart part=${this.look().part}`));
  }

  /** The core may still be on its way, and the user may have gone elsewhere meanwhile. */
  private onReturn(): void {
    const { place } = this;
    const last = this.trips.at(-1)?.to;
    if (!this.isUnderWay && this.parts[this.corePart] === place.part) return;
    this.trips = [];
    // To tell the core once more where it is would end what the user writes there.
    this.lead(last?.part === place.part ? last : place);
  }
}

/** Leads elsewhere, or does nothing to the part. */
function needNotWait(message: OutgoingMessage): boolean {
  return leadsToPart(message) || /^resetselection\b/.test(String(message)) || kindOf(message) === 'release';
}
