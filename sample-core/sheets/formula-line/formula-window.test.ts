/*
 * Checks the formula's window in two ways: through messages to a whole sheet, as a page would send
 * them, and directly on the classes that break text into lines. The direct tests compare offsets
 * in the text with places in pixels, in both directions.
 */
import { expect, test } from 'vitest';
import { Key } from '../../protocol/keys';
import { press, type } from '../test-messages';
import { TestSheet } from '../test-sheet';
import { FormulaWindow, formulaWindowId as id } from './formula-window';
import { FormulaLines } from './formula-window-lines';

test('what is written in the formula’s window goes into the cell', async () => {
  const sheet = new TestSheet({ A1: '=2+3' }).select('A1');
  const window = `window: {"id":"${id}","action":`;
  await sheet.hear(
    `${window}"created","type":"tabulo-input-win","size":"600,24","position":"0,0","lines":"1"`,
  );
  sheet.send(`resizewindow ${id} size=800,24`);
  await sheet.hear(`${window}"size_changed","type":"tabulo-input-win","size":"800,24"`);
  // The rectangle is in pixels of the screen: 800 by 24 at a scale of 2 makes 1600 by 48.
  sheet.send(`paintwindow ${id} rectangle=0,0,1600,48 dpiscale=2`);
  expect(await sheet.hear('windowpaint: ')).toMatch(
    /^windowpaint: id=\d+ width=1600 height=48 rectangle=0,0,1600,48 hash=\d+\n/,
  );

  // The click lands behind the text, so the caret goes to its end. Backspace and 4 then turn
  // `=2+3` into `=2+4`, which gives 6.
  sheet.send(`windowmouse id=${id} type=buttondown x=500 y=10 count=1 buttons=1 modifier=0`);
  await sheet.hear(`${window}"cursor_visible","visible":"true"`);
  sheet.send(press(Key.backspace, id), type('4', id), press(Key.enter, id));
  await sheet.hear(`${window}"cursor_visible","visible":"false"`);
  expect(sheet.texts('A1')).toEqual(['6']);
});

test('a long formula is broken into lines, and the one with the caret is shown', () => {
  // With buttons and a width of 200, the text starts at 54 and has 116 pixels, far too few for the
  // formula in one line.
  const window = new FormulaWindow(() => true);
  window.width = 200;
  const text = `=SUM(${'B12;'.repeat(20)}B1)\nend`;
  const show = (caret: number): void =>
    window.show(text, {
      sheet: undefined!,
      place: { column: 0, row: 0 },
      text,
      earlier: [],
      caret,
      anchor: caret,
    });
  const shown = (): string =>
    window.shownLines
      .flat()
      .map((piece) => piece.text)
      .join('');
  // Only one line is visible, so a caret at the very end must scroll to the last one.
  show(text.length);
  expect(shown()).toBe('end');
  const end = window.caretAt(text.length);
  expect(window.offsetAt(end.x, end.y)).toBe(text.length);
  const above = window.offsetBeside(text.length, -1);
  expect(text.slice(0, above)).toMatch(/^=SUM\(.*\d$/);
  show(0);
  window.isExpanded = true;
  // The visible lines are joined without anything between them, so the text contains them only if
  // breaking it has neither dropped nor repeated a character.
  expect(text).toContain(shown());
  // Every place is found again where its caret stands.
  for (let offset = 0; offset < 40; offset += 1) {
    const { x, y } = window.caretAt(offset);
    expect(window.offsetAt(x, y)).toBe(offset);
  }
  expect(window.selectionAreas(0, 40).length).toBeGreaterThan(1);
});

test('a function that one chooses from the list goes where one writes', async () => {
  const sheet = new TestSheet({ A1: '4', A2: '5', A3: '9' }).select('A3');
  sheet.send('.vyn:FunctionDialog');
  const { functions } = JSON.parse(
    (await sheet.hear('tabulofunctionlist: ')).slice('tabulofunctionlist: '.length),
  );
  expect(functions.map(({ signature }: { signature: string }) => signature)).toContain(
    'ROUND(Number; Digits)',
  );
  // The typed `av` is the beginning of AVERAGE and is replaced by it, not kept in front. The
  // result is `=SUM(A1:A2;AVERAGE(A1:A2))`, which is 9 + 4.5.
  sheet.send('completefunction name=SUM', type('A1:A2;av'), 'completefunction name=AVERAGE');
  sheet.send(type('A1:A2))'), press(Key.enter));
  expect(sheet.texts('A3')).toEqual(['13.5']);
});

test('a word of any length is broken into lines that fit', () => {
  // All letters are equally wide, so each line but the last must hold the same number of them, and
  // the last must end where the text ends.
  const { all } = new FormulaLines('i'.repeat(300_000), 500);
  const lengths = new Set(all.slice(0, -1).map(({ start, end }) => end - start));
  expect([lengths.size, all.at(-1)!.end]).toEqual([1, 300_000]);
});
