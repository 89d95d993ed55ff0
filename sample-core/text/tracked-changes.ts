/*
 * Keeps track of what was inserted and what is to be deleted, as marks in the format of the
 * letters themselves. While the session is tracking, `replaceTracked` writes these marks instead
 * of simply replacing. `changesIn` gathers them into stretches, on which the records for the
 * pages, the accepting and rejecting, and the moving from change to change are built. There is no
 * separate list to keep in step: a change exists as long as some letter carries it.
 */
import type { OfficeCommand } from '../protocol/office-command';
import { now } from '../shared/comments';
import type { TrackedChange } from '../shared/format';
import { getOrCreate, remember } from '../shared/get-or-create';
import { enabledIf } from '../shared/news';
import { createNumbering } from '../shared/numbering';
import { writeRectangle } from '../shared/rectangle';
import type { Stretch } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import { nameOf } from '../shared/users';
import { selectionOf } from './caret';
import { quote } from './commands/repair';
import type { CommandEntry } from './commands/text-command';
import { selectionArea } from './layout/selection-area';
import type { TextLayout } from './layout/text-layout';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

type Kind = TrackedChange['kind'];
interface Tracked extends Stretch {
  change: TrackedChange;
}

/** Letters carry the change that they came or are to go with as a part of their format, as they do with comments. */
const changesIn = remember((content: StyledText): Tracked[] => {
  const changes: Tracked[] = [];
  let offset = 0;
  for (const { text, format } of content.runs) {
    const { change } = format;
    const last = changes.at(-1);
    // Runs also end where other formats change, so neighbours with the same index are joined: a
    // bold "ab" and a plain "c" make one change from 0 to 3. With other letters in between, the
    // same index gives two stretches.
    if (change && last?.end === offset && last.change.index === change.index) last.end += text.length;
    else if (change) changes.push({ start: offset, end: offset + text.length, change });
    offset += text.length;
  }
  return changes;
});

/**
 * Kept by layout because the rectangles depend on it. When `take` puts a new layout in place, the
 * records are made afresh, while the views told in between share one map.
 */
const recordsByLayout = new WeakMap<TextLayout, Map<string, object>>();

/** As pages hear of them, by their ids. */
export function recordsOfChanges({ document, layout }: TextSession): Map<string, object> {
  return getOrCreate(recordsByLayout, layout, () => {
    const records = changesIn(document.content).map(({ start, end, change }) => {
      const { index, kind, author, dateTime, comment = '' } = change;
      const record = {
        index,
        author,
        dateTime: `${dateTime},000000000`,
        comment,
        description: `${kind === 'insert' ? 'Insert' : 'Delete'} ${quote(document.text.slice(start, end))}`,
        textRange: selectionArea(layout, start, end).map(writeRectangle).join('; '),
      };
      return [String(index), record] as const;
    });
    return new Map(records);
  });
}

export function tellTrackedChanges(session: TextSession, view: TextView): void {
  session.changeNews.tellChanges(view, recordsOfChanges(session), (action, record) => {
    const name = action === 'Modify' ? 'redlinetablemodified' : 'redlinetablechanged';
    view.send(`${name}: ${JSON.stringify({ redline: { action, ...record } })}`);
  });
}

// ---- Recording ----------------------------------------------------------------------------------------------

/** What goes stays to be seen, and what comes is marked. */
export function replaceTracked(
  session: TextSession,
  view: TextView,
  start: number,
  end: number,
  inserted: StyledText,
): void {
  // Asked before anything changes, since the removals below move the caret. For a stretch from 4
  // to 7, a caret at 4 means forwards and one at 7 backwards.
  const isForwards = view.caret.offset <= start && start < end;
  session.inOneGo(view, () => {
    // New text goes behind what is struck out: if "two" from 4 to 7 is replaced, its letters stay,
    // and the new ones come in at 7.
    const rest = start < end ? markRemoved(session, view, start, end) : end;
    const change = changeBeside(session, view, { start: rest, end: rest }, 'insert');
    // `change` comes last, so that a mark which the inserted text brings along gives way to this
    // one.
    const marked = inserted.runs.map(({ text, format }) => StyledText.of(text, { ...format, change }));
    if (marked.length > 0) session.replaceNow(view, rest, rest, StyledText.join(marked));
    // Backspace goes on before what it has removed, and Delete behind it.
    else view.caret = { offset: isForwards ? rest : start };
  });
}

/** What one has written oneself just goes. Returns where the stretch ends now. */
function markRemoved(session: TextSession, view: TextView, start: number, end: number): number {
  const { document } = session;
  const change = changeBeside(session, view, { start, end }, 'delete');
  const author = nameOf(view);
  let rest = end;
  let pieceEnd = end;
  // From the end on, so that the offsets of earlier pieces hold. Take 4 to 10, with one's own
  // insertion at 6 to 8: 8 to 10 is marked, 6 to 8 goes, 4 to 6 is marked, and the stretch now
  // ends at 8.
  for (const { text, format } of document.content.slice(start, end).runs.toReversed()) {
    const piece = { start: pieceEnd - text.length, end: pieceEnd };
    pieceEnd = piece.start;
    if (format.change?.kind === 'insert' && format.change.author === author) {
      session.replaceNow(view, piece.start, piece.end, StyledText.of(''));
      rest -= text.length;
    } else if (format.change?.kind !== 'delete') session.markLetters(view, piece, () => ({ change }));
  }
  return rest;
}

const newIndex = createNumbering();

/** The same one goes on next to it. */
function changeBeside(
  session: TextSession,
  view: TextView,
  { start, end }: Stretch,
  kind: Kind,
): TrackedChange {
  const { content } = session.document;
  const author = nameOf(view);
  // Looks at the letters just outside: for 5 to 6, those at 4 and 6. This is how five presses of
  // Backspace through "three" become one change, each finding the mark that the last one left
  // behind it.
  const beside = [start - 1, end].flatMap((at) =>
    at >= 0 && at < content.length ? (content.formatAt(at).change ?? []) : [],
  );
  const same = beside.find((change) => change.kind === kind && change.author === author);
  if (same) return same;
  const index = newIndex(changesIn(content).map(({ change }) => change.index));
  return { index, kind, author, dateTime: now() };
}

// ---- Deciding -----------------------------------------------------------------------------------------------

function decide(
  session: TextSession,
  view: TextView,
  changes: readonly Tracked[],
  isAccepted: boolean,
): void {
  session.inOneGo(view, () => {
    // From the end on, since each removal moves what is behind it.
    for (const { start, end, change } of changes.toReversed()) {
      // An accepted insertion and a rejected deletion both lose their mark and stay. In the two
      // other cases the letters go.
      if ((change.kind === 'insert') === isAccepted)
        session.markLetters(view, { start, end }, () => ({ change: undefined }));
      else session.removeNow(view, { start, end });
    }
  });
}

/** The one that the command names, or that the caret is in. */
function findMeant(session: TextSession, view: TextView, command: OfficeCommand, name: string): Tracked[] {
  if (!command.has(name)) return changeAt(session, view) ?? [];
  const index = command.numberOf(name);
  // One index can stand at several stretches, for instance when someone else has struck out the
  // middle of an insertion. All of them are decided together.
  return changesIn(session.document.content).filter(({ change }) => change.index === index);
}

/** Where one ends and another begins, the caret is in the second. */
function changeAt({ document }: TextSession, { caret }: TextView): [Tracked] | undefined {
  const changes = changesIn(document.content);
  const selection = selectionOf(caret);
  const change =
    changes.find(({ start, end }) => selection.start >= start && selection.start < end) ??
    changes.find(({ start, end }) => selection.start <= end && selection.end >= start);
  return change && [change];
}

function decideOne(isAccepted: boolean) {
  const name = isAccepted ? 'AcceptTrackedChange' : 'RejectTrackedChange';
  return (session: TextSession, view: TextView, command: OfficeCommand): void =>
    decide(session, view, findMeant(session, view, command, name), isAccepted);
}

function decideAll(isAccepted: boolean) {
  return (session: TextSession, view: TextView): void =>
    decide(session, view, changesIn(session.document.content), isAccepted);
}

/** Selects the next change, from the last one on the first. */
function goTo(direction: 1 | -1) {
  return (session: TextSession, view: TextView): void => {
    const changes = changesIn(session.document.content);
    const { start, end } = selectionOf(view.caret);
    const next =
      direction > 0
        ? (changes.find((change) => change.start >= end && change.end > end) ?? changes[0])
        : (changes.findLast((change) => change.end <= start && change.start < start) ?? changes.at(-1));
    if (next) session.moveCaret(view, { anchor: next.start, offset: next.end });
  };
}

function commentOnChange(session: TextSession, view: TextView, command: OfficeCommand): void {
  const comment = command.textOf('Text');
  // The change is copied with its new comment and not altered in place, as the same object may sit
  // in the formats of many letters. Index, author and time stay.
  for (const { start, end, change } of findMeant(session, view, command, 'ChangeTrackingId'))
    session.markLetters(view, { start, end }, () => ({ change: { ...change, comment } }));
}

const hasChanges = (_looks: unknown, { document }: TextSession): string =>
  enabledIf(changesIn(document.content).length > 0);

const isInChange = (_looks: unknown, session: TextSession, view: TextView): string =>
  enabledIf(changeAt(session, view) !== undefined);

/** That of the caret; the page selects its box. */
export function currentChange(session: TextSession, view: TextView): number | undefined {
  return changeAt(session, view)?.[0].change.index;
}

export const trackingCommands: CommandEntry[] = (
  [
    [
      'TrackChanges',
      {
        // The switch belongs to the session, so it holds for the edits of all its views.
        run: (session: TextSession) => (session.isTracking = !session.isTracking),
        state: (_looks: unknown, session: TextSession) => session.isTracking,
      },
    ],
    ['AcceptTrackedChange', { run: decideOne(true), state: isInChange }],
    ['RejectTrackedChange', { run: decideOne(false), state: isInChange }],
    ['AcceptAllTrackedChanges', { run: decideAll(true), state: hasChanges }],
    ['RejectAllTrackedChanges', { run: decideAll(false), state: hasChanges }],
    ['NextTrackedChange', { run: goTo(1), state: hasChanges }],
    ['PreviousTrackedChange', { run: goTo(-1), state: hasChanges }],
    ['CommentChangeTracking', { run: commentOnChange }],
  ] satisfies CommandEntry[]
).map(([name, command]) => [`.vyn:${name}`, { ...command, isAboutFormats: true }]);
