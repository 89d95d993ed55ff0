import { isAction } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import { VYNKey } from '../../map/key-codes';
import { countCharacters, missingLetters } from '../text-difference';
import { opensCell } from './held-text';
import { leadsOn, openFormula } from './line-of-cells';
import { isInText } from './moves-in-text';
import { isDoubleClick } from './open-text';
import { deletionIn, isMove, isShortcut, keyOf, plainKeyOf, typeAtEnd } from './typed-text';

/** Enough for all that one writes in some minutes. */
const longestMemory = 1000;

/** So many of these may be what one has gone on with in a cell. */
const mostFinished = 100;

/** Tells the user's texts in the cells of a sheet from those of others. */
export class OwnTexts {
  /** What the user has seen in each cell. */
  private readonly seen = new Map<string, string>();
  /** The user's last actions, among them what is in the cells by now. */
  private readonly actions: OutgoingMessage[] = [];

  note(message: OutgoingMessage): void {
    if (isAction(message)) this.actions.push(message);
    this.actions.splice(0, this.actions.length - longestMemory);
  }

  see(cell: string, text: string): void {
    this.seen.set(cell, text);
  }

  wasSeen(cell: string, text: string): boolean {
    return this.seen.get(cell) === text;
  }

  /** Whether nobody is surprised when the user writes in this cell, which holds that text now. */
  areIn(cell: string, text: string): boolean {
    const start = { formula: this.seen.get(cell) ?? '' };
    return text === '' || mayHold({ start, actions: this.actions }, text);
  }
}

interface Written {
  start: { formula: string };
  actions: readonly OutgoingMessage[];
}

/** What a cell may hold while one writes in it. */
interface Draft {
  text: string;
  /** One has gone to another place in it: all that is known is which letters have come into it, and how many went again. */
  isMixed?: boolean;
  deletedCount: number;
}

/** Stands for the address that comes into a formula when the user points at a cell, or at several. */
const pointedAt = '\ue000';
const address = /('[^']*'!|\w+!)?\$?[A-Z]+\$?\d+(:\$?[A-Z]+\$?\d+)?/iy;

/** Whether a cell may hold this text if only the user has written there. The core may have got a part of it. */
export function mayHold({ start, actions }: Written, told: string): boolean {
  if (told === '') return start.formula === '' || actions.some(mayEmpty);
  // One writes in the place of what the cell held, or goes on in it.
  const beginnings = ['', start.formula];
  const finished = new Set<string>();
  let drafts = draftsFrom(beginnings);
  const follow = (action: string): Draft[] => {
    if (leadsOn(action)) {
      const pointing = isMove(action) ? drafts.flatMap(({ text }) => pointInFormula(text)) : [];
      // Only these can become that text when one goes on in them. All would double with each cell that is opened.
      for (const { text } of drafts)
        if (
          finished.size < mostFinished &&
          missingLetters(text.toUpperCase(), told.toUpperCase()).length === 0
        )
          finished.add(text);
      return draftsFrom([...beginnings, ...pointing]);
    }
    if (keyOf(action) === VYNKey.ESCAPE) return draftsFrom(beginnings);
    const opened = opensCell(action) ? [...drafts, ...draftsFrom(finished)] : drafts;
    // A double click puts the caret anywhere.
    const isMixed = isInText(action) || isDoubleClick(action);
    return opened.map((draft) => typeIn(isMixed ? { ...draft, isMixed } : draft, action));
  };
  return (
    told === start.formula ||
    actions.some((action) => {
      drafts = follow(String(action));
      return drafts.some((draft) => isDraftOf(draft, told));
    })
  );
}

function draftsFrom(texts: Iterable<string>): Draft[] {
  return [...new Set(texts)].map((text) => ({ text, deletedCount: 0 }));
}

function typeIn(draft: Draft, action: string): Draft {
  const deletion = draft.isMixed && deletionIn(action);
  if (!deletion) return { ...draft, text: typeAtEnd(action, draft.text) ?? draft.text };
  return { ...draft, deletedCount: draft.deletedCount + deletion.before + deletion.behind };
}

function isDraftOf({ text, isMixed, deletedCount }: Draft, told: string): boolean {
  if (isSameInput(withAddressesOf(told, text), told)) return true;
  const hasLength = countCharacters(told) === countCharacters(text) - deletedCount;
  return isMixed === true && hasLength && missingLetters(told.toUpperCase(), text.toUpperCase()).length === 0;
}

/** Who points again means that cell instead. */
function pointInFormula(text: string): string[] {
  if (text.endsWith(pointedAt)) return [text];
  return openFormula.test(text) ? [text + pointedAt] : [];
}

/** The text with the addresses that the other one has where the user has pointed. */
function withAddressesOf(told: string, text: string): string {
  const [start = '', ...others] = text.split(pointedAt);
  return others.reduce((formula, next) => {
    address.lastIndex = formula.length;
    return formula + (address.exec(told)?.[0] ?? '') + next;
  }, start);
}

/** The cell, or another one. */
export function mayEmpty(message: OutgoingMessage): boolean {
  const text = String(message);
  const isCommand = /^(removetextcontext |vyn \.vyn:(Undo|Redo|Cut|Delete))/.test(text);
  return isCommand || plainKeyOf(text) === VYNKey.DELETE || isShortcut(text);
}

/** Cores write formulas in capitals, numbers without needless zeros, and dates in a form of their own. */
export function isSameInput(typed: string, told: string): boolean {
  if (typed.toUpperCase() === told.toUpperCase()) return true;
  const [typedNumbers, toldNumbers] = [typed, told].map((text) => text.match(/\d+/g)?.map(Number) ?? []);
  const isDate =
    /^\d+([-/.:]\d+)+$/.test(typed) && typedNumbers!.every((part) => toldNumbers!.includes(part));
  return isDate || (typed !== '' && Number(typed) === Number(told));
}
