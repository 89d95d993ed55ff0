import { newsMs } from '../channel/delivery';

/** Where nobody answers, the core has heard of it by then. */
const longestWishMs = 3000;

/** The core has no name yet for one that the user has just made. It comes so many places behind one with a name. */
interface PartPlace {
  anchor: string | undefined;
  distance: number;
}

/**
 * The slide or sheet that the user has gone to, until the core is there. The core hears its number, which means another
 * one when others have added, removed or moved some meanwhile.
 */
export class PartWish {
  private sinceMs = Date.now();
  private isTold = false;

  private constructor(
    readonly part: number,
    private readonly place: PartPlace,
    /** The core may name this one and still go elsewhere, with what it is about to hear. */
    public isAmbiguous: boolean,
  ) {}

  static for(part: number, names: readonly string[], isAmbiguous = true): PartWish {
    const anchorPart = names.findLastIndex((name, index) => index <= part && name !== '');
    return new PartWish(part, { anchor: names[anchorPart], distance: part - anchorPart }, isAmbiguous);
  }

  /**
   * The same one in another list; undefined when it is gone. One that is still to come may be behind all of them. The core
   * goes there by itself, so it is the one that is told next and was not there before. `toldPart` is left out
   * where the core has forgotten the user, as it names any then.
   */
  among(names: readonly string[], namesBefore = names, toldPart?: number): PartWish | undefined {
    const { anchor, distance } = this.place;
    const isNewTold = toldPart !== undefined && !namesBefore.includes(names[toldPart]!);
    if (distance === 1 && isNewTold) return PartWish.for(toldPart, names);
    const anchorPart = anchor === undefined ? -1 : names.indexOf(anchor);
    const isGone = anchor !== undefined && anchorPart < 0;
    return isGone ? undefined : new PartWish(anchorPart + distance, this.place, true);
  }

  get isOver(): boolean {
    // A busy core takes its time.
    const answerMs = app.socket?.delivery.answerMs ?? 0;
    return this.isTold || Date.now() > this.sinceMs + Math.max(longestWishMs, answerMs + newsMs);
  }

  /** Call it when the core was told. The one that it names after that is where it is. */
  awaitNews(): void {
    const delivery = app.socket?.delivery;
    delivery?.whenArrived(() => {
      this.isAmbiguous = false;
      this.sinceMs = Date.now();
    });
    // A busy page reads the news late, but before the next answer.
    delivery?.whenNewsIsHere(() => delivery.whenArrived(() => (this.isTold = true)));
  }
}
