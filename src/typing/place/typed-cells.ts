import { untilTold } from '../../channel/answers';
import { VYNKey } from '../../channel/key-codes';
import { isTyping } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { DocumentMap } from '../../map/map';
import { pressKey } from './caret-place';
import {
  cellsIn,
  endsRow,
  isEnter,
  isInCellText,
  isLetter,
  isRepeatable,
  isSame,
  isStep,
  isTab,
  messageToGoToCell,
  textsIn,
} from './cell-steps';
import { listTyped, messageToType } from './typed-text';
import type { WritingPlace } from './writing-place';

/** A cell in which the user was, and which nobody wrote in before. */
interface Start {
  sheetName: string;
  address: string;
  /** What it held. Empty when the user was faster than the core. */
  held: string;
  witness: Witness | undefined;
}

/** What the user had written in another cell by then. Empty cells look alike, so this one tells whether they have moved. */
interface Witness {
  address: string;
  text: string;
}

/** What the user had done in a sheet when the connection was lost, from a cell on that is certain. */
export interface LostCells {
  /** Undefined when no cell is. */
  start: Start | undefined;
  steps: OutgoingMessage[];
  /** So many of these are in the document, whatever the core forgets. */
  doneCount: number;
  /** What that cell held before. */
  held: string;
  /** In a cell that was still open. */
  wasWriting: boolean;
  /** Where the user was last, if that was certain, what that cell may hold by now, and who the user was for the core. */
  last: { address: string | undefined; texts: string[]; viewId: number };
  /** Nobody else can have been there since. */
  isAlone: () => boolean;
}

/**
 * Knows from which cell on all can be typed again after an outage. That rests on three facts: cells have addresses, the core
 * works in order, and who types the same into the same cell again changes nothing.
 *
 * So it takes one cell in which nobody wrote, whose address the core has told, and all that was typed since. If there is anything
 * else among that, such as a key that leads into the text of a cell, only the user knows what belongs where.
 */
export class TypedCells {
  /** What the current cell held before the user began to write there. */
  private held = '';
  private start: Start | undefined;
  private steps: OutgoingMessage[] = [];
  /** Others have put in or taken out rows or columns since the connection was lost. */
  private hasMoved = false;

  constructor(
    private readonly map: DocumentMap,
    /** Knows the current cell. What one writes there is in no document before one leaves it, and a core may forget that. */
    private readonly writingPlace: WritingPlace,
    private readonly type: (steps: readonly OutgoingMessage[]) => void,
  ) {}

  listen(signal: AbortSignal): void {
    const { map } = this;
    map.on('corecell', () => this.onCell(), signal);
    map.on('cellsmoved', () => this.onMove(), signal);
  }

  /** Nobody knows any more from which cell on all can be typed again. */
  forget(): void {
    this.start = undefined;
    this.steps = [];
  }

  private get address(): string {
    return this.writingPlace.address;
  }

  private get text(): string {
    return this.writingPlace.text ?? '';
  }

  private onCell(): void {
    if (!this.writingPlace.isOpen) this.held = this.text;
    if (this.start && this.isInStart) this.start.address = this.address;
  }

  /** Others have put in or taken out rows or columns. Of all addresses, only that of the current cell is told anew. */
  private onMove(): void {
    this.hasMoved = true;
    if (!this.isInStart) this.start = undefined;
    else if (this.start) this.start.witness = undefined;
  }

  private get isInStart(): boolean {
    return this.steps.every(isLetter);
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage): void {
    if (!this.map.docLayer?.sheets) return;
    this.settle();
    if (isStep(message)) this.steps.push(message);
  }

  /** Begins anew in the current cell, when the core has told its address and nobody can be in a text that it held. */
  private settle(): void {
    const { steps, address, text } = this;
    // With several cells selected, Enter leads from one to the other.
    if (!app.socket!.delivery.isCellKnown || !/^[A-Z]+\d+$/.test(address)) return;
    const count = steps.findLastIndex((step) => !isLetter(step)) + 1;
    const hasPressedEnter = count > 0 && isEnter(steps[count - 1]!);
    const isUntouched = count === steps.length && !this.writingPlace.isOpen;
    // Enter will lead back to where a row began that one fills with Tab, so all of the row is needed.
    const isInRow = steps.slice(steps.findLastIndex(endsRow) + 1).some(isTab);
    if (!hasPressedEnter && (!isUntouched || isInRow)) return;
    const { sheetNames, way } = this.map.docLayer!.sheets!;
    this.start = {
      sheetName: sheetNames[way.corePart] ?? '',
      address,
      held: isUntouched ? text : '',
      witness: this.findWitness(hasPressedEnter ? steps.slice(0, count) : []) ?? this.start?.witness,
    };
    this.steps = steps.slice(count);
  }

  /** Enter leads from a row to the cell below its first one. Otherwise, only the address of the first cell of all is known. */
  private findWitness(entered: OutgoingMessage[]): Witness | undefined {
    const row = entered.slice(entered.slice(0, -1).findLastIndex(endsRow) + 1);
    const isPlain = row.length > 0 && row.every(isTyping);
    const address = isPlain ? addressAbove(this.address) : this.start?.address;
    const text = textsIn(cellsIn(isPlain ? row : this.steps)[0]!).at(-1);
    return address && text ? { address, text } : undefined;
  }

  /** The connection is lost. Undefined when the document is no sheet. */
  end(isAlone: () => boolean): LostCells | undefined {
    if (!this.map.docLayer?.sheets) return undefined;
    this.settle();
    const { start, steps, address, held } = this;
    const { delivery } = app.socket!;
    const { viewId } = this.map.docLayer;
    const last = {
      address: delivery.isCellKnown ? address : undefined,
      texts: [this.text, held, ...textsIn(cellsIn(steps).at(-1)!)],
      viewId,
    };
    this.forget();
    this.hasMoved = false;
    const endsCell = (step: OutgoingMessage): boolean => isEnter(step) || isTab(step);
    const ends = steps.flatMap((step, index) => (endsCell(step) ? [index + 1] : []));
    const doneCount = ends.at(-1 - delivery.uncertainActions.filter(endsCell).length) ?? 0;
    const wasWriting = this.writingPlace.isOpen || steps.slice(-1).some(isLetter);
    return { start, steps, doneCount, held, wasWriting, last, isAlone };
  }

  /**
   * The core has kept the user's cursor, and so moved it with its cell. When others have deleted that, the next one is there. A core that
   * has read the document anew may give the same id, and begins in the first cell.
   */
  isStillAt({ last: { address, texts, viewId }, isAlone }: LostCells): boolean {
    const isNew = this.address !== address && (this.address === 'A1' || isAlone());
    const isKept = viewId === this.map.docLayer!.viewId && address !== undefined && !isNew;
    return isKept && texts.some((text) => this.holds(text));
  }

  /** Types all again, up to a cell in which others have written. False when something is left: `doneCount` tells what. */
  async typeAgain(lost: LostCells): Promise<boolean> {
    const { start, steps, doneCount, isAlone } = lost;
    const cells = steps.every(isRepeatable) ? cellsIn(steps) : [];
    const isFound = start !== undefined && (await this.findStart(start, lost, cells[0]));
    // Of a cell that was empty, others may hold the same.
    if (doneCount === 0 && isInCellText(steps) && (isFound || lost.held)) this.dropEntered(lost);
    if (!isFound || cells.length === 0) return false;
    this.start = { ...start };
    this.steps = [];
    /** What the user has left in cells on the way. */
    const left = new Map([[start.address, start.held]]);
    if (start.witness) left.set(start.witness.address, start.witness.text);
    let count = 0;
    for (const cell of cells) {
      const missing = isAlone() ? cell : this.findMissing(cell, count + cell.length <= doneCount, left);
      if (!missing) break;
      this.type(missing);
      count += cell.length;
      if (!isAlone()) await untilTold();
    }
    lost.doneCount = Math.max(count, doneCount);
    return count === steps.length;
  }

  /** What somebody adds to the text of a cell is missing only as far as the core has not entered it. */
  private dropEntered({ held, steps }: LostCells): void {
    const first = steps.findIndex(isLetter);
    const letters = cellsIn(steps.slice(first))[0]!.filter(isLetter);
    const texts = letters.map((_, index) => listTyped([messageToType(held), ...letters.slice(0, index + 1)]));
    steps.splice(first, texts.lastIndexOf(this.text) + 1);
  }

  /** Of what belongs into the current cell. Undefined when others have written there. */
  private findMissing(
    cell: OutgoingMessage[],
    isDone: boolean,
    left: Map<string, string>,
  ): OutgoingMessage[] | undefined {
    // After an arrow key in a formula, one is still there.
    if (!cell.some(isLetter) || this.writingPlace.isOpen) return cell;
    const texts = textsIn(cell);
    const isOurs =
      this.text === '' ? !isDone : [left.get(this.address) ?? '', ...texts].some((text) => this.holds(text));
    left.set(this.address, texts.at(-1)!);
    // What is there is not written again: the line may fail in the middle of it.
    return isDone && this.holds(texts.at(-1)!) ? cell.slice(-1) : isOurs ? cell : undefined;
  }

  /** Goes to the first cell. False when another one may be there by now, since others have put in or taken out rows or columns. */
  private async findStart(start: Start, lost: LostCells, cell?: OutgoingMessage[]): Promise<boolean> {
    const { last, isAlone } = lost;
    const { sheets, selectedPart, viewId } = this.map.docLayer!;
    const isInSight =
      sheets!.sheetNames[selectedPart] === start.sheetName && sheets!.way.corePart === selectedPart;
    if (!isInSight || !this.map.isPermissionEdit()) return false;
    const kept = viewId === last.viewId ? this.address : '';
    const isKept = this.isStillAt(lost);
    // When others have deleted the cell, the cursor has come to the next one.
    const isTold = isKept || kept === last.address;
    // We lead it elsewhere now, so the core tells that only once.
    last.viewId = -1;
    if (isKept && last.address === start.address) start.address = last.address = kept;
    const isThere = isKept && last.address === kept;
    pressKey(VYNKey.ESCAPE);
    const isKnown = isAlone() || (isTold ? isThere : await this.recognizes(start, cell ?? [], kept));
    const isFound = isKnown && cell !== undefined;
    // What the user puts in by hand belongs where they were, and not over what now stands at the old address.
    await this.read(isFound ? start.address : (isKept && kept) || last.address || start.address);
    return isKnown && !this.hasMoved;
  }

  /** Tells by what cells hold whether that is still the same one. */
  private async recognizes(
    { address, held, witness }: Start,
    cell: OutgoingMessage[],
    kept: string,
  ): Promise<boolean> {
    const isWitnessed = witness && isSame(witness.text, await this.read(witness.address));
    if (isWitnessed === false) return false;
    await this.read(address);
    // Many cells are empty, and many hold the same.
    if (this.holds(held)) return isWitnessed ?? (held !== '' && kept === address);
    const texts = textsIn(cell);
    // Of two cells in which the user has typed the same, one may be in the place of the other.
    const isRepeated = witness && texts.some((text) => isSame(text, witness.text));
    return !isRepeated && texts.some((text) => this.holds(text));
  }

  private holds(text: string): boolean {
    return isSame(text, this.text);
  }

  private async read(address: string): Promise<string> {
    app.socket!.delivery.send(messageToGoToCell(address));
    await untilTold();
    return this.text;
  }
}

function addressAbove(address: string): string {
  return address.replace(/\d+$/, (row) => String(Number(row) - 1));
}
