import { bars } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import { slideCommands } from '../../slides/slide-commands';

type Position = Partial<MapEvents['updateparts'] & MapEvents['pagenumberchanged']>;

/** The user has come to another page or slide, or there are more or fewer of them. */
export function onUpdateParts(position: Position): void {
  const { docType } = position;
  if (docType) document.getElementById('document-container')?.classList.add(`${docType}-doctype`);
  const bar = bars.get('actionbar');
  if (!bar) return;
  if (!mode.isMobile()) {
    if (docType === 'presentation') {
      bar.set('prev', { hint: _('Previous slide') });
      bar.set('next', { hint: _('Next slide') });
    } else bar.hide('presentation', ...slideCommands.map(({ id }) => id));
  }
  if (docType === 'spreadsheet') return;
  const [current, count] =
    docType === 'text' ? [position.currentPage, position.pages] : [position.selectedPart, position.parts];
  // Where all lie below each other, one can always scroll on.
  const { fileBasedView } = app.file;
  bar.set('prev', { disabled: !fileBasedView && current === 0 });
  bar.set('next', { disabled: !fileBasedView && current === (count ?? 0) - 1 });
}
