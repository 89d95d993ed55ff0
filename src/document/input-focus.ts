import { isAnyDialogActive } from '../kit/dialog';
import { isControlFocused, isFeedbackOpen } from '../map/control-focus';
import type { DocumentMap } from '../map/map';

/**
 * A dialog, a comment, a field or a menu takes the keys, so the document must leave the keyboard there: its caret also
 * moves when somebody else writes.
 */
export function isAnyInputFocused(map: DocumentMap): boolean {
  if (map.coreWindows.hasOpenedDialog() || map.dialogs?.hasDialogOpened()) return true;
  return app.view.commentHasFocus || isControlFocused(map);
}

/**
 * The caret is shown: whoever is at the document types on. The keyboard on the screen comes along with the caret. Later on,
 * the caret also moves when one taps a tool or somebody else writes, and who has put that keyboard away does without it.
 */
export function focusToType(map: DocumentMap, hadCaret: boolean): void {
  if (isPhonePanelOpen(map) || isAnyInputFocused(map) || isFeedbackOpen()) return;
  if (map.docLayer?.isText() && map.comments?.selectedComment?.isEdit) return;
  const isForWriting = map.canAcceptKeyboardInput() || (!hadCaret && isCaretInSight(map));
  // A keyboard that is plugged in may be writing there.
  if (isForWriting || !map.hasFocus()) map.focus(isForWriting);
}

/** Elsewhere, who has read on and now wants to write would do so where they don't see it. */
function isCaretInSight(map: DocumentMap): boolean {
  const { bounds } = map.docLayer?.ownCaret ?? {};
  return bounds !== undefined && map.getBounds().contains(bounds.getCenter());
}

/**
 * There is no caret: the document keeps the keys. Phones put their keyboard away when the caret goes, but not from between
 * two cells, where there was none.
 */
export function focusToRead(map: DocumentMap, hadCaret: boolean): void {
  const isElsewhere = !map.editorHasFocus() || isAnyDialogActive() || map.isSearching();
  if (isElsewhere || isAnyInputFocused(map)) return;
  map.fire('formulabarblur');
  // Enter ends a cell, and the text of the next one is often under way before the core has answered.
  const keepsKeyboard = (map.textInput.isUserTyping || !hadCaret) && map.hasFocus();
  if (!keepsKeyboard) map.focus(false);
}

function isPhonePanelOpen(map: DocumentMap): boolean {
  // The core has yet to send what some panels show.
  return app.phonePanelShows !== undefined || (map.uiManager.phonePanel?.isOpen() ?? false);
}
