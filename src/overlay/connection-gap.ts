import type { Map } from '../map/map';
import { CaretSearch, findPlace, type LastSeen, type Place } from './caret-search';
import { HeldText } from './held-text';
import { untilAnswered } from './nearby-text';
import { isTyping, typedBy } from './typed-history';
import type { TextReceiver } from './typing';

const longestWaitMs = 5000;

/** Shows text that the core does not have. */
export interface TextNotice {
  /** It waits for the document; empty when nothing does. */
  showHeld(text: string): void;
  /** Nobody but the user knows where it belongs. */
  showOffer(text: string): void;
  /** The user writes on elsewhere, and the text stays on offer. */
  keepOffer(): void;
}

interface Gap {
  held: HeldText;
  last: LastSeen;
  /** The document is back, but its caret is not where it was. */
  isStranded: boolean;
}

/**
 * Keeps typing whole when the connection goes for a while. What is typed then is held. Once the document is back, we find
 * out what the core got of the last letters and whether its caret is where it was; only then the rest is sent.
 */
export class ConnectionGap implements TextReceiver {
  private gap: Gap | undefined;
  /** Where the user had the caret last. */
  private place: Place | undefined;
  /** The core may still tell where we have put the caret ourselves. */
  private isCaretOurs = false;
  /** The caret when all actions had arrived, and how many those were. */
  private settled: { place: Place | undefined; arrivedCount: number } | undefined;
  private returning: AbortController | undefined;
  private readonly caretSearch: CaretSearch;

  /** `pauseTyping` tells how many characters of a composition are in the document already. */
  constructor(
    private readonly map: Map,
    private readonly core: TextReceiver,
    private readonly notice: TextNotice,
    private readonly pauseTyping: () => number,
    signal: AbortSignal,
  ) {
    this.caretSearch = new CaretSearch(map);
    map.on('caretplaced', () => this.notePlace(), signal);
    map.on('docloaded', ({ status }) => (status ? this.onReturn() : this.onLoss()), signal);
  }

  // ---- What is typed ----------------------------------------------------------------------------------------

  text(text: string): void {
    this.findReceiver().text(text);
  }

  lineBreak(withShift: boolean): void {
    this.findReceiver().lineBreak(withShift);
  }

  deletion(before: number, after: number): void {
    this.findReceiver().deletion(before, after);
  }

  private findReceiver(): TextReceiver {
    const { delivery } = app.socket!;
    const isConnected = app.socket!.connected();
    // The browser tells a moment later that a connection is gone.
    if (!isConnected) this.onLoss();
    // Who has put the caret elsewhere meanwhile writes there.
    if (this.gap?.isStranded && delivery.hasActions) this.resume();
    // Behind something else that waits, typed text waits in its turn.
    if (this.gap && !(isConnected && delivery.isHoldingBack)) return this.gap.held;
    if (delivery.isSettled) this.settled = { place: this.place, arrivedCount: delivery.arrivedCount };
    return this.core;
  }

  /** The user has decided to write where the caret is now, whatever becomes of the stranded text. */
  resume(): void {
    if (!this.gap?.isStranded) return;
    this.notice.keepOffer();
    this.pauseTyping();
    this.endGap();
  }

  private notePlace(): void {
    if (!this.gap && !this.isCaretOurs) this.place = findPlace(this.map);
  }

  // ---- The connection ---------------------------------------------------------------------------------------

  private onLoss(): void {
    this.returning?.abort();
    this.returning = undefined;
    if (this.gap?.isStranded || !this.map._docLoadedOnce) return;
    this.gap ??= this.startGap();
    const { delivery } = app.socket!;
    const waiting = delivery.release();
    this.gap.held.take(waiting);
    delivery.holdBack(waiting.filter(isCommand));
  }

  private startGap(): Gap {
    const { map, notice } = this;
    const { delivery } = app.socket!;
    const isSettledPlaceKnown = this.settled?.arrivedCount === delivery.arrivedCount;
    const place = map._isCursorVisible ? this.place : undefined;
    const gap: Gap = {
      held: new HeldText(map, this.pauseTyping(), (text) => {
        if (gap.isStranded) notice.showOffer(text);
        // The last letters from before are not in the picture of the document yet.
        else notice.showHeld(text && typedBy(gap.last.actions.uncertain.filter(isTyping)) + text);
      }),
      last: {
        place,
        placeBefore: delivery.isSettled ? place : isSettledPlaceKnown ? this.settled?.place : undefined,
        actions: delivery.startAnew(),
      },
      isStranded: false,
    };
    this.settled = undefined;
    return gap;
  }

  private onReturn(): void {
    if (!this.gap || this.gap.isStranded || this.returning) return;
    this.returning = new AbortController();
    void this.bridge(this.gap, this.returning.signal);
  }

  /** Stays unfinished when the connection goes again. */
  private async bridge(gap: Gap, signal: AbortSignal): Promise<void> {
    const isCaretKnown = await this.waitForCaret(gap, signal);
    if (signal.aborted) return;
    const arrivedCount = isCaretKnown ? await this.caretSearch.countArrived(gap.last) : undefined;
    if (signal.aborted) return;
    if (arrivedCount === undefined) this.strand(gap);
    else this.goOn(gap, arrivedCount);
  }

  /** False when there is none, or the core does not tell. What the user does must not wait for ever. */
  private async waitForCaret({ last }: Gap, signal: AbortSignal): Promise<boolean> {
    if (!last.place) return false;
    const told = new Promise<void>((resolve) => this.map.on('caretplaced', resolve, signal));
    const isTold = Promise.all([untilAnswered(), told]).then(() => true);
    const isTooLate = new Promise<false>((resolve) => setTimeout(() => resolve(false), longestWaitMs));
    return Promise.race([isTold, isTooLate]);
  }

  private goOn({ held, last }: Gap, arrivedCount: number): void {
    const { arrived, uncertain } = last.actions;
    const { delivery } = app.socket!;
    const waiting = delivery.release();
    this.endGap();
    delivery.remember([...arrived, ...uncertain.slice(0, arrivedCount)]);
    send(uncertain.slice(arrivedCount));
    held.giveTo(this.core);
    send(waiting);
  }

  /** The user has to say where the text belongs. Until then, all that is typed stays with it. */
  private strand(gap: Gap): void {
    const { held, last } = gap;
    const lost = typedBy(last.actions.uncertain.filter(isTyping));
    if (held.isEmpty && !lost) {
      this.goOn(gap, last.actions.uncertain.length);
      return;
    }
    gap.isStranded = true;
    this.notice.showHeld('');
    held.putBefore(lost);
    const waiting = app.socket!.delivery.release();
    const click = waiting.findIndex((message) => message.startsWith('mouse type=buttondown'));
    const beforeClick = click < 0 ? waiting : waiting.splice(0, click);
    held.take(beforeClick);
    // Keys would do something else in another place.
    send(beforeClick.filter(isCommand));
    if (click < 0) return;
    this.resume();
    send(waiting);
  }

  private endGap(): void {
    this.gap = undefined;
    this.returning?.abort();
    this.returning = undefined;
    this.notice.showHeld('');
    this.isCaretOurs = true;
    app.socket!.delivery.whenArrived(() => (this.isCaretOurs = false));
  }
}

function isCommand(message: string): boolean {
  return /^(vyn|save) /.test(message);
}

function send(messages: string[]): void {
  for (const message of messages) app.socket!.sendMessage(message);
}
