import type { DocumentMap } from '../../map/map';
import { askToDeletePage } from '../delete-question';
import { findFrame, framesIn, moveSelectedSlidesBy, partOf } from './reordering';
import type { SlideSelection } from './selection';

const steps: Record<string, 1 | -1 | undefined> = {
  ArrowDown: 1,
  ArrowRight: 1,
  PageDown: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
  PageUp: -1,
};

/**
 * The keyboard in the strip: arrows go from slide to slide, with Shift they select all on the way, and with Ctrl they
 * move the selected slides. What has no meaning here goes to the document: its shortcuts, and what one writes.
 */
export function listenToKeys(
  map: DocumentMap,
  list: HTMLElement,
  selection: SlideSelection,
  signal: AbortSignal,
): void {
  const go = (part: number, isRange: boolean): void => {
    const frame = framesIn(list)[part + 1];
    if (!frame) return;
    if (isRange && !app.file.fileBasedView) selection.selectTo(part);
    else selection.selectOnly(part);
    // Of a range, this is the end that moves.
    frame.focus({ preventScroll: true });
    frame.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };

  const onKey = (event: KeyboardEvent): boolean => {
    const frame = findFrame(list, event.target);
    if (!frame || event.altKey) return false;
    const part = partOf(list, frame);
    const hasCtrl = event.ctrlKey || event.metaKey;
    const step = steps[event.key];
    const isDeletion = /^(Delete|Backspace)$/.test(event.key) && !hasCtrl && !event.shiftKey;
    const isMove = step !== undefined && hasCtrl;
    // The right mouse button leads the keyboard to a slide, and selects none.
    if ((isDeletion || isMove) && map.isPermissionEdit() && !selection.isSelected(part))
      selection.selectOnly(part);
    if (isMove) moveSelectedSlidesBy(map, step);
    else if (step) go(part + step, event.shiftKey);
    else if (event.key === 'Home') go(0, event.shiftKey);
    else if (event.key === 'End') go(map.getNumberOfParts() - 1, event.shiftKey);
    else if (event.key === ' ' && hasCtrl && !app.file.fileBasedView) selection.toggle(part);
    else if (event.key === ' ') go(part, event.shiftKey);
    else if (isDeletion && map.isPermissionEdit()) askToDeletePage(map);
    else if (event.key === 'Enter' || event.key === 'Escape') map.focus();
    else return false;
    return true;
  };

  list.addEventListener(
    'keydown',
    (event) => {
      if (!onKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    },
    { signal },
  );
}
