/** A thread that wants to stand at a height and takes some room. All in the same unit, counted from the document's top. */
export interface PlacedThread {
  anchorY: number;
  height: number;
}

/**
 * Where the threads go: each at its own height, or as near below the one before it as the gap allows. The selected one is
 * exactly at its height, and those before it make way upwards, as far as the document goes: nobody can scroll beyond that.
 */
export function placeThreads(threads: readonly PlacedThread[], gap: number, selected = -1): number[] {
  const tops: number[] = [];
  let end = selected < 0 ? gap : (threads[selected]?.anchorY ?? gap);
  for (let index = Math.max(selected, 0); index < threads.length; index += 1) {
    const { anchorY, height } = threads[index]!;
    tops[index] = Math.max(anchorY, end);
    end = tops[index]! + height + gap;
  }
  let start = (threads[selected]?.anchorY ?? 0) - gap;
  for (let index = selected - 1; index >= 0; index -= 1) {
    const { anchorY, height } = threads[index]!;
    tops[index] = Math.min(anchorY, start - height);
    start = tops[index]! - gap;
  }
  let free = Math.min(gap, threads[0]?.anchorY ?? gap);
  for (let index = 0; index < threads.length && tops[index]! < free; index += 1) {
    tops[index] = free;
    free += threads[index]!.height + gap;
  }
  return tops;
}
