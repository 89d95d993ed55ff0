import { askToConfirm } from '../kit/confirm';
import type { Map as DocumentMap } from '../map/map';

/** Deletes what the user works on, a slide or a page of a drawing, if they agree. */
export function askToDeletePage(map: DocumentMap): void {
  const question =
    map.getDocType() === 'presentation'
      ? _('Are you sure you want to delete this slide?')
      : _('Are you sure you want to delete this page?');
  askToConfirm(question, () => map.deletePage());
}
