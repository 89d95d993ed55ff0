/*
 * Plays scenes in which one user types into cells while somebody else changes the same sheet,
 * mostly around an outage, and compares the cells and the offer in the end. sitDown opens a
 * session with both users and a page on a line, acts are sent through the page, and what others do
 * goes straight into the session with tell. Many tests sweep the moment of the other's change in
 * small steps, so that it falls before, between and after the user's messages. Time is faked and
 * moves only when a test advances it, and the offered text is shared by all tests, so sitDown
 * clears it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { SheetView } from '../../sample-core/sheets/sheet-view';
import { cellsIn } from '../../e2e/typed-cells';
import { Delivery } from '../../src/channel/delivery';
import { VYNKey } from '../../src/channel/key-codes';
import type { View } from '../../sample-core/shared/view';
import { BarePage } from './bare-page';
import { enter, goTo, press, type } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';

beforeEach(() => void vi.useFakeTimers());

/**
 * enterAll('a', 'b') types a, Enter, b, Enter, which from B2 on fills B2 and B3.
 */
const enterAll = (...texts: string[]): string[] => texts.flatMap((text) => [type(text), enter]);
const [tab, down] = [press(VYNKey.TAB), press(VYNKey.DOWN)];
const [insertRows, insertColumns] = ['vyn .vyn:InsertRows', 'vyn .vyn:InsertColumns'];

interface Case {
  /**
   * What the sheet holds at the start, by address.
   */
  cells?: Record<string, string>;
  /** Done from B2 on, before the line falls silent and after that. */
  before: string[];
  /** The core gets that, but does not come to tell what comes of it. */
  untold?: string[];
  /**
   * Done after the line has fallen silent and before the page disconnects.
   */
  lost: string[];
  /** What somebody else does before the document is back, or so long after that. */
  theirs: string[];
  /**
   * Left out, it is -1 in play, and the others act before the page connects again.
   */
  delayMs?: number;
  /** The core knows nobody who comes back. */
  isForgetful?: boolean;
}

interface Desk {
  page: BarePage;
  session: SheetSession;
  other: View;
  life: AbortController;
  /**
   * Puts a new line to the same session into the page. It does not close the one before.
   */
  connect(): void;
}

/** Somebody writes, and somebody else has the same sheet open. */
async function sitDown(
  cells: Record<string, string>,
  before: string[],
  delayMs = 20,
  isForgetful = false,
): Promise<Desk> {
  // The offer outlives a test, so that of the last one would be read as this one's.
  offer.text = undefined;
  // Ends what listens on the page's behalf. Each test aborts it when its scene is over.
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const json = JSON.stringify({ sheets: [{ name: 'One', cells }] });
  const session = openSession('Costs.sheet', json, isForgetful) as SheetSession;
  const other = join(session, 1);
  const connect = (): void =>
    page.connect(
      new Line(
        session,
        () => delayMs,
        (message) => page.hear(message),
        (message, view) => tell(session, view, message),
      ),
    );
  connect();
  // Time for the document to load before anything is typed.
  await vi.advanceTimersByTimeAsync(1000);
  for (const message of [goTo('B2'), ...before]) {
    page.act(message);
    // Much longer than the usual 20 ms of the line, so each message and its answer are through
    // before the next.
    await vi.advanceTimersByTimeAsync(500);
  }
  return { page, session, other, life, connect };
}

/**
 * Gives for example 'B2=a B3=b, offered: c d'. Cells are sorted as strings, so that the order in
 * which they were filled does not matter, and no offer reads like an empty one.
 */
function read({ session }: Desk): string {
  const texts = Object.entries(cellsIn(session.document.json)).map((cell) => cell.join('='));
  return `${texts.sort().join(' ')}, offered: ${(offer.text ?? '').trim().replaceAll('\n', ' ')}`;
}

/** What all cells hold in the end, and what is on offer. */
async function play({
  cells = {},
  before,
  untold = [],
  lost,
  theirs,
  delayMs = -1,
  isForgetful,
}: Case): Promise<string> {
  const desk = await sitDown(cells, before, 20, isForgetful);
  const { page, session, other, life, connect } = desk;
  for (const message of untold) {
    page.act(message);
    // Longer than the 20 ms to the core, so the message has arrived when the line falls silent.
    await vi.advanceTimersByTimeAsync(50);
  }
  page.line!.fallSilent();
  for (const message of lost) page.act(message);
  // Taken first, since disconnect clears it on the page.
  const { line } = page;
  page.disconnect();
  void line!.close();
  // With a delay of 0 or more the page is back first and the others act so much later, perhaps
  // while lost work is still on its way. Otherwise they are done before the page connects.
  if (delayMs >= 0) connect();
  await vi.advanceTimersByTimeAsync(Math.max(0, delayMs));
  for (const message of theirs) tell(session, other, message);
  if (delayMs < 0) connect();
  await vi.advanceTimersByTimeAsync(5000);
  life.abort();
  return read(desk);
}

// Each case starts in B2. In the first, a is entered there, and b, c and d are lost on the way to
// B3, B4 and B5. Meanwhile somebody puts a formula into B4 that shows nothing. So b comes into B3,
// c finds its cell taken, and d is offered with it though B5 is empty: once one entry cannot be
// placed, those after it are not placed either.
test.each<Case & { what: string; expected: string }>([
  {
    what: 'a formula that shows nothing is not written over',
    ...{ before: enterAll('a'), lost: enterAll('b', 'c', 'd'), theirs: [goTo('B4'), ...enterAll('=""')] },
    expected: 'B2=a B3=b B4=="", offered: c d',
  },
  {
    what: 'nor is a text below the cell where one began a row',
    ...{ before: [...enterAll('a'), type('b'), tab], lost: enterAll('c', 'd') },
    ...{ theirs: [goTo('B4'), ...enterAll('z')], expected: 'B2=a B3=b B4=z C3=c, offered: d' },
  },
  {
    what: 'a value is written over when it is still the same',
    ...{ cells: { B2: '400' }, before: [], lost: enterAll('500'), theirs: [goTo('A9'), ...enterAll('z')] },
    expected: 'A9=z B2=500, offered: ',
  },
  {
    what: 'but not when somebody else has changed it',
    ...{ cells: { B2: '400' }, before: [], lost: enterAll('500'), theirs: [goTo('B2'), ...enterAll('450')] },
    expected: 'B2=450, offered: 500',
  },
  {
    what: 'what one has just written may be corrected',
    ...{ before: enterAll('a'), lost: [...enterAll('b'), press(VYNKey.UP), ...enterAll('c')] },
    ...{ theirs: [goTo('A9'), ...enterAll('z')], expected: 'A9=z B2=a B3=c, offered: ' },
  },
  {
    what: 'words may end with a blank, as phones write them',
    ...{ before: enterAll('a '), lost: enterAll('b '), theirs: [goTo('A9'), ...enterAll('z')] },
    expected: 'A9=z B2=a  B3=b , offered: ',
  },
  {
    what: 'what goes on in the text of a cell is offered, as far as it is not there',
    ...{ cells: { B2: '400' }, before: [press(VYNKey.F2), type('+')], lost: enterAll('7'), theirs: [] },
    expected: 'B2=400+, offered: 7',
  },
  {
    what: 'so is all that follows in the next one',
    ...{ cells: { B2: '400' }, before: [press(VYNKey.F2), type('+')], untold: [enter], lost: enterAll('7') },
    ...{ theirs: [], isForgetful: true, expected: 'B2=400+, offered: 7' },
  },
  {
    what: 'nothing comes into a row that others have put in',
    ...{ before: enterAll('a', 'b'), lost: enterAll('c'), theirs: [goTo('A1'), insertRows] },
    expected: 'B3=a B4=b, offered: c',
  },
  {
    what: 'nor when all cells hold the same',
    ...{ before: enterAll('yes', 'yes'), lost: enterAll('yes', 'yes'), theirs: [goTo('A1'), insertRows] },
    expected: 'B3=yes B4=yes, offered: yes yes',
  },
  {
    what: 'nor into a column that they have put into the row',
    ...{ before: [...enterAll('a'), type('b'), tab, type('c'), tab], lost: enterAll('d') },
    ...{ theirs: [goTo('C1'), insertColumns], expected: 'B2=a B3=b D3=c, offered: d' },
  },
])('$what', async ({ expected, ...story }) => expect(await play(story)).toBe(expected));

// Each row has the words for the title, the command, where a and b end up, and where c and d
// belong after that. A row put in above moves a and b from B2 and B3 to B3 and B4, so c and d
// belong in B5 and B6.
test.each([
  ['put in a row', 'InsertRows', 'B3=a B4=b', 'B5=c B6=d'],
  ['take out a row', 'DeleteRows', 'B1=a B2=b', 'B3=c B4=d'],
  ['put in a column', 'InsertColumns', 'C2=a C3=b', 'C4=c C5=d'],
])('whenever others %s right after an outage, nothing comes elsewhere', async (_, command, written, next) => {
  const theirs = [goTo('A1'), `vyn .vyn:${command}`];
  // Only different outcomes are kept, over 160 delays from 0 to 795 ms.
  const outcomes = new Set<string>();
  for (let delayMs = 0; delayMs < 800; delayMs += 5)
    outcomes.add(await play({ before: enterAll('a', 'b'), lost: enterAll('c', 'd'), theirs, delayMs }));
  // Either both entries come to the right cells or both are offered, and each of these has to
  // occur at some delay. Sorting makes it irrelevant which was seen first; the blank sorts before
  // the comma.
  expect([...outcomes].sort()).toEqual([`${written} ${next}, offered: `, `${written}, offered: c d`]);
});

test('whenever others delete the row in which one types, all of that is offered, and nothing comes elsewhere', async () => {
  const outcomes = new Set<string>();
  for (let delayMs = 0; delayMs < 300; delayMs += 5) {
    const desk = await sitDown({ B3: 'below' }, [type('o')]);
    const { page, session, other, life } = desk;
    // Runs on the faked clock, so it goes off in the middle of the typing below. Seven letters 50
    // ms apart take 350 ms, and the latest deletion comes at 295.
    setTimeout(() => {
      for (const message of [goTo('B2'), 'vyn .vyn:DeleteRows']) tell(session, other, message);
    }, delayMs);
    for (const letter of 'nlyhere') {
      page.act(type(letter));
      await vi.advanceTimersByTimeAsync(50);
    }
    await vi.advanceTimersByTimeAsync(2000);
    const offered = read(desk);
    // Goes on after the deletion, to see that typing works again and that the offer stays as it
    // was.
    page.act(goTo('B5'));
    for (const message of enterAll('next')) page.act(message);
    await vi.advanceTimersByTimeAsync(1000);
    life.abort();
    outcomes.add(`${offered}, then ${read(desk)}`);
  }
  // One outcome for all delays: the o typed before and the letters after it are offered as one
  // word, and 'below' has moved up to B2 unharmed.
  expect([...outcomes]).toEqual(['B2=below, offered: onlyhere, then B2=below B5=next, offered: onlyhere']);
});

test('whoever presses Enter just when others delete the row is offered what was typed, or had entered it before', async () => {
  // All takes 20 ms to get there, and nothing comes at the same time.
  for (let delayMs = 22; delayMs < 200; delayMs += 5) {
    // Two filled rows below show by their places whether just one row went and whether anything
    // was written over.
    const desk = await sitDown({ B3: 'below', B4: 'last' }, []);
    const { page, session, other, life } = desk;
    let expected = '';
    setTimeout(() => {
      // Looked up just before the deletion. Enter is pressed at 100 ms and takes 20 more, so up to
      // then 'lost' is only being typed and has to be offered. Once entered, it goes with the row
      // that the others saw, and the user's next cell moves up from B3 to B2.
      const isEntered = cellsIn(session.document.json)['B2'] === 'lost';
      expected = isEntered ? 'B2=next B3=last, offered: ' : 'B2=below B3=last, offered: lost next';
      for (const message of [goTo('B2'), 'vyn .vyn:DeleteRows']) tell(session, other, message);
    }, delayMs);
    page.act(type('lost'));
    await vi.advanceTimersByTimeAsync(100);
    page.act(enter);
    await vi.advanceTimersByTimeAsync(300);
    for (const message of enterAll('next')) page.act(message);
    await vi.advanceTimersByTimeAsync(2000);
    life.abort();
    // The delay stands on both sides so that a failure tells at which one it happened.
    expect(`${delayMs}: ${read(desk)}`).toBe(`${delayMs}: ${expected}`);
  }
});

test.each([20, 100])('nor is a row lost in which one types right after Enter, %i ms away', async (lineMs) => {
  const outcomes = new Set<string>();
  // The words and their Enters are 17 messages 40 ms apart, 680 ms in all, so the deletions go
  // over the whole of the typing.
  for (let delayMs = 0; delayMs < 700; delayMs += 5) {
    const desk = await sitDown({ B9: 'below' }, [], lineMs);
    const { page, session, other, life } = desk;
    setTimeout(() => {
      for (const message of [goTo('B3'), 'vyn .vyn:DeleteRows']) tell(session, other, message);
    }, delayMs);
    for (const message of ['one', 'second', 'third'].flatMap((word) => [...[...word].map(type), enter])) {
      page.act(message);
      await vi.advanceTimersByTimeAsync(40);
    }
    await vi.advanceTimersByTimeAsync(2000);
    life.abort();
    outcomes.add(read(desk));
  }
  // A set keeps the order in which outcomes first came, so this also checks their order in time.
  // First row 3 is deleted while still empty, then while 'second' is being typed in it, and last
  // when that has been entered.
  expect([...outcomes]).toEqual([
    'B2=one B3=second B4=third B8=below, offered: ',
    'B2=one B8=below, offered: second third',
    // The others have seen what they deleted.
    'B2=one B3=third B8=below, offered: ',
  ]);
});

test.each([
  ['rows are shown', 'vyn .vyn:ShowRow'],
  ['a dialog has opened', 'vyn .vyn:FormatCellDialog'],
  ['a list has opened', 'vyn .vyn:DataSelect'],
])(
  'what one types when %s takes the place of what was entered, after an outage, too',
  async (_what, command) => {
    const desk = await sitDown({}, []);
    const { page, session, other, life, connect } = desk;
    // The user is alone from here on, unlike in the other tests.
    await session.leave(other as SheetView);
    for (const message of [type('old'), command, type('new')]) {
      page.act(message);
      await vi.advanceTimersByTimeAsync(500);
    }
    const { line } = page;
    page.disconnect();
    void line!.close();
    connect();
    await vi.advanceTimersByTimeAsync(5000);
    // Enter comes only when the document is back, so 'new' was still being typed when the line was
    // lost. It has to replace 'old', not to be added to it.
    page.act(enter);
    await vi.advanceTimersByTimeAsync(500);
    life.abort();
    expect(read(desk)).toBe('B2=new, offered: ');
  },
);

test.each([
  ['Enter', enter],
  ['Escape', press(VYNKey.ESCAPE)],
  ['a save', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0'],
  ['a dialog', 'vyn .vyn:DataSort'],
  ['a print', 'downloadas name=a.pdf id=print format=pdf options='],
  ['another cell', goTo('D4')],
])('who closes the cell with %s while others are there is offered nothing', async (_what, closing) => {
  // Closing comes from 0 to 190 ms after the letter, so both before and after the core can have
  // answered it.
  for (let delayMs = 0; delayMs < 200; delayMs += 10) {
    const { page, life } = await sitDown({}, []);
    page.act(type('a'));
    await vi.advanceTimersByTimeAsync(delayMs);
    page.act(closing);
    await vi.advanceTimersByTimeAsync(2000);
    life.abort();
    // Not even an empty offer may have been made.
    expect(offer.text).toBeUndefined();
  }
});

test.each([
  ['with a key', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0', 0],
  ['with a key, and looks at it', 'save dontTerminateEdit=0 dontSaveIfUnmodified=0', 1000],
  ['with a tool', 'vyn .vyn:Save', 0],
])('who saves in the middle of a cell %s writes on there', async (_how, save, restMs) => {
  const desk = await sitDown({}, []);
  // Saves twice in the middle of the text. All parts have to end up in one cell, 'Travel to Rome',
  // before the arrow key leaves it for B3.
  for (const message of [type('Travel to'), save, save, type(' Ro'), type('me'), down, type('b'), enter]) {
    desk.page.act(message);
    await vi.advanceTimersByTimeAsync(restMs);
  }
  await vi.advanceTimersByTimeAsync(2000);
  desk.life.abort();
  expect(read(desk)).toBe('B2=Travel to Rome B3=b, offered: ');
});

test('nor is who writes at a core that gives no answers', async () => {
  // Replaces the method for every delivery, so the page's never learns that an answer has come.
  const answers = vi.spyOn(Delivery.prototype, 'onPong').mockReturnValue(false);
  const desk = await sitDown({}, []);
  // Leaves the core without a heard answer for long before the first letter.
  await vi.advanceTimersByTimeAsync(15_000);
  for (const message of enterAll('a', 'b')) {
    desk.page.act(message);
    await vi.advanceTimersByTimeAsync(500);
  }
  desk.life.abort();
  // Put back before the check, so that a failure does not leave later tests without answers.
  answers.mockRestore();
  expect(read(desk)).toBe('B2=a B3=b, offered: ');
});

test('nor is who fills a column at a core that tells everything late but its answers', async () => {
  for (let restMs = 0; restMs < 600; restMs += 40) {
    const desk = await sitDown({}, []);
    const { page, life } = desk;
    const hear = page.hear.bind(page);
    // The line looks up page.hear for each message, so replacing it works on a line already
    // connected. All but the pongs come 400 ms late: the page knows that its messages have
    // arrived, but not yet what came of them.
    page.hear = (message) => void setTimeout(() => hear(message), message.startsWith('pong') ? 0 : 400);
    for (const message of [...[...'1234'].map(type), enter, ...[...'5678'].map(type), enter]) {
      page.act(message);
      // Only the pause after Enter is varied, so the second number starts before, while and after
      // the news of the first one comes in.
      await vi.advanceTimersByTimeAsync(message === enter ? restMs : 80);
    }
    await vi.advanceTimersByTimeAsync(2000);
    life.abort();
    expect(`${restMs}: ${read(desk)}`).toBe(`${restMs}: B2=1234 B3=5678, offered: `);
  }
});

test('after two outages, too, whoever types in a row that others delete is offered that and no more', async () => {
  for (let delayMs = 0; delayMs < 2000; delayMs += 40) {
    const desk = await sitDown({}, enterAll('a'));
    const { page, session, other, life, connect } = desk;
    // Loses the line and has a new one at once. The second call comes 0 to 1960 ms after the
    // first, which may be while b and c are still being brought back.
    const reconnect = (): void => {
      const { line } = page;
      page.disconnect();
      void line!.close();
      connect();
    };
    page.line!.fallSilent();
    for (const message of enterAll('b', 'c')) page.act(message);
    await vi.advanceTimersByTimeAsync(100);
    reconnect();
    await vi.advanceTimersByTimeAsync(delayMs);
    reconnect();
    await vi.advanceTimersByTimeAsync(5000);
    page.act(type('lost'));
    await vi.advanceTimersByTimeAsync(500);
    // a, b and c fill B2 to B4, so 'lost' is being typed in B5, the row that goes. Only this word
    // may be offered: b and c are in their cells and must not be offered again.
    for (const message of [goTo('B5'), 'vyn .vyn:DeleteRows']) tell(session, other, message);
    await vi.advanceTimersByTimeAsync(1000);
    life.abort();
    expect(`${delayMs}: ${read(desk)}`).toBe(`${delayMs}: B2=a B3=b B4=c, offered: lost`);
  }
});

test('whoever has only opened a cell that others delete does not write over the next one', async () => {
  const desk = await sitDown({ B2: 'old', B3: 'below' }, [press(VYNKey.F2)]);
  const { page, session, other, life } = desk;
  // Row 2 goes while its cell is open but unchanged, and 'below' moves up into the place where the
  // user seems to be. What is typed then must not land there.
  for (const message of [goTo('B2'), 'vyn .vyn:DeleteRows']) tell(session, other, message);
  await vi.advanceTimersByTimeAsync(100);
  for (const message of enterAll('er')) page.act(message);
  await vi.advanceTimersByTimeAsync(2000);
  life.abort();
  expect(read(desk)).toBe('B2=below, offered: er');
});

/** Somebody types in B2 so much later than somebody else does that, who has selected the cells before. */
async function typeBeside(cells: Record<string, string>, theirs: string[], laterMs: number): Promise<string> {
  const desk = await sitDown(cells, []);
  const { page, session, other, life } = desk;
  // The selection is made a second earlier, so that only the change itself falls close to the
  // typing.
  tell(session, other, theirs[0]!);
  await vi.advanceTimersByTimeAsync(1000);
  // The others act at 200 ms and the user types at 200 + laterMs, so laterMs may go down to -200,
  // which is typing 200 ms before them.
  setTimeout(() => {
    // Tells the page that its picture would show a sorting from now on.
    if (theirs.includes('vyn .vyn:SortDescending')) page.sortedMs = Date.now();
    for (const message of theirs.slice(1)) tell(session, other, message);
  }, 200);
  await vi.advanceTimersByTimeAsync(200 + laterMs);
  page.act(type('two'));
  await vi.advanceTimersByTimeAsync(80);
  page.act(enter);
  await vi.advanceTimersByTimeAsync(2000);
  life.abort();
  // A notice follows the offer after a bar. Without one, the text ends with the offer.
  return [read(desk), page.notice].filter(Boolean).join(' | ');
}

test('when others sort, a figure for an empty cell comes beside the name that one saw, or one is told', async () => {
  const outcomes: string[] = [];
  const cells = { A1: '1', A2: '2', A3: '3', A4: '4' };
  for (let laterMs = -200; laterMs < 500; laterMs += 10) {
    const outcome = await typeBeside(cells, [goTo('A1:B4'), 'vyn .vyn:SortDescending'], laterMs);
    // Only changes from one delay to the next are kept, so an outcome that came back later would
    // be listed again and fail the test.
    if (outcome !== outcomes.at(-1)) outcomes.push(outcome);
  }
  const sorted = 'A1=4 A2=3 A3=2 A4=1';
  // Sorting takes the row with 2 from row 2 to row 3. Who typed early meant that one, so 'two' has
  // to move along to B3. In between it stays in B2, now beside 3, and the user is told. Later the
  // user has seen 3 there, and nothing needs telling.
  expect(outcomes).toEqual([
    `${sorted} B3=two, offered: `,
    `${sorted} B2=two, offered:  | What you were working on has moved or is gone, so something else may have changed.`,
    // One has seen who is there now.
    `${sorted} B2=two, offered: `,
  ]);
});

test('nothing is said when they enter what the rows around it are calculated from', async () => {
  // Entering C9 changes the cells around B2 all at once, which looks much like a sorting. The
  // pattern ends right after 'offered: ', so neither an offer nor a notice may follow.
  const cells = { A1: '=C9', A2: '=C9', A3: '=C9', C1: '=C9', C3: '=C9', C9: '1' };
  for (let laterMs = -200; laterMs < 500; laterMs += 10)
    expect(await typeBeside(cells, [goTo('C9'), ...enterAll('5')], laterMs)).toMatch(/B2=two .*offered: $/);
});

test('what one types in a dialog does not count as written in the cell behind it', async () => {
  const { page, life } = await sitDown({}, []);
  // Goes to the window with id 5, not to the cell. The sheet is then reported gone by hand, which
  // would bring up an offer if the 5 counted as typed in a cell.
  page.act('textinput id=5 text=5');
  page.fire('partsgone', { names: ['One'] });
  await vi.advanceTimersByTimeAsync(1000);
  life.abort();
  expect(offer.text).toBeUndefined();
});
