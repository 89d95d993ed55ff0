import { untilNewsIsHere } from '../../channel/answers';
import { VYNKey } from '../../channel/key-codes';
import { keyOf, kindOf } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import type { MapEvents } from '../../map/events';
import type { Map } from '../../map/map';
import { messageToGoToCell, messageToPress } from './cell-text';
import { listTyped } from './typed-summary';
import type { TypedText } from './typed-text';
import { WrittenFormula } from './written-formula';

const arrowKeys = [VYNKey.LEFT, VYNKey.RIGHT, VYNKey.UP, VYNKey.DOWN];

/**
 * What was typed from the last cell on whose address the core has told. A row that one fills with Tab is typed from its first
 * cell on, since Enter leads back there.
 */
export interface TypedCells {
  sheetName: string;
  address: string;
  /** What it held before, if the core has told that by then. */
  held: string | undefined;
  /** A cell where the user has written before, and what. */
  last: { address: string; text: string } | undefined;
  actions: OutgoingMessage[];
  /** So many of these are in the document for certain. */
  doneCount: number;
}

/** A cell that the core had yet to name. */
const nowhere = { sheetName: '', address: '', held: undefined, last: undefined, doneCount: 0 };

/** Knows the cell in which the user writes. */
export class OpenCell {
  private address = '';
  private text = '';
  /** Somebody writes in a cell. That is in no document yet, and a core may forget it. */
  private isWriting = false;
  private typed: TypedCells | undefined;
  /** What was typed since the user has come to a cell that the core has yet to name. */
  private readonly unplaced: OutgoingMessage[] = [];
  private readonly bar = new WrittenFormula();

  constructor(private readonly map: Map) {}

  listen(signal: AbortSignal): void {
    const { map } = this;
    map.on('corecell', (cell) => this.onCell(cell), signal);
    map.on(
      'commandstatechanged',
      ({ commandName, state }) => {
        if (commandName === '.vyn:InsertMode') this.isWriting = state.trim() !== '' && state !== 'disabled';
      },
      signal,
    );
    map.on('docloaded', ({ status }) => status && this.bar.end(), signal);
  }

  private onCell({ address = this.address, formula }: MapEvents['corecell']): void {
    this.address = address;
    if (formula === undefined) return;
    this.text = formula;
    this.bar.onFormula(formula, this.isWriting);
  }

  /** What the user has written in the line above the sheet, whether or not it has arrived. */
  get writtenText(): TypedText {
    return this.bar.complete(this.text);
  }

  noteInBar(message: OutgoingMessage): void {
    this.bar.note(message, this.text);
  }

  /** Called before each thing that the user does. */
  note(message: OutgoingMessage): void {
    this.settle();
    const isInBar = this.map.coreWindows.isFormulaTyped && kindOf(message) === 'window';
    if (isInBar || isLetter(message)) this.noteInBar(message);
    else if (isStep(message)) this.bar.end();
    if (this.isInSheet && isStep(message)) (this.typed?.actions ?? this.unplaced).push(message);
  }

  private get isInSheet(): boolean {
    return this.map.docLayer?.sheets !== undefined && this.map.docLayer.docType === 'spreadsheet';
  }

  /** Letters leave the cell as it is, so it is known as soon as the core has told of the last way there. */
  private settle(): void {
    if (!this.isInSheet || !app.socket!.delivery.isCellCertain) return;
    const sheets = this.map.docLayer!.sheets!;
    const { actions = this.unplaced.splice(0), last } = this.typed ?? {};
    const leftCount = countLeft(actions);
    const row = actions.slice(0, leftCount).findLastIndex(endsRow) + 1;
    const isInRow = actions.slice(row, leftCount).some((action) => keyOf(action) === VYNKey.TAB);
    if (this.typed && (leftCount === 0 || isInRow)) return;
    const text = listTyped(
      actions.slice(
        0,
        actions.findIndex((action) => !isLetter(action)),
      ),
    );
    this.typed = {
      sheetName: sheets.sheetNames[sheets.corePart] ?? '',
      address: this.address,
      held: leftCount === actions.length && !this.isWriting ? this.text : undefined,
      last:
        text && actions.every((action) => kindOf(action) === 'typing')
          ? { address: this.typed!.address, text }
          : last,
      actions: actions.slice(leftCount),
      doneCount: 0,
    };
  }

  /** The connection is lost. Undefined when the user was in no cell. */
  end(): TypedCells | undefined {
    this.settle();
    const actions = this.unplaced.splice(0);
    const typed =
      this.typed ??
      (actions.some((action) => kindOf(action) === 'typing') ? { ...nowhere, actions } : undefined);
    this.typed = undefined;
    this.isWriting = false;
    if (!typed) return undefined;
    const uncertainCount = app.socket!.delivery.uncertainActions.filter(isStep).length;
    const arrived = typed.actions.slice(0, Math.max(0, typed.actions.length - uncertainCount));
    return { ...typed, doneCount: countLeft(arrived) };
  }

  /**
   * Goes back to that cell and types all again, which writes the same over what has arrived. Returns what has no place, as where
   * others may have moved the cells or written there; undefined when all has.
   */
  async typeAgain(
    typed: TypedCells,
    isAlone: boolean,
    signal: AbortSignal,
    send: (messages: OutgoingMessage[]) => void,
  ): Promise<OutgoingMessage[] | undefined> {
    const { map } = this;
    const { actions, address, held, last, doneCount } = typed;
    let count = 0;
    const left = (): OutgoingMessage[] => actions.slice(Math.max(count, doneCount));
    const { sheets, selectedPart } = map.docLayer!;
    const isInSight =
      sheets!.sheetNames[selectedPart] === typed.sheetName && sheets!.corePart === selectedPart;
    if (signal.aborted || !isInSight || !map.isPermissionEdit() || !actions.every(isInCells)) return left();
    if (this.isWriting) tell(messageToPress(VYNKey.ESCAPE));
    // Between two empty cells, only what stands in others tells one from the other.
    let isSure = isAlone || (last !== undefined && isSameText(last.text, await this.read(last.address)));
    await this.read(address);
    this.typed = { ...typed, actions: [] };
    while (count < actions.length && !signal.aborted) {
      const step = actions.slice(count).findIndex((action) => !isLetter(action));
      const cell = actions.slice(count, step < 0 ? undefined : count + step + 1);
      if (!isAlone) {
        const texts = count === 0 && held !== undefined ? [held, ...textsIn(cell)] : textsIn(cell);
        const isOwn = this.text !== '' && texts.some((text) => isSameText(text, this.text));
        if (!isOwn && (this.text !== '' || !isSure)) return left();
        isSure = true;
      }
      send(cell);
      count += cell.length;
      if (step >= 0 && !isAlone) await untilNewsIsHere();
    }
    return undefined;
  }

  private async read(address: string): Promise<string> {
    tell(messageToGoToCell(address));
    await untilNewsIsHere();
    return this.text;
  }
}

/** It may change a cell or lead to another one. */
function isStep(message: OutgoingMessage): boolean {
  return ['typing', 'move', 'change'].includes(kindOf(message));
}

/** What is typed in cells, with the keys that lead to the next one. From the same cell, they lead to the same. */
export function isInCells(message: OutgoingMessage): boolean {
  return kindOf(message) === 'typing' || arrowKeys.includes(keyOf(message));
}

/** It leaves the cell as the current one. */
function isLetter(message: OutgoingMessage): boolean {
  return kindOf(message) === 'typing' && !/[\n\t]$/.test(listTyped([message], 'x'));
}

/** Up to the last one that has left a cell. After F2 or a double click, arrow keys move in its text. */
function countLeft(actions: readonly OutgoingMessage[]): number {
  let count = 0;
  let isOpened = false;
  for (const [index, action] of actions.entries()) {
    if (opensCell(action)) isOpened = true;
    else if (
      !isLetter(action) &&
      (!isOpened || endsRow(action) || [VYNKey.TAB, VYNKey.ESCAPE].includes(keyOf(action)))
    ) {
      count = index + 1;
      isOpened = false;
    }
  }
  return count;
}

/** From there on, Enter leads down. */
function endsRow(action: OutgoingMessage): boolean {
  return /^(key type=input char=13|mouse|setclientpart|vyn \.vyn:GoToCell) ?/.test(String(action));
}

function opensCell(message: OutgoingMessage): boolean {
  return keyOf(message) === VYNKey.F2 || / count=[2-9] /.test(String(message));
}

/** All that the cell may hold by now. */
function textsIn(cell: OutgoingMessage[]): string[] {
  return cell.map((_, index) => listTyped(cell.slice(0, index + 1)).trimEnd());
}

/** Cores write some of it in capitals. */
function isSameText(one: string, other: string): boolean {
  return one.toUpperCase() === other.toUpperCase();
}

function tell(message: string): void {
  app.socket!.delivery.send(message);
}
