import { Key, type PressedKey } from '../../protocol/keys';
import type { Format } from '../../shared/format';
import { selectionOf } from '../caret';
import { paragraphLookOf } from '../layout/looks';
import { deepestLevel } from '../text-file';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { SelectedLooks } from './selected-looks';

const noList: Format = { list: undefined, level: undefined, bullet: undefined };

/** Makes list items of the selected paragraphs, or ends the list if all of them are such items already. */
export function toggleList(
  session: TextSession,
  view: TextView,
  list: 'bullet' | 'number',
  bullet?: string,
): void {
  const looks = new SelectedLooks(session, view);
  const isListAlready =
    looks.ofParagraphs('list') === list && (!bullet || looks.ofParagraphs('bullet') === bullet);
  session.formatParagraphs(view, session.selectedParagraphs(view), () =>
    isListAlready ? noList : { list, bullet },
  );
}

export function removeList(session: TextSession, view: TextView): void {
  session.formatParagraphs(view, session.selectedParagraphs(view), () => noList);
}

/** Moves the selected items into the list around theirs, or into one inside of it. */
export function changeLevel(session: TextSession, view: TextView, step: -1 | 1): void {
  session.formatParagraphs(view, session.selectedParagraphs(view), (paragraph) => {
    const { list, level } = paragraphLookOf(paragraph);
    const next = Math.max(0, Math.min(level + step, deepestLevel));
    return list === 'none' || next === level ? {} : { level: next || undefined };
  });
}

/** Goes to the list around an item, and from the outermost one out of it. False where there is no list. */
export function leaveList(session: TextSession, view: TextView): boolean {
  const { list, level } = paragraphLookOf(session.document.paragraphFormatAt(view.caret.offset));
  if (list === 'none' || !session.canFormat(view)) return false;
  if (level > 0) changeLevel(session, view, -1);
  else removeList(session, view);
  return true;
}

/** At the beginning of an item, some keys move it instead of the text. False for all others. */
export function pressInList(session: TextSession, view: TextView, key: PressedKey): boolean {
  const { start, end } = selectionOf(view.caret);
  const isAtBeginning = start === end && session.layout.paragraphAt(start).start === start;
  const { list } = paragraphLookOf(session.document.paragraphFormatAt(start));
  if (!isAtBeginning || list === 'none' || key.withControl) return false;
  if (key.code === Key.backspace) return leaveList(session, view);
  if (key.code !== Key.tab) return false;
  changeLevel(session, view, key.withShift ? -1 : 1);
  return true;
}
