// People act on what they see, while others change the document and the line fails: what they do hits that thing, or they are told.
// COUNT=1000 FIRST=1 KINDS=text,cells PACE=2000 npx vitest run --project node endure/seen
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { cells } from './cells';
import { verdicts } from './judge';
import { lines, type Scene, Story } from './story';
import { paragraphs } from './texts';

vi.mock('../../src/typing/lost-connection/unsent-text', () => import('../outages/offer'));
beforeEach(() => void vi.useFakeTimers());

const kinds: Record<string, Scene> = { text: paragraphs, cells };

const { COUNT = '100', FIRST = '1', KINDS = Object.keys(kinds).join() } = process.env;

test.each(KINDS.split(','))('%s', { retry: 0, timeout: 7_200_000 }, async (kind) => {
  const sums = Object.fromEntries(
    lines.map((line) => [line, Object.fromEntries(verdicts.map((name) => [name, 0]))]),
  );
  const needless: Record<number, number> = {};
  const folder = `test-results/seen/${kind}`;
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  for (let seed = Number(FIRST); seed < Number(FIRST) + Number(COUNT); seed += 1) {
    const story = new Story(kinds[kind]!, seed);
    await story.play();
    const { judge, line, delayMs, diary } = story;
    let isWrong = false;
    for (const deed of judge.deeds) {
      const verdict = judge.verdictOf(deed);
      sums[line]![verdict]! += 1;
      if (verdict === 'needless') needless[2 * delayMs] = (needless[2 * delayMs] ?? 0) + 1;
      isWrong ||= verdict === 'wrong' || verdict === 'lost';
      diary.push(`${verdict}: ${deed.what} on ${deed.on} came to ${deed.hits.join()}`);
    }
    if (isWrong) writeFileSync(`${folder}/${seed}.txt`, diary.join('\n'));
  }
  console.log(kind);
  console.table(sums);
  console.log('needless, by ms until the core has answered:', needless);
  expect(sums['steady']).toMatchObject({ wrong: 0, lost: 0 });
});
