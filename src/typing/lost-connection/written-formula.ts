import { kindOf } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import { type, type TypedText } from './typed-text';

/** What was typed in a text, and what that text was before. */
interface Written {
  /** `behind` is what stood behind the caret, as far as we know. */
  start: { formula: string; behind?: string };
  actions: OutgoingMessage[];
}

/** What the user writes in the line above a sheet. The core may have told nothing yet of the last letters. */
export class WrittenFormula {
  /** Since the user went there. The way to the cell is no part of it. */
  private written: Written | undefined;

  /** `formula` is what the core has told of the cell. */
  note(message: OutgoingMessage, formula: string): void {
    this.written ??= { start: { formula }, actions: [] };
    const { start, actions } = this.written;
    const isMoveAtFirst = actions.length === 0 && / type=input char=0 /.test(String(message));
    if (isMoveAtFirst) delete start.behind;
    else actions.push(message);
  }

  end(): void {
    this.written = undefined;
  }

  onFormula(formula: string, isWriting: boolean): void {
    const { written } = this;
    if (!written) return;
    const text = findText(written, formula);
    const isAllTold = text && text.before + text.behind === formula;
    // One may go on elsewhere in it.
    if (isAllTold && kindOf(written.actions.at(-1) ?? '') === 'window')
      this.written = { start: { formula, behind: text.behind }, actions: [] };
    // Who is quick writes in the next cell before the core has told what that one holds.
    else if (!text && !isWriting) written.start = { formula };
  }

  /** `told` when it is not what we expect: the core may have completed a word. */
  complete(told: string): TypedText {
    return (this.written && findText(this.written, told)) ?? { before: told, behind: '' };
  }
}

/** Undefined when what the core has told does not come from this. */
function findText(written: Written, told: string): TypedText | undefined {
  const { formula, behind = '' } = written.start;
  const texts = textsOf(written);
  if (!behind && texts?.includes(told)) return { before: texts.at(-1)!.trimEnd(), behind };
  // The user may write in the middle. Where that is can be seen once the core has told a part of it.
  const parts = textsOf({ ...written, start: { formula: '' } }) ?? [];
  const places = [formula.length - behind.length, ...Array.from(formula, (_, place) => place)];
  const splits = places.map((place) => [formula.slice(0, place), formula.slice(place)] as const);
  const split = splits.find(([before, behind]) => parts.some((part) => before + part + behind === told));
  return split && { before: split[0] + parts.at(-1)!.trimEnd(), behind: split[1] };
}

/** From the first to the last letter. Undefined when something else was done there. */
function textsOf({ start, actions }: Written): string[] | undefined {
  const texts = [start.formula];
  for (const message of actions) {
    const action = String(message);
    if (/^\w*key .*type=up/.test(action)) continue;
    // What is typed in the cell itself takes the place of what it held.
    const replaces = texts.length === 1 && /^(textinput id=0|key) /.test(action);
    const text = type(action, replaces ? '' : texts.at(-1)!);
    if (text === undefined) return undefined;
    texts.push(text);
  }
  return texts;
}
