import type { DocumentMap } from '../../map/map';

/** Phones are asked how they are held, since the keyboard on the screen makes their window low. */
export function isPortrait(): boolean {
  const held = mode.isMobile() ? globalThis.screen.orientation?.type : undefined;
  return held ? held.startsWith('portrait') : innerHeight > innerWidth;
}

export type Axis = 'x' | 'y';

/** Which way the strip goes. */
export function stripAxis(): Axis {
  return mode.isMobile() && isPortrait() ? 'x' : 'y';
}

/** A stretch of the screen, along the strip. */
export interface Stretch {
  start: number;
  end: number;
}

export function stretchOf(element: Element, axis: Axis): Stretch {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return axis === 'x' ? { start: left, end: right } : { start: top, end: bottom };
}

/** On phones that are held upright, the strip is below the document, and else beside it. */
export function followOrientation(map: DocumentMap, onTurn: () => void, signal: AbortSignal): void {
  let wasPortrait: boolean | undefined;
  const place = (): void => {
    const isUpright = isPortrait();
    if (isUpright === wasPortrait) return;
    wasPortrait = isUpright;
    for (const id of ['presentation-controls-wrapper', 'document-container', 'slide-sorter']) {
      const classes = document.getElementById(id)?.classList;
      classes?.toggle('portrait', isUpright);
      classes?.toggle('landscape', !isUpright);
    }
    if (mode.isMobile()) placeStrip(isUpright);
    onTurn();
    map.invalidateSize();
  };
  window.addEventListener('resize', place, { signal });
  place();
}

function placeStrip(isBelow: boolean): void {
  const strip = document.getElementById('presentation-controls-wrapper');
  const row = document.getElementById('main-document-content');
  if (!strip || !row) return;
  if (isBelow) row.after(strip);
  else row.prepend(strip);
  document.getElementById('mobile-edit-button')?.classList.toggle('portrait', isBelow);
}
