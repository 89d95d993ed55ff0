/*
 * Plays one user's page against a core session in the same process while a second user of that
 * session inserts, moves and deletes sheets or slides, and checks where the typed words end up.
 * The page's messages pass through a Line with a delay, whereas the other user speaks to the
 * session directly, so the page's list of parts can lag behind the real one. A random story, the
 * same for both sorts of document, looks for words in the wrong part. The later tests delete the
 * part at many moments of the typing and demand one and the same outcome. Time passes only when a
 * test advances the fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { idOf } from '../../sample-core/slides/identities';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { Dice } from '../../e2e/random';
import { VYNKey } from '../../src/channel/key-codes';
import { BarePage } from './bare-page';
import { clickAt, enter, press, toEnd, type } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';

beforeEach(() => void vi.useFakeTimers());

/**
 * Seeds run from FIRST to FIRST + COUNT - 1, by default from 1 to 40. FIRST=17 with COUNT=1 plays
 * story 17 alone.
 */
const { COUNT = '40', FIRST = '1' } = process.env;
const names = ['One', 'Two', 'Three', 'Four'];
const title = { x: 900, y: 600, width: 9000, height: 900 };
const intoTitle = [1, 2].flatMap((count) => clickAt({ ...title, x: 9500 }, count));

/**
 * The keys that read() returns have to be the names that page.partNames gives, because play()
 * compares the two.
 */
interface Kind {
  open(): SheetSession | SlideSession;
  /** Each part with all that stands there. */
  read(session: never): Map<string, string>;
  write(word: string): string[];
  /** What somebody else does to the list of parts. */
  change(dice: Dice, count: number): string[];
}

const sheets: Kind = {
  open: () =>
    openSession('A.sheet', JSON.stringify({ sheets: names.map((name) => ({ name })) })) as SheetSession,
  read: ({ document }: SheetSession) =>
    new Map(
      (JSON.parse(document.json) as { sheets: { name: string }[] }).sheets.map((sheet) => [
        sheet.name,
        JSON.stringify(sheet),
      ]),
    ),
  // A cell that is still being edited is not in document.json, so read() would miss the word
  // without the Enter.
  write: (word) => [type(word), enter],
  change(dice, count) {
    // The vyn commands count sheets from 1 and setclientpart counts from 0: with four sheets,
    // index is 1 to 4 and part is 0 to 3.
    const index = 1 + dice.chance(count);
    const args = { Index: { type: 'long', value: index } };
    // Nothing is removed from two sheets or fewer, so at least two stay and a click can still go
    // to the wrong one.
    if (dice.chance(3) === 0 && count > 2) return [`vyn .vyn:Remove ${JSON.stringify(args)}`];
    if (dice.chance(2) === 0)
      return [`vyn .vyn:Insert ${JSON.stringify({ Name: { type: 'string', value: '' }, ...args })}`];
    return [
      `setclientpart part=${dice.chance(count)}`,
      `vyn .vyn:Move?Copy:bool=false&UseCurrentDocument:bool=true&Index=${index}`,
    ];
  },
};

const slides: Kind = {
  open: () =>
    openSession(
      'A.slides',
      JSON.stringify({ slides: names.map(() => ({ layout: 1, shapes: [{ kind: 'text', ...title }] })) }),
    ) as SlideSession,
  read: (session: SlideSession) =>
    new Map(session.slides.map((slide) => [idOf(slide), JSON.stringify(slide)])),
  // The caret goes to the end first, so that a later word follows an earlier one, as in "<0><3>",
  // and does not split it, which would make the earlier one look lost.
  write: (word) => [...intoTitle, toEnd, type(word)],
  // With two slides, an insertion takes the place of the deletion. The position runs from -1 to
  // count - 1, thus from -1 to 3 with four slides.
  change: (dice, count) => [
    `setclientpart part=${dice.chance(count)}`,
    dice.pick([
      'vyn .vyn:InsertPage',
      count > 2 ? 'vyn .vyn:DeletePage' : 'vyn .vyn:InsertPage',
      `moveselectedclientparts position=${dice.chance(count + 1) - 1}`,
    ]),
  ],
};

function connect(
  page: BarePage,
  session: SheetSession | SlideSession,
  delayMs: number,
  diary: string[],
): void {
  page.connect(
    new Line(
      session as SheetSession,
      () => delayMs,
      (message) => page.hear(message),
      (message, view) => {
        // Noted on arrival and not on sending, so the diary shows the order in which the core
        // really got the page's messages and the changes of others.
        diary.push(`core hears ${message}`);
        tell(session, view, message);
      },
    ),
  );
}

/** Returns the words that did not come to the part that one had clicked. */
async function play(kind: Kind, seed: number): Promise<string[]> {
  const dice = new Dice(seed * 7919 + 1);
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = kind.open();
  const read = (): Map<string, string> => kind.read(session as never);
  const other = join(session, 1);
  const delayMs = dice.pick([1, 20, 100, 400]);
  const diary: string[] = [];
  // Waits for less than mostMs, so wait(1) passes no time at all and the next step follows before
  // any answer. With a delay of 100, a wait below 200 ends before or after a message has arrived.
  const wait = (mostMs: number): Promise<unknown> => vi.advanceTimersByTimeAsync(dice.chance(mostMs));
  connect(page, session, delayMs, diary);
  await vi.advanceTimersByTimeAsync(2000);
  const targets = new Map<string, string>();
  const gone = new Set<string>();
  for (let step = 0; step < 12; step += 1) {
    if (dice.chance(2) === 0) {
      const before = [...read().keys()];
      for (const message of kind.change(dice, before.length)) tell(session, other, message);
      // A part that is deleted at any time in the story excuses all words meant for it, even those
      // that had long arrived there.
      for (const name of before) if (!read().has(name)) gone.add(name);
      diary.push(`others: ${[...read().keys()].join()}`);
    }
    await wait(dice.pick([1, 2 * delayMs, 1000]));
    // This is the list as the page knows it, perhaps older than the session's. The target is the
    // name seen at the moment of the click, even if another part has that number in the core by
    // then.
    const names = page.partNames;
    const part = dice.chance(names.length);
    const target = names[part]!;
    page.act(`setclientpart part=${part}`);
    await wait(dice.pick([1, 2 * delayMs]));
    // The brackets keep words apart: "<1>" is not found within "<11>", as a bare 1 would be.
    const word = `<${step}>`;
    targets.set(word, target);
    diary.push(`${word} is for ${target}`);
    for (const message of kind.write(word)) page.act(message);
    await wait(dice.pick([1, 2 * delayMs]));
  }
  // The longest delay is 400 ms, and messages may wait for each other, so no fixed time would do.
  // Judging earlier would count words as lost that are still on their way.
  do await vi.advanceTimersByTimeAsync(1000);
  while (page.way.isUnderWay || page.turns.waiting.length > 0 || !page.delivery.isSettled);
  life.abort();
  // A word has to be in its target and nowhere else. A lost one gives '' and one that came twice
  // gives 'One,Two', and neither equals the target.
  const wrong = [...targets].filter(([word, target]) => {
    const places = [...read()].flatMap(([name, text]) => (text.includes(word) ? [name] : []));
    // What is on its way when others delete a part comes to the next one, on any line.
    return !gone.has(target) && places.join() !== target;
  });
  return wrong.length === 0 ? [] : [`${seed}: ${wrong.join(' ')}`, ...diary];
}

test.each([
  ['sheet', sheets],
  ['slide', slides],
])(
  'what one writes right after a click on a %s comes there, whatever others do to the list',
  async (_what, kind) => {
    const wrong: string[][] = [];
    for (let seed = Number(FIRST); seed < Number(FIRST) + Number(COUNT); seed += 1)
      wrong.push(await play(kind, seed));
    expect(wrong.filter((story) => story.length > 0)).toEqual([]);
  },
  60_000,
);

const deleteSlide = ['setclientpart part=0', 'vyn .vyn:DeletePage'];
const deleteBox = ['setclientpart part=0', ...clickAt(title), 'vyn .vyn:Delete'];

test.each([
  ['slide in which one types', deleteSlide, [], 'on\nly here'],
  ['text box in which one types', deleteBox, [], 'on\nly here'],
  [
    'slide in which one types, presses End and goes on in bold',
    deleteSlide,
    [press(VYNKey.END), 'vyn .vyn:Bold'],
    'on\nly here',
  ],
])(
  'whenever others delete the %s, all of that is offered, and nothing comes elsewhere',
  async (_what, theirs, keys, offered) => {
    const outcomes = new Set<string>();
    // The deletion moves in steps of 5 ms, from 0 to 395, through typing that takes at least 450
    // ms, so it falls before, between and after the messages under way.
    for (let delayMs = 0; delayMs < 400; delayMs += 5) {
      offer.text = undefined;
      const life = new AbortController();
      const page = new BarePage(life.signal);
      const session = slides.open() as SlideSession;
      const other = join(session, 1);
      connect(page, session, 20, []);
      await vi.advanceTimersByTimeAsync(1000);
      // This letter has long reached the core when the deletion comes. It is expected in the offer
      // all the same, as the first letter of "on".
      for (const message of [...intoTitle, type('o')]) page.act(message);
      await vi.advanceTimersByTimeAsync(500);
      // The core tells what is selected before that is deleted.
      for (const [index, message] of theirs.entries())
        setTimeout(() => tell(session, other, message), delayMs + 10 * index);
      for (const message of [type('n'), enter, ...keys, ...[...'ly here'].map(type)]) {
        page.act(message);
        await vi.advanceTimersByTimeAsync(50);
      }
      await vi.advanceTimersByTimeAsync(2000);
      life.abort();
      const texts = session.slides.flatMap(({ shapes }) => shapes.map(({ text = '' }) => text));
      // Outcomes are gathered as strings in a set, so 80 runs that end alike leave one entry, and
      // a failure shows each different ending once.
      outcomes.add(JSON.stringify({ texts: texts.filter((text) => text !== ''), offered: offer.text }));
    }
    expect([...outcomes]).toEqual([JSON.stringify({ texts: [], offered })]);
  },
);

const letters = [...'only'].map(type);

test.each([
  ['one begins to type', [...letters, enter], { offered: 'only\n', texts: [] }],
  [
    'one has typed, and gone on to another',
    [...letters, 'setclientpart part=0', type('there'), enter],
    { offered: 'only', texts: ['there'] },
  ],
])(
  'whenever others delete the sheet in which %s, that is offered, and nothing comes elsewhere',
  async (_what, actions, expected) => {
    const outcomes = new Set<string>();
    for (let delayMs = 0; delayMs < 350; delayMs += 5) {
      offer.text = undefined;
      const life = new AbortController();
      const page = new BarePage(life.signal);
      const session = sheets.open() as SheetSession;
      const other = join(session, 1);
      connect(page, session, 20, []);
      await vi.advanceTimersByTimeAsync(1000);
      page.act('setclientpart part=1');
      await vi.advanceTimersByTimeAsync(1000);
      // Index 2 is the sheet that part=1 has opened. The first letter comes after 200 ms and the
      // fourth after 350, so a deletion at 0 to 345 falls before the typing or among its first
      // letters.
      setTimeout(() => {
        tell(session, other, `vyn .vyn:Remove ${JSON.stringify({ Index: { type: 'long', value: 2 } })}`);
      }, delayMs);
      await vi.advanceTimersByTimeAsync(200);
      for (const action of actions) {
        page.act(action);
        await vi.advanceTimersByTimeAsync(50);
      }
      await vi.advanceTimersByTimeAsync(2000);
      life.abort();
      const inCells = session.document.sheets.flatMap(({ cells }) =>
        [...cells.values()].map(({ input }) => input),
      );
      // These strings are compared with JSON of the table's objects, so offered has to stand
      // before texts in both.
      outcomes.add(JSON.stringify({ offered: offer.text, texts: inCells }));
    }
    expect([...outcomes]).toEqual([JSON.stringify(expected)]);
  },
);
