/** A thread that wants to stand at a height and takes some room. All in the same unit, counted from the document's top. */
export interface PlacedThread {
  anchorY: number;
  height: number;
}

/**
 * Where the threads go: each at its own height, or as near below the one before it as the gap allows. The selected one is
 * exactly at its height, and the others make room: those before it upwards, as far as the document goes, since nobody can
 * scroll beyond that. Those that find no room there follow it.
 */
export function placeThreads(threads: readonly PlacedThread[], gap: number, selected = -1): number[] {
  const highest = Math.min(gap, threads[0]?.anchorY ?? gap);
  const chosen = threads[selected];
  const order = [...threads.keys()];
  let before = 0;
  if (chosen) {
    for (let end = highest; before < selected; before += 1) {
      end += threads[before]!.height + gap;
      if (end > chosen.anchorY) break;
    }
    order.splice(before, 0, ...order.splice(selected, 1));
  }

  const tops: number[] = [];
  let end = chosen?.anchorY ?? gap;
  for (const index of order.slice(before)) {
    const { anchorY, height } = threads[index]!;
    const top = Math.max(anchorY, end);
    tops[index] = top;
    end = top + height + gap;
  }
  let start = (chosen?.anchorY ?? 0) - gap;
  for (let index = before - 1; index >= 0; index -= 1) {
    const { anchorY, height } = threads[index]!;
    const top = Math.min(anchorY, start - height);
    tops[index] = top;
    start = top - gap;
  }
  let free = highest;
  for (let index = 0; index < before && tops[index]! < free; index += 1) {
    tops[index] = free;
    free += threads[index]!.height + gap;
  }
  return tops;
}
