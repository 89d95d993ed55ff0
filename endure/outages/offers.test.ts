/*
 * Checks what becomes of typing, clicks, deletions and Undo when the line fails or others change
 * the document: it has to end up in the document, on offer, or in a notice. Most tests sit down at
 * a fresh page and session, act, silence or cut the line, and let the fake clock run until all has
 * settled. They then compare the text of the session with the shared offer and often the notice of
 * the page. Others in the document are played by a second view, or by firing the events that the
 * page would hear of them. One test leaves the course of things to dice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Dice } from '../../e2e/random';
import { cellsIn } from '../../e2e/typed-cells';
import type { SheetSession } from '../../sample-core/sheets/sheet-session';
import type { TextSession } from '../../sample-core/text/text-session';
import { VYNKey } from '../../src/channel/key-codes';
import { onDeletion } from '../../src/document/deletion';
import type { DocumentMap } from '../../src/map/map';
import { BarePage } from './bare-page';
import { backspace, clickAt, enter, goTo, press, toEnd, type } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';

// The line reads Date.now() as well as using timers, and both are faked here, so delays are exact.
beforeEach(() => void vi.useFakeTimers());
// Otherwise a stubbed storage would still be there for the next test.
afterEach(() => void vi.unstubAllGlobals());

/**
 * What a test has in hand once the page is connected. Whoever is done calls life.abort(), which
 * ends what the page has bound to that signal.
 */
interface Desk {
  page: BarePage;
  session: TextSession;
  life: AbortController;
  connect(): void;
  disconnect(): void;
  act(...messages: string[]): Promise<void>;
}

const undo = 'vyn .vyn:Undo';

/** Somebody is alone in a document, by itself an empty text. */
async function sitDown(name = 'Text.txt', file = ''): Promise<Desk> {
  // The offer is shared by all pages of this module, so one left by an earlier test would be taken
  // for the result of this one.
  offer.text = undefined;
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = openSession(name, file) as TextSession;
  const connect = (): void => {
    const line = new Line(
      session,
      () => 40,
      (message) => page.hear(message),
    );
    page.connect(line);
  };
  // The line is closed first, as long as the page still has it.
  const disconnect = (): void => {
    void page.line!.close();
    page.disconnect();
  };
  // Sends all messages at the same moment, then waits for one way of the line, 40 ms. The core has
  // them by then if the line is up, but its answers need another 40 ms.
  const act = async (...messages: string[]): Promise<void> => {
    for (const message of messages) page.act(message);
    await vi.advanceTimersByTimeAsync(40);
  };
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  return { page, session, life, connect, disconnect, act };
}

test('whenever the line fails a second time, what is in the text and on offer is all that was typed, in its order', async () => {
  // A set, as all 75 moments of the second failure, from 0 to 1480 ms after connecting, have to
  // lead to one and the same outcome.
  const outcomes = new Set<string>();
  for (let delayMs = 0; delayMs < 1500; delayMs += 20) {
    const { page, session, life, connect, disconnect, act } = await sitDown();
    await act(...[...'It has a place'].map(type));
    await vi.advanceTimersByTimeAsync(1000);
    // These letters are lost on the way, so the page has to send them again once it is connected.
    page.line!.fallSilent();
    await act(...[...', and so'].map(type));
    disconnect();
    // That leads nowhere.
    await act(toEnd, type('this'));
    connect();
    await vi.advanceTimersByTimeAsync(delayMs);
    // This typing still belongs to the place that was never reached. It has to join "this" on
    // offer, not the text, even if the page has been connected for more than a second by now.
    await act(type(' has'));
    disconnect();
    connect();
    await act(type(' none'));
    await vi.advanceTimersByTimeAsync(3000);
    life.abort();
    outcomes.add(`${session.text}|${offer.text}`);
  }
  expect([...outcomes]).toEqual(['It has a place, and so|this has none']);
});

/** Of 52 letters, each five are a figure for one cell. */
const letters = [...'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** Fills cells where others put rows in and take some out, while the line fails. Returns what is on offer in the end. */
async function fillCells(seed: number): Promise<string> {
  // The seed alone sets the course of the dice, so a run can be repeated with the same seed.
  const dice = new Dice(seed * 7919 + 5);
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = openSession('Costs.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: {} }] }));
  const other = join(session, 1);
  // Drawn once for each run: the delay doesn't change from one connection to the next.
  const delayMs = dice.pick([10, 150, 500]);
  const connect = (): void => {
    const line = new Line(
      session,
      () => delayMs,
      (message) => page.hear(message),
    );
    page.connect(line);
  };
  const wait = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
  // Types letters 0 to 39 of the 52, each of them once, so that the place of a letter in the
  // alphabet tells when it was typed.
  const type8Figures = async (): Promise<void> => {
    for (let figure = 0; figure < 8; figure += 1) {
      // A draw of 2 gives y=768, and clickAt() then aims at the middle, y=896.
      const cell = { x: 1880, y: 256 * (1 + dice.chance(12)), width: 0, height: 256 };
      // Without a click, the figure goes wherever the last one has left the cursor.
      if (dice.chance(3) > 0) for (const message of clickAt(cell)) page.act(message);
      await wait(dice.pick([50, 200, 600, 1500]));
      for (const letter of letters.slice(5 * figure, 5 * figure + 5)) {
        page.act(type(letter));
        await wait(dice.pick([60, 120, 250]));
      }
      if (dice.chance(3) > 0) page.act(enter);
      await wait(dice.pick([50, 300, 2000]));
    }
  };
  // The other user has no line: these messages reach the core at once, also while the page is cut
  // off. The cell is chosen first, since the command for rows works from there.
  const disturb = async (): Promise<void> => {
    while (!life.signal.aborted) {
      await wait(dice.chance(2500));
      for (const message of [
        goTo(`A${1 + dice.chance(12)}`),
        `vyn .vyn:${dice.pick(['InsertRows', 'DeleteRows'])}`,
      ])
        tell(session, other, message);
    }
  };
  // Silence comes first, for up to 3 seconds in which the page still has its line and may go on
  // sending. Only then is it cut, and after a while a new one is made.
  const fail = async (): Promise<void> => {
    while (!life.signal.aborted) {
      await wait(1000 + dice.chance(5000));
      // Kept in hand, as it still has to be closed after the page has let go of it.
      const line = page.line!;
      line.fallSilent();
      await wait(dice.pick([0, 500, 3000]));
      page.disconnect();
      void line.close();
      await wait(dice.pick([100, 1500, 4000]));
      connect();
    }
  };
  offer.text = undefined;
  connect();
  await vi.advanceTimersByTimeAsync(4000);
  // Not awaited: the three run side by side, and their waits end only when the clock is advanced
  // below.
  for (const act of [type8Figures, disturb, fail]) void act();
  // Enough for all figures: one takes at most 1500 + 5 × 250 + 2000 = 4750 ms, and eight take 38
  // seconds.
  await vi.advanceTimersByTimeAsync(40_000);
  life.abort();
  // Whatever still waits now never goes on, so nothing of this run reaches into the next seed.
  vi.clearAllTimers();
  return offer.text ?? '';
}

test('whenever parts of it are lost, what is on offer reads in the order in which it was typed', async () => {
  // More seeds can be tried by setting COUNT in the environment.
  const { COUNT = '200' } = process.env;
  const offers: string[] = [];
  for (let seed = 1; seed <= Number(COUNT); seed += 1) offers.push(await fillCells(seed));
  // Each letter has to stand further on in the alphabet than the one before, so a letter that is
  // offered twice fails, too. "ab\nfg" gives 0, 1, 5, 6 and passes, while "fgab" doesn't.
  const isInOrder = (text: string): boolean => {
    const places = [...text.replaceAll('\n', '')].map((letter) => letters.indexOf(letter));
    return places.every((place, index) => index === 0 || place > places[index - 1]!);
  };
  expect(offers.filter((text) => !isInOrder(text))).toEqual([]);
  // An empty offer counts as in order, so the check above would prove nothing if little were ever
  // lost. Of 200 runs, at least 51 must offer something.
  expect(offers.filter(Boolean).length).toBeGreaterThan(offers.length / 4);
});

test('a click that has missed keeps what follows from the document, but not the wish to save', async () => {
  offer.text = undefined;
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = openSession('Text.txt', 'One\nTwo');
  const heard: string[] = [];
  const line = new Line(
    session,
    () => 150,
    (message) => page.hear(message),
    (message, view) => {
      // Notes what comes to the core, which is what the test is about, and then lets the core
      // answer as usual.
      heard.push(message);
      tell(session, view, message);
    },
  );
  join(session, 1);
  page.connect(line);
  await vi.advanceTimersByTimeAsync(1000);
  const bold = 'vyn .vyn:Bold';
  const save = 'save dontTerminateEdit=1 dontSaveIfUnmodified=0';
  for (const message of ['mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0', bold, save])
    page.act(message);
  // No time has passed since the click, so the page hears of the new picture while the click is
  // still under way.
  page.fire('repainted', { top: 0, bottom: 5000 });
  page.fire('picturecame', { top: 0, bottom: 5000 });
  await vi.advanceTimersByTimeAsync(1000);
  expect(page.notice).toMatch('What you clicked has moved');
  // Cleared, so that the next check can't pass with the notice from before.
  page.notice = undefined;
  page.act(bold);
  expect(page.notice).toMatch('What you clicked has moved');
  // "This" is what one reads there.
  page.act(type('a'));
  page.act(bold);
  expect(page.notice).toMatch('Click where this belongs');
  life.abort();
  // Bold was pressed three times and must not come through once, while the wish to save does, as
  // it needs no place.
  expect(heard.filter((message) => [bold, save].includes(message))).toEqual([save]);
});

// The numbers are when one pressed, counted from the new picture, and the top and bottom of what
// changed. The click is at y=0. Pressed after 240 ms it counts as aimed at the new picture, after
// 100 ms at the old one. That matters only if others have moved what is there: in the third case
// they moved nothing, in the fourth only what lies below 4000.
test.each([
  ['has not missed what others moved before one pressed', 240, 0, 5000, false],
  ['has missed it when one had pressed before one could see that', 100, 0, 5000, true],
  ['has not missed a line that others only write below', 100, 0, 300, false],
  ['has not missed what a core paints anew along with a line further below', 100, 4000, 5000, false],
])('a click that is sent a moment later %s', async (_name, pressedAfterMs, top, bottom, isMissed) => {
  const { page, session, life, act } = await sitDown();
  page.isAlone = false;
  if (bottom > 300) page.fire('othersmoved', { top, bottom: Infinity });
  // A busy page hears of the two long after each other.
  vi.setSystemTime(Date.now() + 500);
  // The jump of the clock above fires no timers, so the page meets this as if it had been busy for
  // half a second.
  page.fire('repainted', { top: 0, bottom });
  page.fire('picturecame', { top: 0, bottom });
  const changedMs = Date.now();
  await vi.advanceTimersByTimeAsync(400);
  const click = 'mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0';
  // Sent 400 ms after the change, but with the earlier time at which one pressed. It is that time
  // which has to decide.
  page.turns.sendLate(changedMs + pressedAfterMs, () => page.act(click));
  await act(type('Here'));
  await vi.advanceTimersByTimeAsync(1000);
  expect([session.text, offer.text ?? '']).toEqual(isMissed ? ['', 'Here'] : ['Here', '']);
  life.abort();
});

test('whoever has made several lines bold themselves hits what they click next', async () => {
  const { page, session, life, act } = await sitDown();
  page.isAlone = false;
  // The new picture below follows from one's own command. No event says that others have moved
  // anything, so a click only 100 ms later still counts.
  await act('vyn .vyn:Bold');
  page.fire('repainted', { top: 0, bottom: 5000 });
  page.fire('picturecame', { top: 0, bottom: 5000 });
  await vi.advanceTimersByTimeAsync(100);
  await act('mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0', type('Here'));
  await vi.advanceTimersByTimeAsync(1000);
  expect([session.text, offer.text ?? '']).toEqual(['Here', '']);
  life.abort();
});

test('what one types right after an arrow key is on offer as a whole, also when one types slowly', async () => {
  const { page, session, life, act } = await sitDown();
  page.isAlone = false;
  page.fire('othersmoved');
  page.fire('repainted', { top: 0, bottom: 5000 });
  // The click misses, as others have just moved what is there. The key after it starts from a
  // place that was never reached, so it can't give the typing a new one.
  await act('mouse type=buttondown x=0 y=0 count=1 buttons=1 modifier=0', press(VYNKey.END));
  for (const letter of 'Here') {
    await act(type(letter));
    // With the 40 ms in act(), the letters are 340 ms apart, and still none of them may slip into
    // the text.
    await vi.advanceTimersByTimeAsync(300);
  }
  expect([session.text, offer.text]).toEqual(['', 'Here']);
  life.abort();
});

test('who has just written a new line can click in it at once, also with others there', async () => {
  const { page, session, life, act } = await sitDown('Text.txt', 'one');
  join(session, 1);
  await vi.advanceTimersByTimeAsync(2000);
  for (const message of [toEnd, enter, ...[...'some word'].map(type)]) await act(message);
  await vi.advanceTimersByTimeAsync(100);
  // One before the end is between "r" and "d" of "some word", so an "l" there makes it "world".
  for (const message of clickAt(session.layout.caretAt(session.text.length - 1))) page.act(message);
  await vi.advanceTimersByTimeAsync(300);
  await act(type('l'));
  await vi.advanceTimersByTimeAsync(3000);
  life.abort();
  expect([session.text, offer.text]).toEqual(['one\nsome world', undefined]);
});

test('when others delete the place of a letter that still waits, its offer says it all', async () => {
  const { page, life, act } = await sitDown();
  // The doubt is settled after 100 ms, but act() lets only 40 pass. So the letter still waits when
  // the deletion comes.
  page.gate.aims.doubt(new Promise((resolve) => setTimeout(() => resolve(false), 100)));
  await act(type('a'));
  onDeletion(page as unknown as DocumentMap);
  await vi.advanceTimersByTimeAsync(1000);
  expect([offer.text, page.notice]).toEqual(['a', undefined]);
  life.abort();
});

/** What one does next waits for the line. */
async function fallSilent(page: BarePage): Promise<void> {
  // Asking makes the page look for a sign of life. How long it waits for one is its own affair, so
  // this goes on in steps of 100 ms until it takes itself to be away.
  page.line!.fallSilent();
  page.delivery.ask();
  while (!page.isAway) await vi.advanceTimersByTimeAsync(100);
}

test('others delete what one has clicked right before the line fell silent', async () => {
  const { page, session, life, act } = await sitDown('Text.txt', 'One\nTwo\nThree');
  page.isAlone = false;
  // Only the press, and no time passes before the line falls silent, so the page can't have an
  // answer to it.
  page.act(clickAt({ x: 0, y: 0, width: 0, height: 0 })[0]!);
  await fallSilent(page);
  await act(type('a'), type('b'));
  page.line!.goOn();
  // Just more than one way of 40 ms, but less than the 80 ms there and back: the deletion comes
  // before the page can have an answer to anything it sends now.
  await vi.advanceTimersByTimeAsync(45);
  onDeletion(page as unknown as DocumentMap);
  await vi.advanceTimersByTimeAsync(4000);
  expect([session.text, offer.text]).toEqual(['One\nTwo\nThree', 'ab']);
  life.abort();
});

test('on a silent line, a title for what was refused is on offer, also when the pointer has moved on', async () => {
  const { page, session, life, act } = await sitDown();
  await act(type('a'));
  await fallSilent(page);
  page.fire('outagereminder', { isAside: false });
  // Moving the pointer with no button pressed chooses no new place, so the letter still belongs to
  // what was refused.
  await act('mouse type=move x=0 y=0 count=1 buttons=0 modifier=0', type('T'));
  page.line!.goOn();
  await vi.advanceTimersByTimeAsync(4000);
  expect([session.text, offer.text]).toEqual(['a', 'T']);
  // What is on offer shows at once what one adds to it.
  await fallSilent(page);
  // The line is silent again and doesn't go on, so the offer has to grow without any word from the
  // core.
  await act(type('o'));
  expect(offer.text).toBe('To');
  life.abort();
});

test('what one has deleted on a silent line is not, when that is cut, and one is told', async () => {
  const { page, session, life, connect, disconnect, act } = await sitDown('Text.txt', 'One\nTwo');
  await fallSilent(page);
  // Neither step can be offered as text, so all that the page can do is to tell that they may be
  // missing.
  await act(toEnd, backspace);
  disconnect();
  connect();
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.text).toBe('One\nTwo');
  expect(page.notice).toMatch('may be missing');
  life.abort();
});

test.each([
  ['takes back the last word when that goes on', false, 'There: One three', undefined],
  [
    'takes nothing back when that is cut, and one is told',
    true,
    'There: One twothree',
    'The last steps before the document was away may be missing.',
  ],
])('an Undo on a silent line %s', async (_what, isCut, text, notice) => {
  const { page, session, life, connect, disconnect, act } = await sitDown();
  await act(type('There: '));
  await vi.advanceTimersByTimeAsync(1000);
  await fallSilent(page);
  // Undo takes back "two", and "three" follows "One ". If the line is cut instead, the Undo is
  // dropped but the letters are not, which gives "One twothree".
  await act(...[...'One two'].map(type), undo, type('three'));
  if (isCut) disconnect();
  // Cut, the page gets a new line to the same session. Otherwise the old one takes up again.
  if (isCut) connect();
  else page.line!.goOn();
  await vi.advanceTimersByTimeAsync(5000);
  expect([session.text, page.notice]).toEqual([text, notice]);
  life.abort();
});

test('when others have deleted the place while the line was silent, what waits for it is on offer, and one is told of the rest', async () => {
  const { page, session, life, act } = await sitDown();
  page.isAlone = false;
  await act(toEnd);
  await vi.advanceTimersByTimeAsync(1000);
  page.line!.fallSilent();
  // Sent before the page knows of the silence, unlike the "a" below, which it holds back. So "x"
  // still gets into the text, and only "a" can be offered.
  await act(type('x'));
  while (!page.isAway) await vi.advanceTimersByTimeAsync(100);
  await act(type('a'));
  page.line!.goOn();
  // Comes before the clock moves on, so the "a" has not been sent yet.
  onDeletion(page as unknown as DocumentMap);
  await vi.advanceTimersByTimeAsync(2000);
  expect([session.text, offer.text]).toEqual(['x', 'a']);
  expect(page.notice).toMatch('something else may have changed');
  life.abort();
});

test('whoever deletes something after a click that led nowhere is told why nothing comes of it', async () => {
  const { page, life, connect, disconnect, act } = await sitDown();
  await act(type('a'));
  await vi.advanceTimersByTimeAsync(1000);
  disconnect();
  let reminders = 0;
  page.on('outagereminder', () => (reminders += 1), life.signal);
  await act(toEnd, backspace);
  // The key that leads nowhere and the deletion after it bring one reminder, not two.
  expect(reminders).toBe(1);
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  // Connected again, the page still has no place to delete at, and now says so in a notice.
  await act(backspace);
  expect(page.notice).toMatch('What you clicked has moved');
  life.abort();
});

// In the first case, two Undos leave "One " of "One two three". In the second, one Undo takes the
// line break and "two" together. In the third, the second Undo finds nothing that waits and must
// not touch "There: ". In the last, the typing is on offer from the start, and Undo works on that.
test.each([
  ['takes back what waits, word by word', ['One two three', undo, undo, 'four'], 'One four', undefined],
  ['also beyond a line break', ['One two', enter, undo, '2'], 'One 2', undefined],
  [
    'leaves what was there before, and what follows in its place',
    ['One', undo, undo, 'Two'],
    'Two',
    undefined,
  ],
  ['takes back what is on offer', [toEnd, ' One two', undo, 'three'], '', ' One three'],
])('while the document is away, Undo %s', async (_name, steps, text, offered) => {
  const { page, session, life, connect, disconnect, act } = await sitDown();
  await act(...[...'There: '].map(type));
  await vi.advanceTimersByTimeAsync(1000);
  disconnect();
  // Keys and commands go as one message, all else letter by letter, as one would type it.
  for (const step of steps) await act(...(/^(key|vyn) /.test(step) ? [step] : [...step].map(type)));
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  expect([session.text, offer.text, page.notice]).toEqual([`There: ${text}`, offered, undefined]);
  life.abort();
});

test('an Undo from before the document was away takes nothing back that waits', async () => {
  const { page, session, life, connect, disconnect, act } = await sitDown();
  // Such as a paste.
  void page.turns.take(() => new Promise(() => {}));
  // A turn that never ends is ahead of these, so they all still wait when the line is cut. The
  // Undo was meant for what the core had then, and must not eat into the letters.
  await act(...[...'One two'].map(type), undo);
  disconnect();
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  expect(session.text).toBe('One two');
  life.abort();
});

test('in a sheet, it also takes back the last cell that one has left', async () => {
  const { page, session, life, connect, disconnect, act } = await sitDown(
    'Costs.sheet',
    '{"sheets":[{"name":"One","cells":{}}]}',
  );
  disconnect();
  // After Enter, Undo takes back all of "Figs" and returns to its cell, so "Nuts" gets into A2 and
  // not A3.
  await act(
    ...[...'Tea'].map(type),
    enter,
    ...[...'Figs'].map(type),
    enter,
    undo,
    ...[...'Nuts'].map(type),
    enter,
  );
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  const { document } = session as unknown as SheetSession;
  expect([cellsIn(document.json), offer.text, page.notice]).toEqual([
    { A1: 'Tea', A2: 'Nuts' },
    undefined,
    undefined,
  ]);
  life.abort();
});

test.each([
  ['come to their cells', false, { C5: '12', C6: '7' }, undefined],
  ['are on offer when others are there', true, {}, '12\n7\n'],
])(
  'when the core has read a sheet anew and gives the same ids, figures %s',
  async (_what, isWithOthers, expected, offered) => {
    const file = '{"sheets":[{"name":"One","cells":{"C2":"Tea"}}]}';
    const { page, life, disconnect, act } = await sitDown('Costs.sheet', file);
    await act(goTo('C5'));
    await vi.advanceTimersByTimeAsync(1000);
    disconnect();
    await act(...[...'12'].map(type), enter, type('7'), enter);
    // A second session from the same file, which has never heard of the move to C5. The page has
    // to bring the figures to C5 and C6 by itself.
    const session = openSession('Costs.sheet', file);
    page.connect(
      new Line(
        session,
        () => 40,
        (message) => page.hear(message),
      ),
    );
    // The other is there before the clock moves, and so before any figure can arrive. The page
    // then can't be sure of the cells and offers the figures, with a line break for each Enter.
    if (isWithOthers) join(session, 1);
    await vi.advanceTimersByTimeAsync(5000);
    const { document } = session as unknown as SheetSession;
    expect([cellsIn(document.json), offer.text]).toEqual([{ C2: 'Tea', ...expected }, offered]);
    life.abort();
  },
);

test('figures that others have left no place for are offered line by line, with a new one where only the core knows the cell', async () => {
  const { page, session, life, connect, disconnect, act } = await sitDown(
    'Costs.sheet',
    '{"sheets":[{"name":"One","cells":{}}]}',
  );
  await act(goTo('B3'));
  await vi.advanceTimersByTimeAsync(1000);
  disconnect();
  await act(...[...'12'].map(type), enter, ...[...'30'].map(type), enter);
  // Only the core knows where that leads.
  await act(press(VYNKey.UP), press(VYNKey.HOME), type('4'));
  // The cell of the first figure is filled while the page is away. Nothing may be written over it,
  // and the figures after it are offered along with it, to keep them together.
  const other = join(session, 1);
  for (const message of [goTo('B3'), type('other'), enter]) tell(session, other, message);
  connect();
  await vi.advanceTimersByTimeAsync(5000);
  expect(offer.text).toBe('12\n30\n4');
  expect(page.notice).toBe(undefined);
  life.abort();
});

test('the next page offers what the core may not have got of the last one, but never what was typed in a dialog', async () => {
  // Stands in for the storage of a browser tab, which outlasts a page. As there, a missing key
  // gives null.
  const storage = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
    removeItem: (key: string) => storage.delete(key),
  });
  const { page, life, act } = await sitDown();
  await act(...[...'Here'].map(type));
  await vi.advanceTimersByTimeAsync(1000);
  // All letters are confirmed by now, so nothing must be kept.
  expect([...storage.values()]).toEqual([]);
  page.line!.fallSilent();
  void page.turns.take(() => new Promise(() => {}));
  // The message with id=7 belongs to a dialog, while typing in the document has id=0. It comes
  // between two others, so that it would show if all were kept alike.
  await act(type(' or'), 'textinput id=7 text=secret', type(' there'));
  page.gate.unsentWork.keep();
  life.abort();
  // The new page starts with an empty offer, so what it shows can only come from the storage.
  await sitDown();
  expect(offer.text).toBe(' or there');
});
