// People who write sentences, fill columns, and write on a slide.
import { readFileSync } from 'node:fs';
import type { SlideView } from '../../sample-core/slides/slide-view';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import type { TextSession } from '../../sample-core/text/text-session';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import type { TextView } from '../../sample-core/text/text-view';
import { VYNKey, VYNModifier } from '../../src/channel/key-codes';
import { backspace, clickAt, enter, goTo, press, type } from './keys';
import { sheetPlot, textPlot } from './plots';
import { slidesPlot } from './slides-plot';
import type { Plot } from './story';

/**
 * Runs of white space, line breaks included, become one space, so that any slice of the book can
 * be typed letter by letter and stays within one paragraph.
 */
const book = readFileSync('sample-core/documents/The lighthouse.txt', 'utf8').replace(/\s+/g, ' ');
/**
 * Paragraphs without a text count as empty and go, as do short ones of up to 20 characters, such
 * as headings.
 */
const others = ['Bread for a slow Sunday', 'Team meeting, 12 March', 'The roof garden']
  .flatMap((name) => JSON.parse(readFileSync(`sample-core/documents/${name}.text`, 'utf8')).paragraphs)
  .map(({ text = '' }: { text?: string }) => text)
  .filter((text: string) => text.length > 20);
const border = '=====\n';

export function sentencePlot(): Plot<TextSession> {
  // Shared by `sitDown`, which sets it, and `act`, which counts it on. Each call makes its own, so
  // that two plots don't move each other's place.
  let place = 0;
  return {
    ...textPlot,
    createFile(dice) {
      const lines = Array.from({ length: 2 + dice.chance(3) }, () => {
        // The longest slice stays under 300 characters, so the 400 kept free at the end let none
        // be cut short.
        const start = dice.chance(book.length - 400);
        // With SIMILAR set, the lines come from the same book as what is typed later, and so may
        // be much like it.
        return process.env.SIMILAR
          ? book.slice(start, start + 30 + dice.chance(250))
          : dice.pick(others).slice(0, 300);
      });
      return JSON.stringify({ paragraphs: ['', border.trim(), ...lines].map((text) => ({ text })) });
    },
    sitDown(dice) {
      // At least 100, because up to 60 letters before it are typed: a negative start would make
      // `slice` count from the end.
      place = 100 + dice.chance(book.length - 5000);
      // Some have just begun, others write for a while.
      const written = [...book.slice(place - dice.pick([0, 5, 20, 60]), place)];
      return [press(VYNKey.END | VYNModifier.CTRL), enter, ...written.map(type)];
    },
    act(dice, { session, user }, { isAlone }) {
      const { text, layout } = session;
      const { offset } = (user as TextView).caret;
      const first = text.indexOf(border) + border.length;
      // One roll decides, and the limits must rise. A case whose condition fails falls through to
      // the next ones: 35 is a Backspace, but right behind the border it becomes an Enter.
      const roll = dice.chance(1000);
      if (roll < 30) return [type(dice.pick([...'aeinorst'])), backspace];
      if (roll < 40 && offset > first + 1) return [backspace];
      if (roll < 46) return [enter];
      if (roll < 50) return [press(VYNKey.END | VYNModifier.CTRL)];
      if (roll < 53 && offset > first) return [press(VYNKey.LEFT)];
      if (roll < 58 && isAlone) {
        // Without the m flag, `$` matches only at the very end: "ab\ncd" gives 2 and 5.
        const ends = [...text.matchAll(/\n|$/g)].map(({ index }) => index).filter((index) => index >= first);
        const at = dice.chance(2) ? dice.pick(ends) : first + dice.chance(text.length - first + 1);
        return clickAt(layout.caretAt(at));
      }
      place += 1;
      return [type(book[place]!)];
    },
  };
}

/** Somebody writes in the middle of a text that goes on as the new words do. */
export function insertPlot(): Plot<TextSession> {
  const plot = sentencePlot();
  return {
    ...plot,
    sitDown: (dice) => {
      // Leaves out the second key, the Enter, so that the caret stays in the last line and the
      // steps to the left lead into its text. This relies on the order of keys in `sentencePlot`.
      const [first, , ...written] = plot.sitDown(dice);
      return [first!, ...Array.from({ length: 1 + dice.chance(12) }, () => press(VYNKey.LEFT)), ...written];
    },
  };
}

const words = book.split(/[^a-zA-Z]+/).filter((word) => word.length > 2);

/** Somebody fills columns, and now and then a row. */
export function columnPlot(rows = 4): Plot<SheetSession> {
  return {
    ...sheetPlot,
    // The user fills what is empty.
    createFile: (dice) =>
      sheetPlot
        .createFile(dice)
        .replaceAll(/"[BCD](\d+)":/g, (_, row) => `"${dice.pick([...'GHI'])}${row}":`),
    sitDown: () => [goTo('B2')],
    warmUp: (dice) =>
      Array.from({ length: dice.pick([0, 1, 3, 6]) }, () => [
        ...[...String(dice.chance(5000))].map(type),
        enter,
      ]).flat(),
    act(dice, { session, user }) {
      const view = user as SheetView;
      const { row, column } = view.selectionOn(session.sheetOf(view)).cursor;
      if (row > 40) return [goTo(`${dice.pick([...'BCD'])}2`)];
      const text = dice.chance(2) ? String(dice.chance(5000)) : dice.pick(words);
      // Has to come before the key that ends the cell, so that the Backspace takes back just the
      // x.
      const slip = dice.chance(15) === 0 ? [type('x'), backspace] : [];
      // With the usual 4, about four in ten go on along the row; 0 would mean columns only.
      const next = dice.chance(10) < rows ? press(VYNKey.TAB) : enter;
      // Counted from 0, 5 is column F: a Tab there would lead into the columns that `createFile`
      // has filled.
      const end = column >= 5 ? enter : next;
      return [
        ...[...text].map(type),
        ...slip,
        end,
        ...(dice.chance(30) === 0 ? [goTo(`C${2 + dice.chance(20)}`)] : []),
      ];
    },
  };
}

/** Somebody writes sentences on a slide. */
export function slideSentencePlot(): Plot<SlideSession> {
  // Set in `createFile`, which therefore has to run before `sitDown` takes letters from the book.
  let place = 0;
  return {
    ...slidesPlot,
    createFile(dice) {
      place = 100 + dice.chance(book.length - 5000);
      return slidesPlot.createFile(dice);
    },
    sitDown: (dice) => [
      ...slidesPlot.sitDown(dice),
      ...[...book.slice(place - dice.pick([0, 5, 20, 60]), place)].map(type),
    ],
    act(dice, copy, setting, seen) {
      const { writing } = copy.user as SlideView;
      // While no text is open for writing, the usual slide actions go on, and the place in the
      // book stays.
      if (!writing?.isOpen) return slidesPlot.act(dice, copy, setting, seen);
      const roll = dice.chance(1000);
      if (roll < 30) return [type(dice.pick([...'aeinorst'])), backspace];
      if (roll < 36) return [enter];
      if (roll < 40) return [press(VYNKey.END | VYNModifier.CTRL)];
      if (roll < 43) return [press(VYNKey.ESCAPE)];
      place += 1;
      return [type(book[place]!)];
    },
  };
}
