import type { DocumentMap } from '../../map/map';
import type { Part } from '../../pages/way-to-part';
import { findDropSite, findFrame, markDropSite, moveDraggedSlides, partOf } from './reordering';
import type { SlideSelection } from './selection';

/** Marks what is dragged as a slide of this very page. Files, texts and other documents' slides are none of ours. */
const dragType = `application/x-slide-${Math.random().toString(36).slice(2)}`;

/** Moves the selected slides with the mouse. */
export function dragByMouse(
  map: DocumentMap,
  list: HTMLElement,
  selection: SlideSelection,
  signal: AbortSignal,
): void {
  let dragged: Part | undefined;
  const isSlide = ({ dataTransfer }: DragEvent): boolean => dataTransfer?.types.includes(dragType) ?? false;

  // A finger that rests on a slide would drag it in the browser's own way, and not in ours.
  list.addEventListener(
    'pointerdown',
    ({ target, pointerType }) => {
      const frame = findFrame(list, target);
      if (frame && partOf(list, frame) >= 0)
        frame.draggable = pointerType !== 'touch' && map.isPermissionEdit();
    },
    { signal },
  );
  list.addEventListener(
    'dragstart',
    (event) => {
      const frame = findFrame(list, event.target);
      if (!frame || !event.dataTransfer) return;
      const part = partOf(list, frame);
      if (!selection.isSelected(part)) selection.selectOnly(part);
      dragged = map.docLayer?.slides?.way.partAt(part);
      event.dataTransfer.effectAllowed = 'move';
      // Some browsers drag nothing that has no data.
      event.dataTransfer.setData(dragType, frame.id);
    },
    { signal },
  );
  // Where the strip scrolls by itself, one enters another slide and may let go before one moves over it.
  for (const type of ['dragenter', 'dragover'] as const)
    list.addEventListener(
      type,
      (event) => {
        if (!isSlide(event)) return;
        event.preventDefault();
        event.dataTransfer!.dropEffect = 'move';
        markDropSite(list, findDropSite(list, event.target, event));
      },
      { signal },
    );
  list.addEventListener(
    'dragleave',
    ({ relatedTarget }) => {
      if (!(relatedTarget instanceof Node) || !list.contains(relatedTarget)) markDropSite(list, undefined);
    },
    { signal },
  );
  list.addEventListener('dragend', () => markDropSite(list, undefined), { signal });
  list.addEventListener(
    'drop',
    (event) => {
      if (!isSlide(event)) return;
      event.preventDefault();
      event.stopPropagation();
      markDropSite(list, undefined);
      const dropSite = findDropSite(list, event.target, event);
      if (dropSite) moveDraggedSlides(map, dragged, partOf(list, dropSite));
    },
    { signal },
  );
}
