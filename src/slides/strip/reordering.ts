import type { DocumentMap } from '../../map/map';
import type { Part } from '../../pages/way-to-part';
import { stretchOf, stripAxis } from './orientation';

const dropClass = 'preview-img-dropsite';

/** Puts the selected slides behind the one with this number, if the one that one drags is still there; -1 is in front of all. */
export function moveDraggedSlides(map: DocumentMap, dragged: Part | undefined, position: number): void {
  const way = map.docLayer?.slides?.way;
  if (map.isPermissionEdit()) way?.ifStillAt(dragged, () => way.change(send, { behind: position }));
}

/** By one place, as far as there is one. */
export function moveSelectedSlidesBy(map: DocumentMap, step: 1 | -1): void {
  if (!map.isPermissionEdit()) return;
  map.docLayer?.slides?.way.change((_part, selected) => {
    if (selected.length === 0) return;
    const position = step > 0 ? Math.max(...selected) + 1 : Math.min(...selected) - 2;
    if (position >= -1 && position < map.getNumberOfParts()) send(position);
  });
}

function send(position: number): void {
  app.socket!.sendMessage(`moveselectedclientparts position=${position}`);
}

/** Not the empty place of a slide that is on its way: nobody knows its number yet. */
const frameSelector = '.preview-frame:not([aria-hidden])';

/** The place in front of the first slide, and all slides. */
export function framesIn(list: HTMLElement): HTMLElement[] {
  return [...list.querySelectorAll<HTMLElement>(frameSelector)];
}

/** The frame in the strip that something is in, if any. */
export function findFrame(list: HTMLElement, target: EventTarget | null): HTMLElement | undefined {
  const frame = target instanceof Element ? target.closest<HTMLElement>(frameSelector) : null;
  return frame && list.contains(frame) ? frame : undefined;
}

/** The frame that something is dropped behind. What lies between two frames, or after the last, belongs to the one before. */
export function findDropSite(
  list: HTMLElement,
  target: EventTarget | null,
  { clientX, clientY }: { clientX: number; clientY: number },
): HTMLElement | undefined {
  if (!(target instanceof Node && list.contains(target))) return undefined;
  const axis = stripAxis();
  const place = axis === 'x' ? clientX : clientY;
  return findFrame(list, target) ?? framesIn(list).findLast((frame) => stretchOf(frame, axis).start <= place);
}

/** The number of a frame's slide. The place in front of the first one is -1. */
export function partOf(list: HTMLElement, frame: HTMLElement): number {
  return framesIn(list).indexOf(frame) - 1;
}

/** What is dropped now goes behind this one. */
export function markDropSite(list: HTMLElement, frame: HTMLElement | undefined): void {
  for (const marked of list.querySelectorAll(`.${dropClass}`))
    if (marked !== frame) marked.classList.remove(dropClass);
  frame?.classList.add(dropClass);
}
