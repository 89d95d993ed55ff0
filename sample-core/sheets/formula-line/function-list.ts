/*
 * Tells the page which functions there are, and writes a chosen one into the cell. The list comes
 * from the descriptions below, while a choice is checked against the table of functions that
 * formulas use, with the logical ones added. Choosing starts an edit if there is none, and then
 * types the name as if the user had done so.
 */
import { beginEdit, selectedIn, typeInCell } from '../cell-editing';
import { functions } from '../model/formulas/functions';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** The functions by category, each with its parameters and what it gives. */
const descriptions: Record<string, Record<string, [parameters: string, description: string]>> = {
  Mathematical: {
    ROUND: ['Number; Digits', 'Rounds to so many digits after the point.'],
    SUM: ['Number 1; Number 2; …', 'Adds up all numbers.'],
  },
  Statistical: {
    AVERAGE: ['Number 1; Number 2; …', 'The average of all numbers.'],
    COUNT: ['Value 1; Value 2; …', 'How many of the values are numbers.'],
    COUNTIF: ['Range; Condition', 'How many cells the condition is true of.'],
    MAX: ['Number 1; Number 2; …', 'The largest of the numbers.'],
    MIN: ['Number 1; Number 2; …', 'The smallest of the numbers.'],
  },
  Logical: {
    IF: ['Condition; Then; Otherwise', 'One of two values, depending on a condition.'],
  },
};

/** Phones show them in a panel. */
export function tellFunctions(view: SheetView): void {
  const categories = Object.keys(descriptions).map((name) => ({ name }));
  // The category is a position in `categories`; the two agree because both are read from the same
  // object in the same order.
  const list = Object.values(descriptions).flatMap((group, category) =>
    Object.entries(group).map(([name, [parameters, description]]) => ({
      signature: `${name}(${parameters})`,
      description,
      category,
    })),
  );
  // The index runs on through all categories: ROUND and SUM have 0 and 1, and AVERAGE goes on with
  // 2.
  const numbered = list.map((entry, index) => ({ ...entry, index }));
  view.send(`tabulofunctionlist: ${JSON.stringify({ categories, functions: numbered, wholeList: true })}`);
}

/** Puts the function where the caret is, or in place of the beginning of its name. */
export function completeFunction(session: SheetSession, view: SheetView, name: string): void {
  // Only own keys count, so a name such as `toString`, which every object inherits, is not taken
  // for a function.
  const isKnown = Object.hasOwn(functions, name) || Object.hasOwn(descriptions.Logical!, name);
  if (!isKnown || view.permission !== 'edit') return;
  if (!view.edit) beginEdit(session, view, '=');
  const { edit } = view;
  if (!edit) return;
  const [start] = selectedIn(edit);
  const begun = /[A-Z]*$/i.exec(edit.text.slice(0, start))![0];
  // Moving the anchor back selects the letters already typed, and typing then replaces them. In
  // `=av` with the caret at 3, `av` begins AVERAGE, so the anchor goes to 1 and the text becomes
  // `=AVERAGE(`. Letters that do not begin the name stay.
  if (begun && name.startsWith(begun.toUpperCase())) edit.anchor = start - begun.length;
  // An edit whose text is empty still needs the equals sign to become a formula.
  typeInCell(session, view, `${edit.text ? '' : '='}${name}(`);
}
