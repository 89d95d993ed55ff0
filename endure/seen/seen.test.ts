// People act on what they see, while others change the document and the line fails: what they do hits that thing, or they are told.
// COUNT=1000 FIRST=1 KINDS=text,cells PACE=2000 DIARIES=wrong,needless npx vitest run --project node endure/seen
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { cells } from './cells';
import { headers } from './headers';
import { verdicts } from './judge';
import { sheets, slides } from './parts';
import { shapes } from './shapes';
import { answersMs, lines, type Scene, Story } from './story';
import { paragraphs } from './texts';

vi.mock('../../src/kit/dialog', () => ({}));
vi.stubGlobal('document', { body: {} });
vi.stubGlobal('_VYN', (command: string) => command);
beforeEach(() => void vi.useFakeTimers());

const kinds: Record<string, Scene> = { text: paragraphs, cells, headers, shapes, slides, sheets };

const { COUNT = '100', FIRST = '1', KINDS = Object.keys(kinds).join(), DIARIES = 'wrong,lost' } = process.env;

test.each(KINDS.split(','))('%s', { retry: 0, timeout: 7_200_000 }, async (kind) => {
  const folder = `test-results/seen/${kind}`;
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  const byLine = Object.fromEntries(
    lines.map((line) => [line, Object.fromEntries(verdicts.map((verdict) => [verdict, 0]))]),
  );
  const byAnswer = Object.fromEntries(
    answersMs.map((ms) => [ms, { deeds: 0, needless: 0, heldMs: [] as number[] }]),
  );
  for (let seed = Number(FIRST); seed < Number(FIRST) + Number(COUNT); seed += 1) {
    const story = new Story(kinds[kind]!, seed);
    await story.play();
    const { judge, line, answerMs, diary } = story;
    const found = judge.deeds.map((deed) => judge.verdictOf(deed));
    for (const verdict of found) byLine[line]![verdict]! += 1;
    if (found.some((verdict) => DIARIES.includes(verdict)))
      writeFileSync(`${folder}/${seed}.txt`, diary.join('\n'));
    if (line !== 'steady') continue;
    const sum = byAnswer[answerMs]!;
    sum.deeds += found.length;
    sum.needless += found.filter((verdict) => verdict === 'needless').length;
    sum.heldMs.push(...judge.deeds.flatMap(({ heldMs }) => heldMs ?? []));
  }
  console.log(`${kind}: what came of the user's deeds, by line`);
  console.table(byLine);
  console.log(
    'On a steady line: needless questions, and for how long the first letter waits, by ms until the core answers',
  );
  console.table(
    Object.fromEntries(
      Object.entries(byAnswer).map(([ms, { heldMs, ...counts }]) => {
        const sorted = heldMs.toSorted((one, other) => one - other);
        const at = (share: number): number | undefined => sorted[Math.floor(share * (sorted.length - 1))];
        return [ms, { ...counts, 'median wait': at(0.5), '9 of 10': at(0.9), longest: at(1) }];
      }),
    ),
  );
  const faults = Object.values(byLine).reduce((sum, { wrong = 0, lost = 0 }) => sum + wrong + lost, 0);
  // Where others change something every second, a deed may go wrong in 10,000.
  expect(faults).toBeLessThanOrEqual(Math.ceil(Number(COUNT) / 500));
});

test('hardly anybody is asked without need where the core answers at once and others take their time', async () => {
  vi.stubEnv('PACE', '15000');
  const needless: string[] = [];
  let deedCount = 0;
  for (const [kind, scene] of Object.entries(kinds))
    for (let seed = 0; seed < 800; seed += lines.length) {
      const story = new Story(scene, seed);
      if (story.answerMs > 200) continue;
      await story.play();
      const { deeds } = story.judge;
      deedCount += deeds.length;
      for (const deed of deeds)
        if (story.judge.verdictOf(deed) === 'needless') needless.push(`${kind} ${seed}`);
    }
  console.log(`${needless.length} needless questions for ${deedCount} deeds: ${needless.join()}`);
  expect(needless.length).toBeLessThanOrEqual(deedCount / 500);
}, 600_000);
