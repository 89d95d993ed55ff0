import { type Aims, deletionNewsMs, reactionMs, togetherMs } from '../../channel/aims';
import { VYNKey } from '../../channel/key-codes';
import {
  isCaretKey,
  isEdit,
  isTyping,
  keyOf,
  kindOf,
  leadsElsewhere,
  leadsToPart,
  typingIn,
} from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import { pressKey } from './caret-place';
import { isLetter, isStep, opensCell } from './cell-steps';

/** Some cores only tell by then that a cell is closed. */
const closingMs = 300;
/** Who writes on sooner than that after a save has not looked up, and is still in the cell. */
const lookMs = 1000;

/** Something that the user has done and that may close the place where they write, until the core has told what came of it. */
interface Closing {
  /** What was typed there before. */
  typed: OutgoingMessage[];
  /** What the core tells now can't come of it yet. */
  isUnderWay: boolean;
}

/**
 * The cell, or the text on a slide, where the user writes or is about to. Notices when others take that away: it closes, no step of the
 * user explains that, and the core has just told that something has moved.
 */
export class WritingPlace {
  isOpen = false;
  /** What was typed there in one go. */
  private readonly typed: OutgoingMessage[] = [];
  private readonly closings = new Set<Closing>();
  /** Whose save has closed the cell in which the user writes. They have done nothing else since. */
  private closedBy: 'user' | 'host' | undefined;
  /** Arrow keys lead through the text that the cell held. Who types a new one goes on to the next cell with them. */
  private movesInText = false;
  /** The slide or sheet where one has typed last. */
  private partName = '';
  /** The current cell, and what it holds. Undefined until the core has told that over this connection. */
  address = '';
  text: string | undefined;
  /** When others have changed several rows. */
  private rowsMs = 0;

  constructor(
    private readonly map: DocumentMap,
    private readonly aims: Aims,
    /** Others have taken away that in which this was typed. If what ends it was under way, some cores have entered it in the next place. */
    private readonly onTaken: (typed: OutgoingMessage[], mayBeThere: boolean) => void,
  ) {}

  listen(signal: AbortSignal): void {
    const { map } = this;
    map.on('cellwriting', ({ isWriting }) => this.onNews(isWriting), signal);
    map.on(
      'caretallowed',
      ({ isAllowed }) => map.isPresentationOrDrawing() && this.onNews(isAllowed),
      signal,
    );
    map.on('partsgone', ({ names }) => this.onPartsGone(names), signal);
    map.on('corecell', (cell) => this.onCell(cell), signal);
    map.on('rowschanged', () => this.onRows(), signal);
    map.on('hostsave', () => this.onHostSave(), signal);
  }

  private onNews(isOpen: boolean): void {
    const isClosed = this.isOpen && !isOpen;
    this.isOpen = isOpen;
    if (!isClosed) return;
    const { map, closings } = this;
    const { delivery } = app.socket!;
    const ownClosing = [...closings].find(({ isUnderWay }) => !isUnderWay);
    if (ownClosing) closings.delete(ownClosing);
    // The page itself may have led the core to another place. Without answers, nobody knows when the core has got what closes it.
    const isOwn = ownClosing || delivery.hasJustDone(leadsToPart) || map.textInput.isPlaceless;
    if (isOwn || !delivery.hasAnswered) return;
    const { left } = this;
    // What the core tells with it, or right after that, proves that it was others.
    const check = (): boolean => {
      const movedMs = Math.max(this.rowsMs, this.aims.lastMoveMs);
      // A busy page hears of the two long after each other. Nothing that the user has done lies between them.
      const isTaken = movedMs > delivery.toldMs || Date.now() < movedMs + togetherMs;
      if (isTaken) this.lose(left);
      return isTaken;
    };
    queueMicrotask(() => check() || setTimeout(check, deletionNewsMs));
  }

  /** Where the core has opened no cell or text yet, the first letters would come to the next slide or sheet. */
  private onPartsGone(names: readonly string[]): void {
    const hasTyped = this.typed.length + this.left.length > 0;
    if (hasTyped && !this.isOwnNews && names.includes(this.partName)) this.lose();
  }

  /** It may come of the user's last step. An Undo may delete something, too. */
  private get isOwnNews(): boolean {
    const { delivery } = app.socket!;
    const last = delivery.findLast(leadsElsewhere) ?? '';
    return (kindOf(last) === 'change' || leadsToPart(last)) && delivery.hasJustDone(leadsElsewhere);
  }

  private onCell({ address = this.address, formula }: MapEvents['corecell']): void {
    const { text } = this;
    this.address = address;
    if (formula === undefined) return;
    this.text = formula;
    if (text === undefined || withoutPlaces(text) === withoutPlaces(formula)) return;
    const isWriting = this.isOpen || this.typed.length > 0 || app.socket!.delivery.hasJustDone(isTyping);
    if (!isWriting) this.onOtherText();
  }

  /**
   * When the same cell suddenly holds something else, others have written there, or sorted, and what one does before one can see that is
   * meant for what was there. If they have deleted its row or column, the core's cursor has come to the next one.
   */
  private onOtherText(): void {
    const { map, aims, address } = this;
    const { delivery, turns } = app.socket!;
    if (!delivery.isSettled || this.isOwnNews || !delivery.hasAnswered || map.isAlone) return;
    const { sentCount } = delivery;
    // What has moved may have been told a while before, and longer on a busy page.
    const sinceMs = Math.min(Date.now() - 2 * togetherMs, aims.sinceMs);
    const isThere = (): boolean => {
      const isElsewhere = delivery.sentCount !== sentCount || this.address !== address;
      return isElsewhere || !(aims.lastMoveMs > sinceMs || turns.waiting.some(isEdit));
    };
    aims.doubt(new Promise((resolve) => setTimeout(() => resolve(isThere()), reactionMs)));
  }

  private onRows(): void {
    if (!this.isOwnNews && [...this.closings].every(({ isUnderWay }) => isUnderWay)) this.rowsMs = Date.now();
  }

  /** What was typed where the core can't have got yet what closes it. */
  private get left(): OutgoingMessage[] {
    return [...this.closings].flatMap(({ typed, isUnderWay }) => (isUnderWay ? typed : []));
  }

  private lose(left = this.left): void {
    const typed = [...left, ...this.typed.splice(0)];
    for (const closing of this.closings) closing.typed = [];
    this.isOpen = false;
    this.expectClosing();
    // The core drops what was under way until it hears that, or has begun to write it in the next place.
    pressKey(VYNKey.ESCAPE);
    this.onTaken(typed, left.length > 0);
  }

  private onHostSave(): void {
    this.closedBy &&= 'host';
    // Otherwise, the next arrow key would lead out of the text, and Delete would empty the cell.
    if (this.movesInText) this.reopen();
  }

  private reopen(): void {
    // A second F2 leads from moving in the text back to typing.
    if (this.closedBy && this.map.docLayer?.sheets) pressKey(VYNKey.F2, this.movesInText ? 1 : 2);
    this.closedBy = undefined;
  }

  /** Who has asked for the save has looked up by then. */
  private get isClosingSeen(): boolean {
    const isSave = (action: string): boolean => kindOf(action) === 'save';
    return this.closedBy === 'user' && !this.isOpen && !app.socket!.delivery.hasJustDone(isSave, lookMs);
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage): void {
    const { map } = this;
    const { sheets, slides } = map.docLayer ?? {};
    const way = (sheets ?? slides)?.way;
    if (!way || kindOf(message) === 'release') return;
    if (this.isClosingSeen) {
      this.closedBy = undefined;
      this.typed.length = 0;
    }
    // Not in a dialog.
    const isHere = kindOf(message) !== 'window' && (sheets ? isLetter(message) : isInText(message));
    if (isHere) {
      // Otherwise, it would replace all that was written there. Delete is meant to: behind what one has just typed, there is nothing else.
      if (!typingIn(message)?.behind) this.reopen();
      this.closedBy = undefined;
      this.partName = way.partAt(way.corePart).name;
      this.typed.push(message);
    } else this.noteClosing(message);
  }

  /** Enter, a click, a save and much else close the cell in which one writes. */
  private noteClosing(message: OutgoingMessage): void {
    // What was typed may have yet to open it, and what has closed it already may have yet to be told.
    const isWriting = this.typed.length > 0 || (this.isOpen && this.closings.size === 0);
    const typed = isStep(message) ? this.typed.splice(0) : [];
    if (isStep(message))
      this.movesInText =
        opensCell(message) || (this.movesInText && this.isOpen && isCaretKey(keyOf(message)));
    const keepsEditing = String(message).startsWith('save dontTerminateEdit=1');
    // A look or a format in between leads nowhere else.
    if (!['format', 'view'].includes(kindOf(message)))
      this.closedBy = isWriting && kindOf(message) === 'save' && !keepsEditing ? 'user' : undefined;
    if (isTyping(message) && typed.length > 0) typed.push(message);
    if (isWriting) this.expectClosing(typed);
  }

  /** Called right before that is sent. */
  private expectClosing(typed: OutgoingMessage[] = []): void {
    const { closings } = this;
    const { delivery } = app.socket!;
    const closing = { typed, isUnderWay: true };
    closings.add(closing);
    // This question goes ahead of it, so what the core tells before the answer comes of others.
    delivery.whenAnswered(() => (closing.isUnderWay = false));
    queueMicrotask(() => delivery.whenTold(() => closings.delete(closing), closingMs));
  }

  /** The connection is lost. */
  end(): void {
    this.isOpen = false;
    this.address = '';
    this.text = undefined;
    this.typed.length = 0;
    this.closedBy = undefined;
    this.closings.clear();
  }
}

/** On a slide, it leaves the text open in which one writes. */
function isInText(message: OutgoingMessage): boolean {
  return ['typing', 'format'].includes(kindOf(message)) || isCaretKey(keyOf(message));
}

/** A formula names other cells, which may have moved. */
function withoutPlaces(formula: string): string {
  return formula.startsWith('=') ? formula.replaceAll(/\$?[A-Z]+\$?\d+/g, '') : formula;
}
