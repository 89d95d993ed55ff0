import type { Desk } from './desk';
import { examine, type Health } from './health';

/** What a page may gain each time. */
const mostGain: Health = { elements: 0.4, listeners: 0.4, objects: 50 };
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

/** All do each of their chores several times in a row, and it tells which ones leave something in the page each time. */
export async function findLeakingChores(desks: readonly Desk<unknown>[]): Promise<string[]> {
  const leaks: string[] = [];
  const mostChores = Math.max(...desks.map(({ chores }) => chores.length));
  for (let chore = 0; chore < mostChores; chore += 1)
    leaks.push(
      ...(await findLeaks(
        desks.filter(({ chores }) => chore < chores.length),
        ({ chores }) => chores[chore]!(),
      )),
    );
  // Last, as one may have lost one's place then.
  return [...leaks, ...(await findLeaks(desks, ({ user }) => user.reconnect()))];
}

async function findLeaks(
  desks: readonly Desk<unknown>[],
  act: (desk: Desk<unknown>) => Promise<void>,
): Promise<string[]> {
  let suspects = desks.map((desk): Suspect => ({ desk, firstLine: desk.user.diary.length, health: [] }));
  await repeat(suspects, act, 1);
  for (let attempt = 0; attempt < attempts && suspects.length > 0; attempt += 1) {
    await repeat(suspects, act, timesInARow);
    suspects = suspects.filter(({ health }) => describeGains(health) !== '');
  }
  return suspects.map(
    ({ desk, firstLine, health }) => `${desk.user.diary[firstLine]}, and gains ${describeGains(health)}`,
  );
}

async function repeat(
  suspects: readonly Suspect[],
  act: (desk: Desk<unknown>) => Promise<void>,
  times: number,
): Promise<void> {
  const working = suspects.map(async ({ desk }) => {
    for (let time = 0; time < times; time += 1) {
      await desk.user.settle();
      await act(desk);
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
  return (Object.keys(mostGain) as (keyof Health)[])
    .map((what) => ({ what, figures: health.map((each) => each[what]) }))
    .filter(({ what, figures }) =>
      figures.slice(1).every((figure, index) => figure - figures[index]! > mostGain[what] * timesInARow),
    )
    .map(({ what, figures }) => `${what}: ${figures.join(', ')}`)
    .join('; ');
}
