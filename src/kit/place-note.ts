import { visibleHeight } from '../base/visible-height';
import { gapPixels, marginPixels, placeAt } from './place';

/** What somebody may be about to use. */
const controls = 'button, a, select, input:enabled, textarea, [role="button"]';
/** Closer together than the smallest control. */
const probePixels = 12;

/**
 * Puts a short note at an element, where it covers the fewest controls: below, above, or beside it. Beside a tool of a
 * panel means beside the whole panel. The note must let the pointer through.
 */
export function placeNote(note: HTMLElement, anchor: Element): void {
  placeAt(note, anchor);
  // What lies over the page is small and comes and goes, so its notes stay at their place.
  if (anchor.closest('dialog, [popover]')) return;
  const { left, top, width, height } = note.getBoundingClientRect();
  const size = { width, height };
  const places = [{ left, top }, above(anchor, left, size), beside(anchor, size)];
  let fewest = Infinity;
  for (const place of places) {
    if (!isInWindow(place, size)) continue;
    const count = countControls(new DOMRect(place.left, place.top, width, height));
    if (count >= fewest) continue;
    fewest = count;
    note.style.left = `${place.left}px`;
    note.style.top = `${place.top}px`;
    if (count === 0) return;
  }
}

interface Corner {
  left: number;
  top: number;
}

type Size = Pick<DOMRect, 'width' | 'height'>;

function above(anchor: Element, left: number, { height }: Size): Corner {
  return { left, top: anchor.getBoundingClientRect().top - gapPixels - height };
}

/** On the side where text begins: that is where the document is, and the room in the bar at the top. */
function beside(anchor: Element, { width, height }: Size): Corner {
  const { top, bottom } = anchor.getBoundingClientRect();
  const { left, right } = (anchor.closest('aside') ?? anchor).getBoundingClientRect();
  const isRightToLeft = getComputedStyle(anchor).direction === 'rtl';
  return {
    left: isRightToLeft ? right + gapPixels : left - gapPixels - width,
    // A note may be higher than the bar that it stands in.
    top: Math.max(marginPixels, (top + bottom - height) / 2),
  };
}

function isInWindow({ left, top }: Corner, { width, height }: Size): boolean {
  return (
    Math.min(left, top) >= marginPixels &&
    left + width <= innerWidth - marginPixels &&
    top + height <= visibleHeight() - marginPixels
  );
}

function countControls({ left, top, right, bottom }: DOMRect): number {
  const found = new Set<Element>();
  for (const y of probes(top, bottom))
    for (const x of probes(left, right)) {
      const control = document.elementFromPoint(x, y)?.closest(controls);
      if (control) found.add(control);
    }
  return found.size;
}

function probes(from: number, to: number): number[] {
  const steps = Math.ceil((to - from) / probePixels);
  return Array.from({ length: steps + 1 }, (_, index) => from + ((to - from) * index) / steps);
}
