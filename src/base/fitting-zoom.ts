import { Simple, type Point } from './geometry';

/** The zoom level that shows a document at 100 %. */
export const fullSizeZoom = 10;
const lowestZoom = 0.1;

/**
 * The level at which a document is as wide as its view, or seen as a whole. Both are told in twips, and what the view shows is
 * that at level `fromZoom`.
 */
export function findFittingZoom(
  view: Point,
  document: Point,
  { isWhole = false, fromZoom = fullSizeZoom } = {},
): number {
  const across = view.x / document.x;
  const scale = isWhole ? Math.min(across, view.y / document.y) : across;
  const fitting = fromZoom + Math.log(scale) / Math.log(Simple.scale(1));
  const zoom = Math.max(lowestZoom, Math.min(fullSizeZoom, fitting));
  return zoom > 1 ? Math.floor(zoom) : zoom;
}
