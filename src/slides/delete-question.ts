/*
 * Words the question by document type and number of selected slides, and ties the deletion to the
 * slide shown when it was asked.
 */
import { askToConfirm } from '../kit/confirm';
import type { DocumentMap } from '../map/map';

/** Deletes the selected slides, or pages of a drawing, if the user agrees. */
export function askToDeletePage(map: DocumentMap): void {
  const { docType, slides } = map.docLayer ?? {};
  const areSeveral = (slides?.selectedSlides.length ?? 0) > 1;
  const question =
    docType === 'presentation'
      ? areSeveral
        ? _('Are you sure you want to delete the selected slides?')
        : _('Are you sure you want to delete this slide?')
      : areSeveral
        ? _('Are you sure you want to delete the selected pages?')
        : _('Are you sure you want to delete this page?');
  // Taken before the question opens, since slides may move until the answer. Without `slides`,
  // agreeing deletes nothing.
  const slide = slides?.way.shownPart;
  askToConfirm(question, () => slides?.way.ifStillAt(slide, () => map.deletePage()));
}
