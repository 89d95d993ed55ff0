/*
 * Searches the shown texts of the sheets and moves the view to what it finds. The matches of the
 * view's own sheet are tried first, beyond the cursor in the direction of the search. Failing
 * that, the other sheets follow in order, and the own sheet comes last, so that the search goes
 * around. With no match at all the result is empty and the selection stays.
 */
import { findPhrase, type FoundPlace, type Search } from '../shared/search';
import { endEdit } from './cell-editing';
import { keyOf, type Place, placeOf, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/**
 * Goes to the next cell that shows a phrase, row by row and then on the other sheets. With `findsAll`, it tells those of
 * all sheets, and goes to the first.
 */
export function findCell(session: SheetSession, view: SheetView, search: Search): FoundPlace[] {
  // This comes first, as the texts and the cursor are read afterwards.
  endEdit(session, view);
  const { document } = session;
  const { isBackward, findsAll } = search;
  const own = session.sheetOf(view);
  const { cursor } = view.selectionOn(own);
  const inOwn = matchesOn(document, own, search);
  // The comparison is strict, so that a repeated search leaves the cell it has just found.
  const isAhead = (place: Place): boolean =>
    isBackward ? keyOf(place) < keyOf(cursor) : keyOf(place) > keyOf(cursor);
  const next = isBackward ? inOwn.findLast(isAhead) : inOwn.find(isAhead);
  if (next && !findsAll) return [goTo(session, view, own, next)];

  // Of four sheets with the view on 1, this gives 2, 3, 0; a backward search takes them as 0, 3,
  // 2.
  const around = [...document.sheets.slice(view.part + 1), ...document.sheets.slice(0, view.part)];
  const others = (isBackward ? around.toReversed() : around).filter(({ properties }) => !properties.isHidden);
  const found: FoundPlace[] = [];
  // Coming last, the own sheet offers the matches on the cursor's other side, or the cursor's cell
  // itself.
  for (const sheet of findsAll ? [own, ...others] : [...others, own]) {
    const matches = sheet === own ? inOwn : matchesOn(document, sheet, search);
    const first = isBackward ? matches.at(-1) : matches[0];
    if (first && found.length === 0) {
      const place = goTo(session, view, sheet, first);
      if (!findsAll) return [place];
    }
    found.push(...matches.map((place) => describe(document, view, sheet, place)));
  }
  return found;
}

/** Only what can be seen. */
function matchesOn(document: SheetDocument, sheet: Sheet, search: Search): Place[] {
  const { columns, rows } = sheet.properties;
  // The map's order is that of entry, so the numeric keys are sorted to go row by row.
  return [...sheet.cells.keys()]
    .sort((one, other) => one - other)
    .map(placeOf)
    .filter(
      (place) =>
        columns.isVisible(place.column) &&
        rows.isVisible(place.row) &&
        findPhrase(document.textAt(sheet, place), search.phrase, search).length > 0,
    );
}

function goTo(session: SheetSession, view: SheetView, sheet: Sheet, place: Place): FoundPlace {
  session.goTo(view, session.document.sheets.indexOf(sheet));
  session.select(view, rangeOf(place));
  return describe(session.document, view, sheet, place);
}

function describe({ sheets }: SheetDocument, view: SheetView, sheet: Sheet, place: Place): FoundPlace {
  return { part: sheets.indexOf(sheet), rectangles: [view.areaOf(sheet, rangeOf(place))] };
}
