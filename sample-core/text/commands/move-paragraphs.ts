/*
 * Swaps the selected paragraphs with the one above or below and takes the caret or selection
 * along. One search for the neighbour serves both the state of the command and its run, so both go
 * by the same conditions. The run rewrites the stretch that the two sides cover, mends the format
 * of its first paragraph, and then shifts the caret.
 */
import { enabledIf } from '../../shared/news';
import { StyledText } from '../../shared/styled-text';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { replacing } from '../typing';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';

export const moveCommands: CommandEntry[] = aboutFormats([
  ['.vyn:MoveUp', moveParagraphs(-1)],
  ['.vyn:MoveDown', moveParagraphs(1)],
]);

/** Changes places with the paragraph above or below. Cells of tables stay where they are. */
function moveParagraphs(step: -1 | 1): TextCommand {
  return {
    run: (session, view) => move(session, view, step),
    state: (_looks, session, view) => enabledIf(findNeighbours(session, view, step) !== undefined),
  };
}

/** The paragraphs to move, and the one beside them, by their indexes. */
function findNeighbours(
  { layout }: TextSession,
  { caret }: TextView,
  step: -1 | 1,
): { first: number; last: number; other: number } | undefined {
  const { start, end } = selectionOf(caret);
  const first = layout.paragraphIndexOf(start);
  const last = layout.paragraphIndexOf(end);
  const other = step < 0 ? first - 1 : last + 1;
  const isFree = (index: number): boolean => layout.paragraphs[index]?.format.columns === undefined;
  // An index of -1 or one past the last paragraph finds nothing, so the first paragraph cannot go
  // up, nor the last one down.
  if (!layout.paragraphs[other]) return undefined;
  return [first, last, other].every(isFree) ? { first, last, other } : undefined;
}

function move(session: TextSession, view: TextView, step: -1 | 1): void {
  const neighbours = findNeighbours(session, view, step);
  if (!neighbours) return;
  const { layout, document } = session;
  const { first, last, other } = neighbours;
  const { paragraphs } = layout;
  const moved = paragraphs.slice(first, last + 1);
  const order = step < 0 ? [...moved, paragraphs[other]!] : [paragraphs[other]!, ...moved];
  const start = layout.startOf(Math.min(first, other));
  const behind = Math.max(last, other);
  const end = layout.startOf(behind) + paragraphs[behind]!.content.length;
  const { offset, anchor = offset } = view.caret;
  // The text moves by the length of its neighbour, line feed included: in "a\nbb", moving the
  // second paragraph up takes a caret from 2 to 0.
  const distance = step * paragraphs[other]!.whole.length;

  session.inOneGo(view, () => {
    // The line feed before the first of them stays, and only takes over the other format.
    const whole = StyledText.join(order.map((paragraph) => paragraph.whole));
    session.replace(view, start, end, whole.slice(1));
    // The format of a paragraph sits on its line feed, and slice(1) has cut off the first one.
    // Without this step, the paragraph that now comes first would take the format of the one that
    // stood there before.
    session.formatParagraphs(view, { start, end: start }, (format) => replacing(format, whole.formatAt(0)));
  });
  session.moveCaret(view, {
    offset: Math.min(offset + distance, document.text.length),
    anchor: Math.min(anchor + distance, document.text.length),
  });
}
