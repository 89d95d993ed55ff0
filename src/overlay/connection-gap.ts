import type { Map } from '../map/map';
import { CaretSearch, findPlace, type LastSeen, type Place } from './caret-search';
import { HeldText } from './held-text';
import { isTyping, typedBy } from './typed-history';
import type { TextReceiver } from './typing';

/** A core that has not shown the caret by then shows none. */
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
    // The browser tells a moment later that a connection is gone.
    if (!app.socket!.connected()) this.onLoss();
    // Who has put the caret elsewhere meanwhile writes there.
    if (delivery.hasActions) this.resume();
    if (this.gap) return this.gap.held;
    if (delivery.isSettled)
      this.settled = { place: findPlace(this.map), arrivedCount: delivery.arrivedCount };
    return this.core;
  }

  /** From now on the user writes where the caret is, whatever becomes of the held text. */
  resume(): void {
    if (!this.gap) return;
    this.strand(this.gap);
    this.notice.keepOffer();
    this.pauseTyping();
    this.endGap();
  }

  // ---- The connection ---------------------------------------------------------------------------------------

  private onLoss(): void {
    const { map, notice } = this;
    this.returning?.abort();
    this.returning = undefined;
    if (this.gap || !map._docLoadedOnce) return;
    const { delivery } = app.socket!;
    const isSettledPlaceKnown = this.settled?.arrivedCount === delivery.arrivedCount;
    const place = findPlace(map);
    const gap: Gap = {
      held: new HeldText(map, this.pauseTyping(), (text) =>
        gap.isStranded ? notice.showOffer(text) : notice.showHeld(text),
      ),
      last: {
        place,
        placeBefore: delivery.isSettled ? place : isSettledPlaceKnown ? this.settled?.place : undefined,
        actions: delivery.startAnew(),
      },
      isStranded: false,
    };
    this.gap = gap;
  }

  private onReturn(): void {
    if (!this.gap || this.gap.isStranded || this.returning) return;
    this.returning = new AbortController();
    void this.bridge(this.gap, this.returning.signal);
  }

  /** Stays unfinished when the connection goes again. */
  private async bridge(gap: Gap, signal: AbortSignal): Promise<void> {
    const { delivery } = app.socket!;
    const caret = new Promise<void>((resolve) => this.map.on('caretplaced', resolve, signal));
    await new Promise<void>((resolve) => delivery.whenArrived(resolve));
    const tooLong = new Promise((resolve) => setTimeout(resolve, longestWaitMs));
    if (this.map._isCursorVisible) await Promise.race([caret, tooLong]);
    if (signal.aborted) return;
    const { held, last } = gap;
    const isNothingOpen = held.isEmpty && last.actions.uncertain.length === 0;
    const arrivedCount = isNothingOpen ? 0 : await this.caretSearch.countArrived(last, signal);
    if (signal.aborted) return;
    if (delivery.hasActions) this.resume();
    else if (arrivedCount === undefined) this.strand(gap);
    else this.goOn(gap, arrivedCount);
  }

  private goOn({ held, last }: Gap, arrivedCount: number): void {
    const { arrived, uncertain } = last.actions;
    this.endGap();
    app.socket!.delivery.remember([...arrived, ...uncertain.slice(0, arrivedCount)]);
    for (const message of uncertain.slice(arrivedCount)) app.socket!.sendMessage(message);
    held.giveTo(this.core);
  }

  /** The user has to say where the text belongs. Until then, all that follows stays with it. */
  private strand(gap: Gap): void {
    if (gap.isStranded) return;
    gap.isStranded = true;
    this.notice.showHeld('');
    gap.held.putBefore(typedBy(gap.last.actions.uncertain.filter(isTyping)));
    if (gap.held.isEmpty) this.endGap();
  }

  private endGap(): void {
    this.gap = undefined;
    this.returning?.abort();
    this.returning = undefined;
    this.notice.showHeld('');
  }
}
