import type { Desk } from './desk';
import { examine, type Health } from './health';

/** What a page may gain each time. What one types leaves nodes and memory: browsers keep it for their own undo. */
const mostGain: Partial<Health> = { elements: 0.4, listeners: 0.4, objects: 50 };
const timesInARow = 2;
/** What happens for the first time may leave something that stays, but it does not do so again and again. */
const attempts = 4;

interface Suspect {
  desk: Desk<unknown>;
  /** Of the diary: it tells what the chore is. */
  firstLine: number;
  /** Of the page, after the first time and after each attempt. */
  health: Health[];
}

/**
 * All do each of their chores several times in a row, and it tells which ones leave something in the page each time. In a
 * usual day, most of them come too seldom for that.
 */
export async function findLeakingChores(desks: readonly Desk<unknown>[]): Promise<string[]> {
  const leaks: string[] = [];
  for (let chore = 0; desks.some(({ chores }) => chore < chores.length); chore += 1) {
    let suspects = desks
      .filter(({ chores }) => chore < chores.length)
      .map((desk): Suspect => ({ desk, firstLine: desk.user.diary.length, health: [] }));
    await repeat(suspects, chore, 1);
    for (let attempt = 0; attempt < attempts && suspects.length > 0; attempt += 1) {
      await repeat(suspects, chore, timesInARow);
      suspects = suspects.filter(({ health }) => describeGains(health) !== '');
    }
    for (const { desk, firstLine, health } of suspects)
      leaks.push(`${desk.user.diary[firstLine]}, and gains ${describeGains(health)}`);
  }
  return leaks;
}

async function repeat(suspects: readonly Suspect[], chore: number, times: number): Promise<void> {
  const working = suspects.map(async ({ desk: { user, chores } }) => {
    for (let time = 0; time < times; time += 1) {
      await user.settle();
      await chores[chore]!();
    }
  });
  await Promise.all(working);
  for (const { desk } of suspects) {
    await desk.pause();
    await desk.user.settle();
  }
  for (const { desk, health } of suspects) health.push(await examine(desk.user.page));
}

/** Of what has become more each time. */
function describeGains(health: readonly Health[]): string {
  const limits = Object.entries(mostGain) as [keyof Health, number][];
  return limits
    .map(([what, most]) => ({ what, most, figures: health.map((each) => each[what]) }))
    .filter(({ most, figures }) =>
      figures.slice(1).every((figure, index) => figure - figures[index]! > most * timesInARow),
    )
    .map(({ what, figures }) => `${what}: ${figures.join(', ')}`)
    .join('; ');
}
