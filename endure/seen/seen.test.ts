// People act on what they see, alone or while others change the document, at cores of all habits and on lines that fail: what they do hits
// that thing, or they are told; and nobody is asked or refused anything without need.
// COUNT=1000 FIRST=1 KINDS=text,cells HABITS=usual PACE=2000 DIARIES=wrong,needless npx vitest run --project node endure/seen
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, test, vi } from 'vitest';
import { cells } from './cells';
import { habits } from './habits';
import { headers } from './headers';
import { verdicts } from './judge';
import { sheets, slides } from './parts';
import { shapes } from './shapes';
import { lines, type Scene, Story } from './story';
import { paragraphs } from './texts';

vi.mock('../../src/kit/dialog', () => ({}));
vi.stubGlobal('document', { body: {} });
vi.stubGlobal('_VYN', (command: string) => command);
beforeEach(() => void vi.useFakeTimers());

const kinds: Record<string, Scene> = { text: paragraphs, cells, headers, shapes, slides, sheets };
const {
  COUNT = '40',
  FIRST = '0',
  KINDS = Object.keys(kinds).join(),
  HABITS = Object.keys(habits).join(),
  DIARIES = 'wrong,lost',
  WHO = 'alone,with others',
  LINES = lines.join(),
} = process.env;

/** A line on which one sees at once what one does. */
const quickMs = 200;

const newRow = () => ({
  ...Object.fromEntries(verdicts.map((verdict) => [verdict, 0])),
  ...{ deeds: 0, 'own escapes': 0, 'median wait': 0, '9 of 10': 0, 'longest wait': 0 },
});

test.each(HABITS.split(','))('%s', { retry: 0, timeout: 7_200_000 }, async (habit) => {
  const folder = `test-results/seen/${habit.replaceAll(/\W+/g, '-')}`;
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  const rows: Record<string, Record<string, number>> = {};
  const waits: Record<string, number[]> = {};
  const count = Math.ceil(Number(COUNT) / (habit === 'usual' ? 1 : 10));
  for (const who of WHO.split(','))
    for (const kind of KINDS.split(','))
      for (let seed = Number(FIRST); seed < Number(FIRST) + count; seed += 1) {
        const story = new Story(kinds[kind]!, seed, { habit: habits[habit]!, isAlone: who === 'alone' });
        if (!LINES.split(',').includes(story.line)) continue;
        await story.play();
        const { judge, line, answerMs, diary, escapeCount } = story;
        const isQuick = line === 'steady' && answerMs < quickMs;
        const name = `${who}, ${isQuick ? 'steady and quick' : line}`;
        const row = (rows[name] ??= newRow());
        const found = judge.deeds.map((deed) => judge.verdictOf(deed));
        for (const verdict of found) row[verdict]! += 1;
        row['deeds']! += found.length;
        row['own escapes']! += Math.max(0, escapeCount);
        (waits[name] ??= []).push(...judge.deeds.flatMap(({ heldMs }) => heldMs ?? []));
        if (found.some((verdict) => DIARIES.includes(verdict)))
          writeFileSync(`${folder}/${who === 'alone' ? 'alone-' : ''}${kind}-${seed}.txt`, diary.join('\n'));
      }
  for (const [name, row] of Object.entries(rows)) {
    const sorted = waits[name]!.toSorted((one, other) => one - other);
    const at = (share: number): number => sorted[Math.floor(share * (sorted.length - 1))] ?? 0;
    Object.assign(row, { 'median wait': at(0.5), '9 of 10': at(0.9), 'longest wait': at(1) });
  }
  console.log(`${habit}: what came of the user's deeds, and for how many ms the first letter waited`);
  console.table(rows);
  const sum = (names: RegExp, what: string): number =>
    Object.entries(rows).reduce((total, [name, row]) => total + (names.test(name) ? row[what]! : 0), 0);
  // Nobody else can have moved or deleted anything.
  expect(sum(/^alone, steady/, 'needless') + sum(/^alone, steady/, 'own escapes')).toBe(0);
  if (habit !== 'usual') return;
  const quick = /^with others, steady and quick/;
  expect(sum(quick, 'needless')).toBeLessThanOrEqual(Math.ceil(sum(quick, 'deeds') / 200));
  // Where others change something every second, a deed may go wrong in 10,000.
  expect(sum(/./, 'wrong') + sum(/./, 'lost')).toBeLessThanOrEqual(Math.ceil(sum(/./, 'deeds') / 10_000));
});
