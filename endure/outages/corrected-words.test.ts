/*
 * Types a misspelt word into a text whose core corrects it, lets the line fail at each stage of
 * the typing and compares what is left. One run lets some letters be confirmed, some only arrive
 * and the rest be typed on a silent line, then connects again. The test goes through all pairs of
 * these two counts and gathers the bad outcomes, so that a failure shows all of them. The clock is
 * fake, so the delay of the line alone decides which letters got through.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { TextSession } from '../../sample-core/text/text-session';
import type { TextView } from '../../sample-core/text/text-view';
import { BarePage } from './bare-page';
import { correct, type } from './keys';
import { Line, openSession, tell } from './line';
import { offer } from './offer';

beforeEach(() => void vi.useFakeTimers());

/** Written long before the outage. */
const before = 'It was late. ';
const typed = 'teh boat now';
const corrected = 'the boat now';

interface Outage {
  isForgetful: boolean;
  behind: string;
  /** So many letters the core has, and the page knows that of the first ones. */
  known: number;
  arrived: number;
}

/** What the text is in the end, with what is on offer in brackets. */
async function play({ isForgetful, behind, known, arrived }: Outage): Promise<string> {
  offer.text = undefined;
  const life = new AbortController();
  const page = new BarePage(life.signal);
  const file = JSON.stringify({ paragraphs: [{ text: behind }] });
  const session = openSession('A.text', file, isForgetful) as TextSession;
  const connect = (): void =>
    page.connect(
      new Line(
        session,
        () => 20,
        (message) => page.hear(message),
        (message, view) => {
          // Caret and text are read when the message is handled, so a correction sees the letters
          // that came before it.
          const { offset } = (view as TextView).caret;
          for (const part of correct(message, session.text.slice(0, offset))) tell(session, view, part);
        },
      ),
    );
  connect();
  await vi.advanceTimersByTimeAsync(1000);
  const letters = [...typed].map(type);
  for (const message of [...[...before].map(type), ...letters.slice(0, known)]) page.act(message);
  await vi.advanceTimersByTimeAsync(1000);
  for (const letter of letters.slice(known, arrived)) page.act(letter);
  // Just before the answer is here.
  await vi.advanceTimersByTimeAsync(30);
  // The 30 ms lie between one way of the line, 20 ms, and there and back, 40 ms: the core has
  // these letters, but its answers are lost.
  const line = page.line!;
  line.fallSilent();
  for (const letter of letters.slice(arrived)) page.act(letter);
  page.disconnect();
  void line.close();
  connect();
  await vi.advanceTimersByTimeAsync(5000);
  life.abort();
  return `${session.text.trim()}${offer.text ? ` [${offer.text}]` : ''}`;
}

test.each([
  { where: 'the end, at a core that remembers', isForgetful: false, behind: '' },
  { where: 'the middle, at a core that remembers', isForgetful: false, behind: ' at sea' },
  { where: 'the end, at a core that forgets', isForgetful: true, behind: '' },
  { where: 'the middle, at a core that forgets', isForgetful: true, behind: ' at sea' },
])('a core may correct words just before an outage, at $where', async ({ isForgetful, behind }) => {
  const wrong: string[] = [];
  for (let known = 0; known <= typed.length; known += 1)
    for (let arrived = known; arrived <= typed.length; arrived += 1) {
      const result = await play({ isForgetful, behind, known, arrived });
      // The fourth letter is the space that ends the word: with 3 arrived the core holds "teh",
      // with 4 it holds "the ".
      const there = arrived < 4 ? typed.slice(0, arrived) : corrected.slice(0, arrived);
      // Either all comes through once, or the page offers everything from the first letter it is
      // unsure of. With known 2 and arrived 5, "the b" is in the text and "h boat now" on offer.
      const right = [
        `${before}${corrected}${behind}`,
        `${(before + there + behind).trim()} [${typed.slice(known)}]`,
      ];
      if (!right.includes(result)) wrong.push(`${known} to ${arrived}: ${result}`);
    }
  expect(wrong).toEqual([]);
});
