import type { DocumentMap } from '../map/map';
import { hasOwnPlace, kindOf } from './message-kinds';
import type { OutgoingMessage } from './transport';

/**
 * What may stand elsewhere now: all that is right of `x`, and what is between `top` and `bottom`. In the document's twips.
 */
export interface Shift {
  x?: number;
  top: number;
  bottom?: number;
}

interface Aim {
  message: OutgoingMessage;
  doneMs: number;
}

const highestLineTwips = 500;
/** Nobody sees sooner that something has moved. */
const reactionMs = 200;

/**
 * Sees to it that the user hits what they saw. Only what points can miss: a click, or a number. Others may have moved things before
 * the core hears of it, or while nobody can have seen that yet. So what writes or changes something waits until the core has told
 * where the last pointing led; and if things were moved there, that has lost its place.
 *
 * Alone in a document, nothing waits. On slides, nothing tells what has moved.
 */
export class Aims {
  private shifts: (Shift & { untilMs: number })[] = [];
  /** Whether the last one has hit what the user saw. */
  landing = Promise.resolve(true);

  constructor(
    private readonly map: DocumentMap,
    /** What waited for it, and all that follows, has no place. */
    private readonly onMiss: (lost: readonly OutgoingMessage[]) => void,
  ) {}

  /** Whoever has pointed somewhere before `untilMs` has meant what was there until now. */
  onShift(shift: Shift, untilMs = Date.now() + reactionMs): void {
    // A line that only reads differently has not moved.
    if ((shift.bottom ?? Infinity) - shift.top <= highestLineTwips) return;
    this.shifts = [...this.shifts.slice(-99), { ...shift, untilMs }];
  }

  /** The user has gone to another slide or sheet, or the connection is lost. */
  startAnew(): void {
    this.shifts = [];
    this.landing = Promise.resolve(true);
  }

  /** Called right before such a message goes to the core. */
  follow(message: OutgoingMessage): void {
    const { turns, delivery } = app.socket!;
    const { map } = this;
    const aim = { message, doneMs: turns.doneMs };
    const isSure = map.isAlone || !delivery.hasAnswered || map.isPresentationOrDrawing();
    if (this.hasMissed(aim)) this.onMiss([]);
    else if (!isSure) {
      const landing = untilTold().then(() => !this.hasMissed(aim));
      this.landing = landing;
      const check = async (): Promise<void> => {
        if (!(await landing)) this.onMiss(turns.drop(hasOwnPlace));
      };
      void turns.take(check, (next) => !['typing', 'format', 'change'].includes(kindOf(next)));
    }
  }

  private hasMissed({ message, doneMs }: Aim): boolean {
    const [x, y] = ['x', 'y'].map((name) => {
      const [, place] = new RegExp(` ${name}=(-?\\d+)`).exec(String(message)) ?? [];
      return place === undefined ? undefined : Number(place);
    });
    return this.shifts.some((shift) => {
      if (doneMs >= shift.untilMs) return false;
      // A cell that is told by its address.
      if (x === undefined || y === undefined) return true;
      return x >= (shift.x ?? Infinity) || (y >= shift.top && y <= (shift.bottom ?? Infinity));
    });
  }
}

/** Until the core has told what came of the message that is about to be sent. */
function untilTold(): Promise<void> {
  return new Promise((resolve) => queueMicrotask(() => app.socket!.delivery.whenTold(resolve)));
}
