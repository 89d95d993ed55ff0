import { median, quantile, type BenchmarkRow } from './benchmark';
import type { Moment } from './trace';

/** How long the main thread has worked for each display frame. */
export function workOfFrames(moments: readonly Moment[]): number[] {
  const frames = moments.filter(({ name }) => name === 'Commit');
  return frames.slice(1).map(({ workedMs }, i) => workedMs - frames[i]!.workedMs);
}

/**
 * We promise to need little more than a bare page that shows as much, whatever the machine can do. Each round counts
 * for itself: all slow frames may be of the one in which the machine had something else to do.
 */
export function compareFrames(
  name: string,
  share: number,
  rounds: number[][],
  bareRounds: number[][],
  mostTimes = 1.2,
): BenchmarkRow {
  const worstOf = (rounds: number[][]): number => median(rounds.map((workMs) => quantile(workMs, share)));
  return {
    name,
    value: worstOf(rounds),
    unit: 'ms',
    besides: { name: 'a bare page that shows as much', value: worstOf(bareRounds) },
    mostTimes,
  };
}
