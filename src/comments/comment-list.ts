import { unsavedId, type CommentRecord } from './records';
import { findRoots, insertEntry, orderByAnchor, withoutEntry } from './threads';

/** What the list has to know of a comment, or of a tracked change. */
export interface ListedComment {
  readonly data: CommentRecord;
  /** The slide that it is on, or -1. */
  readonly partIndex: number;
  /** How far down that slide begins, in twips. */
  readonly yAddition: number;
  /** Somebody writes in it. */
  readonly isEdit: boolean;
  /** The core does not have it any more, but its user still writes in it. */
  isGone: boolean;
  setData(data: CommentRecord): void;
}

interface Order<Listed> {
  threads: Listed[][];
  roots: ReadonlyMap<Listed, Listed>;
  threadsByRoot: ReadonlyMap<Listed, Listed[]>;
}

/** The comments and tracked changes of a document, their threads and their order. */
export class CommentList<Listed extends ListedComment> {
  /** Answers stand behind what they answer. */
  all: readonly Listed[] = [];
  /** Both are found when somebody asks, since the core often tells of many comments at once. */
  private byId: ReadonlyMap<string, Listed> | undefined;
  private order: Order<Listed> | undefined;

  constructor(private readonly hasThreads: boolean) {}

  get(id: string): Listed | undefined {
    this.byId ??= new Map(this.all.map((comment) => [comment.data.id, comment]));
    return this.byId.get(id);
  }

  /** Somebody has deleted the comment, perhaps while its user wrote. */
  isGone(id: string): boolean {
    return this.get(id)?.isGone ?? true;
  }

  // ---- Threads ----------------------------------------------------------------------------------------------

  /** Answers are done with when the first comment is. Often only that one is marked. */
  isResolved({ id, resolved }: CommentRecord): boolean {
    return resolved || (this.rootOf(id)?.data.resolved ?? false);
  }

  /** In the order of their places, each with its first comment first. */
  get threads(): readonly Listed[][] {
    return this.findOrder().threads;
  }

  /** The first comment of the thread. */
  rootOf(id: string): Listed | undefined {
    const comment = this.get(id);
    return comment && this.findOrder().roots.get(comment);
  }

  threadOf(id: string): readonly Listed[] {
    const root = this.rootOf(id);
    return (root && this.findOrder().threadsByRoot.get(root)) ?? [];
  }

  /** Call this when comments may have moved within the document. */
  reorder(): void {
    this.order = undefined;
  }

  private findOrder(): Order<Listed> {
    if (this.order) return this.order;
    const { all } = this;
    const roots = this.hasThreads ? findRoots(all) : new Map(all.map((comment) => [comment, comment]));
    const threads = orderByAnchor(all, roots);
    this.order = { threads, roots, threadsByRoot: new Map(threads.map((thread) => [thread[0]!, thread])) };
    return this.order;
  }

  /** The next slide with comments after this one, or before it. */
  findPartBeside(part: number, direction: 1 | -1): number | undefined {
    const distances = this.all
      .map(({ partIndex }) => (partIndex < 0 ? 0 : (partIndex - part) * direction))
      .filter((distance) => distance > 0);
    return distances.length > 0 ? part + direction * Math.min(...distances) : undefined;
  }

  // ---- Changes ----------------------------------------------------------------------------------------------

  add(comment: Listed): void {
    this.setAll(insertEntry(this.all, comment));
  }

  remove(comment: Listed): void {
    this.setAll(withoutEntry(this.all, comment));
  }

  /**
   * The core has told these anew. Those that are still there stay what they are, and so does whatever is being written.
   * Returns those that are gone.
   */
  replace(
    isReplaced: (comment: Listed) => boolean,
    records: readonly CommentRecord[],
    create: (records: CommentRecord[]) => Listed[],
  ): Listed[] {
    const byId = new Map(records.map((record) => [record.id, record]));
    const comments: Listed[] = [];
    const gone: Listed[] = [];
    for (const comment of this.all) {
      const record = byId.get(comment.data.id);
      byId.delete(comment.data.id);
      if (record) comment.setData(record);
      else if (isReplaced(comment) && !comment.isEdit) {
        gone.push(comment);
        continue;
      } else if (isReplaced(comment) && comment.data.id !== unsavedId) comment.isGone = true;
      comments.push(comment);
    }
    comments.push(...create([...byId.values()]));
    // Answers stand in the order in which the core tells them.
    const places = new Map(records.map(({ id }, place) => [id, place]));
    const placeOf = ({ data }: Listed): number => places.get(data.id) ?? records.length;
    this.setAll(comments.sort((one, other) => placeOf(one) - placeOf(other)));
    return gone;
  }

  private setAll(comments: readonly Listed[]): void {
    this.all = comments;
    this.byId = undefined;
    this.reorder();
  }
}
