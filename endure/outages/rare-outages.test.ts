/*
 * Takes a page through scripted breaks of its connection and checks what the document holds
 * afterwards, which text is offered to the user and whether a notice appears. Most cases are rows
 * of one table, whose lists of messages are played in turn while the line works, falls silent, is
 * gone and is back. The session outlives each Line, so that connecting again brings the same page
 * and document together. A letter typed at the end shows where the user goes on. The tests after
 * the table do the like with text documents, where words wrap, others write meanwhile or the caret
 * is not reported.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { plainTextOf } from '../../sample-core/slides/text-content';
import { VYNKey, VYNModifier } from '../../src/channel/key-codes';
import { newsMs } from '../../src/channel/delivery';
import { BarePage } from './bare-page';
import { backspace, clickAt, enter, press, type } from './keys';
import { join, Line, openSession, tell } from './line';
import { offer } from './offer';

vi.mock('../../src/typing/lost-connection/unsent-text', () => import('./offer'));

const box = { kind: 'text', x: 600, y: 600, width: 7200, height: 1200, text: 'one two three' };
/**
 * The cards cover x from 900 to 3300 and from 5400 to 7800, below the box, which ends at y 1800. A
 * click at one thus never meets another shape.
 */
const cards = [900, 5400].map((x) => ({
  kind: 'rectangle',
  x,
  y: 3000,
  width: 2400,
  height: 1200,
  text: '',
}));
/**
 * A single click and then a double one lead into the text, with the caret in front of "one": a
 * letter typed next gives "xone two three".
 */
const openText = [...clickAt({ ...box, height: 300 }), ...clickAt({ ...box, height: 300 }, 2)];
const endOfLine = { ...box, x: 7000, height: 300 };
/**
 * Right of and below all shapes, so that a click here selects none of them.
 */
const nowhere = { x: 14000, y: 7000, width: 0, height: 0 };
/**
 * Leads into the text like openText, but with the caret behind "three".
 */
const reopening = [...clickAt(endOfLine), ...clickAt(endOfLine, 2)];
const [undo, redo] = ['vyn .vyn:Undo', 'vyn .vyn:Redo'];
const move = 'vyn .vyn:TransformDialog {"TransformPosX":{"value":300},"TransformPosY":{"value":300}}';
const resize =
  'vyn .vyn:MoveShapeHandle {"HandleNum":{"value":5},"NewPosX":{"value":300},"NewPosY":{"value":3600}}';
const insertion = 'vyn .vyn:BasicShapes.ellipse';
/**
 * One way takes 20 ms and an answer is back after 40. The short waits below are measured by this,
 * so a change here can move a break to another moment than the one a case describes.
 */
const delayMs = 20;
const { LEFT, RIGHT, UP, DOWN, HOME, END, DELETE, ESCAPE } = VYNKey;
const { CTRL } = VYNModifier;

/**
 * The lists are played in the order first, heard, unanswered, lost, away, back, and the flags
 * shape the break between them. The last fields say what is expected after one more "x" has been
 * typed.
 */
interface Outage {
  what: string;
  /**
   * Done on a working line and followed by three seconds of rest, so the page knows all that came
   * of it.
   */
  first: string[];
  /** All of this arrives. */
  heard: string[];
  /** This arrives, too, but the line falls silent before the page hears of it. */
  unanswered?: string[];
  /** The line goes before the core can have told all that came of it. */
  isSudden?: boolean;
  /** The core still answers that, but does not get to tell where the caret is. */
  isUntold?: boolean;
  /** Sent while the line is silent. */
  lost?: string[];
  /** Done while the page knows that the document is away. */
  away?: string[];
  /** Done while the page looks for its place. */
  back?: string[];
  /** The core still waits for the old line to speak, and takes the page for another one. */
  isNew?: boolean;
  /** The core knows nobody who comes back. */
  isForgetful?: boolean;
  /** The line fails once more as soon as the page does all that again. */
  isTwice?: boolean;
  /** Of the box. */
  text: string;
  /** On the slide; as many as in the beginning when absent. */
  shapeCount?: number;
  /** Of the first card, when that is what matters. */
  cardX?: number;
  /**
   * Whether the page shows a notice at the end, whatever it says.
   */
  isTold: boolean;
  /** Nothing when absent. */
  offered?: string;
}

// The offer belongs to a module and would otherwise carry the text of one case into the next.
beforeEach(() => {
  vi.useFakeTimers();
  offer.text = undefined;
});

// The closing "x" is part of what a row expects. Where "o", Right, Left, "b", Right were heard and
// a click at the end and Left were lost, the text goes from "obone two three" to "obone two
// threxe", because the click and the key are done again first. Where the place cannot be found
// again, the "x" joins the offer, as in "So\n!\nbe itx", with a line break between letters from
// different places.
test.each<Outage>([
  {
    what: 'one is told that an undone letter may be missing when the core takes the page for a new one',
    ...{ first: openText, heard: [type('a'), undo], lost: [redo], isNew: true },
    ...{ text: 'xone two three', isTold: true },
  },
  {
    what: 'a letter comes once in a line that ends at the right margin, where the caret stays in its place',
    ...{ first: [...openText, 'vyn .vyn:RightPara', press(HOME)], heard: [], unanswered: [type('a')] },
    ...{ text: 'axone two three', isTold: false },
  },
  {
    what: 'letters are not typed again when others were written in front of them later',
    ...{ first: openText, heard: [type('four '), press(HOME)], isForgetful: true },
    unanswered: [type('So'), enter, type('!'), press(DOWN), press(HOME), type('be it')],
    ...{ text: 'So\nbe it!four one two three', isTold: false, offered: 'So\n!\nbe itx' },
  },
  {
    what: 'a click that was lost is done again although the core still has its caret',
    ...{ first: openText, heard: [type('o'), press(RIGHT), press(LEFT), type('b'), press(RIGHT)] },
    ...{ lost: [...clickAt(endOfLine), press(LEFT)] },
    ...{ text: 'obone two threxe', isTold: false },
  },
  {
    what: 'a click that was lost twice is done again, wherever the text was opened to look for the caret',
    ...{ first: openText, heard: [type('a')], unanswered: [...[...'bcdefgh'].map(type), press(ESCAPE)] },
    ...{ lost: reopening, isTwice: true },
    ...{ text: 'abcdefghone two threex', isTold: false },
  },
  {
    what: 'who goes to the slide in sight closes the text there, and a double click selects no word',
    ...{ first: [], heard: [], away: [...openText, 'setclientpart part=0', ...openText] },
    ...{ text: 'xone two three', isTold: false },
  },
  {
    what: 'who goes there while the page looks for the caret does not get in its way',
    ...{
      first: openText,
      heard: [type('a')],
      lost: [type('b')],
      back: ['setclientpart part=0', ...openText],
    },
    ...{ text: 'xabone two three', isTold: false },
  },
  {
    what: 'a click has no place where one wrote before, even when one has been to another slide since',
    ...{
      first: openText,
      heard: [],
      away: [type('a'), 'setclientpart part=1', 'setclientpart part=0', ...reopening],
    },
    ...{ text: 'aone two three', isTold: false },
  },
  {
    what: 'a letter that the page has not heard of is not taken for one that was there before',
    ...{
      first: [...openText, ...[...'auteu'].map(type)],
      heard: [],
      unanswered: [type('b')],
      isUntold: true,
    },
    ...{ lost: [backspace, type('t')], isForgetful: true },
    ...{ text: 'auteubone two three', isTold: false, offered: 'tx' },
  },
  {
    what: 'a text is opened again where it was when the page has not heard of its caret',
    ...{ first: [], heard: [], unanswered: openText, isUntold: true, isForgetful: true },
    ...{ text: 'xone two three', isTold: false },
  },
  {
    what: 'letters do not come twice when a key between them has led nowhere',
    ...{ first: openText, heard: [], isForgetful: true },
    unanswered: [press(END | CTRL), type('a'), press(DOWN), type('b'), press(RIGHT), type('c')],
    ...{ text: 'one two threeabc', isTold: false, offered: 'a\nb\ncx' },
  },
  {
    what: 'letters are not sent to a text that is closed, wherever one has written before',
    ...{ first: openText, heard: [], isForgetful: true },
    lost: [type('a'), 'setclientpart part=1', 'setclientpart part=0', ...openText, type('b')],
    away: [press(END | CTRL), type('c')],
    ...{ text: 'one two three', isTold: false, offered: 'a\nb\ncx' },
  },
  {
    what: 'nor to one on the slide that one has left',
    ...{ first: openText, heard: [], lost: [type('a'), 'setclientpart part=1'] },
    ...{ away: [press(END | CTRL), type('c')], text: 'one two three', isTold: false, offered: 'a\ncx' },
  },
  {
    what: 'a box is not deleted for a letter in it when its text is closed',
    ...{ first: openText, heard: [], isForgetful: true },
    lost: [type('a'), 'setclientpart part=1', 'setclientpart part=0', ...openText],
    away: [...clickAt(endOfLine), backspace],
    ...{ text: 'one two three', isTold: false, offered: 'ax' },
  },
  {
    what: 'one is told that an Undo behind a click without a place was not done',
    ...{ first: openText, heard: [], away: [type('a'), ...clickAt(endOfLine), undo] },
    ...{ text: 'axone two three', isTold: true },
  },
  {
    what: 'one is told that a new card may be missing when it was inserted after a click at another one',
    ...{ first: clickAt(cards[0]!), heard: [], lost: [...clickAt(cards[1]!), insertion], away: [move] },
    ...{ text: 'one two three', isTold: true },
  },
  {
    what: 'a card that was inserted before a click beside all others comes once',
    ...{ first: clickAt(cards[0]!), heard: [], unanswered: [insertion, ...clickAt(nowhere)] },
    ...{ text: 'one two three', shapeCount: 4, isTold: false },
  },
  {
    what: 'a card that the core has got comes once, although one has gone back to another one since',
    ...{ first: clickAt(cards[0]!), heard: [insertion, press(ESCAPE), ...clickAt(cards[0]!)] },
    ...{ isSudden: true, text: 'one two three', shapeCount: 4, isTold: false },
  },
  {
    what: 'a card that was just inserted is deleted',
    ...{ first: clickAt(cards[0]!), heard: [insertion], isSudden: true, away: [press(LEFT), press(DELETE)] },
    ...{ isForgetful: true, text: 'one two three', isTold: false },
  },
  {
    what: 'a card that is not found is not taken for deleted when it may be elsewhere',
    ...{ first: clickAt(cards[0]!), heard: [], unanswered: [resize], lost: [press(DELETE)] },
    ...{ isForgetful: true, text: 'one two three', isTold: true },
  },
  {
    what: 'one is told that a card stays where it was when it was clicked after the deletion of another',
    ...{ first: clickAt(cards[0]!), heard: [press(DELETE), ...clickAt(cards[1]!)], away: [move] },
    ...{ text: 'one two three', shapeCount: 2, isTold: true },
  },
  {
    what: 'a card is not moved again when that was undone',
    ...{ first: clickAt(cards[0]!), heard: [move, undo], isSudden: true },
    ...{ text: 'one two three', cardX: 900, isTold: false },
  },
  {
    what: 'a box is deleted right after its text was closed',
    ...{ first: openText, heard: [press(ESCAPE)], isSudden: true, away: [press(DELETE)] },
    ...{ text: '', shapeCount: 2, isTold: false },
  },
  {
    what: 'it is also deleted when the line went before that arrived',
    ...{ first: openText, heard: [press(ESCAPE)], isSudden: true, lost: [press(DELETE)] },
    ...{ text: '', shapeCount: 2, isTold: false },
  },
  {
    what: 'one is told that it could not be, when the core has forgotten which one it was',
    ...{ first: openText, heard: [press(ESCAPE)], isSudden: true, away: [press(DELETE)], isNew: true },
    ...{ text: 'one two three', isTold: true },
  },
])(
  '$what',
  async ({
    first,
    heard,
    unanswered = [],
    lost = [],
    away = [],
    back = [],
    text,
    shapeCount = 3,
    cardX,
    isTold,
    offered = '',
    ...line
  }) => {
    const life = new AbortController();
    const page = new BarePage(life.signal);
    // Box and two cards make the three shapes that shapeCount stands for by default. The empty
    // second slide is there for the cases that go to part=1 and come back.
    const file = JSON.stringify({ slides: [{ shapes: [box, ...cards] }, { shapes: [] }] });
    const session = openSession('Talk.slides', file, line.isForgetful) as SlideSession;
    const connect = (): void => {
      // What the core tells first comes alone.
      const delays = [delayMs - 1];
      // The list holds one value, so the first call on a new line gives 19 and later ones find it
      // empty and give 20. Each connect() starts with a fresh list.
      const findDelayMs = (): number => delays.pop() ?? delayMs;
      page.connect(new Line(session, findDelayMs, { core: () => {}, page: (message) => page.hear(message) }));
    };
    connect();
    await vi.advanceTimersByTimeAsync(1000);
    for (const message of first) page.act(message);
    await vi.advanceTimersByTimeAsync(3000);
    // An answer takes 40 ms. After 50 it has just come, which is the sudden case, while 150 leaves
    // the page time for further exchanges before the line goes.
    for (const message of heard) {
      page.act(message);
      // The page has yet to make sure that it knows all that came of it.
      await vi.advanceTimersByTimeAsync(line.isSudden ? 50 : 150);
    }
    for (const message of unanswered) page.act(message);
    // After 20 ms the messages have reached the core, but its answers are still under way and get
    // lost in the silence. With isUntold the wait is 40 ms, enough for the first answers to come
    // through.
    if (unanswered.length > 0) await vi.advanceTimersByTimeAsync(line.isUntold ? 2 * delayMs : delayMs);
    page.line!.isSilent = true;
    // The line is silent already, so this time passes without the page hearing anything more.
    if (line.isUntold) await vi.advanceTimersByTimeAsync(newsMs);
    for (const message of lost) page.act(message);
    // Has to come before disconnect(), while page.line is still the old line. With close() doing
    // nothing, the core does not learn that this line is gone and meets the page as somebody else.
    if (line.isNew) page.line!.close = () => {};
    page.disconnect();
    for (const message of away) page.act(message);
    connect();
    // Time for one exchange on the new line, so that what follows meets the page while it is still
    // looking for its place.
    await vi.advanceTimersByTimeAsync(2 * delayMs);
    for (const message of back) page.act(message);
    if (line.isTwice) {
      // Steps of a single millisecond end the loop right when the gap closes. A longer step would
      // let repeated messages travel on before the second break.
      while (page.gap.isOpen) await vi.advanceTimersByTimeAsync(1);
      page.line!.isSilent = true;
      page.disconnect();
      connect();
    }
    await vi.advanceTimersByTimeAsync(3000);
    // Shows where the caret is after all this: in the text, in the offer, or in neither when no
    // text is open.
    page.act(type('x'));
    await vi.advanceTimersByTimeAsync(3000);
    life.abort();
    const { shapes } = session.slides[0]!;
    // When a box has been deleted, the first card moves up to index 0, and its empty text is what
    // the rows with text '' expect. Without cardX both sides are undefined, so the position of
    // shapes[1], which may then be another shape, does not count.
    expect({
      text: plainTextOf(shapes[0]!.text),
      shapeCount: shapes.length,
      cardX: cardX && shapes[1]!.x,
      isTold: page.notice !== undefined,
      offered: offer.text ?? '',
    }).toEqual({ text, shapeCount, cardX, isTold, offered });
  },
);

/**
 * A test can pass its own hear to hold back some of what the core tells. By default the page gets
 * everything.
 */
function connectTo(
  session: TextSession,
  page: BarePage,
  hear = (message: string): void => page.hear(message),
): void {
  page.connect(new Line(session, () => delayMs, { core: () => {}, page: hear }));
}

test('what was typed at the end of a line is not typed again when that word has moved on to the next one', async () => {
  const life = new AbortController();
  const page = new BarePage(life.signal);
  // The first paragraph is long enough to wrap. Letters added to the last word of its first line
  // make that word too long for the line, so the place where they were typed is no longer at the
  // end of it.
  const content = `${'and so it goes on '.repeat(6)}\nThe en`;
  const session = openSession('Talk.txt', content) as TextSession;
  const connect = (): void => connectTo(session, page);
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  page.act(press(END | CTRL));
  await vi.advanceTimersByTimeAsync(3000);
  const endOfFirstLine = clickAt({ x: 11_000, y: 1440, width: 0, height: 300 });
  // Sent without a pause, so that after one delay all of it is in the core while the page has
  // heard no answer to it.
  for (const message of [type('d'), ...endOfFirstLine, ...[...'bid'].map(type)]) page.act(message);
  await vi.advanceTimersByTimeAsync(delayMs);
  page.line!.isSilent = true;
  page.disconnect();
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  life.abort();
  // Finds each "bid", whether behind "goes" or elsewhere. Had the letters been typed again, there
  // would be a second match, even directly behind the first.
  expect(session.text.match(/goesbid|bid/g)).toEqual(['goesbid']);
  // The letters did arrive, but the page cannot make sure of that, so they are offered instead of
  // typed again. The line break parts the two places where they were written.
  expect(offer.text).toBe('d\nbid');
});

// In the second row, "a" goes into the last line, Home and Up lead to the start of "two", and Left
// leads to the empty line above it. The "!" has to come there, although the new line at the top
// has moved everything by one.
test.each([
  {
    where: 'in a long line, at a core that knows nobody who comes back',
    before: 'Theirs\n',
    isForgetful: true,
    keys: [press(END | CTRL), ...Array.from('This is a long line of mine', type)],
    text: '\nTheirs\nThis is a long line of mine!',
  },
  {
    where: 'where no letter tells one place from others, and nobody else is there any more',
    before: 'Theirs\none\n\ntwo\n',
    othersLeave: true,
    keys: [press(END | CTRL), type('a'), ...[HOME, UP, LEFT].map(press)],
    text: '\nTheirs\none\n!\ntwo\na',
  },
])('one goes on in a line that others have moved: $where', async (story) => {
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = openSession('Talk.txt', story.before, story.isForgetful) as TextSession;
  const other = join(session, 1) as TextView;
  const connect = (): void => connectTo(session, page);
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  for (const key of story.keys) page.act(key);
  await vi.advanceTimersByTimeAsync(3000);
  page.line!.isSilent = true;
  page.disconnect();
  // Goes to the session directly while the page is away. The other user's caret is at the very
  // start, hence the line break in front of "Theirs".
  tell(session, other, enter);
  // The other one leaves only after writing and before the page is back, so the page meets a
  // changed text and nobody else in it.
  if (story.othersLeave) void session.leave(other);
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  page.act(type('!'));
  await vi.advanceTimersByTimeAsync(3000);
  life.abort();
  expect(session.text).toBe(story.text);
});

test('one goes on behind a letter that was written over another, although the page has not heard where that is', async () => {
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const session = openSession('Talk.txt', 'one two') as TextSession;
  let isPlaceTold = true;
  // The flag is read for each message as it comes, so switching it also affects a line that is
  // already connected.
  const connect = (): void => {
    const hear = (message: string): void => {
      if (isPlaceTold || !message.startsWith('invalidatecursor')) page.hear(message);
    };
    connectTo(session, page, hear);
  };
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  // Selects the final "o", so that the "b" typed later replaces it and the length of the text
  // stays the same.
  for (const key of [END, LEFT | VYNModifier.SHIFT]) page.act(press(key));
  await vi.advanceTimersByTimeAsync(3000);
  isPlaceTold = false;
  page.act(type('b'));
  // Enough for the answers to arrive. The page hears those, but not the message that would tell it
  // where the caret went.
  await vi.advanceTimersByTimeAsync(2 * delayMs);
  page.line!.isSilent = true;
  page.disconnect();
  // Set before connect(), because the page needs to hear of the caret on the new line.
  isPlaceTold = true;
  connect();
  await vi.advanceTimersByTimeAsync(3000);
  page.act(type('x'));
  await vi.advanceTimersByTimeAsync(3000);
  life.abort();
  // The "x" has to follow the "b". A page that relied on the last place it had heard of would go
  // by the old selection.
  expect(session.text).toBe('one twbx');
});
