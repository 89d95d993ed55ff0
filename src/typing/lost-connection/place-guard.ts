import type { Point } from '../../base/geometry';
import { isAnswered, untilNewsIsHere } from '../../channel/answers';
import { Aims } from '../../channel/aims';
import type { Actions } from '../../channel/delivery';
import { VYNKey } from '../../channel/key-codes';
import {
  isCopy,
  isEdit,
  isTyping,
  keyOf,
  kindOf,
  leadsElsewhere,
  leadsToPart,
  type MessageKind,
  targetOf,
  typingIn,
} from '../../channel/message-kinds';
import { remindOfOutage, tellLoss, tellMoved } from '../../channel/outage';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { TypedMessages } from '../typed-messages';
import { findPlace, type Place } from './caret-place';
import { CaretSearch } from './caret-search';
import { isInCells } from './cell-steps';
import { KeptText } from './kept-text';
import { TextOffer } from './text-offer';
import { showTyped } from './typed-summary';
import { type LostCells, TypedCells } from './typed-cells';
import { UnansweredText } from './unanswered-text';
import { UnsentWork } from './unsent-work';
import { WritingPlace } from './writing-place';

/** From the moment when the document is away until all that was typed is in it, or on offer. */
interface Gap {
  /** All that the core had to tell by then was here. */
  sinceMs: number;
  /** Where the caret was when one wrote in the line above a sheet, which is gone with the connection. */
  caretInLine: Point | undefined;
  /** What was typed since. */
  waiting: OutgoingMessage[];
  /**
   * What was typed after something that leads elsewhere, or did nothing. Undefined as long as there was no such thing, and empty
   * when nothing was typed since.
   */
  astray: OutgoingMessage[] | undefined;
  /** The user's last request to save. */
  save: string | undefined;
  /** What went with the connection. Undefined while that is only silent, and may go on. */
  loss: Loss | undefined;
}

interface Loss extends Actions {
  viewId: number;
  /** Who the page has been for the core on its way back since. */
  laterViewIds: Set<number>;
  /** Nobody else had the document open since the caret's place was certain. */
  isAlone: boolean;
  caret: CaretSearch;
  /** What was typed in a sheet. */
  cells: LostCells | undefined;
}

/** A core that still waits for the last connection by then may do so for minutes. */
const longestDoubtMs = 15_000;
/** Nobody opens a document, writes in it and leaves in less time. */
const shortestVisitMs = 20_000;

/**
 * Lets what the user writes go only where its place is proven. What has lost that is offered, whether the connection was gone, or others
 * have moved or deleted something there. When the connection goes for a while:
 *
 * 1. While the document is away, what is typed waits, and is shown at the caret. Nothing else can be done.
 * 2. When it is back, we look for the place of that. Until it is found, the document counts as away.
 * 3. Where the place is proven, the rest is typed there. Otherwise it is offered to the user, who knows where it belongs.
 */
export class PlaceGuard {
  private gap: Gap | undefined;
  /** We look for the user's place. Aborts when the connection is lost again. */
  private search: AbortController | undefined;
  /** Nobody else had the document open when the core told of that last. */
  private isAlone = true;
  /** Nor at any time since the caret's place was certain. */
  private wasAlone = true;
  /** Where the caret was for certain, when so many actions had been sent. */
  private certain: { place: Place | undefined; sentCount: number } | undefined;
  private readonly aims: Aims;
  private readonly offer: TextOffer;
  private readonly unanswered: UnansweredText;
  private readonly unsentWork: UnsentWork;
  private readonly kept: KeptText;
  private readonly writingPlace: WritingPlace;
  private readonly cells: TypedCells;

  constructor(
    private readonly map: DocumentMap,
    messages: TypedMessages,
  ) {
    this.offer = new TextOffer(map, messages);
    this.aims = new Aims(map);
    this.unanswered = new UnansweredText(map, this.offer.unsent);
    this.kept = new KeptText(map);
    this.unsentWork = new UnsentWork(
      map,
      () => this.hasUnsentWork || map.comments?.isAnyBegun === true,
      () => this.keepText(),
    );
    this.writingPlace = new WritingPlace(map, ({ typed, mayBeThere, hasGoneOn }) => {
      this.cells.forget();
      const { loss, waiting = [] } = this.gap ?? {};
      this.offer.add([...typed, ...(loss ? [] : waiting.splice(0))], { isPlaceTaken: true, mayBeThere });
      if (hasGoneOn) this.offer.end();
    });
    this.cells = new TypedCells(map, this.writingPlace);
  }

  listen(signal: AbortSignal): void {
    const { map } = this;
    this.writingPlace.listen(signal);
    this.cells.listen(signal);
    this.offer.unsent.listen(signal);
    this.unsentWork.listen(signal);
    this.aims.listen(signal);
    map.on('updateviewslist', () => this.onUsers(), signal);
    // What follows may be the title of a slide that was not added.
    map.on('outagereminder', ({ isAside }) => this.gap && !isAside && (this.gap.astray ??= []), signal);
    map.on('placegone', ({ lost }) => this.losePlace(lost), signal);
    map.on('linesilent', ({ isSilent }) => (isSilent ? this.open() : void this.onSign()), signal);
    map.on('docloaded', ({ status }) => (status ? void this.onReturn() : this.onLoss()), signal);
  }

  /** Who the page is for the core. */
  private get viewId(): number {
    return this.map.docLayer?.viewId ?? -1;
  }

  get isAway(): boolean {
    return this.gap !== undefined;
  }

  get hasLostPlace(): boolean {
    return this.offer.isOpen;
  }

  /** The core has yet to get something that the user wrote or changed. It would go with the page. */
  get hasUnsentWork(): boolean {
    const { delivery, turns } = app.socket!;
    const { waiting = [], astray = [], loss } = this.gap ?? {};
    return (
      turns.isEditing ||
      this.offer.unsent.offered !== '' ||
      [...waiting, ...astray].some(typingIn) ||
      [...(loss?.uncertain ?? []), ...delivery.uncertainActions].some(isEdit)
    );
  }

  /** For the next page, if this one goes before the core has all that was typed. */
  keepText(): void {
    const { delivery, turns } = app.socket!;
    const { waiting = [], astray = [], loss } = this.gap ?? {};
    const typed = [
      ...(loss ? missingIn(loss) : delivery.uncertainActions),
      ...turns.waiting,
      ...waiting,
      ...astray,
    ];
    this.kept.keep(this.offer.read(typed.filter((action) => kindOf(action) !== 'window')));
  }

  /** The core's caret is not where the user is: we still look for that place, or nobody knows it. */
  get isPlaceless(): boolean {
    return this.search !== undefined || this.offer.hidesCaret;
  }

  /** Asked about all that the user does before it is sent. True for what is not to be sent now. */
  holdBack(message: OutgoingMessage): boolean {
    const { offer } = this;
    const { turns, delivery } = app.socket!;
    this.unsentWork.watch();
    if (turns.holdBack(message)) {
      this.unanswered.watch();
      // Otherwise nobody would notice that the line is silent.
      delivery.ask();
      return true;
    }
    const isGone = !app.socket!.connected();
    // The browser tells a moment later that a connection is gone.
    if (isGone) this.onLoss();
    const kind = kindOf(message);
    // These windows are gone with it, and what is typed there may be a password.
    if (kind === 'window') {
      if (!isGone) this.note(message, kind);
      return isGone;
    }
    if (kind === 'typing' && offer.isCaretSeen) offer.end();
    if (kind === 'typing' && offer.isOpen) {
      offer.goOn(message);
      return true;
    }
    if (this.gap) {
      this.keep(this.gap, message, kind);
      return true;
    }
    const target = targetOf(message);
    if (offer.isOpen && target !== 'aside' && (leadsElsewhere(kind) || kind === 'format')) {
      const hasPlace = target !== 'caret' || (kind === 'move' && offer.showCaret());
      if (!hasPlace) {
        if (kind === 'move') offer.goOn(message);
        else offer.askForPlace();
        return true;
      }
      offer.end();
    }
    this.aims.note(message, kind);
    this.noteCaret();
    this.note(message, kind);
    this.unanswered.watch();
    return false;
  }

  private note(message: OutgoingMessage, kind: MessageKind): void {
    this.cells.note(message, kind);
    this.writingPlace.note(message, kind);
  }

  private onUsers(): void {
    this.isAlone = this.map.isAlone;
    this.wasAlone &&= this.isAlone;
  }

  /** Others have moved or deleted what the user meant. */
  private losePlace(lost: readonly OutgoingMessage[]): void {
    const save = lost.findLast((message) => kindOf(message) === 'save');
    this.offer.add(lost.filter(isTyping), { save: save && String(save), isPlaceTaken: true });
    // Nobody can offer that something was deleted.
    const isOffered = (message: OutgoingMessage): boolean =>
      this.offer.unsent.offered !== '' && isTyping(message) && !takesBack(message);
    const isMissed = (message: OutgoingMessage): boolean =>
      message !== save && kindOf(message) !== 'release' && !isOffered(message);
    if (lost.some(isMissed)) tellMoved(this.map);
  }

  private noteCaret(): void {
    const { isNewsCertain, sentCount } = app.socket!.delivery;
    if (!isNewsCertain) return;
    this.certain = { place: findPlace(this.map), sentCount };
    this.wasAlone = this.isAlone;
  }

  // ---- 1. The document is away ------------------------------------------------------------------------------

  private open(): Gap | undefined {
    if (this.gap || !this.map.docLoadedOnce) return this.gap;
    this.unanswered.end();
    this.gap = {
      sinceMs: app.socket!.delivery.toldMs,
      caretInLine: this.map.coreWindows.caretInLine,
      waiting: [],
      astray: undefined,
      save: undefined,
      loss: undefined,
    };
    this.showWaiting(this.gap);
    app.socket!.turns.giveUp();
    this.map.fire('documentaway', { isAway: true });
    return this.gap;
  }

  /** The line was only silent, and all that was sent arrives in its order. What waits belongs to where that leads. */
  private async onSign(): Promise<void> {
    const { gap } = this;
    // What others have done meanwhile comes first.
    await untilNewsIsHere();
    const hasPlace = await this.aims.landing;
    if (gap && gap === this.gap && !gap.loss) this.close(gap, hasPlace ? [] : undefined);
  }

  private onLoss(): void {
    this.search?.abort();
    this.search = undefined;
    const gap = this.open();
    if (!gap) return;
    if (gap.loss) {
      // What the page had begun to type again is typed from the start next time.
      this.cells.forget();
      this.writingPlace.end();
      gap.loss.laterViewIds.add(this.viewId);
      return;
    }
    gap.loss = this.takeLeave();
    gap.save ??= gap.loss.uncertain
      .findLast((action) => kindOf(action) === 'save')
      // If it has arrived after all, there is nothing left to save a second time.
      ?.replace('dontSaveIfUnmodified=0', 'dontSaveIfUnmodified=1');
    this.showWaiting(gap);
  }

  /** All that helps to find the place again. */
  private takeLeave(): Loss {
    const { map } = this;
    const { delivery } = app.socket!;
    this.noteCaret();
    const { place, sentCount = 0 } = this.certain ?? {};
    const agoCount = delivery.sentCount - sentCount;
    this.certain = undefined;
    const cells = this.cells.end();
    this.writingPlace.end();
    const actions = delivery.startAnew();
    this.aims.startAnew();
    if (actions.uncertain.some(isCopy)) map.clipboard?.copying.markOnlyHere();
    const caret = new CaretSearch(map, actions, place && { place, agoCount });
    return { ...actions, viewId: this.viewId, laterViewIds: new Set(), isAlone: this.wasAlone, caret, cells };
  }

  private keep(gap: Gap, message: OutgoingMessage, kind: MessageKind): void {
    if (kind === 'move' && this.offer.isOpen) this.offer.goOn(message);
    else if (kind === 'save') gap.save = String(message);
    else if (kind === 'typing' || (this.map.docLayer?.sheets && isInCells(message))) {
      (gap.astray ?? gap.waiting).push(message);
      this.showWaiting(gap);
    } else if (kind === 'move') (gap.astray ??= []).push(message);
    else if (kind !== 'release') remindOfOutage(this.map, { message });
  }

  private showWaiting({ waiting, astray = [], loss, caretInLine }: Gap): void {
    const sent = loss?.uncertain ?? app.socket!.delivery.uncertainActions;
    this.offer.unsent.showHeld(showTyped([...sent, ...waiting, ...astray]), caretInLine);
  }

  // ---- 2. It is back ----------------------------------------------------------------------------------------

  private async onReturn(): Promise<void> {
    const { gap, map } = this;
    this.offer.restore(this.kept.take());
    // Before the first click, we need to know whether the core gives answers.
    if (!gap) app.socket!.delivery.ask();
    if (!gap?.loss || this.search) return;
    const { loss } = gap;
    const search = new AbortController();
    const { signal } = search;
    this.search = search;
    // Asked anew each time: a laptop may sleep in the middle of the search.
    const isAlone = (): boolean => loss.isAlone && this.isAlone && Date.now() - gap.sinceMs < shortestVisitMs;
    let isCaretTold = false;
    map.on('caretplaced', () => (isCaretTold = true), signal);
    const isOver = (await isAnswered()) && (await this.isLastViewGone(loss, signal));
    if (signal.aborted) return;
    if (!isCaretTold) loss.caret.open();
    const rest = isOver ? await this.goBack(gap, loss, isAlone) : undefined;
    if (signal.aborted) return;
    search.abort();
    this.search = undefined;
    // Of a selected shape, only the frame is left where the core knows nobody who comes back.
    map.docLayer!.graphicSelection.clearUntold();
    this.close(gap, rest);
    if (loss.uncertain.some((action) => isEdit(action) && !isTyping(action))) tellLoss(this.map);
  }

  /**
   * What was said over the last connection may still arrive as long as the core has not noticed that it is gone. The page is
   * somebody else for it then, and the last one is still there.
   */
  private async isLastViewGone(
    { viewId, laterViewIds, uncertain, cells }: Loss,
    signal: AbortSignal,
  ): Promise<boolean> {
    const { map } = this;
    await untilNewsIsHere();
    if (uncertain.length === 0 && !cells) return true;
    const isThere = (): boolean =>
      [viewId, ...laterViewIds].some((id) => id !== this.viewId && map.hasInfoForView(id));
    const gone = new Promise<void>((resolve) => {
      if (!isThere()) resolve();
      map.on('updateviewslist', () => isThere() || resolve(), signal);
    });
    await Promise.race([gone, new Promise((resolve) => setTimeout(resolve, longestDoubtMs))]);
    return !isThere();
  }

  /** Returns what is still to be typed where the caret is then; undefined when its place is not proven. */
  private async goBack(
    { waiting }: Gap,
    { caret, cells, arrived, uncertain, viewId }: Loss,
    isAlone: () => boolean,
  ): Promise<OutgoingMessage[] | undefined> {
    if (cells) {
      const typed = { ...cells, steps: [...cells.steps, ...waiting] };
      const { length } = waiting;
      const hasPlace = await this.cells.typeAgain(typed, isAlone, (steps) => this.send(steps));
      // That has taken a moment, in which more may have been typed.
      waiting.splice(0, length);
      Object.assign(cells, typed);
      return hasPlace ? [] : undefined;
    }
    const { map } = this;
    const count = await caret.run({ isAlone, isKnown: this.viewId === viewId });
    if (count === undefined || !map.isPermissionEdit()) return undefined;
    app.socket!.delivery.remember([...arrived, ...uncertain.slice(0, count)]);
    return uncertain.slice(count).filter(isTyping);
  }

  // ---- 3. The rest is typed, or offered ---------------------------------------------------------------------

  private close({ waiting, astray, save, loss }: Gap, rest: OutgoingMessage[] | undefined): void {
    this.gap = undefined;
    this.offer.unsent.showHeld('');
    if (rest) this.send([...rest, ...waiting]);
    const unproven = rest ? [] : [...(loss ? missingIn(loss) : []), ...waiting];
    const lost = [...unproven, ...(astray ?? [])];
    const mayBeThere = !rest && (loss?.uncertain.some(isTyping) || loss?.cells?.isOpen === true);
    // Without a caret, there was no place to lose.
    const hadPlace = !loss || loss.cells || loss.caret.place;
    // The page has gone back to the user's slide by itself.
    if (lost.some((message) => !leadsToPart(message)) || (!rest && hadPlace))
      this.offer.add(lost, { save, mayBeThere, isPlaceTaken: !loss && !rest });
    else if (save) this.send([save]);
    // Nobody can offer that something was deleted.
    if (lost.some(takesBack)) tellLoss(this.map);
    this.unanswered.watch();
    if (loss) this.aims.noteReturn();
    this.map.fire('documentaway', { isAway: false });
    this.map.fire('userplace');
  }

  /** All of it was done before a paste that is under way now, and before what is on offer. */
  private send(messages: readonly OutgoingMessage[]): void {
    this.noteCaret();
    for (const message of messages) {
      this.note(message, kindOf(message));
      app.socket!.delivery.sendAction(String(message));
    }
  }
}

/** What was typed before and has to be typed again. */
function missingIn({ cells, uncertain }: Loss): readonly OutgoingMessage[] {
  return cells ? cells.steps.slice(cells.doneCount) : uncertain;
}

/** Escape does so in a cell: some cores have entered what was typed there, since the connection was lost. */
function takesBack(message: OutgoingMessage): boolean {
  const { before = 0, behind = 0 } = typingIn(message) ?? {};
  return before + behind > 0 || keyOf(message) === VYNKey.ESCAPE;
}
