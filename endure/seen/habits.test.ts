// Other cores, pages and colleagues have other habits. Alone, nobody is asked or refused anything, and the page presses no key by itself.
// COUNT=80 KINDS=text,cells npx vitest run --project node endure/seen/habits
import { beforeEach, expect, test, vi } from 'vitest';
import { cells } from './cells';
import { habits } from './habits';
import { headers } from './headers';
import { sheets, slides } from './parts';
import { shapes } from './shapes';
import { lines, type Scene, Story } from './story';
import { paragraphs } from './texts';

vi.mock('../../src/kit/dialog', () => ({}));
vi.stubGlobal('document', { body: {} });
// Texts stay as they are in the code, without a translation.
vi.stubGlobal('_VYN', (command: string) => command);
beforeEach(() => void vi.useFakeTimers());

const kinds: Record<string, Scene> = { text: paragraphs, cells, headers, shapes, slides, sheets };
/**
 * COUNT is the bound of the seeds and not the number of stories, as the seed grows by
 * `lines.length`.
 */
const { COUNT = '8', KINDS = Object.keys(kinds).join() } = process.env;

test.each(KINDS.split(','))('%s', { retry: 0, timeout: 7_200_000 }, async (kind) => {
  const rows = [];
  for (const [name, habit] of Object.entries(habits))
    for (const isAlone of [true, false]) {
      const row = { habit: name, isAlone, deeds: 0, 'false alarms': 0, 'own escapes': 0, missed: 0 };
      // The row is counted up after it is in the list, which holds the same object.
      rows.push(row);
      // The line is steady.
      for (let seed = 0; seed < Number(COUNT); seed += lines.length) {
        const story = new Story(kinds[kind]!, seed, { habit, isAlone });
        await story.play();
        const { judge, escapeCount } = story;
        // Judged only after the whole story, since later deeds and notices still change a verdict.
        const found = judge.deeds.map((deed) => judge.verdictOf(deed));
        row.deeds += found.length;
        row['false alarms'] += judge.deeds.filter((deed) => judge.isFalseAlarm(deed)).length;
        // A count below zero in one story must not make up for escapes in another.
        row['own escapes'] += Math.max(0, escapeCount);
        row.missed += found.filter((verdict) => ['wrong', 'lost'].includes(verdict)).length;
      }
    }
  // Printed before the check, so that the numbers are there when it fails, too.
  console.table(rows);
  // Only rows without a colleague can fail the test. What was missed, and all that happens with a
  // colleague, is just shown in the table.
  expect(rows.filter((row) => row.isAlone && row['false alarms'] + row['own escapes'] > 0)).toEqual([]);
});
