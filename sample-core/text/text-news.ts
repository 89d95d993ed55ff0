/*
 * Brings the pages of all present users up to date after something happened in a text session.
 * `tellTextNews` first works out where every user is, then goes through the views and tells each
 * one its own place, the places of the others, and the state of its tools. Messages go out through
 * `view.tell` under a key such as 'caret' or 'selection'; some calls add a third value that stands
 * for the message's content. The helpers only read the session and its layout, so the layout must
 * be up to date before they run.
 */
import { tellComments } from '../shared/comments';
import { getOrCreate } from '../shared/get-or-create';
import { enabledIf, tellStates, tellUsers } from '../shared/news';
import { type Rectangle, writeRectangle } from '../shared/rectangle';
import { selectionOf } from './caret';
import { linkAt } from './commands/links';
import { tellRuler } from './commands/ruler';
import { mistakeAt } from './commands/spelling';
import { tellTable } from './commands/table-borders';
import { tellFormField } from './form-fields';
import { page, pageAt } from './layout/page-size';
import { selectedCells } from './layout/selected-cells';
import { selectionArea } from './layout/selection-area';
import { countText } from './layout/word-count';
import { selectedPicture, tellPicture } from './pictures';
import { statesOf } from './text-commands';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { currentChange, tellTrackedChanges } from './tracked-changes';

/** Where a user is, as others see it. */
interface Place {
  view: TextView;
  /**
   * Already written out for the messages, like the selection, because each place is sent to
   * several views.
   */
  caret: string;
  /** Empty when nothing is selected. */
  selection: string;
}

/**
 * Tells all pages what they do not know yet. `area` looks different than before, and `causeOf` names the one whose
 * action moved a view's caret.
 */
export function tellTextNews(
  session: TextSession,
  area: Rectangle | undefined,
  causeOf: (view: TextView) => TextView,
): void {
  // All places are worked out before anyone is told, since every view needs those of the others
  // too. With three views this takes three calls of `placeOf`, not nine.
  const places = session.presentViews.map((view) => placeOf(session, view));
  for (const place of places) {
    const { view } = place;
    tellUsers(session, view);
    session.tellStatus(view);
    if (area) view.showChange(0, area);
    tellPicture(session, view);
    tellOwnPlace(session, place, causeOf(view));
    tellTable(session, view);
    tellContext(session, view);
    tellFormField(session, view);
    // Places are compared by identity, so two users at the same offset still hear of each other.
    for (const other of places) if (other !== place) tellPlaceOf(other, view);
    tellComments(session, view);
    tellTrackedChanges(session, view);
    tellTextStates(session, view);
    tellRuler(session, view);
    for (const dialog of view.dialogs.values()) dialog.onNews();
  }
}

/** Pages offer the tools for what is selected. */
function tellContext({ layout }: TextSession, view: TextView): void {
  // Only the caret's offset decides between table and text, and a selected picture goes before
  // both: one inside a table gives "Graphic".
  const inText = layout.isInTable(view.caret.offset) ? 'Table' : 'Text';
  view.tell('context', `context: prosel ${selectedPicture(layout, view.caret) ? 'Graphic' : inText}`);
}

/** The fields of "status:". */
export function statusOf(session: TextSession, view: TextView): string {
  // `current` counts pages from 0, unlike the page number in `tellTextStates`, which adds 1.
  const { layout } = session;
  return (
    `type=text parts=${layout.pages.length} current=${pageInSight(session, view)}` +
    ` width=${page.width} height=${layout.height} viewid=${view.id} pagerectangles=${describePages(layout.pages)}`
  );
}

/** The page with the caret or, when that is out of sight, the one in the middle of what the user sees. */
export function pageInSight({ layout }: TextSession, { caret, visibleArea }: TextView): number {
  // A caret that merely touches the edge is out of sight: one from 700 to 1000 does not show in an
  // area that begins at 1000. An area without height can't show anything, so the caret's page is
  // taken then as well.
  const { y, height } = layout.caretAt(caret.offset);
  const bottom = visibleArea.y + visibleArea.height;
  if (visibleArea.height === 0 || (y + height > visibleArea.y && y < bottom))
    return layout.pageOf(caret.offset);
  // The middle may lie below the last page, for example when the text has become shorter, so the
  // index is held to the last one.
  return Math.min(pageAt((visibleArea.y + bottom) / 2), layout.pages.length - 1);
}

/**
 * Keyed by the array itself, not by its content: the stored string stays right only as long as
 * nobody changes the array in place. Entries go away together with their arrays.
 */
const described = new WeakMap<Rectangle[], string>();

/** A long text has many, and most edits leave them as they are. */
function describePages(pages: Rectangle[]): string {
  // Each page becomes four numbers, and a semicolon parts the pages, as in
  // "0,0,100,200;0,220,100,200".
  return getOrCreate(described, pages, () =>
    pages.map(({ x, y, width, height }) => [x, y, width, height].join(',')).join(';'),
  );
}

function placeOf({ layout }: TextSession, view: TextView): Place {
  const { start, end } = selectionOf(view.caret);
  // Selected cells replace the selection of letters, so that whole cells are marked instead of the
  // lines between two offsets.
  const cells = selectedCells(layout, view.caret).map(({ area }) => area);
  const areas = cells.length > 0 ? cells : selectionArea(layout, start, end);
  return {
    view,
    caret: writeRectangle(layout.writingCaretAt(view.caret.offset)),
    selection: areas.map(writeRectangle).join('; '),
  };
}

function tellOwnPlace(session: TextSession, { view, caret, selection }: Place, cause: TextView): void {
  const { layout } = session;
  const { offset } = view.caret;
  const link = linkAt(session, offset);
  // `viewId` names the view whose action moved the caret, which can be another than the one that
  // is told.
  const record = {
    viewId: String(cause.id),
    rectangle: caret,
    mispelledWord: mistakeAt(session, offset) ? '1' : '0',
    hyperlink: link && { text: session.text.slice(link.start, link.end), link: link.address },
  };
  // The cause and the text of the link are left out here. Without a link the last part is empty,
  // so the string ends with a blank.
  const essence = [caret, record.mispelledWord, link?.address].join(' ');
  view.tell('caret', `invalidatecursor: ${JSON.stringify(record)}`, essence);
  view.tell('page', `setpart: ${pageInSight(session, view)}`);

  const { start, end } = selectionOf(view.caret);
  // A picture has its frame.
  const shown = selectedPicture(layout, view.caret) ? '' : selection;
  // Start and end depend on the same `shown` as the selection, so all three messages say "EMPTY"
  // together, also when a picture is selected.
  const endAt = (offset: number): string => (shown ? writeRectangle(layout.caretAt(offset)) : 'EMPTY');
  const messages = [
    `textselectionstart: ${endAt(start)}`,
    `textselectionend: ${endAt(end)}`,
    `textselection: ${shown || 'EMPTY'}`,
  ];
  // The page holds the content of its selection, so it must hear of it also when only a letter inside has changed.
  view.tell('selection', messages, shown && shown + session.selectedText(view).text);
}

/**
 * The keys contain the id, so what a reader was told about one user is kept apart from what it was
 * told about another. Unlike in `tellOwnPlace`, the area of a selected picture is sent here too.
 */
function tellPlaceOf({ view: { id }, caret, selection }: Place, reader: TextView): void {
  const record = { viewId: String(id), part: '0' };
  const caretRecord = { ...record, rectangle: caret };
  reader.tell(`caret ${id}`, `invalidateviewcursor: ${JSON.stringify(caretRecord)}`);
  const selectionRecord = { ...record, selection: selection || 'EMPTY' };
  reader.tell(`selection ${id}`, `textviewselection: ${JSON.stringify(selectionRecord)}`, selection);
}

function tellTextStates(session: TextSession, view: TextView): void {
  const { pages } = session.layout;
  // The states of the commands come first, so an entry below wins over one of the same name.
  tellStates(session, view, {
    ...statesOf(session, view),
    StatePageNumber: `Page ${pageInSight(session, view) + 1} of ${pages.length}`,
    StateWordCount: describeCount(session, view),
    InsertGraphic: enabledIf(session.canHoldPictures(view)),
    InsertMode: true,
    DocumentRepair: session.canEdit(view) && (session.canUndo(view) || session.canRedo(view)),
    StatusSelectionMode: 0,
    CurrentTrackedChangeId: currentChange(session, view) ?? '',
  });
}

/** Of what is selected, or else of all. */
function describeCount(session: TextSession, view: TextView): string {
  // An empty string means that nothing is selected, and the layout's own count of the whole text
  // is used. The result reads like "1,234 words, 6,789 characters".
  const selected = session.selectedText(view).text;
  const { words, characters } = selected ? countText(selected) : session.layout.count;
  return `${words.toLocaleString('en-US')} words, ${characters.toLocaleString('en-US')} characters`;
}
