import { Bounds, type Point } from '../base/geometry';
import type { TileLevel } from './tile-levels';
import type { PaneFrame } from './zoom-frame';

/** Where a piece of the document goes in the section. Whole pixels, so that neighbours meet without a seam. */
function place({ min, max }: Bounds, { origin, scale }: PaneFrame): Bounds {
  const toSection = (corner: Point): Point => corner.subtract(origin)._multiplyBy(scale)._round();
  return new Bounds(toSection(min), toSection(max));
}

/**
 * Draws a pane with what we have, each level only where those before it have left gaps. Tiles can be transparent, so
 * what lies below one would show through.
 */
export function drawLevels(
  context: CanvasRenderingContext2D,
  frame: PaneFrame,
  levels: readonly TileLevel[],
  neededPixels: number,
): void {
  const paneRectangle = place(frame.area, frame).toRectangle();
  context.save();
  context.beginPath();
  context.rect(...paneRectangle);
  context.clip();
  for (const [i, level] of levels.entries()) {
    const gaps = new Path2D();
    gaps.rect(...paneRectangle);
    for (const { tile, height, place: area } of level.tiles) {
      const rectangle = place(area, frame).toRectangle();
      tile.draw(context, { x: 0, y: 0, width: app.tile.size.pixels[0], height }, ...rectangle);
      gaps.rect(...rectangle);
    }
    // A pixel of tolerance for what rounding loses at the edges.
    if (i === levels.length - 1 || level.coveredPixels > neededPixels - 1) break;
    context.clip(gaps, 'evenodd');
  }
  context.restore();
}
