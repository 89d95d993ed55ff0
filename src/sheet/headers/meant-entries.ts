import { VYNModifier } from '../../channel/key-codes';
import { isCaretKey, keyOf, kindOf, selectsAll, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';

/** Rows or columns that lie side by side, each from 0. */
export type EntryRange = readonly [first: number, last: number];

export interface ToldEntries {
  /** Selected as a whole. None when something else is selected beside them. */
  ranges: EntryRange[];
  /** It holds the cell cursor. */
  current: number;
  /** The user writes in a cell. */
  isWriting: boolean;
}

/**
 * Knows which whole rows, or which columns, the user has selected last. The core may tell that late, so up to then, the page goes by
 * what the user did.
 */
export class MeantEntries {
  /** What was selected by the header, until the core has told the same. */
  private asked: EntryRange[] | undefined;
  private pressed = 0;

  constructor(
    /** What tells the core that the header selects something begins with that. */
    private readonly command: string,
    private readonly readTold: () => ToldEntries,
  ) {}

  has(index: number): boolean {
    return includes(this.ranges, index);
  }

  /** From here on, Shift selects up to the next one. */
  get current(): number {
    return this.untold ? this.pressed : this.readTold().current;
  }

  private get last(): string {
    const { turns, delivery } = app.socket!;
    return String(turns.waiting.findLast(selects) ?? delivery.findLast(selects));
  }

  /** Only the core knows that a right click and Enter leave several rows selected, and that all can also be all shapes. */
  private get isTold(): boolean {
    const { turns, delivery } = app.socket!;
    return !turns.waiting.some(selects) && !delivery.hasJustDone(selects);
  }

  private get untold(): EntryRange[] | undefined {
    return !this.isTold && this.last.startsWith(this.command) ? this.asked : undefined;
  }

  private get ranges(): EntryRange[] {
    const { last, untold } = this;
    const { ranges, isWriting } = this.readTold();
    if (untold) return untold;
    if (this.isTold || last.startsWith(this.command)) return ranges;
    if (selectsAll(last) && !isWriting) return [[0, Infinity]];
    return selectsCells(last) ? [] : ranges;
  }

  /** `ask` tells the core. It returns false when that can't be done now, as while a dialog is open. */
  select(index: number, modifier: number, ask: () => boolean): void {
    const { ranges, current } = this;
    if (!ask()) return;
    const isUpTo = (modifier & VYNModifier.SHIFT) > 0;
    const isBeside = (modifier & VYNModifier.CTRL) > 0 && !isUpTo;
    this.pressed = isUpTo ? current : index;
    const range = [Math.min(this.pressed, index), Math.max(this.pressed, index)] as const;
    this.asked = [range];
    // Beside single cells, it is not all that is selected.
    if (isBeside) this.asked = ranges.length > 0 ? [...ranges, range] : undefined;
  }

  /** When the core has told it, it also tells where others move that. */
  onNews(): void {
    const { asked } = this;
    if (!asked) return;
    const { ranges } = this.readTold();
    const isSame =
      countOf(ranges) === countOf(asked) && asked.flat().every((index) => includes(ranges, index));
    if (isSame) this.asked = undefined;
  }
}

function includes(ranges: readonly EntryRange[], index: number): boolean {
  return ranges.some(([first, last]) => first <= index && index <= last);
}

function countOf(ranges: readonly EntryRange[]): number {
  return ranges.reduce((sum, [first, last]) => sum + last - first + 1, 0);
}

/** Something else may be selected after it. What deletes the content of cells, for example, leaves them selected. */
function selects(message: OutgoingMessage): boolean {
  const isGone = /^vyn \.vyn:(Delete(Rows|Columns)|Undo|Redo)\b/.test(String(message));
  return isGone || kindOf(message) === 'move' || Boolean(typingIn(message)?.text);
}

/** No whole rows or columns, or those of the other header. */
function selectsCells(message: string): boolean {
  const key = keyOf(message);
  const isStep = isCaretKey(key) && !(key & VYNModifier.SHIFT);
  const isNamed = /^(mouse|vyn \.vyn:(Select(Row|Column)|GoToCell .*"\$?[a-z]+\$?\d+"))/i.test(message);
  return isStep || isNamed || typingIn(message) !== undefined;
}
