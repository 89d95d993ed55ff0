import { type Caret, selectionOf } from './caret';
import type { TextLayout } from './layout/text-layout';
import { pictureAtPoint } from './pictures';

export interface PointerAction {
  type: string;
  x: number;
  y: number;
  /** 1 for a click, 2 for a double one, and so on. */
  count: number;
  /** The left one is 1, the right one 4. */
  buttons: number;
  withShift: boolean;
}

/** Where an action of the mouse takes the caret; undefined when it leaves it where it is. */
export function pointCaret(layout: TextLayout, caret: Caret, action: PointerAction): Caret | undefined {
  const { type, x, y, count, buttons, withShift } = action;
  const offset = layout.offsetAt(x, y);
  const picture = withShift ? undefined : pictureAtPoint(layout, x, y);
  const selected = selectionOf(caret);
  const isPictureSelected = picture === selected.start && picture + 1 === selected.end;
  if (picture !== undefined && type === 'buttondown') return { anchor: picture, offset: picture + 1 };
  // A click is rarely without a tremble.
  if (isPictureSelected && type === 'move') return undefined;
  const { anchor = caret.offset } = caret;
  if (type === 'move' && buttons !== 1) return undefined;
  if (type === 'move')
    return caret.clicked ? extendClicked(layout, caret.clicked, action) : { offset, anchor };
  if (type !== 'buttondown') return undefined;

  const { start, end } = selectionOf(caret);
  const isOnSelection = start < end && start <= offset && offset <= end;
  // A context menu is about what is selected.
  if (buttons === 4 && isOnSelection) return undefined;
  if (count > 1) {
    const unit = unitAt(layout, layout.letterAt(x, y), count);
    return { ...unit, clicked: { ...selectionOf(unit), count } };
  }
  return withShift ? { offset, anchor } : { offset };
}

function extendClicked(
  layout: TextLayout,
  clicked: NonNullable<Caret['clicked']>,
  { x, y }: PointerAction,
): Caret {
  const { start, end } = selectionOf(unitAt(layout, layout.letterAt(x, y), clicked.count));
  return start < clicked.start
    ? { anchor: clicked.end, offset: start, clicked }
    : { anchor: clicked.start, offset: Math.max(end, clicked.end), clicked };
}

/** A double click selects a word, a triple one a line, and a fourfold one a paragraph. */
function unitAt(layout: TextLayout, offset: number, count: number): Caret {
  const { start, text } = layout.paragraphAt(offset);
  if (count === 2) {
    const word = words.segment(text).containing(offset - start);
    return word
      ? { anchor: start + word.index, offset: start + word.index + word.segment.length }
      : { offset };
  }
  if (count > 3) return { anchor: start, offset: start + text.length };
  const line = layout.lineIndexOf(offset);
  return { anchor: layout.lineAt(line).start, offset: layout.endOfLine(line) };
}

const words = new Intl.Segmenter(undefined, { granularity: 'word' });

/** A selection after one of its handles was dragged. */
export function dragHandle(caret: Caret, handle: 'start' | 'end', offset: number): Caret {
  const handles = { ...(caret.handles ?? selectionOf(caret)), [handle]: offset };
  return { anchor: handles.start, offset: handles.end, handles, isAboutCells: true };
}
