import type { Aims } from '../../channel/aims';
import { untilTold } from '../../channel/answers';
import { VYNKey } from '../../channel/key-codes';
import { isCaretKey, keyOf, kindOf, leadsToPart, type MessageKind } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import { pressKey } from './caret-place';
import { isStep, isLetter } from './cell-steps';

/** So long after its answer, a core may still tell that one writes nowhere any more. Others delete no place so soon. */
const closingMs = 250;

/** Something that the user has done and that may close the place where they write, until the core has told what came of it. */
interface Closing {
  /** What was typed there before. */
  typed: OutgoingMessage[];
  /** What the core tells now can't come of it yet. */
  isUnderWay: boolean;
}

/**
 * The cell, or the text on a slide, where the user writes or is about to. Notices when others take that away: they must have, when it
 * closes before the core has got anything but typing.
 */
export class WritingPlace {
  isOpen = false;
  /** What was typed there in one go. */
  private readonly typed: OutgoingMessage[] = [];
  private readonly closings = new Set<Closing>();
  /** Where one has typed last. */
  private sheetName = '';
  /** What the current cell holds. Undefined until the core has told that over this connection. */
  text: string | undefined;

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
    map.on('corecell', ({ formula = this.text }) => (this.text = formula), signal);
    map.on('cellsmoved', () => this.watchCell(), signal);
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
    // What the core tells with it proves that it was others.
    if (!isOwn && delivery.hasAnswered) queueMicrotask(() => this.aims.hasJustMoved && this.lose());
  }

  /** Where the core has opened no cell yet, the first letters would come to the next sheet. */
  private onPartsGone(names: readonly string[]): void {
    const hasTyped = this.typed.length + this.left.length > 0;
    if (hasTyped && !this.isOwnNews && names.includes(this.sheetName)) this.lose();
  }

  /** An Undo may delete something, too. */
  private get isOwnNews(): boolean {
    return app.socket!.delivery.hasJustDone((action) => kindOf(action) === 'change');
  }

  /** When others delete the row or column of the current cell, the core's cursor comes to the next one. */
  private watchCell(): void {
    const { map, typed, text } = this;
    const { delivery } = app.socket!;
    const isWriting = this.isOpen || typed.length > 0 || !delivery.isSettled;
    const isOwn = this.isOwnNews || delivery.hasJustDone(leadsToPart);
    if (text === undefined || isWriting || isOwn || !delivery.hasAnswered || map.isAlone) return;
    const { sentCount } = delivery;
    const isThere = (): boolean =>
      delivery.sentCount !== sentCount || withoutPlaces(text) === withoutPlaces(this.text ?? '');
    this.aims.doubt(untilTold().then(isThere));
  }

  /** What was typed where the core can't have got yet what closes it. */
  private get left(): OutgoingMessage[] {
    return [...this.closings].flatMap(({ typed, isUnderWay }) => (isUnderWay ? typed : []));
  }

  private lose(): void {
    const { left } = this;
    const typed = [...left, ...this.typed.splice(0)];
    for (const closing of this.closings) closing.typed = [];
    this.isOpen = false;
    this.expectClosing();
    // The core drops what was under way until it hears that, or has begun to write it in the next place.
    pressKey(VYNKey.ESCAPE);
    this.onTaken(typed, left.length > 0);
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage, kind: MessageKind): void {
    const { map } = this;
    const sheets = map.docLayer?.sheets;
    if ((!sheets && !map.isPresentationOrDrawing()) || kind === 'release') return;
    if (sheets ? isLetter(message) : isInText(message, kind)) {
      this.sheetName = sheets?.sheetNames[sheets.way.corePart] ?? '';
      this.typed.push(message);
    } else this.noteClosing(message, kind);
  }

  /** Enter, a click, a save and much else close the cell in which one writes. */
  private noteClosing(message: OutgoingMessage, kind: MessageKind): void {
    const typed = isStep(kind) ? this.typed.splice(0) : [];
    if (kind === 'typing' && typed.length > 0) typed.push(message);
    // What is under way may yet open it.
    if (this.isOpen || !app.socket!.delivery.hasToldAll) this.expectClosing(typed);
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
    this.text = undefined;
    this.typed.length = 0;
    this.closings.clear();
  }
}

/** On a slide, it leaves the text open in which one writes. */
function isInText(message: OutgoingMessage, kind: MessageKind): boolean {
  return kind === 'typing' || kind === 'format' || isCaretKey(keyOf(message));
}

/** A formula names other cells, which may have moved. */
function withoutPlaces(formula: string): string {
  return formula.startsWith('=') ? formula.replaceAll(/\$?[A-Z]+\$?\d+/g, '') : formula;
}
