import { type Command, isAction, isSave, isSwitch } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import type { Map } from '../../map/map';
import { CellJourney, type Journey, repeatable, unfinished } from './cell-journey';
import {
  findPlace,
  isInList,
  isPushed,
  isRecording,
  isSamePlace,
  type Place,
  withRelease,
} from './caret-place';
import { CaretSearch, type LastSeen } from './caret-search';
import { isBlind, withoutHeldText } from './held-text';
import { findDoubleClick, findOpenText, isDoubleClick, wasOpen } from './open-text';
import { withoutMark } from './moves-in-text';
import { findSheets, withSheetName, withSheetNumber } from './named-sheets';
import { isAnswered, pressKey, untilNewsIsHere } from './nearby-text';
import {
  countSteps,
  effectOf,
  isChange,
  isCommand,
  isObjectCommand,
  stepsOnOthers,
  withoutStepsOnOthers,
} from './object-steps';
import { type ObjectWork, SelectedObject, withoutSteps } from './selected-object';
import { hasLostCells, isForDialog, isLoss, repeatCommands } from './lost-commands';
import { showTyped, type TypedIn } from './typed-summary';
import {
  hasOwnPlace,
  isClick,
  isCopy,
  isFormat,
  isMove,
  isPaste,
  isPicture,
  isSelecting,
  isTyping,
  isUndoOrRedo,
  keyOf,
  opensDialog,
} from './typed-text';
import { TextOffer } from './text-offer';
import type { TypedMessages } from '../typed-messages';
import { findUndoneSteps, takeFirstSteps, withoutLastSteps, withoutOlderSteps } from './undone-steps';
import { UnansweredText } from './unanswered-text';
import { tellingCount } from './typed-history';
import { isUnshared, isUserKnown } from './witnesses';
import { isForWindow } from './written-formula';

/** From the loss of the connection until the caret is found in the document that is back. */
interface Gap {
  last: LastSeen;
  /** In sight by then. */
  part: number | undefined;
  caretSearch: CaretSearch;
  /** Take back an Undo of which nobody knows how far it has come. */
  redos: string[];
  /** In a sheet, the way back to the cell. */
  journey: Journey | undefined;
  /** Where nobody wrote, what was done to the selected object or the slide. */
  work: ObjectWork | undefined;
  /** Where somebody wrote, other commands that may not have arrived. */
  commands: Command[];
  /** Some of what was under way can't be done again. */
  hasLost: boolean;
  /** Among that was what would have moved the cells. */
  hasLostPlace: boolean;
  /** What the user has done since. */
  waiting: OutgoingMessage[];
  /** All from a click on, when its place will not be where it was. */
  placeless: OutgoingMessage[] | undefined;
  /** The document is back, and what has waited is being done there. */
  isRepeating?: boolean;
  /** Others may have moved the cells meanwhile, or an object may not be where the user has put it. */
  isUnsure?: boolean | undefined;
  /** The user was on another slide when the document came back, and the core is there. */
  isElsewhere?: boolean;
}

/**
 * Keeps typing whole when the connection goes for a while. The steps stand here in their order:
 *
 * 1. The connection is lost. All that the user does from now on waits in its order, and is shown at the caret.
 * 2. The document is back. We look how much the core got of the last letters and where its caret is now.
 * 3. The caret is found: what did not arrive is sent again, then what has waited. Or it is not: the text is offered to
 *    the user, who puts the caret where it belongs. Until then, what is typed is added to it.
 *
 * In the cells of a sheet, nothing has to be searched: see `CellJourney`.
 */
export class ConnectionGap {
  private gap: Gap | undefined;
  private readonly afterwards: (() => void)[] = [];
  /** Aborts when the connection is lost again. */
  private search: AbortController | undefined;
  /** Where all this was typed. */
  private typedIn: TypedIn = 'text';
  /** Where the caret was when all actions had arrived, and how many those were. */
  private settled:
    { place: Place | undefined; arrivedCount: number; isCertain: boolean; mayShift: boolean } | undefined;
  /** So many actions came before the last one that was done in a list. */
  private countBeforeListed = -Infinity;
  /** Where a text was opened last. */
  private openedPart: number | undefined;
  /** Nobody else had the document open when the core told of that last. */
  private wasAlone = true;
  /** What we are sending in the user's place, with its mark. */
  private repeated: OutgoingMessage | undefined;
  private readonly textOffer: TextOffer;
  private readonly unanswered: UnansweredText;
  readonly cells: CellJourney;
  readonly objects: SelectedObject;

  constructor(
    private readonly map: Map,
    messages: TypedMessages,
    abortComposition: () => void,
  ) {
    this.textOffer = new TextOffer(map, messages, {
      send: (message) => this.send([message]),
      onEnd: abortComposition,
    });
    this.unanswered = new UnansweredText(map, (typed) => {
      if (!this.gap) this.textOffer.unsent.showHeld(typed);
    });
    this.cells = new CellJourney(map);
    this.objects = new SelectedObject(map);
  }

  listen(signal: AbortSignal): void {
    this.cells.listen(signal);
    this.objects.listen(signal);
    this.textOffer.unsent.listen(signal);
    app.socket!.delivery.holdBack = (message) => this.holdBack(message);
    this.map.on('updateviewslist', () => (this.wasAlone = this.map.isAlone), signal);
    this.map.on('docloaded', ({ status }) => (status ? void this.onReturn() : this.onLoss()), signal);
  }

  /** The caret has yet to come back to its place. */
  get isOpen(): boolean {
    return this.gap !== undefined;
  }

  /** The document is back, and we move the core's caret and select text to find the user's place. */
  get isFindingPlace(): boolean {
    return this.search !== undefined && this.map.docLayer?.sheets === undefined;
  }

  /** Calls back once it has. */
  whenOver(callback: () => void): void {
    if (this.isOpen) this.afterwards.push(callback);
    else callback();
  }

  private get hasSlides(): boolean {
    return this.map.docLayer?.slides !== undefined;
  }

  /** Sees all that the user does. True for what is not to be sent now. */
  private holdBack(sent: OutgoingMessage): boolean {
    const message = this.repeated ?? this.cells.markMove(sent);
    const isAway = !app.socket!.connected();
    // The browser tells a moment later that a connection is gone.
    if (isAway) this.onLoss();
    // The windows that the core paints are gone for good, and what is typed there may be a password.
    if (isAway && isForWindow(message)) {
      // The line above a sheet goes on in a field of the page.
      if (this.map.coreWindows.isFormulaTyped) this.cells.noteInBar(message);
      return true;
    }
    if (this.gap) return this.keep(this.gap, message, isAway);
    if (!this.textOffer.isOpen) {
      this.noteSettled(message);
      this.cells.note(message);
      this.objects.note(message);
      if (isDoubleClick(message)) this.openedPart = this.map.docLayer?.selectedPart;
      this.unanswered.watch();
      return false;
    }
    if (isTyping(message)) {
      this.textOffer.addTyping(message, this.typedIn);
      return true;
    }
    if (this.textOffer.isBlind && this.isForCaret(message)) {
      this.tellLoss();
      return true;
    }
    if (!isAction(message) || isFormat(message)) return false;
    // Who writes on without a look at the page means a place in that text.
    const isFromCaret = (isMove(message) && !hasOwnPlace(message)) || changesCell(message);
    if (this.textOffer.isBlind && isFromCaret) return true;
    // On a slide without a caret, this key leads nowhere, and the next letters would be lost.
    if (isFromCaret && this.hasSlides && !findPlace(this.map)) return false;
    // Who puts the caret elsewhere goes on there, and the text stays on offer.
    if (isSwitch(message) && this.typedIn === 'cells' && !isAway) this.textOffer.endWhenSeen();
    else this.textOffer.end();
    if (!isAway) {
      this.cells.note(message);
      this.objects.note(message);
      return false;
    }
    this.onLoss();
    return this.keep(this.gap!, message, isAway);
  }

  /** Whether it would change whatever is where the caret has come to be, or the current cell. */
  private isForCaret(message: OutgoingMessage): boolean {
    if (isPaste(message)) return true;
    const isForSlide = this.hasSlides && !findPlace(this.map);
    const needsNone = isForSlide || isFormat(message) || isPicture(message) || isForDialog(String(message));
    return !needsNone && isLoss(message);
  }

  // ---- 1. The connection is lost ----------------------------------------------------------------------------

  private onLoss(): void {
    this.search?.abort();
    this.search = undefined;
    if ((this.gap && !this.gap.isRepeating) || !this.map.docLoadedOnce) return;
    this.unanswered.end();
    const { delivery } = app.socket!;
    const { arrivedCount, uncertainActions, uncertainCommands } = delivery;
    const isCopying =
      uncertainCommands.some(({ message }) => isCopy(message)) || uncertainActions.some(isCopy);
    if (isCopying) this.map.clipboard?.copying.onInterrupted();
    if (this.textOffer.hasText) {
      if (uncertainCommands.some(({ message }) => isLoss(message))) this.tellLoss();
      const { uncertain, uncertainSave } = delivery.startAnew();
      this.textOffer.addBefore(uncertain, this.typedIn);
      this.textOffer.keepSave(uncertainSave);
      this.textOffer.unsent.showHeld('');
      return;
    }
    this.textOffer.forget();
    const { map } = this;
    const caret = this.findLastCaret();
    const journey = this.cells.end();
    const seen = journey ? undefined : this.objects.end();
    const work = seen?.isStrange ? undefined : seen;
    this.typedIn = journey ? 'cells' : 'text';
    // What was done to a selected object is known there.
    const commands = uncertainCommands.filter(({ message }) => !seen || isForDialog(message));
    const sent = delivery.startAnew();
    if (work) sent.uncertain = withoutSteps(sent.uncertain, work);
    const isRepeated = journey?.actions.some(isTyping);
    const { redos, actions, again } = findUndoneSteps(sent, delivery.sinceCommandCount, isRepeated);
    if (journey) {
      journey.actions = withoutLastSteps(journey.actions, again.length);
      journey.uncertainCount = Math.max(0, sent.uncertain.length - again.length);
    }
    const isRedone = redos.length > 0;
    const text = this.hasSlides
      ? findOpenText(actions, {
          ...caret,
          part: map.docLayer!.selectedPart,
          openedPart: this.openedPart,
          isRedone,
        })
      : { ...caret, actions, closing: [] };
    // Its letters have taken the place of what was selected, even if the core has yet to tell.
    const isWrittenOver = !caret.isCertain && isTyping(text.actions.arrived.at(-1) ?? '');
    const last = {
      actions: text.actions,
      viewId: map.docLayer?.viewId,
      isAlone: this.wasAlone && (this.gap?.last.isAlone ?? true),
      // What was done to the object comes first, and no text may be open then.
      place: work?.steps.slice(0, countSteps(work.steps)).some(isChange) ? undefined : text.place,
      // Where it would be the same after the next letter, it tells nothing.
      start: text.start && !isRedone && !isPushed(map) ? text.start : undefined,
      isStartCertain: caret.isCertain,
      mayShift: commands.length > 0 || caret.mayShift,
      // One of the last ones may have taken the item out of its list.
      isInList: isInList(map) || this.countBeforeListed >= arrivedCount - tellingCount,
      isRecording: isRecording(map),
      wasSelected: !isWrittenOver && map.docLayer?.textSelections.text.empty() === false,
      mayBeClosed: text.closing.length > 0 || isRedone,
    };
    this.settled = undefined;
    this.countBeforeListed = -Infinity;
    const { waiting = [], placeless, isUnsure } = this.gap ?? {};
    // A text on a slide may have been opened or closed in between.
    const isInText = !journey && !seen && last.actions.uncertain.length === actions.uncertain.length;
    const lost = isInText ? [] : commands.map(({ message }) => message);
    if (journey) lost.push(...sent.uncertain.filter((action) => repeatable([action]).length === 0));
    if (seen?.isStrange) lost.push(...seen.steps.filter(isObjectCommand).map(String));
    const caretSearch = new CaretSearch(map, last);
    this.gap = {
      last,
      part: map.docLayer?.selectedPart,
      caretSearch,
      redos,
      journey,
      work,
      commands: isInText ? commands : [],
      hasLost: this.gap?.hasLost || lost.some(isLoss),
      hasLostPlace: journey !== undefined && hasLostCells(commands, sent.uncertain),
      waiting: [...text.closing, ...again, ...waiting],
      placeless,
      isUnsure,
    };
    this.showWaiting(this.gap, false);
  }

  /** Where it is, and where it was before the first action that may not have arrived. */
  private findLastCaret(): Pick<LastSeen, 'place' | 'start' | 'mayShift'> & { isCertain: boolean } {
    this.noteSettled();
    const { settled } = this;
    const isKnown = settled?.arrivedCount === app.socket!.delivery.arrivedCount;
    return {
      place: findPlace(this.map),
      start: isKnown ? settled.place : undefined,
      isCertain: isKnown && settled.isCertain,
      mayShift: isKnown && settled.mayShift,
    };
  }

  private keep(gap: Gap, message: OutgoingMessage, isAway: boolean): boolean {
    const { waiting, last, journey, work } = gap;
    const { uncertain } = last.actions;
    const canEdit = this.map.isPermissionEdit();
    const hasPlace = (last.place ?? journey) !== undefined && canEdit;
    if (isSwitch(message) && !journey && !this.leavesSlide(gap)) return false;
    // A slide and a selected object need no caret.
    const isObject = (work !== undefined || this.hasSlides) && canEdit;
    if (isAway && isIdle(message, hasPlace || isObject)) return true;
    // What waits will move the text under the pointer.
    const movesPlaces = journey ? movesCells : changesText;
    const onPart = journey ? [...uncertain, ...waiting] : this.doneInSight(gap);
    // On a slide, what is done to one object leaves the others where they are.
    const here = this.hasSlides && work ? withoutStepsOnOthers(onPart.slice(countSteps(onPart))) : onPart;
    if (isAway && isClick(message) && here.some(movesPlaces)) gap.placeless ??= [];
    if (isAway && work) this.showDeselected(message);
    (gap.placeless ?? waiting).push(withSheetName(this.map, message));
    this.showWaiting(gap, hasPlace);
    return true;
  }

  private showWaiting({ last, waiting, placeless = [] }: Gap, hasPlace: boolean): void {
    // These are not in the picture of the document yet.
    const typed = last.actions.uncertain.filter(isTyping);
    const held = [...waiting, ...placeless].filter(isAction);
    if (typed.length > 0 || held.some((action) => hasPlace || isTyping(action)))
      this.textOffer.unsent.showHeld(showTyped([...typed, ...held], this.typedIn));
  }

  /** On the slide in sight, or in a text. What is done on other slides leaves it as it is. */
  private doneInSight({ last, part, waiting }: Gap): OutgoingMessage[] {
    const { selectedPart } = this.map.docLayer!;
    const { uncertain } = last.actions;
    const wayHere = withSheetName(this.map, `setclientpart part=${selectedPart}`);
    let isHere = part === selectedPart;
    return [...uncertain.slice(uncertain.findLastIndex(isSwitch) + 1), ...waiting].filter((message) => {
      if (isSwitch(message)) isHere = message === wayHere;
      return isHere && !isSwitch(message);
    });
  }

  /** The core can't tell so yet, and the next drag would be one of the object that was selected before. */
  private showDeselected(message: OutgoingMessage): void {
    const effect = effectOf(message);
    const { graphicSelection } = this.map.docLayer!;
    const isOver = effect === undefined || ['insertion', 'deletion', 'escape'].includes(effect);
    if (isOver && graphicSelection.isAny) graphicSelection.clear();
  }

  /** Slides are shown at once, whether or not the core has followed. When it is back, the page leads it to the one in sight. */
  private leavesSlide({ last, waiting }: Gap): boolean {
    const { map } = this;
    const { selectedPart } = map.docLayer!;
    if (!this.hasSlides || !map.isPermissionEdit()) return false;
    // What follows a click here needs no caret, but the slide.
    // What comes before is led there with the selected object.
    const click = findWayIntoText(last, waiting);
    if (!last.place && !waiting.some(isSwitch) && click >= 0)
      waiting.splice(click, 0, withSheetName(map, `setclientpart part=${selectedPart}`));
    return true;
  }

  private noteSettled(next?: OutgoingMessage): void {
    const { delivery } = app.socket!;
    const { isSettled, isNewsHere, isNewsCertain: isCertain, arrivedCount } = delivery;
    if (isInList(this.map) || makesList(next))
      this.countBeforeListed = arrivedCount + delivery.uncertainActions.length;
    const place = isNewsHere ? findPlace(this.map) : undefined;
    const mayShift = delivery.uncertainCommands.length > 0;
    if (isSettled) this.settled = { place, arrivedCount, isCertain, mayShift };
  }

  // ---- 2. The document is back ------------------------------------------------------------------------------

  private async onReturn(): Promise<void> {
    const { gap } = this;
    if (!gap) void this.clearUntold();
    if (!gap || this.search) return;
    const search = new AbortController();
    this.search = search;
    const { journey, redos, last } = gap;
    const isOnSlide = this.hasSlides && last.place !== undefined;
    const { selectedPart } = this.map.docLayer!;
    gap.isElsewhere = isOnSlide && last.place!.part !== selectedPart;
    for (const redo of redos) app.socket!.delivery.send(redo);
    if (isOnSlide && redos.length > 0) {
      await untilNewsIsHere();
      // These lead to what they change.
      gap.isElsewhere ||= this.map.docLayer!.selectedPart !== selectedPart;
    }
    if (gap.isElsewhere) gap.caretSearch.leave();
    // They would take back something older.
    if (gap.hasLost) takeFirstSteps(gap.waiting);
    if (gap.work && !last.place) await this.objects.findAgain(gap.work, gap.waiting, search.signal);
    if (search.signal.aborted) return;
    const finish = await (journey
      ? this.findCell(gap, journey, search.signal)
      : this.findCaret(gap, search.signal));
    if (search.signal.aborted) return;
    // What it has listened to may never have come.
    search.abort();
    this.search = undefined;
    this.gap = undefined;
    this.textOffer.unsent.showHeld('');
    // With a view goes what it could undo.
    if (!isUserKnown(this.map, last) && takeFirstSteps([...gap.waiting]).length > 0) gap.hasLost = true;
    if (gap.work && !last.place) this.repeatSteps(gap, gap.work);
    if (gap.hasLost) this.tellLoss(gap);
    finish();
    for (const callback of this.afterwards.splice(0)) callback();
    void this.clearUntold();
  }

  private repeatSteps(gap: Gap, work: ObjectWork): void {
    const { messages, isSure } = this.objects.takeSteps(work, gap.waiting);
    const lost = this.send(messages);
    if (!isSure || lost.some(isChange)) this.tellLoss(gap);
  }

  private tellLoss(gap?: Gap): void {
    if (gap) gap.isUnsure = true;
    this.map.uiManager.showSnackbar(
      _('Not everything that you did while the document was away could be done.'),
    );
  }

  /** Of a selected object, only the frame is left where the core knows nobody who comes back. */
  private async clearUntold(): Promise<void> {
    if (!this.map.docLayer?.graphicSelection.isAny) return;
    if (await isAnswered()) await untilNewsIsHere();
    this.map.docLayer?.graphicSelection.clearUntold();
  }

  /** A core that takes the page for a new one has an empty clipboard for it. */
  private async refillClipboard(gap: Gap, signal: AbortSignal): Promise<void> {
    // The page is just about to read whether the core still knows it.
    await Promise.resolve();
    const { last, journey, waiting, work } = gap;
    const steps = [...(journey ? repeatable(journey.actions) : last.actions.uncertain), ...waiting];
    const paste = steps.findIndex(isPaste);
    // What is selected there is found again, and copied first.
    const isCopied = (work ?? journey) !== undefined && steps.slice(0, paste).some(isCopy);
    if (isUserKnown(this.map, last) || paste < 0 || isCopied) return;
    const isFull = await this.map.clipboard!.pasting.refill();
    if (!isFull && !signal.aborted) gap.hasLost = true;
  }

  /** Returns what is left to do. */
  private async findCell(gap: Gap, journey: Journey, signal: AbortSignal): Promise<() => void> {
    await this.refillClipboard(gap, signal);
    const cell = gap.hasLostPlace ? 'lost' : await this.cells.goBack(journey, gap.waiting);
    if (cell === 'lost' || signal.aborted) return () => this.offer(gap);
    gap.isUnsure ||= cell === 'unsure';
    await this.repeatCells(gap, journey, signal);
    return () => this.repeatRest(gap);
  }

  private async findCaret(gap: Gap, signal: AbortSignal): Promise<() => void> {
    const { caretSearch, redos, last } = gap;
    // Without a caret, there is nothing to look for, and these could be lost once more.
    const redone = redos.length > 0 && isAnswered();
    const hasPlace = last.place !== undefined && !gap.isElsewhere;
    const arrivedCount = hasPlace ? await caretSearch.run(signal) : undefined;
    if (!hasPlace) await this.untilCaretIsTold(signal);
    await redone;
    await this.refillClipboard(gap, signal);
    // With a view goes what it could undo, and what was typed since is meant for another text.
    const isOtherText = redos.length > 0 && !isUserKnown(this.map, last);
    return () =>
      arrivedCount === undefined || isOtherText ? this.offer(gap) : this.sendRest(gap, arrivedCount);
  }

  /** The page still has the caret of the last connection, and a core that has forgotten the user tells of none. */
  private async untilCaretIsTold(signal: AbortSignal): Promise<void> {
    const { map } = this;
    if (!findPlace(map)) return;
    const told = new Promise<void>((resolve) => {
      // The first one may be on a slide from which the page is just leading the core away.
      map.on('caretplaced', () => app.socket!.delivery.isSettled && resolve(), signal);
    });
    if (await Promise.race([told, isAnswered()])) await Promise.race([told, untilNewsIsHere()]);
  }

  // ---- 3. The rest is sent, or offered ----------------------------------------------------------------------

  private sendRest(gap: Gap, arrivedCount: number): void {
    const { last, waiting, placeless } = gap;
    const { arrived, uncertain } = last.actions;
    const missing = this.withCommands(gap, arrivedCount);
    const done = [...arrived, ...uncertain.slice(0, arrivedCount)];
    // The format of the next letter went when the caret was looked for.
    const end = done.findLastIndex((action) => !isFormat(action)) + 1;
    const formats = !last.wasSelected && isTyping(done[end - 1] ?? '') ? done.splice(end) : [];
    const rest = [...formats, ...missing, ...savesIn(last)];
    // This text was not on the screen yet, and will move what was clicked.
    const click = rest.findIndex(
      (action, index) => isClick(action) && rest.slice(0, index).some(changesText),
    );
    const lost = click < 0 ? [] : [...rest.splice(click), ...waiting.splice(0)];
    // What has its own place is done from anywhere, and the caret need not be behind the letters before it.
    const next = uncertain[arrivedCount] ?? '';
    app.socket!.delivery.remember(hasOwnPlace(next) ? [...done, next] : done);
    this.send([...rest.flatMap(withRelease), ...waiting]);
    // The caret is not where the user has clicked.
    if (placeless || lost.length > 0) this.offerText([...lost, ...(placeless ?? [])], true);
  }

  /** What has not arrived, with the commands in between. */
  private withCommands(gap: Gap, arrivedCount: number): string[] {
    const { commands, last, redos, waiting } = gap;
    const { uncertain } = last.actions;
    const isSelectionGone = last.wasSelected && this.map.docLayer!.textSelections.text.empty();
    const isUndone = redos.length > 0 || takeFirstSteps([...waiting]).length > 0;
    const canRepeat = !isSelectionGone && !isUndone && !uncertain.some(isSelecting);
    const { messages, lost } = repeatCommands(commands, uncertain, arrivedCount, canRepeat);
    if (lost.some(isLoss)) this.loseCommands(gap);
    return messages;
  }

  /** What was undone next would be something older. */
  private loseCommands(gap: Gap): void {
    takeFirstSteps(gap.waiting);
    this.tellLoss(gap);
  }

  /**
   * In a sheet, all is done again from a cell that we know. Which one is selected on the next sheet is for the core to tell,
   * and is to be known before anything is written there, in case that the connection goes once more. Where others may have
   * moved the cells, what each holds is to be known, too.
   */
  private async repeatCells(gap: Gap, journey: Journey, signal: AbortSignal): Promise<void> {
    const repeated = repeatable(journey.actions);
    gap.waiting.unshift(...repeated, ...savesIn(gap.last));
    gap.last.actions = { arrived: [], uncertain: [] };
    gap.isRepeating = true;
    let arrivedCount = repeated.length - repeatable(unfinished(journey)).length;
    // By then, what the user does is for the document as it is now.
    let unsureCount = gap.waiting.length;
    const isDone = (): boolean =>
      !(gap.isUnsure && unsureCount > 0) &&
      !gap.waiting.some((message) => isSwitch(message) || isBlind(message));
    // What had arrived was newer than what is in those cells now.
    let isWrittenOver = false;
    if (!isDone()) await untilNewsIsHere();
    while (!signal.aborted && !isDone()) {
      const found = gap.isUnsure && this.cells.look(gap.waiting);
      if (found === 'inPlace') gap.isUnsure = false;
      if (found === 'strange') {
        const rest = gap.waiting.splice(0).slice(isWrittenOver ? 0 : Math.max(0, arrivedCount));
        gap.placeless = [...rest, ...(gap.placeless ?? [])];
        return;
      }
      isWrittenOver ||= found === 'own' && arrivedCount > 0;
      const count =
        this.offerDoubtful(gap, arrivedCount > 0) ||
        (await this.repeatNext(gap, journey, arrivedCount, signal));
      if (signal.aborted) return;
      arrivedCount -= count;
      unsureCount -= count;
      await untilNewsIsHere();
    }
  }

  /** What was typed in a cell that one had opened, when nobody knows whether it has that. Returns how many actions that takes. */
  private offerDoubtful(gap: Gap, hasArrived: boolean): number {
    const { waiting } = gap;
    const count = isBlind(waiting[0]) ? this.cells.countDoubtful(waiting, hasArrived) : 0;
    if (count === 0) {
      waiting[0] = withoutHeldText(waiting[0]!);
      return 0;
    }
    const rest = waiting.slice(count);
    gap.waiting = withoutOlderSteps(rest, this.typedIn);
    if (gap.waiting.length < rest.length) this.tellLoss();
    // Who is still in that text goes on in what is on offer.
    this.offerText(waiting.slice(0, count), gap.waiting.length === 0);
    return waiting.length - gap.waiting.length;
  }

  /** As far as the cells need not be looked at in between. */
  private async repeatNext(
    gap: Gap,
    journey: Journey,
    arrivedCount: number,
    signal: AbortSignal,
  ): Promise<number> {
    const { waiting } = gap;
    const blind = waiting.findIndex(isBlind);
    const next = waiting.slice(0, blind < 0 ? undefined : blind);
    next.splice(countOnSheet(next) || 1);
    const count = gap.isUnsure ? await this.cells.countSafe(next, signal) : next.length;
    return signal.aborted ? 0 : this.repeatStep(gap, journey, arrivedCount, count);
  }

  /**
   * Does so many of them, all on one sheet, or goes to the next one. Returns how many are dealt with. The first ones are in the
   * document already.
   */
  private repeatStep(gap: Gap, journey: Journey, arrivedCount: number, count: number): number {
    const { length } = gap.waiting;
    const arrived = findSheets(this.map, gap.waiting.slice(0, Math.max(0, arrivedCount)));
    const { found, lost, isLastLost } = findSheets(this.map, gap.waiting);
    lost.splice(0, arrived.lost.length);
    const step = found.splice(0, count);
    const [way] = step;
    this.gap = undefined;
    this.send(step);
    this.gap = gap;
    const isStray = way && isSwitch(way) && !this.cells.findPlaceOn(way, found, journey);
    const stray = isStray ? found.splice(0, countOnSheet(found)) : [];
    gap.waiting = found;
    if (isLastLost || (isStray && found.length === 0)) {
      // What follows leads on from there.
      gap.placeless = [...stray, ...lost, ...(gap.placeless ?? [])];
    } else {
      lost.unshift(...stray.slice(Math.max(0, arrived.found.length - step.length)));
      if (lost.length > 0) this.offerText(lost, false);
    }
    return length - found.length;
  }

  private repeatRest({ waiting, placeless = [] }: Gap): void {
    this.send(waiting);
    // The core's cursor is not where the user has clicked.
    if (placeless.length > 0) this.offerText(placeless, true);
  }

  private offer(gap: Gap): void {
    const { last, journey, waiting, placeless = [] } = gap;
    const { uncertain } = last.actions;
    // The format of the next letters goes with those.
    const isFormatLost = last.wasSelected || uncertain.some(isSelecting);
    const lost = journey ? [] : uncertain.filter((action) => isFormatLost || !isFormat(action));
    const commands = gap.commands.splice(0).map(({ message }) => message);
    if ([...commands, ...lost].some(isLoss)) this.loseCommands(gap);
    // Where no text was open, all has stayed as it was, and an Undo among that may be taken back next.
    if (!journey && !last.place) app.socket!.delivery.remember(last.actions.arrived);
    // These need no place, as long as the core has all that they are about.
    if (!uncertain.some(isTyping)) this.send(takeFirstSteps(waiting));
    if (journey) {
      // Others have moved the cells, and nothing has its place any more. Such as to delete a row would do harm.
      const left = [...unfinished(journey), ...savesIn(last), ...waiting, ...placeless];
      // We have gone back to where the journey began, and the user may have left that sheet before.
      const way = journey.actions.findLast(isSwitch);
      if (way) left.unshift(way);
      // A core that has forgotten the user is in another cell now.
      this.offerText(left, left.some(isTyping) || !isUserKnown(this.map, last));
      return;
    }
    const nextAction = waiting.find((message) => isAction(message) && !isFormat(message));
    // Without typed text, or when the user has put the caret somewhere before it, everything has its place.
    const hasPlace = last.place && !gap.isElsewhere && !uncertain.some(isTyping);
    if (hasPlace && (!nextAction || hasOwnPlace(nextAction))) {
      this.sendRest(gap, uncertain.length);
      // The next letters may be on their way from the fingers already.
      if (!nextAction && !this.isBack(last)) this.offerText([], true);
    } else this.offerUpToNextPlace(gap);
  }

  /** What follows a click, or a way to the document's end, has its place. */
  private offerUpToNextPlace(gap: Gap): void {
    const { last, work, waiting, placeless = [] } = gap;
    const click = this.findOwnPlace(gap);
    const astray = click < 0 ? waiting : waiting.slice(0, click);
    // Keys would do something else in another place, and so would commands that are about what those have selected.
    const isBlind = !last.place && this.hasSlides && astray.some(isObjectCommand);
    const isLost = isBlind || (work && astray.some(isChange));
    const needsNoPlace = (message: OutgoingMessage): boolean =>
      // It is better in another place than lost.
      isPicture(message) ||
      (!isLost && (opensDialog(message) || (isCommand(message) && !(last.place && isLoss(message)))));
    if (isLost) this.tellLoss(gap);
    this.send(astray.filter(needsNoPlace));
    const rest = click < 0 ? [] : this.withoutDoubtful(gap, waiting.slice(click));
    const { uncertain } = last.actions;
    const lost = [...uncertain, ...savesIn(last), ...astray.filter((message) => !needsNoPlace(message))];
    const placed = lost.some(isTyping) ? withoutOlderSteps(rest) : rest;
    if (placed.filter(isUndoOrRedo).length < rest.filter(isUndoOrRedo).length) this.tellLoss();
    // What the user has closed or left may be open there, and a double click would select a word.
    if (this.hasSlides && findDoubleClick(placed.filter((message) => !isSwitch(message))) === 0)
      pressKey(VYNKey.ESCAPE);
    const gone = this.send(placed.filter((message) => !isSave(message)));
    const left = [...lost, ...placed.filter(isSave), ...gone, ...placeless];
    const isAstray = left.some(isTyping) || last.place !== undefined || placeless.length > 0;
    this.offerText(left, (click < 0 || gone.length + placeless.length > 0) && isAstray);
  }

  /** A core that has forgotten the user is at the old place only because we have clicked there. */
  private isBack(last: LastSeen): boolean {
    const { map } = this;
    const { uncertain } = last.actions;
    // Nobody knows how many of these have arrived.
    if (uncertain.some(isMove)) return false;
    const isLatest = isUnshared(map, last) && last.isStartCertain;
    return (isLatest || isUserKnown(map, last)) && isSamePlace(last.place, findPlace(map));
  }

  /** Another object may lie there by now that the user has clicked. */
  private withoutDoubtful(gap: Gap, placed: OutgoingMessage[]): OutgoingMessage[] {
    const { work, isUnsure } = gap;
    if (!work || !this.hasSlides) return placed;
    const isSame = !isUnsure && isUnshared(this.map, work);
    if (stepsOnOthers(placed, isSame).length > 0) this.tellLoss(gap);
    return withoutStepsOnOthers(placed, isSame);
  }

  private findOwnPlace({ last, waiting, isElsewhere }: Gap): number {
    const { map } = this;
    if (!this.hasSlides) return waiting.findIndex(hasOwnPlace);
    const nextSlide = waiting.findIndex(isSwitch);
    const here = waiting.slice(0, nextSlide < 0 ? undefined : nextSlide);
    const findHere = (): number =>
      findPlace(map) ? here.findIndex(hasOwnPlace) : findWayIntoText(last, here);
    const place = isElsewhere ? -1 : findHere();
    return place < 0 ? nextSlide : place;
  }

  private offerText(messages: OutgoingMessage[], goesOn?: boolean): void {
    const isShown = (message: OutgoingMessage): boolean =>
      isFormat(message) || !(isUndoOrRedo(message) || isLoss(message) || this.emptiesCell(message));
    if (!messages.every(isShown)) this.tellLoss();
    // The user is there by now, and what comes next must not be done on another sheet.
    const way = messages.findLast(isSwitch);
    if (way && this.typedIn === 'cells') this.send([way]);
    this.textOffer.add(messages, this.typedIn, goesOn);
  }

  private emptiesCell(message: OutgoingMessage): boolean {
    return this.typedIn === 'cells' && keyOf(message) === VYNKey.DELETE;
  }

  /** All of it was done before a paste that is under way now. Returns what was done on sheets that are gone. */
  private send(messages: readonly OutgoingMessage[]): OutgoingMessage[] {
    const { socket } = app;
    const { found, lost } = findSheets(this.map, messages);
    socket!.turns.goAhead(() => {
      for (const message of found) {
        this.repeated = withSheetNumber(this.map, message);
        socket!.sendMessage(withoutMark(this.repeated));
      }
      this.repeated = undefined;
    });
    return lost;
  }
}

/** So many of them come before the user goes to another sheet. */
function countOnSheet(messages: readonly OutgoingMessage[]): number {
  const next = messages.findIndex(isSwitch);
  return next < 0 ? messages.length : next;
}

/** Where no text is open, only a click leads into one. Who was writing has clicked into an open one. */
function findWayIntoText({ place, actions }: LastSeen, messages: readonly OutgoingMessage[]): number {
  const isWriting = place !== undefined || wasOpen(actions.uncertain);
  return isWriting ? findDoubleClick(messages) : messages.findIndex(isClick);
}

function makesList(message: OutgoingMessage | undefined): boolean {
  return /^vyn \.vyn:Default(Bullet|Numbering)/.test(String(message));
}

function savesIn({ actions: { uncertainSave } }: LastSeen): string[] {
  return uncertainSave ? [uncertainSave] : [];
}

/** What has no effect on a document that is away: to hover, to ask for a menu, and without a caret all but keys. */
function isIdle(message: OutgoingMessage, hasPlace: boolean): boolean {
  if ([isTyping, isSave, isSwitch, isUndoOrRedo].some((needsNoPlace) => needsNoPlace(message))) return false;
  return /^mouse (type=move .*buttons=0|.*buttons=4)/.test(String(message)) || !(hasPlace || isKey(message));
}

/** What is selected there may be somebody else's. */
function changesCell(message: OutgoingMessage): boolean {
  return [VYNKey.F2, VYNKey.DELETE].includes(keyOf(message));
}

function isKey(message: OutgoingMessage): boolean {
  return String(message).startsWith('key ');
}

/** Cells stay where they are, whatever is written in them. */
function movesCells(message: OutgoingMessage): boolean {
  return /^vyn .*(Undo|Redo|Row|Column|InsertCell|DeleteCell|Sort)/.test(String(message));
}

function changesText(message: OutgoingMessage): boolean {
  return isAction(message) && !isMove(message) && !isFormat(message);
}
