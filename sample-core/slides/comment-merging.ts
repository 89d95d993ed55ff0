import { isDeepStrictEqual } from 'node:util';
import type { SlideComment } from './presentation';

/**
 * Does to the comments as they are now what has led from one state of them to another. What others have changed since stays.
 * Undefined when nothing is left to do.
 */
export function mergeComments(
  before: readonly SlideComment[],
  after: readonly SlideComment[],
  now: readonly SlideComment[],
): readonly SlideComment[] | undefined {
  const find = (comments: readonly SlideComment[], { id }: SlideComment): SlideComment | undefined =>
    comments.find((comment) => comment.id === id);
  const kept = now.flatMap((comment) =>
    isDeepStrictEqual(find(before, comment), comment) ? (find(after, comment) ?? []) : comment,
  );
  const merged = [...kept, ...after.filter((comment) => !find(before, comment) && !find(now, comment))];
  return isDeepStrictEqual(merged, now) ? undefined : merged;
}
