import { isAnswered, untilNewsIsHere } from '../../channel/answers';
import { kindOf, type MessageKind, typingIn } from '../../channel/message-kinds';
import { remindOfOutage } from '../../channel/outage';
import type { OutgoingMessage } from '../../channel/transport';
import type { Map } from '../../map/map';
import type { TypedMessages } from '../typed-messages';
import { findPlace, type Place } from './caret-place';
import { CaretSearch } from './caret-search';
import { isInCells, OpenCell, type TypedCells } from './open-cell';
import { ownWords } from './own-words';
import { TextOffer } from './text-offer';
import { showTyped } from './typed-summary';
import { UnansweredText } from './unanswered-text';

/** From the moment when the document is away until all that was typed is in it, or on offer. */
interface Gap {
  /** Since when nobody has heard of the core. */
  sinceMs: number;
  /** What was typed since. */
  waiting: OutgoingMessage[];
  /** What was typed after something that leads elsewhere, or did nothing. Undefined as long as there was no such thing. */
  astray: OutgoingMessage[] | undefined;
  /** The user's last request to save. */
  save: string | undefined;
  /** What went with the connection. Undefined while that is only silent, and may go on. */
  loss: Loss | undefined;
}

interface Loss {
  viewId: number | undefined;
  /** Nobody else had the document open. */
  isAlone: boolean;
  /** What was typed in a sheet. */
  cells: TypedCells | undefined;
  search: CaretSearch;
  arrived: string[];
  /** These were sent last, and perhaps have not arrived. */
  uncertain: string[];
}

/** A core that still waits for the last connection by then may do so for minutes. */
const longestDoubtMs = 15_000;
/** Nobody opens a document, writes in it and leaves in less time. */
const shortestVisitMs = 20_000;

/**
 * Keeps typing whole when the connection goes for a while:
 *
 * 1. While the document is away, what is typed waits, and is shown at the caret. Nothing else can be done.
 * 2. When it is back, we look for the place of that. Until it is found, the document counts as away.
 * 3. Where the place is proven, the rest is typed there. Otherwise it is offered to the user, who knows where it belongs.
 */
export class ConnectionGap {
  private gap: Gap | undefined;
  private readonly afterwards: (() => void)[] = [];
  /** Aborts when the connection is lost again. */
  private search: AbortController | undefined;
  /** Nobody else had the document open when the core told of that last. */
  private isAlone = true;
  /** Where the caret was for certain, when so many actions had arrived. */
  private settled: { place: Place | undefined; arrivedCount: number } | undefined;
  private isSending = false;
  /** When the core was last told to change more than letters. */
  private changedMs = 0;
  private readonly offer: TextOffer;
  private readonly unanswered: UnansweredText;
  private readonly cells: OpenCell;

  constructor(
    private readonly map: Map,
    messages: TypedMessages,
    abortComposition: () => void,
  ) {
    this.offer = new TextOffer(map, messages, {
      send: (message) => this.send([message]),
      onEnd: abortComposition,
    });
    this.unanswered = new UnansweredText(map, (typed) => {
      if (!this.gap) this.offer.unsent.showHeld(typed);
    });
    this.cells = new OpenCell(map);
  }

  listen(signal: AbortSignal): void {
    const { map } = this;
    this.cells.listen(signal);
    this.offer.unsent.listen(signal);
    app.socket!.delivery.holdBack = (message) => this.holdBack(message);
    app.socket!.turns.onHold = () => {
      this.unanswered.watch();
      // Otherwise nobody would notice that the line is silent.
      app.socket!.delivery.whenArrived(() => {});
    };
    map.on('updateviewslist', () => (this.isAlone = map.isAlone), signal);
    // What follows may be the title of a slide that was not added.
    map.on('outagereminder', () => this.gap && (this.gap.astray ??= []), signal);
    map.on('linesilent', ({ isSilent }) => (isSilent ? this.open() : this.onSign()), signal);
    map.on('docloaded', ({ status }) => (status ? void this.onReturn() : this.onLoss()), signal);
  }

  /** The caret has yet to come back to its place. */
  get isOpen(): boolean {
    return this.gap !== undefined;
  }

  /** We move the core's caret and select text to find the user's place. */
  get isFindingPlace(): boolean {
    return this.search !== undefined && !this.map.docLayer?.sheets;
  }

  /** Calls back once it has. */
  whenOver(callback: () => void): void {
    if (this.isOpen) this.afterwards.push(callback);
    else callback();
  }

  /** Sees all that the user does. True for what is not to be sent now. */
  private holdBack(message: OutgoingMessage): boolean {
    const { offer } = this;
    const isGone = !app.socket!.connected();
    const kind = this.kindHere(message);
    // The browser tells a moment later that a connection is gone.
    if (isGone) this.onLoss();
    // These windows are gone with it, and what is typed there may be a password.
    if (kind === 'window') return isGone;
    if (this.gap && !this.isSending) {
      this.keep(this.gap, message, kind);
      return true;
    }
    if (offer.isOpen && kind === 'typing') {
      offer.addTyping(message as string);
      return true;
    }
    if (offer.isOpen && (kind === 'move' || kind === 'change')) {
      // Who has not seen yet that the text has no place means a place in that text.
      if (offer.isBlind && !hasOwnPlace(message)) {
        if (kind === 'change') this.tellLoss();
        return true;
      }
      offer.end();
    }
    // It has waited for a paste, which has moved what stood there.
    if (kind === 'move' && isPointing(message) && app.socket!.turns.doneMs < this.changedMs) offer.add([]);
    if (kind === 'change') this.changedMs = Date.now();
    // That was on another slide or sheet.
    else if (String(message).startsWith('setclientpart ')) this.changedMs = 0;
    this.noteSettled();
    this.cells.note(message, kind);
    this.unanswered.watch();
    return false;
  }

  /** The line above a sheet is a window of the core, but one writes there as in the document. */
  private kindHere(message: OutgoingMessage): MessageKind {
    const kind = kindOf(message);
    // While the document is away, there is no other window to click at.
    const isLine = this.map.coreWindows.isFormulaTyped || (!app.socket!.connected() && isPress(message));
    if (kind !== 'window' || !isLine) return kind;
    if (typingIn(message)) return 'typing';
    return isPress(message) ? 'move' : 'release';
  }

  private noteSettled(): void {
    const { isNewsCertain, arrivedCount } = app.socket!.delivery;
    if (isNewsCertain) this.settled = { place: findPlace(this.map), arrivedCount };
  }

  // ---- 1. The document is away ------------------------------------------------------------------------------

  private open(): Gap | undefined {
    if (this.gap || !this.map.docLoadedOnce) return this.gap;
    this.unanswered.end();
    this.gap = { sinceMs: Date.now(), waiting: [], astray: undefined, save: undefined, loss: undefined };
    this.showWaiting(this.gap);
    app.socket!.turns.giveUp();
    this.map.fire('documentaway', { isAway: true });
    return this.gap;
  }

  /** The line was only silent, and all that was sent arrives in its order. */
  private onSign(): void {
    const { gap } = this;
    if (!gap || gap.loss) return;
    this.close(() => {
      this.send(gap.waiting);
      this.finish(gap);
    });
  }

  private onLoss(): void {
    this.search?.abort();
    this.search = undefined;
    const gap = this.open();
    if (!gap || gap.loss) return;
    const { map, isAlone } = this;
    this.noteSettled();
    const { delivery } = app.socket!;
    const start = this.settled?.place;
    const sinceStart = delivery.arrivedCount - (this.settled?.arrivedCount ?? 0);
    this.settled = undefined;
    const cells = this.cells.end();
    const { arrived, uncertain } = delivery.startAnew();
    if (uncertain.some((action) => /^vyn \.vyn:(Copy|Cut)$/.test(action)))
      map.clipboard?.copying.markOnlyHere();
    const isSelected = map.docLayer?.textSelections.text.empty() === false;
    const viewId = map.docLayer?.viewId;
    const search = new CaretSearch(map, {
      viewId,
      place: findPlace(map),
      // What is typed over others leaves no place to tell it by.
      words: isSelected ? undefined : ownWords({ arrived, uncertain }),
      uncertainCount: uncertain.length,
      start: start && { place: start, agoCount: sinceStart + uncertain.length },
    });
    gap.save ??= uncertain
      .findLast((action) => kindOf(action) === 'save')
      // If it has arrived after all, there is nothing left to save a second time.
      ?.replace('dontSaveIfUnmodified=0', 'dontSaveIfUnmodified=1');
    gap.loss = { viewId, isAlone, cells, search, arrived, uncertain };
    this.showWaiting(gap);
  }

  private keep(gap: Gap, message: OutgoingMessage, kind: MessageKind): void {
    if (kind === 'save') gap.save = String(message);
    else if (kind === 'typing' || (this.map.docLayer?.sheets && isInCells(message))) {
      (gap.astray ?? gap.waiting).push(message);
      this.showWaiting(gap);
    } else if (kind === 'move') (gap.astray ??= []).push(message);
    else if (kind !== 'release') remindOfOutage(this.map);
  }

  private showWaiting({ waiting, astray = [], loss }: Gap): void {
    const { uncertain } = loss ?? { uncertain: app.socket!.delivery.uncertainActions };
    this.offer.unsent.showHeld(showTyped([...uncertain, ...waiting, ...astray]));
  }

  /** `finish` sends or offers what was typed. */
  private close(finish: () => void): void {
    this.gap = undefined;
    this.offer.unsent.showHeld('');
    finish();
    this.map.fire('documentaway', { isAway: false });
    for (const callback of this.afterwards.splice(0)) callback();
  }

  // ---- 2. It is back ----------------------------------------------------------------------------------------

  private async onReturn(): Promise<void> {
    const { gap, map } = this;
    if (!gap?.loss || this.search) return;
    const { loss } = gap;
    const search = new AbortController();
    const { signal } = search;
    this.search = search;
    const isUnvisited = loss.isAlone && Date.now() - gap.sinceMs < shortestVisitMs;
    let isCaretTold = false;
    map.on('caretplaced', () => (isCaretTold = true), signal);
    const isOver = (await isAnswered()) && (await this.isLastViewGone(loss, signal));
    if (signal.aborted) return;
    const isAlone = isUnvisited && this.isAlone;
    if (!isCaretTold) loss.search.open();
    const finish = loss.cells
      ? await this.typeInCells(gap, loss.cells, isAlone, isOver, signal)
      : await this.findText(gap, loss, isAlone, isOver);
    if (signal.aborted) return;
    search.abort();
    this.search = undefined;
    // Of a selected shape, only the frame is left where the core knows nobody who comes back.
    map.docLayer!.graphicSelection.clearUntold();
    this.close(finish);
    if (loss.uncertain.some(isLost)) this.tellLoss();
  }

  private tellLoss(): void {
    this.map.uiManager.showSnackbar(_('The last steps before the document was away may be missing.'));
  }

  /**
   * What was said over the last connection may still arrive as long as the core has not noticed that it is gone. The page is
   * somebody else for it then, and the last one is still there.
   */
  private async isLastViewGone({ viewId, uncertain, cells }: Loss, signal: AbortSignal): Promise<boolean> {
    const { map } = this;
    await untilNewsIsHere();
    if (uncertain.length === 0 && !cells) return true;
    const isThere = (): boolean => map.docLayer!.viewId !== viewId && map.hasInfoForView(viewId!);
    const gone = new Promise<void>((resolve) => {
      if (!isThere()) resolve();
      map.on('updateviewslist', () => isThere() || resolve(), signal);
    });
    await Promise.race([gone, new Promise((resolve) => setTimeout(resolve, longestDoubtMs))]);
    return !isThere();
  }

  // ---- 3. The rest is typed, or offered ---------------------------------------------------------------------

  private async findText(
    gap: Gap,
    { search, arrived, uncertain }: Loss,
    isAlone: boolean,
    isOver: boolean,
  ): Promise<() => void> {
    const count = isOver ? await search.run(isAlone) : undefined;
    return () => {
      const isTyping = (message: OutgoingMessage): boolean => kindOf(message) === 'typing';
      if (count === undefined || !this.map.isPermissionEdit()) {
        const left = [...uncertain, ...gap.waiting];
        this.finish(gap, left.length > 0 || search.hadPlace ? left : undefined);
        return;
      }
      app.socket!.delivery.remember([...arrived, ...uncertain.slice(0, count)]);
      this.send([...uncertain.slice(count).filter(isTyping), ...gap.waiting]);
      this.finish(gap);
    };
  }

  private async typeInCells(
    gap: Gap,
    cells: TypedCells,
    isAlone: boolean,
    isOver: boolean,
    signal: AbortSignal,
  ): Promise<() => void> {
    const typed = { ...cells, steps: [...cells.steps, ...gap.waiting] };
    const left = isOver
      ? await this.cells.typeAgain(typed, isAlone, signal, (messages) => this.send(messages))
      : typed.steps.slice(typed.doneCount);
    return () => {
      // That has taken a moment.
      const more = gap.waiting.slice(typed.steps.length - cells.steps.length);
      if (!left) this.send(more);
      this.finish(gap, left && [...left, ...more]);
    };
  }

  /** `left` when that has no proven place. */
  private finish({ astray, save, loss }: Gap, left?: OutgoingMessage[]): void {
    const mayBeThere = left !== undefined && loss!.uncertain.some((action) => kindOf(action) === 'typing');
    if (left || astray?.length) this.offer.add([...(left ?? []), ...(astray ?? [])], { save, mayBeThere });
    else if (save) this.send([save]);
  }

  /** All of it was done before a paste that is under way now. */
  private send(messages: readonly OutgoingMessage[]): void {
    const { socket } = app;
    this.isSending = true;
    socket!.turns.goAhead(() => messages.forEach((message) => socket!.sendMessage(message)));
    this.isSending = false;
  }
}

/** Means what is at some place of the picture. */
function isPointing(message: OutgoingMessage): boolean {
  return /^(mouse|selecttext) /.test(String(message));
}

/** Puts the caret where it does not matter where it was, or is about a whole slide or sheet, or a comment. */
function hasOwnPlace(message: OutgoingMessage): boolean {
  return /^((window)?mouse|setclientpart|vyn \.vyn:(GoToCell|Name|Remove|Insert|Show|Hide|\w+Page|\w*(Annotation|Comment)\w*))\b/.test(
    String(message),
  );
}

/** Of a button or a key in a window that the core paints. */
function isPress(message: OutgoingMessage): boolean {
  return /^window(mouse .*type=buttondown|key .*type=input)/.test(String(message));
}

/** The document lacks something without it that nobody repeats. */
function isLost(action: string): boolean {
  return ['format', 'change'].includes(kindOf(action));
}
