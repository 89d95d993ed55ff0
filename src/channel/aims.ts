import { untilAnswered, untilTold } from './answers';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { hasOwnPlace, isEdit, kindOf, leadsToPart, placeIn, targetOf, typingIn } from './message-kinds';
import type { OutgoingMessage } from './transport';

/** In the document's twips. Without sides, it goes from one to the other. */
export interface Band {
  top: number;
  bottom: number;
  left?: number;
  right?: number;
}

/** Where somebody writes, some lines are painted anew with each letter. */
const usualEditTwips = 1200;
/** Two are higher than that. */
const lineTwips = 480;
/** Nobody sees sooner what is new in the picture. */
export const reactionMs = 210;
/** What the core tells within that time may come of the same change, as may the picture of it. */
export const togetherMs = 210;
/** All that the core tells of one deletion is here by then. */
export const deletionNewsMs = 50;
/** A picture that takes longer may never come. */
export const longestPaintingMs = 1000;
/** A finger rests for less before the core hears of it. */
const memoryMs = 5000;

interface News extends Band {
  toldMs: number;
  /** Nothing that was told up to then belongs to it. */
  sinceMs: number;
  /**
   * Who has moved it. A guess, as when much is painted anew, only counts without better news: some cores paint all between two places. When
   * the view has gone along, one still sees all of it where it was.
   */
  by?: 'others' | 'user' | 'guess' | 'view';
}

/** Not all news tell where. */
const anywhere: Band = { top: -Infinity, bottom: Infinity };
const nowhere: Band = { top: Infinity, bottom: Infinity };

/**
 * Sees to it that the user hits what they saw. Only what points can miss: a click, or the number of a row. When the core has told that
 * something has moved there, and nobody can have seen that yet, it has missed. It is sent all the same, but what then writes or changes
 * something waits until the core has told where it has led. After a miss, what has waited is offered, or comes to nothing.
 *
 * Nothing has missed without such news. Alone in a document, nothing waits, either, unless it was just away.
 */
export class Aims {
  /** What looks different since others were there, and the pictures that have come. */
  private changes: News[] = [];
  private pictures: News[] = [];
  /** Where something has moved. All else may only read differently. */
  private moves: News[] = [];
  /** What was told up to then belongs to nothing that comes now. A timer moves this on: on a busy page, it is as late as the news. */
  sinceMs = 0;
  /** Before that, one has not seen what one's own keys have moved. */
  private seenFromMs = 0;
  /** Tells, once the core has dealt with the last click, whether it has hit what the user saw. */
  private landing = Promise.resolve(true);

  constructor(private readonly map: DocumentMap) {}

  listen(signal: AbortSignal): void {
    this.map.on('repainted', (band) => this.onPaint(band), signal);
    this.map.on('picturecame', (band) => (this.pictures = this.remember(this.pictures, band)), signal);
    for (const news of ['cellsmoved', 'othersmoved'] as const)
      this.map.on(news, (band) => this.noteMove('others', band), signal);
    this.map.on('textmoved', ({ isFollowed }) => isFollowed && this.noteMove('view', nowhere), signal);
    this.map.on('caretplaced', (places) => this.onOwnCaret(places), signal);
    this.map.on('othersheets', () => (this.moves = []), signal);
  }

  /** Nothing moves, or is yet to be seen. */
  private isStill(atMs = Date.now()): boolean {
    return this.map.isAlone && atMs >= this.seenFromMs;
  }

  private onPaint(band: Band): void {
    if (this.isStill()) return;
    const { top, bottom } = band;
    const height = this.map.docLayer?.docType === 'text' ? bottom - top : 0;
    // A letter moves what follows it in its line. Other lines move as a whole, also for clicks beside the page.
    const place = height > lineTwips ? { top, bottom } : band;
    this.changes = this.remember(this.changes, place);
    const isOwnChange = (): boolean =>
      app.socket!.delivery.hasJustDone((action) => ['format', 'change'].includes(kindOf(action)));
    if (height > usualEditTwips && !isOwnChange()) this.noteMove('guess', place);
  }

  private onOwnCaret({ before, now }: MapEvents['caretplaced']): void {
    if (now <= before || this.map.docLayer?.docType !== 'text') return;
    const hasBrokenLine = app.socket!.delivery.hasJustDone((action) => typingIn(action)?.text === '\n');
    if (hasBrokenLine) this.noteMove('user', { top: before, bottom: Infinity });
  }

  private noteMove(by: News['by'], band: Band | void): void {
    if (!this.isStill()) this.moves = this.remember(this.moves, { ...(band ?? anywhere), by });
  }

  /** With what may still matter: a click is judged by what one had seen when one made it, and may wait for long. */
  private remember(news: readonly News[], band: Omit<News, 'toldMs' | 'sinceMs'>): News[] {
    const toldMs = Date.now();
    const oldestMs = app.socket!.turns.isTaken ? 0 : toldMs - memoryMs;
    setTimeout(() => (this.sinceMs = toldMs), togetherMs);
    return [
      ...news.slice(-999).filter((past) => past.toldMs > oldestMs),
      { ...band, toldMs, sinceMs: this.sinceMs },
    ];
  }

  /** The document was away. One sees what one's own keys have done when the core has told what came of all that has waited. */
  async distrustPicture(): Promise<void> {
    this.seenFromMs = Infinity;
    do await untilTold();
    while (app.socket!.turns.isTaken);
    this.seenFromMs = Date.now() + reactionMs;
  }

  get lastMoveMs(): number {
    return this.moves.at(-1)?.toldMs ?? 0;
  }

  /** Called right before something goes to the core that the user has done. What follows may have to wait for where that leads. */
  follow(message: OutgoingMessage): void {
    if (targetOf(message) === 'seen') this.followPointing(message);
    else if (leadsToPart(message)) this.startAnew();
  }

  /** The user has gone to another slide or sheet, or the connection is lost. */
  startAnew(): void {
    this.changes = [];
    this.landing = Promise.resolve(true);
  }

  private followPointing(message: OutgoingMessage): void {
    const { map } = this;
    const { turns, delivery } = app.socket!;
    const { actedMs } = turns;
    // A double click means what the first click of the two has hit.
    if (!/ count=[^1]/.test(String(message))) this.landing = Promise.resolve(true);
    // Nobody moves anything, or nobody tells.
    if (this.isStill(actedMs) || !delivery.hasAnswered) return;
    const sheets = map.docLayer?.sheets;
    // A cell that is told by its address may be anywhere.
    const place = placeIn(message) ?? sheets?.placeNamedIn(String(message));
    // The user's own formats may have changed how large rows are.
    const findOtherCell = sheets?.watchCellAt(placeIn(message));
    const writtenMs = turns.released ? actedMs : Date.now();
    const isThere = async (): Promise<boolean> => {
      // New sheets move no cells, but the core may tell of their sizes first.
      if (sheets && this.isUnseen(place, actedMs, writtenMs)) await untilAnswered();
      return !this.isUnseen(place, actedMs, writtenMs) && !(await findOtherCell?.());
    };
    this.doubt(this.untilLanded().then(isThere));
  }

  /** Until one knows whether the user's place is there, what writes or changes something waits. */
  doubt(answer: Promise<boolean>): void {
    const { turns } = app.socket!;
    const { landing: wasThere } = this;
    const landing = answer.then(async (isIt) => isIt && (await wasThere));
    this.landing = landing;
    const check = async (signal: AbortSignal): Promise<void> => {
      if (!(await landing) && !signal.aborted) this.map.fire('placegone', { lost: turns.drop(hasOwnPlace) });
    };
    // Until the user's place is found, nothing is sent anyway.
    if (!this.map.textInput.isCutOff)
      void turns.take(check, { passes: (next) => !isEdit(next), isEdit: false });
  }

  /**
   * Things have moved there, and nobody can have seen that by then. The place is in twips, as the document was when that was written down;
   * without one, it means anywhere.
   */
  isUnseen(place?: { x: number; y: number }, atMs = Date.now(), writtenMs = atMs): boolean {
    const spot = place ? { top: place.y, bottom: place.y, left: place.x, right: place.x } : anywhere;
    // One sees it when the next picture of that place has come.
    const seenMs = ({ toldMs }: News): number => {
      const picture = this.pictures.find((next) => next.toldMs >= toldMs && meets(next, spot));
      const shownMs = place ? (picture?.toldMs ?? Infinity) : toldMs;
      return Math.min(shownMs, toldMs + longestPaintingMs) + reactionMs;
    };
    const isMove = (change: News): boolean => {
      const moves = this.moves.filter((move) => areTogether(move, change));
      // The carets of others tell from where on all has moved.
      const told = moves.filter(({ by, bottom }) => by === 'others' && bottom === Infinity);
      const followed = moves.filter(({ by, toldMs }) => by === 'view' && toldMs <= writtenMs);
      const isFollowed = followed.length > 0 && followed.length >= told.length;
      const isSeen = ({ by }: News): boolean =>
        by !== 'user' && (isFollowed || (told.length > 0 && by === 'guess'));
      return moves.some((move) => meets(move, spot) && !isSeen(move));
    };
    return this.changes.some((change) => meets(change, spot) && atMs <= seenMs(change) && isMove(change));
  }

  /**
   * Until the core has told where the message has led that is about to be sent. It works in order: what moves later takes the
   * user's place along.
   */
  private async untilLanded(): Promise<void> {
    const told = new AbortController();
    await new Promise<void>((resolve) => {
      const { delivery } = app.socket!;
      // This question goes ahead of it, so what the core tells before the answer comes of something else.
      delivery.whenAnswered(() => {
        for (const news of ['caretplaced', 'corecell', 'coreshape'] as const)
          this.map.on(news, () => resolve(), told.signal);
      });
      // Who clicks where they are hears nothing new.
      queueMicrotask(() => delivery.whenTold(resolve));
    });
    told.abort();
  }
}

function meets(one: Band, other: Band): boolean {
  const reaches = (from: Band, to: Band): boolean =>
    from.top <= to.bottom && (from.left ?? -Infinity) <= (to.right ?? Infinity);
  return reaches(one, other) && reaches(other, one);
}

function areTogether(one: News, other: News): boolean {
  return Math.min(one.toldMs, other.toldMs) > Math.max(one.sinceMs, other.sinceMs);
}
