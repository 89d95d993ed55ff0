import { visibleHeight } from '../base/visible-height';

/** Where something floats: at an element, or at a point in client pixels. */
export type Place = Element | { x: number; y: number };

/** `beside` goes to the side that text runs to, as submenus do, with the first entry in line with the place. */
export type Side = 'below' | 'beside';

export const gapPixels = 4;
export const marginPixels = 8;

/**
 * Puts a fixed element at a place, and where there is no room for it at the other side of that. It never leaves the
 * window. The rules of its sheet must not limit its height: that is set to what there is room for.
 */
export function placeAt(element: HTMLElement, at: Place, side: Side = 'below'): void {
  element.style.maxHeight = '';
  const { width, height } = element.getBoundingClientRect();
  const { direction, paddingTop } = getComputedStyle(element);
  const isRightToLeft = direction === 'rtl';
  const target = at instanceof Element ? at.getBoundingClientRect() : new DOMRect(at.x, at.y);
  const windowHeight = visibleHeight();
  const lastLeft = innerWidth - width - marginPixels;

  let left = isRightToLeft ? target.right - width : target.left;
  let { top } = target;
  let room = windowHeight - 2 * marginPixels;
  if (side === 'beside') {
    const [before, after] = [target.left - width, target.right];
    const fits = isRightToLeft ? before >= marginPixels : after <= lastLeft;
    left = isRightToLeft === fits ? before : after;
    top -= element.clientTop + parseFloat(paddingTop);
  } else if (at instanceof Element) {
    const above = target.top - gapPixels - marginPixels;
    const below = windowHeight - target.bottom - gapPixels - marginPixels;
    const goesAbove = height > below && above > below;
    room = goesAbove ? above : below;
    top = goesAbove ? target.top - gapPixels - Math.min(height, room) : target.bottom + gapPixels;
  }
  element.style.left = `${Math.max(marginPixels, Math.min(left, lastLeft))}px`;
  const lastTop = windowHeight - Math.min(height, room) - marginPixels;
  element.style.top = `${Math.max(marginPixels, Math.min(top, lastTop))}px`;
  element.style.maxHeight = `${Math.max(room, 0)}px`;
}
