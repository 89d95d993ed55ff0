import { setTimeout } from 'node:timers/promises';
import type { Browser } from '@playwright/test';
import { withCore } from '../e2e/core';
import type { Desk, Office } from './desk';
import { letters } from './letters';
import { expect } from './patience';
import { User } from './user';

/** How long a page takes for a letter, as multiples of what a new one takes. */
export interface Quickness {
  /** From the key until the new picture of its place is there to be drawn. */
  answer: number;
  /** What the page itself has to do meanwhile. */
  work: number;
}

const letterCount = 15;
/** What follows from a letter is done by then. */
const pauseMs = 80;
/** After that, nobody believes in an answer any more. */
const longestMs = 20_000;

/**
 * Types some letters at a desk, and one right after each of them in the same document as it was saved last, in a new page of the
 * same kind, at a core of its own. So it does not matter how busy the machine is, and what slows the core down does not slow
 * down the other one.
 */
export async function compareWithNew<Content>(
  browser: Browser,
  office: Office<Content>,
  desk: Desk<Content>,
  saved: readonly Content[],
): Promise<Quickness> {
  const answers: Answer[] = [];
  const newAnswers: Answer[] = [];
  await withCore(async (core) => {
    await core.writeFile(office.documentName, await desk.user.core.readFile(office.documentName));
    const { seed, equipment } = desk.user;
    const newcomer = await User.arrive(browser, core, 'newcomer', seed, equipment);
    await newcomer.openAsUsual(office.documentName);
    const newDesk = office.createDesk(newcomer, desk.place);
    // It depends on the place, too, how much of the picture is another one.
    for (const each of [desk, newDesk]) {
      await each.goOnWith(saved);
      await each.beginLine();
    }
    // The first ones take longer.
    for (let count = 0; count < letterCount; count += 1) await timeAnswer(newDesk);
    for (let count = 0; count < letterCount; count += 1) {
      answers.push(await timeAnswer(desk));
      newAnswers.push(await timeAnswer(newDesk));
    }
    await newcomer.page.context().close();
  });
  await desk.pause();
  expect([...answers, ...newAnswers].filter(({ answerMs }) => answerMs === Infinity)).toEqual([]);
  const compare = (what: keyof Answer): number =>
    Math.round((100 * usualOf(answers, what)) / usualOf(newAnswers, what)) / 100;
  return { answer: compare('answerMs'), work: compare('workMs') };
}

interface Answer {
  answerMs: number;
  workMs: number;
}

/** The middle one: a busy machine makes some longer. */
function usualOf(answers: readonly Answer[], what: keyof Answer): number {
  const sorted = answers.map((answer) => answer[what]).sort((one, other) => one - other);
  return sorted[Math.floor(sorted.length / 2)]!;
}

async function timeAnswer(desk: Desk<unknown>): Promise<Answer> {
  const { user } = desk;
  const { page } = user;
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const readWorkMs = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  const watch = await page.evaluateHandle(watchNextKey, longestMs);
  const before = await readWorkMs();
  await desk.press(user.pick(letters.cell));
  const answerMs = await watch.evaluate(({ answered }) => answered);
  await setTimeout(pauseMs);
  const workMs = (await readWorkMs()) - before;
  await watch.dispose();
  await session.detach();
  return { answerMs, workMs };
}

/** Tells how long it takes until there is a new picture of something in sight. */
function watchNextKey(longestMs: number): { answered: Promise<number> } {
  const { tileRequests } = mivo.Map.THIS!.docLayer!;
  const findPictures = (): unknown[] =>
    [...(Reflect.get(tileRequests, 'inSight') as Set<string>)].map(
      (key) => tileRequests.store.tiles.get(key)?.picture,
    );
  const answered = new Promise<number>((resolve) => {
    const onKey = ({ timeStamp }: KeyboardEvent): void => {
      const before = new Set(findPictures());
      const look = (): void => {
        const passedMs = performance.now() - timeStamp;
        if (findPictures().some((picture) => !before.has(picture))) resolve(passedMs);
        else if (passedMs > longestMs) resolve(Infinity);
        else requestAnimationFrame(look);
      };
      look();
    };
    window.addEventListener('keydown', onKey, { capture: true, once: true });
  });
  return { answered };
}
