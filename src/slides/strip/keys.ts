import { remindOfOutage } from '../../channel/outage';
import type { Map as DocumentMap } from '../../map/map';
import { presentSlides, runShortcut } from '../../map/shortcuts';
import { askToDeletePage } from '../delete-question';
import { findFrame, moveSelectedSlidesBy, partOf } from './reordering';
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
 * move the selected slides. The document's shortcuts work here, too, so that all of this can be undone.
 */
export function listenToKeys(
  map: DocumentMap,
  list: HTMLElement,
  selection: SlideSelection,
  signal: AbortSignal,
): void {
  const frameAt = (part: number): HTMLElement | undefined => {
    const frame = list.children[part + 1];
    return frame instanceof HTMLElement ? frame : undefined;
  };

  const go = (part: number, isRange: boolean): void => {
    const frame = frameAt(part);
    if (!frame) return;
    if (isRange && !app.file.fileBasedView) selection.selectTo(part);
    else selection.selectOnly(part);
    // Going to a slide gives the keyboard to the document.
    frame.focus({ preventScroll: true });
    frame.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };

  const isShortcut = (event: KeyboardEvent): boolean =>
    map.isPermissionEdit() && runShortcut(map, event) === 'done';

  const onKey = (event: KeyboardEvent): boolean => {
    const frame = findFrame(list, event.target);
    if (!frame) return false;
    if (event.altKey) return isShortcut(event);
    const part = partOf(list, frame);
    const hasCtrl = event.ctrlKey || event.metaKey;
    const step = steps[event.key];
    if (step && hasCtrl) moveSelectedSlidesBy(map, step);
    else if (step) go(part + step, event.shiftKey);
    else if (event.key === 'Home') go(0, event.shiftKey);
    else if (event.key === 'End') go(map.getNumberOfParts() - 1, event.shiftKey);
    else if (event.key === ' ' && hasCtrl && !app.file.fileBasedView) selection.toggle(part);
    else if (event.key === ' ') go(part, event.shiftKey);
    else if (event.key === 'Delete' && map.isPermissionEdit())
      askToDeletePage(map, () => frameAt(map.getCurrentPartNumber())?.focus());
    else if (event.key === 'Enter' || event.key === 'Escape') map.focus();
    else if (event.key === 'F5') presentSlides(map);
    else return isShortcut(event);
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

/**
 * A click gives the keyboard to the document, so that its keys go on working. Until one writes or selects something
 * there, Delete is still about the slide that one has clicked.
 */
export function deleteAfterClick(map: DocumentMap, list: HTMLElement, signal: AbortSignal): void {
  let isAboutSlides = false;
  // On a slow line, what one has left is still there for a while.
  let left: { hasCaret: boolean; shape: object | undefined } | undefined;

  const onPress = ({ target }: PointerEvent): void => {
    if (!(target instanceof Node)) return;
    // Dialogs and menus come in between.
    if (map.getContainer().contains(target)) isAboutSlides = false;
    if (!list.contains(target)) return;
    isAboutSlides = true;
    left = { hasCaret: map.isCursorVisible, shape: map.docLayer?.graphicSelection.bounds };
  };

  const isDocumentInUse = (): boolean => {
    const { isCursorVisible: hasCaret, docLayer: layer } = map;
    const hasNewShape = layer?.graphicSelection.isAny && layer.graphicSelection.bounds !== left?.shape;
    return (hasCaret && !left?.hasCaret) || Boolean(hasNewShape);
  };

  const onKey = (event: KeyboardEvent): void => {
    if (!isAboutSlides || event.ctrlKey || event.metaKey || event.altKey || !map.editorHasFocus()) return;
    if (event.key !== 'Delete') isAboutSlides = event.key === 'Shift' || event.key.startsWith('Page');
    else if (!isDocumentInUse() && map.isPermissionEdit()) {
      event.preventDefault();
      event.stopPropagation();
      if (map.isAway) remindOfOutage(map);
      else askToDeletePage(map);
    }
  };

  document.addEventListener('pointerdown', onPress, { signal, capture: true });
  document.addEventListener('keydown', onKey, { signal, capture: true });
}
