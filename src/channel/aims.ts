import type { DocumentMap } from '../map/map';
import { isEdit, leadsToPart, type MessageKind, targetOf, typingIn } from './message-kinds';
import type { OutgoingMessage } from './transport';

/** In the document's twips. In a text or a sheet, it goes from side to side. */
export interface Band {
  top: number;
  bottom: number;
  left?: number;
  right?: number;
}

const everything: Band = { top: -Infinity, bottom: Infinity };

/** Where somebody writes, some lines are painted anew with each letter. */
const usualEditTwips = 1200;
/** Nobody sees sooner what is new in the picture. */
export const reactionMs = 210;
const longestPaintingMs = 2000;

/**
 * Sees to it that the user hits what they saw. Only what points can miss: a click, or a number. Others may have moved things before
 * the core hears of it, or while nobody can have seen that yet. So what writes or changes something waits until the core has told
 * where the last pointing led; and if things were moved there, that has lost its place. On a slow line, the user's own changes do the
 * same: they click what they see, and not what will be there.
 *
 * Alone in a document, nothing waits.
 */
export class Aims {
  /** What looks different now. Whoever has pointed there before `untilMs` has yet to see that. */
  private changes: (Band & { untilMs: number })[] = [];
  /** Whoever has pointed anywhere before that has yet to see that something has moved. */
  private movedUntilMs = 0;
  /** Whether the last click has hit what the user saw. */
  hasHit = Promise.resolve(true);

  constructor(private readonly map: DocumentMap) {}

  listen(signal: AbortSignal): void {
    this.map.on('repainted', (band) => this.onPaint(band), signal);
    this.map.on('sightcomplete', () => this.onPicture(), signal);
    for (const news of ['cellsmoved', 'othersmoved'] as const) this.map.on(news, () => this.onMove(), signal);
  }

  private onPaint(band: Band): void {
    if (this.map.isAlone) return;
    this.remember(band, this.unseenUntilMs);
    if (this.map.docLayer?.docType !== 'text') return;
    const isLarge = band.bottom - band.top > usualEditTwips;
    // Below the user's own line break, there may be little to paint.
    if (isLarge || app.socket!.delivery.isUntold((action) => typingIn(action)?.text === '\n')) this.onMove();
  }

  /** What is painted anew may only read differently. This tells that something has moved. */
  private onMove(): void {
    if (!this.map.isAlone) this.movedUntilMs = this.unseenUntilMs;
  }

  /** Nobody sees what is new before it is painted. Where others change something all the time, the picture is hardly ever complete. */
  private get unseenUntilMs(): number {
    return Date.now() + (this.map.docLayer!.tileRequests.isComplete ? reactionMs : longestPaintingMs);
  }

  private onPicture(): void {
    const seenMs = Date.now() + reactionMs;
    for (const change of this.changes) change.untilMs = Math.min(change.untilMs, seenMs);
    this.movedUntilMs = Math.min(this.movedUntilMs, seenMs);
  }

  private remember(band: Band, untilMs: number): void {
    this.changes = [...this.changes.slice(-999), { ...band, untilMs }];
  }

  /** Whoever has pointed anywhere before that has meant what was there until now. */
  private loseAll(untilMs: number): void {
    this.remember(everything, untilMs);
    this.movedUntilMs = Math.max(this.movedUntilMs, untilMs);
  }

  /** Called right before something goes to the core that the user has done. */
  note(message: OutgoingMessage, kind: MessageKind): void {
    const target = targetOf(message);
    if (target === 'seen') this.follow(message);
    // Such as a paste: what was clicked before it had come means the old picture. A slide that one has just added has moved nothing.
    else if (kind === 'change' && target === 'caret') this.loseAll(Date.now());
    else if (leadsToPart(message)) this.startAnew();
  }

  /** While the document was away, others may have moved anything. */
  noteReturn(): void {
    if (!this.map.isAlone) this.loseAll(Date.now() + reactionMs);
  }

  /** The user has gone to another slide or sheet, or the connection is lost. */
  startAnew(): void {
    this.changes = [];
    this.hasHit = Promise.resolve(true);
  }

  private follow(message: OutgoingMessage): void {
    const { turns, delivery } = app.socket!;
    const { map } = this;
    const { actedMs } = turns;
    // A double click means what the first click of the two has hit.
    const isFirstRight = / count=[^1]/.test(String(message)) ? this.hasHit : true;
    if (this.hasMissed(message, actedMs)) {
      this.hasHit = Promise.resolve(false);
      map.fire('placegone', { lost: [] });
      return;
    }
    // Nobody moves anything, or nobody tells.
    if (map.isAlone || !delivery.hasAnswered) return;
    this.hasHit = this.untilLanded().then(() => !this.hasMissed(message, actedMs) && isFirstRight);
    this.holdEdits();
  }

  /** The same when others may have deleted the place where the user is. */
  doubt(isThere: Promise<boolean>): void {
    const { hasHit } = this;
    this.hasHit = isThere.then(async (isIt) => isIt && (await hasHit));
    // While the document is away, nothing is sent anyway.
    if (!this.map.isAway) this.holdEdits();
  }

  private holdEdits(): void {
    const { turns } = app.socket!;
    const { hasHit } = this;
    const check = async (signal: AbortSignal): Promise<void> => {
      if (!(await hasHit) && !signal.aborted) this.map.fire('placegone', { lost: turns.drop(leavesPlace) });
    };
    void turns.take(check, { passes: (next) => !isEdit(next), isEdit: false });
  }

  private hasMissed(message: OutgoingMessage, actedMs: number): boolean {
    const [place, x, y] = / x=(-?\d+) y=(-?\d+)/.exec(String(message)) ?? [];
    // A cell that is told by its address may be anywhere.
    return this.isUnseen(place ? { x: Number(x), y: Number(y) } : undefined, actedMs);
  }

  /** Things have moved there, and nobody can have seen that by then. The place is in twips; without one, it means anywhere. */
  isUnseen(place?: { x: number; y: number }, atMs = Date.now()): boolean {
    const isThere = ({ top, bottom, left = -Infinity, right = Infinity }: Band): boolean =>
      !place || (place.y >= top && place.y <= bottom && place.x >= left && place.x <= right);
    return atMs <= this.movedUntilMs && this.changes.some((band) => atMs <= band.untilMs && isThere(band));
  }

  /**
   * Until the core has told where the message has led that is about to be sent. It works in order: what moves later takes the
   * user's place along.
   */
  private async untilLanded(): Promise<void> {
    const told = new AbortController();
    await new Promise<void>((resolve) => {
      const onAnswer = (): void => {
        for (const news of ['caretplaced', 'corecell'] as const)
          this.map.on(news, () => resolve(), told.signal);
      };
      queueMicrotask(() => {
        const { delivery } = app.socket!;
        delivery.whenAnswered(onAnswer);
        // Who clicks where they are hears nothing new.
        delivery.whenTold(resolve);
      });
    });
    told.abort();
  }
}

/** Has nothing to do with where the user was. What one takes back was done there, and a new comment is about what is selected. */
function leavesPlace(message: OutgoingMessage): boolean {
  const isAboutPlace = /^vyn \.vyn:(Undo|Redo|InsertAnnotation)\b/.test(String(message));
  return targetOf(message) !== 'caret' && !isAboutPlace;
}
