/*
 * Keeps comments as part of the cells of a sheet and describes them for pages. The three commands
 * at the end find a cell, work out its new comment and pass it to setComment, which writes it
 * through the session's edit. For reading, commentsIn gives records for the document alone, while
 * commentsFor and commentPlacesFor measure places with a given view.
 */
import type { OfficeCommand } from '../protocol/office-command';
import { changeComments, createComment, describeComment, type StoredComment } from '../shared/comments';
import { writeRectangle } from '../shared/rectangle';
import type { CommandEntry } from './commands/sheet-command';
import { emptyCell } from './model/cell';
import { type Place, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import type { CommentedCell, SheetDocument } from './model/sheet-document';
import { printedArea } from './printed-area';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/**
 * Weak keys let the records go together with their document.
 */
const recordsByDocument = new WeakMap<SheetDocument, { version: number; records: Map<string, object> }>();

/** As pages hear of changes, by their ids. */
export function commentsIn(document: SheetDocument): Map<string, object> {
  const { version } = document;
  let known = recordsByDocument.get(document);
  // On the first call known is undefined, which also differs from the version, so one test covers
  // both cases. As long as the version stays the same, callers get the same map, and a change that
  // left the version alone would not show up here.
  if (known?.version !== version) {
    const entries = document.commentedCells.map(({ sheet, part, place, comment }) => {
      const cellPos = writeRectangle(printedArea(sheet, rangeOf(place)));
      return [comment.id, describeComment(comment, { cellPos, tab: part })] as const;
    });
    known = { version, records: new Map(entries) };
    recordsByDocument.set(document, known);
  }
  return known.records;
}

/** Pages take the places in a list for their own pixels, and those of single comments for exact ones. */
const placeFor = (view: SheetView, { sheet, part, place }: CommentedCell) => ({
  cellPos: writeRectangle(view.areaOf(sheet, rangeOf(place))),
  tab: part,
});

export function commentsFor(view: SheetView, { commentedCells }: SheetDocument): object[] {
  return commentedCells.map((cell) => describeComment(cell.comment, placeFor(view, cell)));
}

/** After columns, rows or the zoom have changed. */
export function commentPlacesFor(view: SheetView, { commentedCells }: SheetDocument): object[] {
  return commentedCells.map((cell) => ({ id: cell.comment.id, ...placeFor(view, cell) }));
}

function setComment(
  session: SheetSession,
  view: SheetView,
  { sheet, place }: { sheet: Sheet; place: Place },
  comment: StoredComment | undefined,
): void {
  // A place without a cell starts from emptyCell, so that empty cells can have comments too. The
  // spread keeps everything else in the cell, and an undefined comment removes the one that was
  // there.
  const cell = sheet.cellAt(place) ?? emptyCell;
  session.edit(view, (editor) => editor.setCell(sheet, place, { ...cell, comment }));
}

/** A cell has one comment. What somebody else has said there meanwhile stays above the new one. */
function insertComment(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = session.sheetOf(view);
  const place = view.selectionOn(sheet).cursor;
  const existing = sheet.cellAt(place)?.comment;
  const others = session.document.commentedCells.map(({ comment }) => comment);
  const comment = createComment(view, command, others);
  // With "Why?" in the cell, a new "So." gives "Why?\nSo." under the existing comment's id; of the
  // new comment only the text is used.
  const text = existing ? `${existing.text}\n${comment.text}` : comment.text;
  setComment(session, view, { sheet, place }, { ...(existing ?? comment), text });
}

function changeComment(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  // The cell is found by the comment's id and not by the selection, so the cursor may be
  // elsewhere. An unknown id changes nothing.
  const cell = session.document.commentedCells.find(({ comment }) => comment.id === command.textOf('Id'));
  const changed = cell && changeComments([cell.comment], command);
  // A list without a first entry means that the comment is gone: setComment then gets undefined
  // and clears it.
  if (changed) setComment(session, view, cell, changed[0]);
}

export const commentCommands: CommandEntry[] = [
  ['.vyn:InsertAnnotation', { run: insertComment }],
  ['.vyn:EditAnnotation', { run: changeComment }],
  ['.vyn:DeleteNote', { run: changeComment }],
];
