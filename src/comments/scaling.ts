import type { DocumentMap } from '../map/map';

/** On tablets the boxes grow and shrink with the document, but less. */
export function boxScaleAt(map: DocumentMap): number {
  const scale = map.getZoomScale(map.getZoom(), map.options.zoom);
  if (scale < 0.4) return 0.4;
  if (scale < 0.6) return 0.6 - (0.6 - scale) / 2;
  if (scale < 0.8) return 0.8;
  if (scale <= 2) return 1;
  return Math.min(1.5, 1 + (scale - 1) / 10);
}
