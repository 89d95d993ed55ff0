/*
 * Keeps comments inside the formats of the letters they are about, and turns them into the records
 * that pages show. Reading goes through stretchesIn, which gathers the runs of each thread into
 * one stretch. Writing goes the other way: a command works out a new list for a thread, and
 * setComments puts it on the letters through the session. All letters of a thread carry the full
 * list, so a change must reach each of them.
 */
import type { OfficeCommand } from '../protocol/office-command';
import { changeComments, createComment, describeComment, type StoredComment } from '../shared/comments';
import type { Format } from '../shared/format';
import { getOrCreate, remember } from '../shared/get-or-create';
import { writeRectangle } from '../shared/rectangle';
import type { Stretch } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import { selectionOf } from './caret';
import type { CommandEntry, TextCommand } from './commands/text-command';
import { selectionArea } from './layout/selection-area';
import type { TextLayout } from './layout/text-layout';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

/** The letters that a thread of comments is about. */
interface CommentedStretch extends Stretch {
  comments: readonly StoredComment[];
}

/** Letters carry their comments as a part of their format: so they move, are undone and are saved with the text. */
const stretchesIn = remember((content: StyledText): CommentedStretch[] => {
  // By the id of a thread's first comment. Runs that differ only in look join up: 4 to 6 and 6 to
  // 7 become 4 to 7.
  const stretches = new Map<string, CommentedStretch>();
  let offset = 0;
  for (const { text, format } of content.runs) {
    const start = offset;
    offset += text.length;
    const [first] = format.comments ?? [];
    if (!first) continue;
    const known = stretches.get(first.id);
    // The start stays that of the first run, and the end follows the last one. Letters typed in
    // between count as inside, even without a comment.
    stretches.set(first.id, { start: known?.start ?? start, end: offset, comments: format.comments! });
  }
  return [...stretches.values()];
});

/**
 * The records hold places on the page, so they are good for one layout only and may go when it
 * goes.
 */
const recordsByLayout = new WeakMap<TextLayout, Map<string, object>>();

/** As pages hear of them, by their ids. */
export function commentsIn({ document, layout }: TextSession): Map<string, object> {
  return getOrCreate(recordsByLayout, layout, () => {
    const records = stretchesIn(document.content).flatMap(({ start, end, comments }) => {
      const textRange = selectionArea(layout, start, end).map(writeRectangle).join('; ');
      // A line without width, at the start of the commented letters.
      const anchorPos = writeRectangle({ ...layout.caretAt(start), width: 0 });
      return comments.map(
        (comment) => [comment.id, describeComment(comment, { anchorPos, textRange })] as const,
      );
    });
    return new Map(records);
  });
}

function setComments(
  session: TextSession,
  view: TextView,
  stretch: Stretch,
  change: (letters: Format) => readonly StoredComment[],
): void {
  session.markLetters(view, stretch, (letters) => {
    const comments = change(letters);
    // Never an empty list, since insertComment takes any list at all as a sign that the letters
    // have a thread.
    return { comments: comments.length > 0 ? comments : undefined };
  });
}

function allOf({ document }: TextSession): StoredComment[] {
  return stretchesIn(document.content).flatMap(({ comments }) => comments);
}

/** It is about what is selected, or about the word with the caret. */
function insertComment(session: TextSession, view: TextView, command: OfficeCommand): void {
  const comment = createComment(view, command, allOf(session));
  const selection = selectionOf(view.caret);
  // May put a blank into an empty text, so the content is read only after this.
  const stretch = selection.start < selection.end ? selection : lettersAt(session, view);
  // Letters have one thread. Those with another one keep it.
  const taken = (letters: Format): boolean => letters.comments !== undefined;
  const isFree = session.document.content
    .slice(stretch.start, stretch.end)
    .runs.some(({ format }) => !taken(format));
  // When all letters have a thread, the comment becomes an answer to the last one in the thread at
  // the start. A second comment on a word with comment 1 thus gets parent 1.
  if (!isFree) {
    const existing = session.document.content.formatAt(stretch.start).comments!;
    answer(session, view, { ...comment, parent: existing.at(-1)!.id });
    return;
  }
  // Reached when at least one letter is free.
  setComments(session, view, stretch, (letters) => letters.comments ?? [comment]);
}

/** The word with the caret, or a letter beside it. In an empty text, a blank takes the comment. */
function lettersAt(session: TextSession, view: TextView): Stretch {
  const { offset } = view.caret;
  const word = session.wordAt(offset);
  if (word.start < word.end) return word;
  if (session.text === '') session.replaceNow(view, 0, 0, StyledText.of(' '));
  // The letter before the caret, or the first one when the caret is at 0. The upper limit keeps a
  // letter in the stretch at the end of the text.
  const start = Math.min(Math.max(0, offset - 1), session.text.length - 1);
  return { start, end: start + 1 };
}

function replyToComment(session: TextSession, view: TextView, command: OfficeCommand): void {
  answer(session, view, createComment(view, command, allOf(session)));
}

/** Stands right behind what it answers, and later answers behind it. */
function answer(session: TextSession, view: TextView, comment: StoredComment): void {
  changeThread(session, view, comment.parent, (comments) => {
    // With 1 and its answer 2, a new answer 3 to 1 gives 1, 3, 2. What answered 1 before now
    // answers 3, so the thread remains a single chain.
    const at = comments.findIndex(({ id }) => id === comment.parent) + 1;
    return comments
      .map((one) => (one.parent === comment.parent ? { ...one, parent: comment.id } : one))
      .toSpliced(at, 0, comment);
  });
}

function changeThread(
  session: TextSession,
  view: TextView,
  id: string | undefined,
  change: (comments: readonly StoredComment[]) => readonly StoredComment[] | undefined,
): void {
  // An unknown id finds no thread, and nothing happens.
  const thread = stretchesIn(session.document.content).find(({ comments }) =>
    comments.some((one) => one.id === id),
  );
  const changed = thread && change(thread.comments);
  if (!changed) return;
  // The stretch can have letters of other threads or none in its middle. Checking the id on each
  // letter keeps these as they are.
  setComments(session, view, thread, ({ comments = [] }) =>
    comments.some((comment) => comment.id === id) ? changed : comments,
  );
}

/**
 * One entry serves several commands, and changeComments gets the command itself to tell them
 * apart.
 */
const aboutOne: TextCommand = {
  run: (session, view, command) =>
    changeThread(session, view, command.textOf('Id'), (comments) => changeComments(comments, command)),
};

export const commentCommands: CommandEntry[] = [
  ['.vyn:InsertAnnotation', { run: insertComment, isAboutFormats: true }],
  ['.vyn:ReplyComment', { run: replyToComment }],
  ...['EditAnnotation', 'DeleteComment', 'DeleteCommentThread', 'ResolveComment', 'ResolveCommentThread'].map(
    (name): CommandEntry => [`.vyn:${name}`, aboutOne],
  ),
  [
    '.vyn:ShowResolvedAnnotations',
    {
      // Changes the view only, not the text, which is why readers may do it too.
      run: (_session, view) => (view.showsResolved = !view.showsResolved),
      state: (_looks, _session, view) => view.showsResolved,
      isForReaders: true,
    },
  ],
];
