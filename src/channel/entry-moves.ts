import { longestPaintingMs, reactionMs } from './aims';
import { untilTold } from './answers';
import type { Delivery } from './delivery';
import { kindOf, placeIn, targetOf } from './message-kinds';
import type { OutgoingMessage } from './transport';
import type { Turns } from './turns';
import type { DocumentMap } from '../map/map';

const entry = /^dialogevent .*"cmd": "(set|value)", .*"type": "spinfield"\}$/;

/** In twips. */
interface Move {
  top: number;
  by: number;
  /** Who clicks up to then means what they saw before. */
  seenMs: number;
}

/**
 * A number that one enters beside a text, such as the space above a title, moves what stands below. Who clicks there before they can see that
 * means the text that they saw: the click waits until the core has told how far that has moved, and goes along.
 */
export class EntryMoves {
  private last: Move | undefined;
  /** From then on, the caret moves for other reasons. */
  private end = new AbortController();

  constructor(
    private readonly map: DocumentMap,
    private readonly turns: Turns,
    private readonly delivery: Delivery,
  ) {}

  /** Hears of all that has been sent. */
  note(message: OutgoingMessage): void {
    if (entry.test(String(message))) this.follow();
    else if (['typing', 'move', 'format', 'change'].includes(kindOf(message))) this.end.abort();
  }

  private follow(): void {
    const { map, turns, delivery } = this;
    this.end.abort();
    // A core that answers nothing would keep the click waiting.
    if (!map.docLayer?.isText() || !delivery.hasAnswered) return;
    const end = (this.end = new AbortController());
    const move: Move = (this.last = { top: Infinity, by: 0, seenMs: Infinity });
    const earlierCount = delivery.sentCount - 1;
    const onCaret = ({ before, now }: { before: number; now: number }): void => {
      // On a slow line, it still tells where a click before that has led.
      if (delivery.arrivedCount < earlierCount) return;
      move.top = Math.min(move.top, before);
      move.by += now - before;
    };
    map.on('caretplaced', onCaret, end.signal);
    const seen = new AbortController();
    const onPicture = ({ bottom }: { bottom: number }): void => {
      if (bottom <= move.top) return;
      move.seenMs = Date.now() + reactionMs;
      seen.abort();
    };
    map.on('picturecame', onPicture, seen.signal);
    const told = untilTold().then(() => {
      end.abort();
      setTimeout(() => seen.abort(), longestPaintingMs);
      move.seenMs = Math.min(move.seenMs, Date.now() + longestPaintingMs);
    });
    void turns.take(() => told, {
      passes: (next) => targetOf(next) !== 'seen',
      isEdit: false,
      isPause: true,
    });
  }

  /** The same message, for where that is now. */
  aim(message: OutgoingMessage): OutgoingMessage {
    const { last: move, turns } = this;
    if (!move || turns.actedMs > move.seenMs || !/^(mouse|selecttext) /.test(String(message))) return message;
    const { y } = placeIn(message)!;
    return y < move.top ? message : String(message).replace(/ y=[-\d.]+/, ` y=${y + move.by}`);
  }
}
