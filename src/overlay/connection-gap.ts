import { isAction } from '../channel/delivery';
import type { OutgoingMessage } from '../channel/transport';
import type { Map } from '../map/map';
import { findPlace, searchCaret, type LastSeen, type Place } from './caret-search';
import { deletesMore, isTyping, typedBy } from './typed-history';
import type { TypedMessages } from './typed-messages';
import { UnsentText } from './unsent-text';

/** From the loss of the connection until the caret is found in the document that is back. */
interface Gap {
  last: LastSeen;
  /** What the user has done since. */
  waiting: OutgoingMessage[];
}

/**
 * Keeps typing whole when the connection goes for a while. The steps stand here in their order:
 *
 * 1. The connection is lost. What is typed from now on waits, and is shown at the caret.
 * 2. The document is back. All that the user does waits, while we look how much the core got of the last letters and
 *    where its caret is now.
 * 3. The caret is found: what did not arrive is sent again, then what has waited. Or it is not: the text is offered to
 *    the user, who puts the caret where it belongs. Until then, what is typed is added to it.
 */
export class ConnectionGap {
  private gap: Gap | undefined;
  /** Aborts when the connection is lost again. */
  private search: AbortController | undefined;
  /** What is typed belongs to the text on offer. */
  private isOffering = false;
  /** Where the caret was when all actions had arrived, and how many those were. */
  private settled: { place: Place | undefined; arrivedCount: number } | undefined;
  private readonly unsent: UnsentText;

  constructor(
    private readonly map: Map,
    messages: TypedMessages,
    private readonly abortComposition: () => void,
  ) {
    this.unsent = new UnsentText(map, messages, () => this.endOffer());
  }

  listen(signal: AbortSignal): void {
    app.socket!.delivery.holdBack = (message) => this.holdBack(message);
    this.map.on('docloaded', ({ status }) => (status ? void this.onReturn() : this.onLoss()), signal);
    signal.addEventListener('abort', () => this.unsent.close());
  }

  /** Sees all that the user does. True for what is not to be sent now. */
  private holdBack(message: OutgoingMessage): boolean {
    const isAway = !app.socket!.connected();
    // The browser tells a moment later that a connection is gone.
    if (isAway) this.onLoss();
    // The windows that the core paints are gone for good, and what is typed there may be a password.
    if (isAway && isForWindow(message)) return true;
    if (this.gap) return this.keep(this.gap, message, isAway);
    if (!this.isOffering) {
      this.noteSettled();
      return false;
    }
    if (isTyping(message)) {
      this.unsent.offered = typedBy([message], this.unsent.offered);
      return true;
    }
    // Who puts the caret elsewhere goes on there, and the text stays on offer.
    if (isAction(message)) this.endOffer();
    return false;
  }

  // ---- 1. The connection is lost ----------------------------------------------------------------------------

  private onLoss(): void {
    this.search?.abort();
    this.search = undefined;
    if (this.gap || this.isOffering || !this.map._docLoadedOnce) return;
    const { delivery } = app.socket!;
    this.noteSettled();
    const placeBefore = this.settled?.arrivedCount === delivery.arrivedCount ? this.settled.place : undefined;
    const last = { place: findPlace(this.map), placeBefore, actions: delivery.startAnew() };
    this.settled = undefined;
    this.gap = { last, waiting: [] };
  }

  private keep({ last, waiting }: Gap, message: OutgoingMessage, isAway: boolean): boolean {
    const { arrived, uncertain } = last.actions;
    if (isAway) {
      if (!isTyping(message)) return false;
      // Of the document's own text, nobody sees what would go.
      if (deletesMore(message, typedBy([...arrived, ...uncertain, ...waiting.filter(isAction)]))) return true;
    }
    waiting.push(message);
    // The last letters from before are not in the picture of the document yet.
    if (waiting.some(isTyping)) this.unsent.showHeld(typedBy([...uncertain, ...waiting].filter(isTyping)));
    return true;
  }

  private noteSettled(): void {
    const { isSettled, arrivedCount } = app.socket!.delivery;
    if (isSettled) this.settled = { place: findPlace(this.map), arrivedCount };
  }

  // ---- 2. The document is back ------------------------------------------------------------------------------

  private async onReturn(): Promise<void> {
    const { gap } = this;
    if (!gap || this.search) return;
    const search = new AbortController();
    this.search = search;
    const arrivedCount = await searchCaret(this.map, gap.last, search.signal);
    if (search.signal.aborted) return;
    this.search = undefined;
    this.gap = undefined;
    this.unsent.showHeld('');
    if (arrivedCount === undefined) this.offer(gap);
    else this.sendRest(gap, arrivedCount);
  }

  // ---- 3. The rest is sent, or offered ----------------------------------------------------------------------

  private sendRest({ last, waiting }: Gap, arrivedCount: number): void {
    const { arrived, uncertain } = last.actions;
    app.socket!.delivery.remember([...arrived, ...uncertain.slice(0, arrivedCount)]);
    send([...uncertain.slice(arrivedCount), ...waiting]);
    // The core has yet to tell where the search has left the caret.
    this.settled = undefined;
  }

  private offer(gap: Gap): void {
    const { uncertain } = gap.last.actions;
    const nextAction = gap.waiting.find(isAction);
    // Without typed text, or when the user has put the caret somewhere before it, everything has its place.
    if (!uncertain.some(isTyping) && (!nextAction || !isTyping(nextAction))) {
      this.sendRest(gap, uncertain.length);
      return;
    }
    // What follows a click has its place.
    const click = gap.waiting.findIndex((message) => String(message).startsWith('mouse type=buttondown'));
    const placeless = click < 0 ? gap.waiting : gap.waiting.slice(0, click);
    this.unsent.offered += typedBy([...uncertain, ...placeless].filter(isTyping));
    this.isOffering = click < 0 && this.unsent.offered !== '';
    // Keys would do something else in another place.
    send(placeless.filter(isCommand));
    if (click >= 0) send(gap.waiting.slice(click));
  }

  private endOffer(): void {
    if (!this.isOffering) return;
    this.isOffering = false;
    this.abortComposition();
  }
}

function isForWindow(message: OutgoingMessage): boolean {
  return /^(windowkey|(textinput|removetextcontext) id=[^0])/.test(String(message));
}

function isCommand(message: OutgoingMessage): boolean {
  return /^(vyn|save) /.test(String(message));
}

function send(messages: OutgoingMessage[]): void {
  for (const message of messages) app.socket!.sendMessage(message);
}
