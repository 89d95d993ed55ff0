import { isAnswered, untilAnswered, untilNewsIsHere } from '../channel/answers';
import { kindOf } from '../channel/message-kinds';
import { remindOfOutage } from '../channel/outage';
import type { OutgoingMessage } from '../channel/transport';
import type { DocumentMap } from '../map/map';
import { findPart, isSameList, type PartNames } from './find-part';

/** What the user sees of the slides or sheets. */
interface PartsInSight {
  names: PartNames;
  /** The one that is shown. */
  part: number;
  /** Those that are selected in the strip of slides. */
  selected: readonly number[];
}

interface Trip {
  /** Where the user is, in the list of that time. */
  goal: PartsInSight;
  /** The core has listed the parts anew since it was told those numbers, or has not heard them. */
  isOutdated: boolean;
  /** The core decides where it leads, and until it has told that, the user sees nothing of the slides or sheets. */
  isOpen?: boolean;
  /** The part where this was to happen is gone. */
  isVoid?: boolean;
}

/** The number that a part has by now; undefined where it is gone. */
export type PartNow = (part: number) => number | undefined;

/**
 * Keeps the core at the slide or sheet where the user is. The core hears numbers, which mean other parts when others have just
 * added, removed or moved some. So whatever has to do with them takes its turn, and is over when the core has told all that it
 * knew when it heard that. What the user does meanwhile waits:
 *
 * 1. `follow`: the user has gone to a part. When the core lists the parts anew meanwhile, it is told the number once more.
 * 2. `change`: the user adds, removes or moves parts, by the numbers of the list as it is then. The core goes where it likes.
 *
 * When the document was away, the core is led to the part in sight.
 */
export class WayToPart {
  /** The user is where the last one leads. */
  private trips: Trip[] = [];
  private isLost = false;
  /** Where the core is by its own word. */
  private toldPart = -1;
  private onNewList = (): void => {};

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

  /** The user has gone to another part or selected others, and the core was told. */
  follow(): void {
    this.lead({ goal: this.look(), isOutdated: this.map.isAway });
  }

  /** The user changes the list, and goes elsewhere by that if `isOpen`. Nothing comes of it when the part in sight is gone. */
  change(act: (partNow: PartNow, selected: number[]) => void, { isOpen = false } = {}): void {
    const { turns, delivery } = app.socket!;
    if (this.map.isAway) {
      remindOfOutage(this.map);
      return;
    }
    const origin = this.isPartComing ? this.trips.at(-1) : undefined;
    const trip: Trip = { goal: this.look(), isOutdated: false, isOpen };
    const run = async (): Promise<void> => {
      const partNow: PartNow = (part) => findPart(part, trip.goal.names, this.look().names);
      trip.isVoid = origin ? origin.isVoid === true : partNow(trip.goal.part) === undefined;
      if (trip.isVoid) {
        this.dropRest();
        return;
      }
      const { sentCount } = delivery;
      turns.goAhead(() => act(partNow, origin ? [this.toldPart] : this.findSelected(trip.goal)));
      if (!delivery.isMute && delivery.sentCount !== sentCount) await this.untilListed();
    };
    this.begin(trip);
    void turns.take(run).then((isDone) => {
      this.end(trip);
      if (!isDone) remindOfOutage(this.map);
    });
  }

  /** The core may also have left all as it was. */
  private async untilListed(): Promise<void> {
    const news = isAnswered(untilNewsIsHere());
    // What the core tells before its answer may be about somebody else's change.
    if (!this.map.isAlone) await isAnswered();
    await Promise.race([new Promise<void>((resolve) => (this.onNewList = resolve)), news]);
  }

  /** Where the user is in a list that the core has just told, and that is not in sight yet. */
  find(names: PartNames, toldPart: number): number {
    const seen = this.look();
    this.toldPart = toldPart;
    if (this.isLost) {
      this.isLost = false;
      this.trips = [];
      const part = findPart(seen.part, seen.names, names) ?? toldPart;
      if (part !== toldPart) this.lead({ goal: seen, isOutdated: true });
      return part;
    }
    if (!isSameList(names, seen.names)) {
      for (const trip of this.trips) trip.isOutdated = true;
      this.onNewList();
    }
    const { goal } = this;
    const part = goal && findPart(goal.part, goal.names, names);
    // The part is gone, and what is done from now on is meant for the one that is shown instead.
    if (goal && part === undefined)
      this.lead({ goal: { names, part: toldPart, selected: [toldPart] }, isOutdated: true });
    return part ?? toldPart;
  }

  /** Undefined where the core decides. */
  private get goal(): PartsInSight | undefined {
    return this.isPartComing ? undefined : this.trips.at(-1)?.goal;
  }

  /** The user has just added or deleted a part, and it is yet to be seen where that leads. */
  get isPartComing(): boolean {
    return this.trips.at(-1)?.isOpen === true;
  }

  /** The slides that are selected in the list in sight; undefined when the core knows them. */
  get selected(): number[] | undefined {
    return this.goal && this.findSelected(this.goal);
  }

  private findSelected({ names, selected }: PartsInSight): number[] {
    const now = this.look().names;
    return selected.flatMap((part) => findPart(part, names, now) ?? []);
  }

  private lead(trip: Trip): void {
    const { turns, delivery } = app.socket!;
    // Where nobody answers, all would wait in vain.
    if (delivery.isMute) return;
    const last = this.trips.at(-1);
    // Nothing was done on the way: one only leafs through.
    if (last && last.isOpen === undefined && !turns.isHolding) {
      Object.assign(last, trip);
      return;
    }
    this.begin(trip);
    // While the document is away, all waits anyway.
    if (this.map.isAway) void this.travel(trip);
    else void turns.take(() => this.travel(trip), needNotWait);
  }

  private async travel(trip: Trip): Promise<void> {
    // Several messages may lead there.
    await Promise.resolve();
    let heard: PartsInSight | undefined;
    while (trip.isOutdated || heard !== trip.goal) {
      if (trip.isOutdated && !this.tellAgain(trip)) break;
      heard = trip.goal;
      // As long as nobody else is here, the numbers that we know are right.
      await isAnswered(this.map.isAlone ? untilAnswered() : untilNewsIsHere());
    }
    this.end(trip);
  }

  private begin(trip: Trip): void {
    this.trips.push(trip);
    this.map.fire('partcoming', { isComing: this.isPartComing });
  }

  private end(trip: Trip): void {
    if (!this.trips.includes(trip)) return;
    this.trips.splice(this.trips.indexOf(trip), 1);
    this.map.fire('partcoming', { isComing: this.isPartComing });
    if (!this.isUnderWay) this.onArrival();
  }

  /** False when that part is gone. */
  private tellAgain(trip: Trip): boolean {
    const { names } = this.look();
    const { goal } = trip;
    const part = findPart(goal.part, goal.names, names);
    if (part === undefined) {
      this.dropRest();
      return false;
    }
    const selected = this.findSelected(goal);
    Object.assign(trip, { goal: { names, part, selected }, isOutdated: false });
    const { turns, delivery } = app.socket!;
    const messages = [
      `setclientpart part=${part}`,
      ...selected.filter((other) => other !== part).map((other) => `selectclientpart part=${other} how=1`),
      ...(selected.includes(part) ? [] : [`selectclientpart part=${part} how=0`]),
    ];
    for (const message of messages)
      if (this.map.isAway) delivery.sendAction(message);
      else turns.goAhead(() => app.socket!.sendMessage(message));
    return true;
  }

  /** What was done at a part that is gone, up to where the user has gone to another one. */
  private dropRest(): void {
    const lost = app.socket!.turns.drop((message) => /^setclientpart\b/.test(String(message)));
    if (lost.length > 0) this.map.fire('placegone', { lost });
  }

  /** The part that the waiting messages were for is uncertain now, so they must not count as typed where the caret was. */
  private onOutage(): void {
    if (!this.isUnderWay) return;
    app.socket!.turns.goAhead(() => app.socket!.sendMessage(`setclientpart part=${this.look().part}`));
  }

  /** What was under way has been given up, or nothing has waited for it. */
  private onReturn(): void {
    if (!this.isUnderWay) return;
    this.trips = [];
    this.lead({ goal: this.look(), isOutdated: true });
  }
}

/** Leads elsewhere, or does nothing to the part. */
function needNotWait(message: OutgoingMessage): boolean {
  return (
    /^(setclientpart|selectclientpart|resetselection)\b/.test(String(message)) ||
    kindOf(message) === 'release'
  );
}
