import { untilTold } from '../../channel/answers';
import { Aims, reactionMs } from '../../channel/aims';
import { VYNKey } from '../../channel/key-codes';
import {
  hasOwnPlace,
  isCopy,
  isEdit,
  isTyping,
  keyOf,
  kindOf,
  leadsToPart,
  targetOf,
} from '../../channel/message-kinds';
import { remindOfOutage, tellLoss, tellMoved } from '../../channel/notices';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import type { TypedMessages } from '../typed-messages';
import { cellsIn, isInCells, isStep } from './cell-steps';
import { LostPlace } from './lost-place';
import { meaningOf } from './pointed-cells';
import { TextOffer } from './text-offer';
import { TypedCells } from './typed-cells';
import { listTyped, showTyped } from './typed-text';
import { UnsentWork } from './unsent-work';
import { WritingPlace } from './writing-place';

/**
 * All that the user does goes through here, and what they write only where its place is proven. What has lost that is offered, whether the
 * connection was gone, or others have moved or deleted something there. As long as the line is only silent, all waits in its order, as on a
 * slow one.
 */
export class ActionGate {
  /** The line is silent, the connection is lost, or we look for the user's place. */
  isAway = false;
  /** From the moment when the connection is lost until all that was typed is in the document, or on offer. */
  private lost: LostPlace | undefined;
  private endSilence = (): void => {};
  /** When something was not done that may have led elsewhere. What is typed next may be for there, such as the title of a new slide. */
  private refusedMs = 0;
  /** We look for the user's place. Aborts when the connection is lost again. */
  private search: AbortController | undefined;
  /** Until when others had the document open, too. */
  private othersMs = 0;
  readonly aims: Aims;
  readonly offer: TextOffer;
  readonly unsentWork: UnsentWork;
  private readonly writingPlace: WritingPlace;
  private readonly cells: TypedCells;

  constructor(
    private readonly map: DocumentMap,
    messages: TypedMessages,
  ) {
    this.aims = new Aims(map);
    this.writingPlace = new WritingPlace(map, this.aims, (typed, mayBeThere) => {
      this.cells.forget();
      this.offer.add(typed, { isPlaceTaken: true, mayBeThere });
      const { sheets, slides } = map.docLayer!;
      // The user has gone on to another one.
      if ((sheets ?? slides)!.way.isUnderWay) this.offer.end();
    });
    this.cells = new TypedCells(map, this.writingPlace, (steps) => this.send(steps));
    this.offer = new TextOffer(map, messages);
    this.unsentWork = new UnsentWork(map, this.offer, () => this.lost);
  }

  listen(signal: AbortSignal): void {
    const { map } = this;
    this.writingPlace.listen(signal);
    this.cells.listen(signal);
    this.offer.listen(signal);
    this.unsentWork.listen(signal);
    this.aims.listen(signal);
    map.on('updateviewslist', () => this.onUsers(), signal);
    map.on('outagereminder', ({ isAside }) => this.onReminder(isAside), signal);
    map.on('placegone', ({ lost }) => this.onPlaceGone(lost), signal);
    map.on('linesilent', ({ isSilent }) => (isSilent ? this.onSilence() : this.endSilence()), signal);
    map.on('docloaded', ({ status }) => (status ? void this.onReturn() : this.onLoss()), signal);
  }

  /** The connection was lost, and the user's place is yet to be found. */
  get isCutOff(): boolean {
    return this.lost !== undefined;
  }

  /** The core's caret is not where the user is: we still look for that place, or nobody knows it. */
  get isPlaceless(): boolean {
    return this.search !== undefined || this.offer.hidesCaret;
  }

  /** What the user has done last waits for the document, or for its turn. */
  get hasGoneOn(): boolean {
    return this.unsentWork.list([]).some(isStep);
  }

  /** Asked about all that the user does before it is sent. True for what is not to be sent now. */
  holdBack(message: OutgoingMessage): boolean {
    const { turns, delivery } = app.socket!;
    if (kindOf(message) === 'move' && !turns.released) this.map.fire('placeleft');
    if (kindOf(message) !== 'release') this.unsentWork.watch();
    // Who has pressed it before the page knew has meant the document.
    if (this.lost && message === 'vyn .vyn:Undo' && !turns.released && this.takeBack(this.lost)) return true;
    if (!turns.released) this.offerIfRefused(message);
    if (turns.holdBack(message)) {
      // Otherwise nobody would notice that the line is silent.
      delivery.ask();
      return true;
    }
    const isGone = !app.socket!.connected();
    // The browser tells a moment later that a connection is gone.
    if (isGone) this.onLoss();
    // These windows are gone with it, and what is typed there may be a password.
    if (kindOf(message) === 'window') {
      if (!isGone) this.note(message);
      return isGone;
    }
    const steps = meaningOf(message, this.offer, this.map);
    if (steps.map((step) => this.keeps(step)).includes(true)) return true;
    this.aims.follow(message);
    this.map.fire('userstep', { message });
    for (const step of steps) this.noteText(step);
    return false;
  }

  /** It is on offer, waits for the document, or does nothing. */
  private keeps(message: OutgoingMessage): boolean {
    const { lost } = this;
    if (lost && targetOf(message) === 'aside') remindOfOutage(this.map, { message, isAside: true });
    else if (this.offer.takes(message)) return true;
    else if (lost) this.keepFor(lost, message);
    return lost !== undefined;
  }

  private note(message: OutgoingMessage): void {
    this.map.fire('userstep', { message });
    this.noteText(message);
  }

  private noteText(message: OutgoingMessage): void {
    this.cells.note(message);
    this.writingPlace.note(message);
  }

  private onUsers(): void {
    this.unsentWork.restore();
    if (!this.map.isAlone) this.othersMs = Infinity;
    else if (this.othersMs === Infinity) this.othersMs = Date.now();
  }

  /** Others have moved or deleted what the user meant. */
  private onPlaceGone(lost: readonly OutgoingMessage[]): void {
    const save = lost.findLast((message) => kindOf(message) === 'save');
    // While these waited for their turn, the offer has not heard of them.
    for (const message of lost) this.offer.note(message);
    this.offer.add(lost.filter(isTyping), { isPlaceTaken: true });
    this.offer.save ??= save?.toString();
    this.offer.saveIfDecided();
    // Nobody can offer that something was deleted.
    const isOffered = (message: OutgoingMessage): boolean =>
      this.offer.text !== '' && isTyping(message) && !deletesMore([message]);
    const isMissed = (message: OutgoingMessage): boolean =>
      message !== save && kindOf(message) !== 'release' && !isOffered(message);
    if (lost.some(isMissed)) tellMoved(this.map);
  }

  // ---- 1. The document is away ------------------------------------------------------------------------------

  /** All waits in its order, and is asked about again when the connection turns out to be lost. */
  private onSilence(): void {
    if (this.isAway || !this.map.docLoadedOnce) return;
    this.tellAway(true);
    const end = new Promise<void>((resolve) => {
      this.endSilence = () => {
        if (!this.lost) this.tellAway(false);
        resolve();
      };
    });
    // What has changed meanwhile comes first.
    const passes = (message: OutgoingMessage): boolean => this.offer.isOpen && isTyping(message);
    void app.socket!.turns.take(() => end.then(() => untilTold()), { passes, isEdit: false, isPause: true });
  }

  private onLoss(): void {
    this.search?.abort();
    this.search = undefined;
    if (!this.map.docLoadedOnce) return;
    this.tellAway(true);
    app.socket!.turns.giveUp();
    this.aims.startAnew();
    // What the page had begun to type again is typed from the start next time.
    if (this.lost) this.cells.forget();
    else this.takeLeave(new LostPlace(this.map, () => this.othersMs, this.cells));
    this.writingPlace.end();
  }

  private takeLeave(lost: LostPlace): void {
    this.lost = lost;
    if (lost.uncertain.some(isCopy)) this.map.clipboard?.copying.markOnlyHere();
    this.offer.save ??= lost.uncertain
      .findLast((action) => kindOf(action) === 'save')
      // If it has arrived after all, there is nothing left to save a second time.
      ?.replace('dontSaveIfUnmodified=0', 'dontSaveIfUnmodified=1');
  }

  private tellAway(isAway: boolean): void {
    if (isAway === this.isAway) return;
    this.isAway = isAway;
    this.map.fire('documentaway', { isAway });
    if (isAway) this.refusedMs = 0;
    else {
      void this.aims.distrustPicture();
      this.map.fire('userplace');
    }
  }

  private onReminder(isAside: boolean): void {
    if (this.isAway && !isAside) this.refusedMs = Date.now();
    // It has only waited for its turn until now.
    if (this.lost && app.socket!.turns.released) this.lost.hasLostStep = true;
  }

  private offerIfRefused(message: OutgoingMessage): void {
    const isNext = this.isAway ? this.refusedMs > 0 : Date.now() < this.refusedMs + reactionMs;
    if (isTyping(message) || hasOwnPlace(message)) this.refusedMs = 0;
    if (isNext && isTyping(message)) this.offerNext();
  }

  /** What follows has no proven place. */
  private offerNext(): void {
    const { turns } = app.socket!;
    const open = async (): Promise<void> => this.offer.add([]);
    void turns.take(open, { isEdit: false, isPause: true }).then((isDone) => (isDone ? undefined : open()));
  }

  private keepFor(lost: LostPlace, message: OutgoingMessage): void {
    const kind = kindOf(message);
    const goesOn = kind === 'typing' || (this.map.docLayer?.sheets && isInCells(message));
    if (kind === 'save') this.offer.save = String(message);
    // The page goes there by itself when the document is back.
    else if (leadsToPart(message)) this.refusedMs = Date.now();
    else if (goesOn) lost.waiting.push(message);
    else if (kind === 'move') {
      lost.hasLostStep ||= deletesMore([message]);
      this.offer.add([message]);
    } else if (kind !== 'release') remindOfOutage(this.map, { message });
  }

  /** What waits is in sight, so Undo takes back the last word of that, or the last cell that one has left. */
  private takeBack({ waiting }: LostPlace): boolean {
    const { map, offer, unsentWork } = this;
    const seen = offer.isOpen ? offer.text : listTyped(unsentWork.list());
    const [lastWord] = /\S*\s*$/.exec(offer.textHere)!;
    const count = Math.min([...lastWord].length, [...seen].length);
    if (count > 0) {
      map.textInput.abortComposition();
      return this.holdBack(`removetextcontext id=0 before=${count} after=0`);
    }
    const [last = [], next] = cellsIn(waiting).slice(-2);
    // While we look for the place, all that waits may be on its way.
    if (!map.docLayer?.sheets || offer.isOpen || this.search || next?.length !== 0) return false;
    waiting.splice(-last.length);
    return true;
  }

  // ---- 2. It is back ----------------------------------------------------------------------------------------

  private async onReturn(): Promise<void> {
    const { lost, map } = this;
    // Before the first click, we need to know whether the core gives answers.
    if (!lost) app.socket!.delivery.ask();
    if (!lost || this.search) return;
    const search = new AbortController();
    this.search = search;
    const rest = await lost.find(search.signal);
    if (search.signal.aborted) return;
    search.abort();
    this.search = undefined;
    // Of a selected shape, only the frame is left where the core knows nobody who comes back.
    map.docLayer!.graphicSelection.clearUntold();
    this.goOn(lost, rest);
  }

  // ---- 3. The rest is typed, or offered ---------------------------------------------------------------------

  private goOn(lost: LostPlace, rest: readonly OutgoingMessage[] | undefined): void {
    this.lost = undefined;
    if (rest) this.send([...rest, ...lost.waiting]);
    this.tellAway(false);
    const placeless = rest ? [] : [...lost.missing, ...lost.waiting];
    if (!rest && (lost.wasThere || placeless.some((message) => !leadsToPart(message))))
      this.offer.add(placeless, { mayBeThere: lost.mayBeThere, isPlaceTaken: false });
    this.offer.saveIfDecided();
    const isCommand = (action: string): boolean => isEdit(action) && !isTyping(action);
    // Nobody can offer that something was deleted, or what a command has done.
    if (lost.hasLostStep || deletesMore(placeless) || lost.uncertain.some(isCommand)) tellLoss(this.map);
  }

  /** All of it was done before a paste that is under way now, and before what is on offer. */
  private send(messages: readonly OutgoingMessage[]): void {
    for (const message of messages) {
      this.note(message);
      app.socket!.delivery.sendAction(String(message));
    }
  }
}

/** More than was typed right before. Escape does so in a cell: some cores have entered that, since the connection was lost. */
function deletesMore(messages: readonly OutgoingMessage[]): boolean {
  const hasLeft = messages.some((message) => keyOf(message) === VYNKey.ESCAPE);
  return hasLeft || cellsIn(messages).some((cell) => /[⌫⌦]/.test(showTyped(cell)));
}
