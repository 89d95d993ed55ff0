import { isEdit } from '../channel/message-kinds';

/** Commands, fields in dialogs and the sidebar, and groups that one folds. */
const changesSizes = /^(vyn|dialogevent|outlinestate) /;
/** Cells may have other addresses after it. */
const movesCells = /^paste|^vyn \.vyn:(Insert|Delete|Undo|Redo|Paste|\w*Sort)/;

/**
 * What the core tells of rows and columns comes of something that the user has just done and that leaves each cell its address, such as a
 * larger font. Letters and filled cells explain nothing: most change no size, and others may have put in a row meanwhile.
 */
export function hasJustResized(): boolean {
  const { delivery } = app.socket!;
  const last = delivery.findLast(() => true);
  const isMove = (action: string): boolean => movesCells.test(action);
  // A field also tells the core something when one leaves it for a click.
  const isLeft = (action: string): boolean => action.startsWith('dialogevent ') && action !== last;
  const isResizing = (action: string): boolean =>
    isEdit(action) && changesSizes.test(action) && !isMove(action) && !isLeft(action);
  return delivery.hasJustDone(isResizing) && !delivery.hasJustDone(isMove);
}
