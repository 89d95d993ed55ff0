import type { OfficeCommand } from '../protocol/office-command';
import type { DocumentSession } from './document-session';
import { createNumbering } from './numbering';
import { nameOf } from './users';
import type { View } from './view';

/** As documents keep them. */
export interface StoredComment {
  id: string;
  /** The comment that this one answers. */
  parent?: string;
  author: string;
  /** Such as "2026-03-12T09:30:00". */
  dateTime: string;
  text: string;
  resolved?: boolean;
}

/** What a kind of document adds: where the comment is. */
export type CommentPlace = Readonly<Record<string, string | number>>;

type Records = ReadonlyMap<string, object>;

/** What each page knows of a list whose records it was told once, and since then only of changes. */
export class RecordNews {
  private readonly known = new WeakMap<View, Records>();

  /** The page has asked for all, and gets them. */
  begin(view: View, records: Records): object[] {
    this.known.set(view, records);
    return [...records.values()];
  }

  tellChanges(view: View, records: Records, tell: (action: string, record: object) => void): void {
    const before = this.known.get(view);
    if (!before || before === records) return;
    this.known.set(view, records);
    for (const [id, record] of before) if (!records.has(id)) tell('Remove', record);
    for (const [id, record] of records) {
      const old = before.get(id);
      if (!old) tell('Add', record);
      else if (JSON.stringify(old) !== JSON.stringify(record)) tell('Modify', record);
    }
  }
}

export function describeComment(comment: StoredComment, place: CommentPlace): object {
  const { id, parent = '0', author, dateTime, text, resolved = false } = comment;
  return {
    id,
    parent,
    author,
    dateTime: `${dateTime},000000000`,
    text,
    resolved: String(resolved),
    ...place,
  };
}

export function tellComments<KindOfView extends View>(
  { commentNews, commentRecords }: DocumentSession<KindOfView>,
  view: KindOfView,
): void {
  commentNews.tellChanges(view, commentRecords, (action, record) =>
    view.send(`comment: ${JSON.stringify({ comment: { action, ...record } })}`),
  );
}

export function now(): string {
  return new Date().toISOString().slice(0, 19);
}

const newId = createNumbering();

/** A new comment, or an answer to the one that the command names. */
export function createComment(
  view: View,
  command: OfficeCommand,
  others: readonly StoredComment[],
): StoredComment {
  const parent = command.textOf('Id');
  return {
    id: String(newId(others.map(({ id }) => Number(id) || 0))),
    ...(parent && { parent }),
    author: nameOf(view),
    dateTime: now(),
    text: command.textOf('Text'),
  };
}

/**
 * What a command makes of the comments that stand in one place, or nothing when it is not about them. Answers to a comment
 * that goes answer what that has answered.
 */
export function changeComments<Comment extends StoredComment>(
  comments: readonly Comment[],
  command: OfficeCommand,
): Comment[] | undefined {
  const id = command.textOf('Id');
  const meant = comments.find((comment) => comment.id === id);
  if (!meant) return undefined;
  const thread = threadOf(meant, comments);
  const isResolved = thread.every(({ resolved }) => resolved);
  switch (command.name.replace('.vyn:', '')) {
    case 'EditAnnotation':
      if (!command.has('Text')) return undefined;
      return comments.map((one) => (one === meant ? { ...one, text: command.textOf('Text') } : one));
    case 'DeleteComment':
    case 'DeleteAnnotation':
    case 'DeleteNote':
      return comments
        .filter((one) => one !== meant)
        .map((one) => (one.parent === id ? { ...one, parent: meant.parent } : one));
    case 'DeleteCommentThread':
      return comments.filter((one) => !thread.includes(one));
    case 'ResolveComment':
      return comments.map((one) => (one === meant ? { ...one, resolved: !one.resolved } : one));
    case 'ResolveCommentThread':
      return comments.map((one) => (thread.includes(one) ? { ...one, resolved: !isResolved } : one));
    default:
      return undefined;
  }
}

function threadOf<Comment extends StoredComment>(comment: Comment, comments: readonly Comment[]): Comment[] {
  const rootOf = (one: Comment): Comment => {
    const parent = comments.find(({ id }) => id === one.parent);
    return parent ? rootOf(parent) : one;
  };
  const root = rootOf(comment);
  return comments.filter((one) => rootOf(one) === root);
}
