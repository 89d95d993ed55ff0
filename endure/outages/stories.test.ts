/*
 * Plays many random stories for each kind of document, alone or with others, at a core that
 * remembers or forgets, and counts how they end. Each seed gives one story, which comes out right,
 * asked or wrong. Wrong ones leave their diary in a file and may hardly occur; for those that ask
 * the user, each row sets the highest share, with a margin that shrinks as the stories grow in
 * number: 25 stories add 0.2 to it, 10000 only 0.01.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { cardsPlot } from './cards-plot';
import { boldCellsPlot, paragraphPlot, recordedPlot, sheetPlot, textPlot } from './plots';
import { slidesPlot } from './slides-plot';
import { type Plot, Story } from './story';

// Vitest moves this above the imports, so the page puts its unsent text into the same `offer` that
// a story reads when it judges.
vi.mock('../../src/typing/lost-connection/unsent-text', () => import('./offer'));

/**
 * Also sets the time limit of each row, 2 seconds a story: 25 stories have 50 seconds.
 */
const count = Number(process.env.ENDURE_STORIES ?? 25);
/**
 * To play one story again, give its seed here and 1 as the number of stories. Of a list such as
 * 7,9 only the 7 counts.
 */
const firstSeed = Number(process.env.ENDURE_SEEDS?.split(',')[0] ?? 1);
const diaries = 'test-results/stories';

// Has to come before a story is made: it notes its start at once, and moves the clock itself
// through hours of outages.
beforeEach(() => void vi.useFakeTimers());

test.each<[what: string, plot: Plot, isAlone: boolean, isForgetful: boolean, mostAsked: number]>([
  ['a text alone, at a core that remembers', textPlot, true, false, 0.2],
  ['a text with others, at a core that remembers', textPlot, false, false, 0.2],
  ['a text alone, at a core that forgets', textPlot, true, true, 0.5],
  ['a text with others, at a core that forgets', textPlot, false, true, 0.85],
  ['recorded changes alone, at a core that remembers', recordedPlot, true, false, 0.3],
  ['recorded changes with others, at a core that remembers', recordedPlot, false, false, 0.3],
  ['paragraphs alone, at a core that remembers', paragraphPlot, true, false, 0.3],
  ['paragraphs alone, at a core that forgets', paragraphPlot, true, true, 0.6],
  ['a sheet alone, at a core that remembers', sheetPlot, true, false, 0.12],
  ['a sheet with others, at a core that remembers', sheetPlot, false, false, 0.3],
  ['a sheet alone, at a core that forgets', sheetPlot, true, true, 0.12],
  ['a sheet with others, at a core that forgets', sheetPlot, false, true, 0.3],
  ['bold cells alone, at a core that remembers', boldCellsPlot, true, false, 0.4],
  ['bold cells with others, at a core that forgets', boldCellsPlot, false, true, 0.6],
  ['slides alone, at a core that remembers', slidesPlot, true, false, 0.45],
  ['slides with others, at a core that remembers', slidesPlot, false, false, 0.45],
  ['slides alone, at a core that forgets', slidesPlot, true, true, 0.75],
  ['slides with others, at a core that forgets', slidesPlot, false, true, 0.8],
  ['cards alone, at a core that remembers', cardsPlot, true, false, 0.8],
  ['cards with others, at a core that remembers', cardsPlot, false, false, 0.8],
  ['cards alone, at a core that forgets', cardsPlot, true, true, 0.75],
  ['cards with others, at a core that forgets', cardsPlot, false, true, 0.6],
])(
  'all that is typed over outages comes to its place, or is offered: %s',
  async (what, plot, isAlone, isForgetful, mostAsked) => {
    // The names are the outcomes of `play`, which serve as keys below.
    const seeds = { right: [] as number[], asked: [] as number[], wrong: [] as number[] };
    let outageCount = 0;
    for (let seed = firstSeed; seed < firstSeed + count; seed += 1) {
      const story = new Story(plot, { isForgetful, isAlone }, seed);
      const outcome = await story.play();
      seeds[outcome].push(seed);
      outageCount += story.outageCount;
      if (outcome !== 'wrong') continue;
      mkdirSync(diaries, { recursive: true });
      // Seed 7 of the third row goes to `a-text-alone-at-a-core-that-forgets-7.txt`.
      writeFileSync(`${diaries}/${what.replace(/\W+/g, '-')}-${seed}.txt`, story.diary.join('\n'));
    }
    if (process.env.ENDURE_STORIES)
      console.log(
        `${what}: ${outageCount} outages, ${seeds.asked.length} questions, ${seeds.wrong.length} faults`,
      );
    // What such a core has got, only the text tells, and very rarely the next letter is there by chance.
    const oneIn = plot === sheetPlot ? 2000 : isForgetful ? 5000 : Infinity;
    // Rounded down, so short runs allow no fault at all: 25 / 2000 gives 0, and only 2000 stories
    // of a sheet allow one. Dividing by Infinity gives 0 for any count.
    const mostWrong = Math.floor(count / oneIn);
    expect(seeds.wrong.length, `see ${diaries}`).toBeLessThanOrEqual(mostWrong);
    // To ask every time would do no harm either, and help nobody. Of a few stories, many may do so by chance.
    expect(seeds.asked.length / count).toBeLessThanOrEqual(mostAsked + 1 / Math.sqrt(count));
  },
  count * 2000,
);
