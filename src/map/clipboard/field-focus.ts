import { isAnyDialogActive } from '../../kit/dialog';
import type { DocumentMap } from '../map';
import { copyElementId } from './copy-element';

/** Whether copying and pasting is the business of some field or dialog, and not of the document. */
export function isFieldInUse(map: DocumentMap, ownDialogIsOpen: boolean): boolean {
  return isFieldFocused(map) || (isAnyDialogActive() && !ownDialogIsOpen) || isCommentEdited();
}

/** Whether the user types into a field that is not the document's own. */
function isFieldFocused(map: DocumentMap): boolean {
  const { activeElement } = document;
  if (!activeElement || activeElement === map.textInput.activeElement()) return false;
  return activeElement.matches(`input, textarea, [contenteditable]:not(#${copyElementId})`);
}

function isCommentEdited(): boolean {
  const boxes = document.querySelectorAll('.mivo-annotation-edit');
  return (
    Boolean(document.querySelector('.annotation-active')) && [...boxes].some((box) => box.checkVisibility())
  );
}
