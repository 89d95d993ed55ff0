import { untilNewsIsHere } from '../../channel/answers';
import { messageToPress, VYNKey } from '../../channel/key-codes';
import { kindOf, type MessageKind } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import {
  cellsIn,
  endsRow,
  isEnter,
  isLetter,
  isRepeatable,
  isSame,
  isStep,
  isTab,
  messageToGoToCell,
  staysInCell,
  textsIn,
} from './cell-steps';
import type { OpenText } from './open-text';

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

/** What the user has done in a sheet, from a cell on that is certain. */
export interface TypedCells {
  /** Undefined when no cell is. */
  start: Start | undefined;
  steps: OutgoingMessage[];
  /** So many of these are in the document, whatever the core forgets. */
  doneCount: number;
  /** Somebody was writing in a cell. Some cores enter that, and others drop it. */
  isOpen: boolean;
  /** Where the user was last, if that was certain, and who that was for the core. */
  last: { address: string | undefined; viewId: number };
}

/**
 * Knows from which cell on all can be typed again after an outage. That rests on three facts: cells have addresses, the core
 * works in order, and who types the same into the same cell again changes nothing.
 *
 * So it takes one cell in which nobody wrote, whose address the core has told, and all that was typed since. If there is anything
 * else among that, such as a key that leads into the text of a cell, only the user knows what belongs where.
 */
export class OpenCell {
  private address = '';
  private text = '';
  private start: Start | undefined;
  private steps: OutgoingMessage[] = [];
  /** Others have put in or taken out rows or columns since we looked for the user's cell. */
  private hasMoved = false;

  constructor(
    private readonly map: DocumentMap,
    /** The text of the cell is in no document yet while it is open, and a core may forget it. */
    private readonly openText: OpenText,
  ) {}

  listen(signal: AbortSignal): void {
    const { map } = this;
    map.on('corecell', (cell) => this.onCell(cell), signal);
    map.on('cellsmoved', () => this.onMove(), signal);
  }

  /** Others have taken away the cell in which the user was typing. */
  forget(): void {
    this.start = undefined;
    this.steps = [];
  }

  private onCell({ address = this.address, formula = this.text }: MapEvents['corecell']): void {
    this.address = address;
    this.text = formula;
    if (this.start && this.isInStart) this.start.address = address;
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
  note(message: OutgoingMessage, kind: MessageKind): void {
    if (!this.map.docLayer?.sheets) return;
    this.settle();
    if (isStep(kind)) this.steps.push(message);
  }

  /** Begins anew in the current cell, when the core has told its address and nobody can be in a text that it held. */
  private settle(): void {
    const { steps, address, text } = this;
    // With several cells selected, Enter leads from one to the other.
    if (!app.socket!.delivery.isCellCertain || !/^[A-Z]+\d+$/.test(address)) return;
    const count = steps.findLastIndex((step) => !isLetter(step)) + 1;
    const hasPressedEnter = count > 0 && isEnter(steps[count - 1]!);
    const isUntouched = count === steps.length && !this.openText.isOpen;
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
    const isPlain = row.length > 0 && row.every((step) => kindOf(step) === 'typing');
    const address = isPlain ? addressAbove(this.address) : this.start?.address;
    const text = textsIn(cellsIn(isPlain ? row : this.steps)[0]!).at(-1);
    return address && text ? { address, text } : undefined;
  }

  /** The connection is lost. Undefined when the document is no sheet. */
  end(): TypedCells | undefined {
    if (!this.map.docLayer?.sheets) return undefined;
    this.settle();
    const { start, steps, address } = this;
    const isOpen = steps.slice(-1).some(staysInCell);
    const { delivery } = app.socket!;
    const { viewId } = this.map.docLayer;
    const last = { address: delivery.isCellCertain ? address : undefined, viewId };
    this.start = undefined;
    this.steps = [];
    this.address = '';
    const uncertain = delivery.uncertainActions.filter((action) => isStep(kindOf(action)));
    const arrived = steps.slice(0, Math.max(0, steps.length - uncertain.length));
    const doneCount = arrived.findLastIndex((step) => isEnter(step) || isTab(step)) + 1;
    return { start, steps, doneCount, isOpen, last };
  }

  /**
   * Goes back to the first cell and types all again. False when some of it has no place, as where others may have moved the
   * cells or written there. That is what is not done then.
   */
  async typeAgain(typed: TypedCells, isAlone: () => boolean): Promise<boolean> {
    const { map } = this;
    const { start, steps, doneCount, last } = typed;
    const { sheets, selectedPart, viewId } = map.docLayer!;
    const isInSight =
      sheets!.sheetNames[selectedPart] === start?.sheetName && sheets!.way.corePart === selectedPart;
    if (!start || !isInSight || !map.isPermissionEdit()) return false;
    // A core that has kept the user's cursor has moved it with its cell.
    const kept = viewId === last.viewId ? this.address : '';
    const { address: lastAddress } = last;
    // We lead that cursor elsewhere now, so it tells nothing if the line fails again before all is typed.
    last.viewId = -1;
    tell(messageToPress(VYNKey.ESCAPE));
    const cells = steps.every(isRepeatable) ? cellsIn(steps) : [];
    if (kept && lastAddress === start.address) start.address = kept;
    const isCursorKept =
      kept !== '' && lastAddress !== undefined && [lastAddress, start.address].includes(kept);
    this.hasMoved = false;
    const isKnown =
      isCursorKept || isAlone()
        ? await this.read(start.address).then(() => true)
        : !(kept && lastAddress) && (await this.recognizes(start, cells[0] ?? [], kept));
    const isProven = cells.length > 0 && isKnown && !this.hasMoved;
    // What the user puts in by hand belongs where they were, and not over what now stands at the old address.
    if (!isProven) await this.read(kept || last.address || start.address);
    this.start = isProven ? { ...start } : undefined;
    this.steps = [];
    let count = 0;
    /** What the user has left in cells on the way. */
    const known: Record<string, string> = { [start.address]: start.held };
    if (start.witness) known[start.witness.address] = start.witness.text;
    for (const cell of isProven ? cells : []) {
      const isDone = count + cell.length <= doneCount;
      const isOurs = this.text === '' ? !isDone : this.holds(cell, known[this.address]);
      // After an arrow key in a formula, one is still there.
      const isWrittenIn = cell.some(isLetter) && !this.openText.isOpen;
      if (isWrittenIn && !isOurs && !isAlone()) break;
      const text = textsIn(cell).at(-1);
      if (text) known[this.address] = text;
      // What is there is not written again: the line may fail in the middle of it.
      const isThere = isDone && !isAlone() && text !== undefined && isSame(text, this.text);
      for (const step of isThere ? cell.slice(-1) : cell) this.repeat(step);
      count += cell.length;
      if (!isAlone()) await untilNewsIsHere();
    }
    typed.doneCount = Math.max(count, doneCount);
    return isProven && count === steps.length;
  }

  private repeat(step: OutgoingMessage): void {
    const kind = kindOf(step);
    this.note(step, kind);
    this.openText.note(step, kind);
    app.socket!.delivery.sendAction(String(step));
  }

  /** Goes there, and tells whether it is still the same cell, although others may have put in or taken out rows and columns. */
  private async recognizes(
    { address, held, witness }: Start,
    cell: OutgoingMessage[],
    kept: string,
  ): Promise<boolean> {
    const isWitnessed = witness && isSame(witness.text, await this.read(witness.address));
    await this.read(address);
    // Many cells are empty, and many hold the same. And of two in which the user has typed the same, one may be in the place of the other.
    if (isSame(this.text, held)) return isWitnessed ?? (held !== '' && kept === address);
    const texts = textsIn(cell);
    const isRepeated = witness && texts.some((text) => isSame(text, witness.text));
    return isWitnessed !== false && !isRepeated && texts.some((text) => isSame(text, this.text));
  }

  /** The current cell holds what it did before, or what the user has typed there. */
  private holds(cell: OutgoingMessage[], held = ''): boolean {
    return [...textsIn(cell), held].some((text) => text !== '' && isSame(text, this.text));
  }

  private async read(address: string): Promise<string> {
    tell(messageToGoToCell(address));
    await untilNewsIsHere();
    return this.text;
  }
}

function tell(message: string): void {
  app.socket!.delivery.send(message);
}

function addressAbove(address: string): string {
  return address.replace(/\d+$/, (row) => String(Number(row) - 1));
}
