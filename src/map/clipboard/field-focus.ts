import { isAnyDialogActive } from '../../kit/dialog';
import type { DocumentMap } from '../map';
import { copyElementId } from './copy-element';

/** Whether copying and pasting is the business of some field or dialog, and not of the document. */
export function isFieldInUse(map: DocumentMap, ownDialogIsOpen: boolean): boolean {
  return focusedField(map) !== undefined || (isAnyDialogActive() && !ownDialogIsOpen) || isCommentEdited();
}

/** The field in which the user types, unless it is the document's own. */
export function focusedField(map: DocumentMap): Element | undefined {
  const { activeElement } = document;
  if (!activeElement || activeElement === map.textInput.activeElement()) return undefined;
  const isField = activeElement.matches(`input, textarea, [contenteditable]:not(#${copyElementId})`);
  return isField ? activeElement : undefined;
}

function isCommentEdited(): boolean {
  const boxes = document.querySelectorAll('.mivo-annotation-edit');
  return (
    Boolean(document.querySelector('.annotation-active')) && [...boxes].some((box) => box.checkVisibility())
  );
}
