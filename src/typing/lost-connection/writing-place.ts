import type { Aims } from '../../channel/aims';
import { untilTold } from '../../channel/answers';
import { VYNKey } from '../../channel/key-codes';
import { kindOf, leadsToPart, type MessageKind } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import { pressKey } from './caret-place';
import { isStep, isLetter } from './cell-steps';

/**
 * The cell, or the text on a slide, where the user writes or is about to. Notices when others take that away: they must have, when it
 * closes before the core has got anything but typing.
 */
export class WritingPlace {
  isOpen = false;
  /** What was typed there in one go. */
  private typed: OutgoingMessage[] = [];
  /** The same where the core may not have got yet what closes it. */
  private readonly left = new Set<OutgoingMessage[]>();
  /** Where one has typed last. */
  private sheetName = '';
  /** One for each thing by which the user may have closed it, until the core has told what came of that. */
  private readonly closings = new Set<symbol>();
  /** The last such thing before we knew that it is open, counted among all that was sent. */
  private earlyIndex = -1;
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
    const [isOpened, isClosed] = [isOpen && !this.isOpen, this.isOpen && !isOpen];
    this.isOpen = isOpen;
    const { map, closings } = this;
    const { delivery } = app.socket!;
    // The user may have left it again already.
    if (isOpened && this.earlyIndex >= delivery.sentCount - delivery.uncertainActions.length)
      this.expectClosing();
    if (!isClosed) return;
    const [ownClosing] = closings;
    if (ownClosing) closings.delete(ownClosing);
    // The page itself may have led the core to another place. Without answers, nobody knows when the core has got what closes it.
    const isOwn = ownClosing || !delivery.hasToldOf(leadsToPart) || map.textInput.isPlaceless;
    if (!isOwn && delivery.hasAnswered && !map.isAlone) this.lose();
  }

  /** Where no cell is open yet, the first letters would come to the next sheet. */
  private onPartsGone(names: readonly string[]): void {
    const { sheets, selectedPart } = this.map.docLayer!;
    if (!sheets) return;
    const hasTyped = this.typed.length > 0 || this.left.size > 0;
    const place = hasTyped ? this.sheetName : !sheets.way.isUnderWay && sheets.sheetNames[selectedPart];
    if (!this.isOwnNews && place && names.includes(place)) this.lose();
  }

  /** An Undo may delete something, too. */
  private get isOwnNews(): boolean {
    return !app.socket!.delivery.hasToldOf((action) => kindOf(action) === 'change');
  }

  /** When others delete the row or column of the current cell, the core's cursor comes to the next one. */
  private watchCell(): void {
    const { map, typed, text } = this;
    const { delivery } = app.socket!;
    const isWriting = this.isOpen || typed.length > 0 || !delivery.isSettled;
    const isOwn = this.isOwnNews || !delivery.hasToldOf(leadsToPart);
    if (text === undefined || isWriting || isOwn || !delivery.hasAnswered || map.isAlone) return;
    const { sentCount } = delivery;
    const isThere = (): boolean =>
      delivery.sentCount !== sentCount || withoutPlaces(text) === withoutPlaces(this.text ?? '');
    this.aims.doubt(untilTold().then(isThere));
  }

  private lose(): void {
    const typed = [...this.left, this.typed].flat();
    const mayBeThere = this.left.size > 0;
    this.left.clear();
    this.typed = [];
    // The core drops what was under way until it hears that, or has begun to write it in the next place.
    pressKey(VYNKey.ESCAPE);
    this.expectClosing();
    this.onTaken(typed, mayBeThere);
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage, kind: MessageKind): void {
    const { map } = this;
    const sheets = map.docLayer?.sheets;
    if (!sheets && !map.isPresentationOrDrawing()) return;
    const staysOpen = kind === 'typing' && (!sheets || isLetter(message));
    if (staysOpen) {
      this.sheetName = sheets?.sheetNames[sheets.way.corePart] ?? '';
      this.typed.push(message);
    } else if (kind !== 'release') this.noteClosing(message, kind);
  }

  /** Enter, a click, a save and much else close the cell in which one writes. */
  private noteClosing(message: OutgoingMessage, kind: MessageKind): void {
    const { typed, left } = this;
    const { delivery } = app.socket!;
    if (!this.isOpen && typed.length + left.size === 0) {
      this.earlyIndex = delivery.sentCount;
      return;
    }
    if (isStep(kind) && typed.length > 0) {
      if (kind === 'typing') typed.push(message);
      left.add(typed);
      this.typed = [];
    }
    // This question goes ahead of it, so what the core tells before the answer comes of others.
    delivery.whenAnswered(() => {
      left.delete(typed);
      this.expectClosing();
    });
  }

  private expectClosing(): void {
    const { closings } = this;
    const closing = Symbol();
    closings.add(closing);
    app.socket!.delivery.whenTold(() => closings.delete(closing));
  }

  /** The connection is lost. */
  end(): void {
    this.isOpen = false;
    this.text = undefined;
    this.typed = [];
    this.left.clear();
    this.closings.clear();
    this.earlyIndex = -1;
  }
}

/** A formula names other cells, which may have moved. */
function withoutPlaces(formula: string): string {
  return formula.startsWith('=') ? formula.replaceAll(/\$?[A-Z]+\$?\d+/g, '') : formula;
}
