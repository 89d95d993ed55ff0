import { isAnyDialogActive } from '../../kit/dialog';
import { isInField } from '../control-focus';
import type { DocumentMap } from '../map';
import { copyElementId } from './copy-element';

/** Whether copying and pasting is the business of some field or dialog, and not of the document. */
export function isFieldInUse(map: DocumentMap, ownDialogIsOpen: boolean): boolean {
  const isWriting = isInField(map) && document.activeElement?.id !== copyElementId;
  return isWriting || (isAnyDialogActive() && !ownDialogIsOpen) || isCommentEdited();
}

function isCommentEdited(): boolean {
  const boxes = document.querySelectorAll('.mivo-annotation-edit');
  return (
    Boolean(document.querySelector('.annotation-active')) && [...boxes].some((box) => box.checkVisibility())
  );
}
