import type { CommentRecord } from './records';

/** Whatever carries a record. */
interface Entry {
  readonly data: Pick<CommentRecord, 'id' | 'parent' | 'anchorPos'>;
  /** How far down its slide begins, in twips. */
  readonly yAddition?: number;
}

/** The first comment of each entry's thread: the one that all of the thread answer in the end. */
export function findRoots<E extends Entry>(entries: readonly E[]): Map<E, E> {
  const byId = new Map(entries.map((entry) => [entry.data.id, entry]));
  const roots = new Map<E, E>();
  const findRoot = (entry: E): E => {
    const known = roots.get(entry);
    if (known) return known;
    // Should some answer each other, the search ends here.
    roots.set(entry, entry);
    const parent = byId.get(entry.data.parent);
    const root = parent ? findRoot(parent) : entry;
    roots.set(entry, root);
    return root;
  };
  entries.forEach(findRoot);
  return roots;
}

/** The threads in the order of their places in the document, each with its first comment first. */
export function orderByAnchor<E extends Entry>(
  entries: readonly E[],
  roots: ReadonlyMap<E, E> = findRoots(entries),
): E[][] {
  const threads = new Map<E, E[]>();
  for (const entry of entries) {
    const root = roots.get(entry)!;
    const thread = threads.get(root) ?? [root];
    if (entry !== root) thread.push(entry);
    threads.set(root, thread);
  }
  const placeOf = ([first]: E[]): { x: number; y: number } => {
    const [x, y] = first!.data.anchorPos;
    return { x, y: y + (first!.yAddition ?? 0) };
  };
  return [...threads.values()]
    .map((thread) => ({ thread, place: placeOf(thread) }))
    .sort(({ place: one }, { place: other }) => one.y - other.y || one.x - other.x)
    .map(({ thread }) => thread);
}

/** Adds a comment. An answer stands right behind what it answers, and older answers from then on answer it. */
export function insertEntry<E extends Entry>(entries: readonly E[], entry: E): E[] {
  const parent = entries.findIndex(({ data }) => data.id === entry.data.parent);
  if (parent < 0) return [...entries, entry];
  const next = entries[parent + 1];
  if (next?.data.parent === entry.data.parent) next.data.parent = entry.data.id;
  return entries.toSpliced(parent + 1, 0, entry);
}

/** Takes a comment out. What has answered it then answers what it has answered, or begins the thread. */
export function withoutEntry<E extends Entry>(entries: readonly E[], leaving: E): E[] {
  const others = entries.filter((entry) => entry !== leaving);
  const answers = others.filter(({ data }) => data.parent === leaving.data.id);
  const parent = others.find(({ data }) => data.id === leaving.data.parent);
  const [first] = answers;
  for (const { data } of answers) {
    if (parent) data.parent = parent.data.id;
    else data.parent = data === first!.data ? '0' : first!.data.id;
  }
  return others;
}
