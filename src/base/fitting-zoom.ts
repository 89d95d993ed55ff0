import { Simple } from './geometry';

/** The zoom level that shows a document at 100 %. */
export const fullSizeZoom = 10;
const lowestZoom = 0.1;

/** The level at which a document fits into its view, which shows `scale` times its width at level `fromZoom`. */
export function findFittingZoom(scale: number, fromZoom = fullSizeZoom): number {
  const fitting = fromZoom + Math.log(scale) / Math.log(Simple.scale(1));
  const zoom = Math.max(lowestZoom, Math.min(fullSizeZoom, fitting));
  return zoom > 1 ? Math.floor(zoom) : zoom;
}
