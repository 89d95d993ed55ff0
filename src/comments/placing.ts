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
  const tops = threads.map(({ anchorY }) => anchorY);
  const pushDown = (indexes: readonly number[], from: number): void => {
    let end = from;
    for (const index of indexes) {
      tops[index] = Math.max(tops[index]!, end);
      end = tops[index]! + threads[index]!.height + gap;
    }
  };
  const all = [...threads.keys()];
  const chosen = threads[selected];
  if (!chosen) {
    pushDown(all, gap);
    return tops;
  }

  const highest = Math.min(gap, tops[0]!);
  // As many as there is room for between the document's top and the selected one.
  let end = highest;
  const countAbove = all.findIndex((index) => {
    end += threads[index]!.height + gap;
    return index === selected || end > chosen.anchorY;
  });
  const above = all.slice(0, countAbove);
  pushDown([selected, ...all.slice(countAbove).filter((index) => index !== selected)], chosen.anchorY);
  let start = chosen.anchorY;
  for (const index of above.toReversed()) {
    start = Math.min(tops[index]!, start - gap - threads[index]!.height);
    tops[index] = start;
  }
  pushDown(above, highest);
  return tops;
}
