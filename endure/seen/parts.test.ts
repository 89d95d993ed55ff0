/*
 * Tests what becomes of a user's deed on a slide when others delete that slide, or when the line
 * pauses just after a slide was added. A bare page and a session talk over a line with a fixed
 * delay, all on fake time, so each moment can be tried exactly. The results are read from the
 * slides in the session, along with what the page offers or says.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SlideSession } from '../../sample-core/slides/slide-session';
import { plainTextOf } from '../../sample-core/slides/text-content';
import type { DocumentMap } from '../../src/map/map';
import { partFeatures } from '../../src/pages/operations';
import { moveSelectedSlidesBy } from '../../src/slides/strip/reordering';
import { BarePage } from '../outages/bare-page';
import { type } from '../outages/keys';
import { join, Line, openSession, tell } from '../outages/line';
import { offer } from '../outages/offer';

vi.mock('../../src/kit/dialog', () => ({}));
beforeEach(() => void vi.useFakeTimers());

const moved = 'What you clicked has moved, so nothing has changed.';
const astray = 'What you were working on has moved or is gone, so something else may have changed.';

/**
 * Others delete the second of four slides, where the user is, and the user acts so much later. A busy page hears of that even later. Returns
 * what came of it.
 */
async function play(act: (map: DocumentMap) => void, laterMs: number, busyMs = 0): Promise<string> {
  // The offer is shared by all plays, so one left from the play before would show up in this
  // result.
  offer.text = undefined;
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const slides = ['One', 'Two', 'Three', 'Four'].map((text) => ({
    shapes: [{ kind: 'text', x: 900, y: 600, width: 9000, height: 900, text }],
  }));
  const session = openSession('A.slides', JSON.stringify({ slides })) as SlideSession;
  const other = join(session, 1);
  page.connect(
    new Line(
      session,
      () => 100,
      (message) => page.hear(message),
    ),
  );
  await vi.advanceTimersByTimeAsync(1000);
  // Part 1 is "Two", the slide that the other user deletes below. The wait after it lets both
  // sides agree on where the user is.
  page.act('setclientpart part=1');
  await vi.advanceTimersByTimeAsync(2000);
  for (const message of ['setclientpart part=1', 'vyn .vyn:DeletePage']) tell(session, other, message);
  await vi.advanceTimersByTimeAsync(laterMs);
  // Moves the clock without running any timer, so what fell due meanwhile is still unheard when
  // the user acts, as on a busy page.
  vi.setSystemTime(Date.now() + busyMs);
  act(Object.assign(page, partFeatures) as unknown as DocumentMap);
  await vi.advanceTimersByTimeAsync(3000);
  life.abort();
  // One plus for each shape beyond the first: "Three+" is the third slide with a shape added.
  const left = session.slides.map(({ shapes }) => `${shapes[0]!.text}${'+'.repeat(shapes.length - 1)}`);
  return [left.join(' '), offer.text, page.notice].filter(Boolean).join(' | ');
}

// The outcomes are in the order in which they appear as the user acts later. For a deletion, the
// user first hits "Three" unawares and is told so, then nothing more is deleted, and at last
// "Three" goes because the user means it.
test.each<[string, (map: DocumentMap) => void, string[]]>([
  ['deletes it, too,', (map) => map.deletePage(), [`One Four | ${astray}`, 'One Three Four', 'One Four']],
  [
    'adds a shape',
    () => app.socket!.sendMessage('vyn .vyn:BasicShapes.rectangle'),
    [`One Three+ Four | ${astray}`, `One Three Four | ${moved}`, 'One Three+ Four'],
  ],
  [
    'copies it',
    (map) => map.duplicatePage(),
    [`One Three Three Four | ${astray}`, `One Three Four | ${moved}`, 'One Three Three Four'],
  ],
  [
    'moves it',
    (map) => moveSelectedSlidesBy(map, 1),
    [`One Four Three | ${astray}`, `One Three Four | ${moved}`, 'One Four Three'],
  ],
  ['types', () => app.socket!.sendMessage(type('a')), ['One Three Four | a', 'One Three Four']],
])(
  'who %s while others delete the slide means the next one only after seeing it',
  async (_what, act, expected) => {
    const outcomes: string[] = [];
    for (let laterMs = 0; laterMs < 400; laterMs += 10) {
      const outcome = await play(act, laterMs);
      // Only changes are kept, so 40 plays shrink to two or three outcomes. One that came back
      // later would be listed again and fail the test.
      if (outcome !== outcomes.at(-1)) outcomes.push(outcome);
    }
    expect(outcomes).toEqual(expected);
  },
);

test('who deletes the slide that others have just deleted deletes no other one, also on a busy page', async () => {
  // The outcome is the middle one of the deletions above: "Three" stays, although the clock has
  // moved on by 500 ms more.
  expect(await play((map) => map.deletePage(), 200, 500)).toBe('One Three Four');
});

// With a delay of 500 on the line, the first two pauses begin before the page can have heard of
// its new slide, and the last one long after.
test.each([0, 300, 3000])(
  'who adds a slide %i ms before the line pauses gets it, and what they type since is on it',
  async (earlierMs) => {
    offer.text = undefined;
    const life = new AbortController();
    const page = new BarePage(life.signal);
    const session = openSession('A.slides', JSON.stringify({ slides: [{ shapes: [] }] })) as SlideSession;
    const line = new Line(
      session,
      () => 500,
      (message) => page.hear(message),
    );
    page.connect(line);
    await vi.advanceTimersByTimeAsync(3000);
    const map = Object.assign(page, partFeatures) as unknown as DocumentMap;
    map.insertPage();
    await vi.advanceTimersByTimeAsync(earlierMs);
    line.fallSilent();
    // A letter each second makes five seconds of silence, enough for the page to count as away.
    for (const letter of 'Title') {
      page.act(type(letter));
      await vi.advanceTimersByTimeAsync(1000);
    }
    expect(page.isAway).toBe(true);
    line.goOn();
    await vi.advanceTimersByTimeAsync(5000);
    life.abort();
    const texts = session.slides.map(({ shapes }) => shapes.map(({ text }) => plainTextOf(text)).join());
    // The first slide has no shapes and gives an empty text. The new one has two, the title and an
    // empty one, hence the comma. No offer is left, since all letters have found their place.
    expect([...texts, offer.text]).toEqual(['', 'Title,', undefined]);
  },
);
