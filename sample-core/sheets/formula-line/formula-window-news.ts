/*
 * Lays out the formula's text anew and then tells the page, message by message, what came of it:
 * size, the need to repaint, selection and caret. `window.show` has to run first, because
 * everything told afterwards is read from the layout and scrolling it leaves behind. Selection and
 * caret count only while the edit is in this window.
 */
import type { Rectangle } from '../../shared/rectangle';
import { selectedIn } from '../cell-editing';
import type { SheetView } from '../sheet-view';
import { formulaWindowId } from './formula-window';

/** Tells the page how the formula's window looks, after the text of the cell with the cursor has been told. */
export function tellFormulaWindow(view: SheetView, text: string): void {
  const { edit, formulaWindow: window } = view;
  window.show(text, edit);
  const size = `${window.width},${window.height}`;
  const shape = { type: 'tabulo-input-win', size, position: '0,0', lines: String(window.lineCount) };
  view.tell('formula window', messageOf({ action: 'created', ...shape }), 'created');
  view.tell('formula window size', messageOf({ action: 'size_changed', ...shape }), size);
  // The message is the same each time, so the look and the state of the edit go along as what sets
  // one picture apart from the next. The edit counts because buttons and colours depend on it.
  view.tell('formula window text', messageOf({ action: 'invalidate' }), `${window.look} ${Boolean(edit)}`);

  const isWritten = edit?.isInWindow ?? false;
  const [start, end] = isWritten ? selectedIn(edit!) : [0, 0];
  const areas = window.selectionAreas(start, end);
  const hasHandles = String(areas.length > 0);
  const selection = {
    action: 'text_selection',
    rectangles: areas.map(write).join(';'),
    startHandleVisible: hasHandles,
    endHandleVisible: hasHandles,
  };
  view.tell('formula window selection', messageOf(selection), selection.rectangles);
  // A place is told only for a caret that is there, but its visibility is told either way, so that
  // it disappears when writing ends.
  if (isWritten) tellCaret(view, window.caretAt(edit!.caret));
  view.tell(
    'formula window caret',
    messageOf({ action: 'cursor_visible', visible: String(isWritten) }),
    isWritten ? 'visible' : '',
  );
}

function tellCaret(view: SheetView, caret: Rectangle): void {
  const rectangle = write(caret);
  view.tell('formula window caret place', messageOf({ action: 'cursor_invalidate', rectangle }));
}

function write({ x, y, width, height }: Rectangle): string {
  return [x, y, width, height].join(',');
}

function messageOf(record: object): string {
  return `window: ${JSON.stringify({ id: String(formulaWindowId), ...record })}`;
}
