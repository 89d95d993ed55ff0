import type { PathOptions } from '../svg/path';

/** How a line around the selected shape looks. One that runs along the pixels is as sharp as they are. */
export function thinLine(isAlongPixels: boolean): Partial<PathOptions> {
  return {
    className: isAlongPixels ? 'shape-line sharp' : 'shape-line',
    // Half a pixel of the display would make some lines thicker than others.
    weight: Math.max(1, Math.floor(devicePixelRatio)) / devicePixelRatio,
    fill: false,
    interactive: false,
  };
}
