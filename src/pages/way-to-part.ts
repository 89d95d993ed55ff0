import { isAnswered, untilAnswered, untilNewsIsHere } from '../channel/answers';
import { kindOf } from '../channel/message-kinds';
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
  /** Where the user has gone, in the list of that time. */
  goal: PartsInSight;
  /** The core has listed the parts anew since it was told those numbers. */
  isOutdated: boolean;
}

/**
 * Leads the core to the slide or sheet where the user is. The core hears a number, which means another part when others have
 * just added, removed or moved some. So it counts as under way until it has told all that it knew when it heard that:
 *
 * 1. What the user does meanwhile waits.
 * 2. When it has listed the parts anew, we find ours by its name, and tell its number once more.
 * 3. Wherever it says that it is, the user stays.
 *
 * When the document was away, the core is led to the part in sight.
 */
export class WayToPart {
  /** The user is where the last one leads. What was done on the way waits for those before. */
  private trips: Trip[] = [];
  private isLost = false;
  /** Where the core is by its own word. */
  private toldPart = -1;

  constructor(
    private readonly map: DocumentMap,
    private readonly look: () => PartsInSight,
    signal: AbortSignal,
    private readonly onArrival = (): void => {},
  ) {
    map.on('docloaded', ({ status }) => (this.isLost ||= !status), signal);
    map.on('documentaway', ({ isAway }) => isAway && this.onOutage(), signal);
  }

  get isUnderWay(): boolean {
    return this.trips.length > 0;
  }

  /** The user has gone to another part or selected others, and the core was told. */
  follow(): void {
    this.lead({ goal: this.look(), isOutdated: false });
  }

  /** Where the user is in a list that the core has just told, and that is not in sight yet. */
  find(names: PartNames, toldPart: number): number {
    const seen = this.look();
    // After an outage, it may be any.
    this.toldPart = this.isLost ? -1 : toldPart;
    if (this.isLost) {
      this.isLost = false;
      this.trips = [];
      const part = findPart(seen.part, seen.names, names) ?? toldPart;
      if (part !== toldPart) this.lead({ goal: seen, isOutdated: true });
      return part;
    }
    const goal = this.trips.at(-1)?.goal;
    if (!goal) return toldPart;
    if (!isSameList(names, seen.names)) for (const trip of this.trips) trip.isOutdated = true;
    const part = findPart(goal.part, goal.names, names, toldPart);
    // The part is gone. One without a name is still to come.
    if (part === undefined && goal.names[goal.part])
      this.lead({ goal: { names, part: toldPart, selected: [toldPart] }, isOutdated: true });
    return part ?? toldPart;
  }

  /** The slides that are selected in the list in sight; undefined when the core knows them. */
  get selected(): number[] | undefined {
    const goal = this.trips.at(-1)?.goal;
    return goal && this.findSelected(goal);
  }

  private findSelected({ names, selected }: PartsInSight): number[] {
    const now = this.look().names;
    return selected.flatMap((part) => findPart(part, names, now, this.toldPart) ?? []);
  }

  private lead(trip: Trip): void {
    const { turns, delivery } = app.socket!;
    // Where nobody answers, all would wait in vain.
    if (delivery.isMute) return;
    const last = this.trips.at(-1);
    // Nothing was done on the way: one only leafs through.
    if (last && !turns.isHolding) {
      Object.assign(last, trip);
      return;
    }
    this.trips.push(trip);
    // While the document is away, all waits anyway.
    if (this.map.isAway) void this.travel(trip);
    else void turns.take(() => this.travel(trip), needNotWait);
  }

  private async travel(trip: Trip): Promise<void> {
    // Several messages may lead there.
    await Promise.resolve();
    let heard: PartsInSight | undefined;
    while (trip.isOutdated || heard !== trip.goal) {
      const { names, part } = trip.goal;
      // The core lists a new part when it has made it.
      const isListed = names[part] !== '' || heard === trip.goal;
      if (trip.isOutdated && isListed && !this.tellAgain(trip)) break;
      heard = trip.goal;
      // As long as nobody else is here, the numbers that we know are right, except for new parts.
      await isAnswered(this.map.isAlone && names[part] ? untilAnswered() : untilNewsIsHere());
    }
    if (!this.trips.includes(trip)) return;
    this.trips.splice(this.trips.indexOf(trip), 1);
    if (!this.isUnderWay) this.onArrival();
  }

  /** False when that part is gone, and with it what was done there. */
  private tellAgain(trip: Trip): boolean {
    const { names } = this.look();
    const part = findPart(trip.goal.part, trip.goal.names, names, this.toldPart);
    if (part === undefined) {
      app.socket!.turns.drop(leadsOn);
      return false;
    }
    const selected = this.findSelected(trip.goal);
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

  /** The part that the waiting messages were for is uncertain now, so they must not count as typed where the caret was. */
  private onOutage(): void {
    if (this.isUnderWay)
      app.socket!.turns.goAhead(() => app.socket!.sendMessage(`setclientpart part=${this.look().part}`));
  }
}

/** What follows is for another part. */
function leadsOn(message: OutgoingMessage): boolean {
  return /^(setclientpart|vyn \.vyn:InsertPage)\b/.test(String(message));
}

/** Leads elsewhere, or does nothing to the part. */
function needNotWait(message: OutgoingMessage): boolean {
  return (
    /^(setclientpart|selectclientpart|resetselection)\b/.test(String(message)) ||
    kindOf(message) === 'release'
  );
}
