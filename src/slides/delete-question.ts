import { askToConfirm } from '../kit/confirm';
import type { Map as DocumentMap } from '../map/map';

/** Deletes the selected slides, or pages of a drawing, if the user agrees. Then the keyboard is in the document. */
export function askToDeletePage(map: DocumentMap, onDeleted?: () => void): void {
  const docType = map.docLayer?.docType;
  const areSeveral = (map.docLayer?.slides?.selectedSlides.length ?? 0) > 1;
  const question =
    docType === 'presentation'
      ? areSeveral
        ? _('Are you sure you want to delete the selected slides?')
        : _('Are you sure you want to delete this slide?')
      : areSeveral
        ? _('Are you sure you want to delete the selected pages?')
        : _('Are you sure you want to delete this page?');
  const isStillShown = map.docLayer?.slides?.actions.rememberShown();
  askToConfirm(question, () => {
    // Somebody else may have deleted it meanwhile, and then another one is shown.
    if (isStillShown?.() !== false) map.deletePage();
    onDeleted?.();
  });
}
