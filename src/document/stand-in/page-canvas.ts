import type { Point, Rectangle } from '../../base/geometry';
import type { Map } from '../../map/map';
import { tilePixels, type Picture } from './tiles';
import { cssPixelsPerTwip } from './units';
import type { ZoomFrame } from './zoom-animation';

export interface Highlight {
  areas: Rectangle[];
  color: string;
}

export interface PageContent {
  pages: Rectangle[];
  highlights: Highlight[];
  picturesIn(area: Rectangle): Picture[];
}

/** The canvas behind everything else in the map's element. It paints whatever part of the pages is in sight. */
export class PageCanvas {
  readonly element = document.createElement('canvas');
  private readonly context = this.element.getContext('2d');

  constructor(private readonly map: Map) {
    this.element.className = 'page-canvas';
    map.getContainer().append(this.element);
  }

  /** Paints the map's view, or a frame between two views. */
  paint({ pages, highlights, picturesIn }: PageContent, frame: ZoomFrame | undefined): void {
    const { map, context } = this;
    if (!context) return;
    this.fitElement();
    const { width, height } = this.element;
    // Pixels of the display from here on.
    const scale = cssPixelsPerTwip(frame?.zoom ?? map.getZoom()) * app.dpiScale;
    const corner = frame ? cornerOf(frame, map) : map.getPixelBoundsCore().min;
    const left = Math.round(corner.x);
    const top = Math.round(corner.y);

    context.clearRect(0, 0, width, height);
    const outline = (areas: Rectangle[]): Path2D => {
      const path = new Path2D();
      for (const [x, y, w, h] of areas) {
        const startX = Math.round(x * scale) - left;
        const startY = Math.round(y * scale) - top;
        path.rect(
          startX,
          startY,
          Math.round((x + w) * scale) - left - startX,
          Math.round((y + h) * scale) - top - startY,
        );
      }
      return path;
    };
    const paper = outline(pages);
    context.strokeStyle = 'rgb(0 0 0 / 20%)';
    context.lineWidth = 2;
    context.stroke(paper);
    context.fillStyle = '#fff';
    context.fill(paper);

    context.save();
    context.clip(paper);
    const area: Rectangle = [left / scale, top / scale, width / scale, height / scale];
    for (const { image, side, x, y } of picturesIn(area)) {
      const across = spanOf(x, side, scale, left);
      const down = spanOf(y, side, scale, top);
      context.drawImage(image, across.start, down.start, across.length, down.length);
    }
    context.restore();
    for (const { areas, color } of highlights) {
      context.fillStyle = color;
      context.fill(outline(areas));
    }
  }

  remove(): void {
    this.element.remove();
  }

  /** Only right before painting, since a new size clears the canvas. */
  private fitElement(): void {
    const { x, y } = this.map.getSize();
    const width = Math.round(x * app.dpiScale);
    const height = Math.round(y * app.dpiScale);
    if (this.element.width === width && this.element.height === height) return;
    Object.assign(this.element, { width, height });
    this.element.style.width = `${x}px`;
    this.element.style.height = `${y}px`;
  }
}

function cornerOf({ center, zoom }: ZoomFrame, map: Map): Point {
  const halfSize = map.getSize()._divideBy(2);
  return map.project(center, zoom)._subtract(halfSize)._multiplyBy(app.dpiScale);
}

/**
 * Where a tile goes along one axis. Its side is a whole number of twips and so never exactly as many pixels as its
 * picture. To stay sharp, pictures of the right size keep it and stand edge to edge from the corner of the view on.
 */
function spanOf(
  position: number,
  side: number,
  scale: number,
  corner: number,
): { start: number; length: number } {
  const isSharp = Math.abs(side * scale - tilePixels) < 0.5;
  if (isSharp) {
    const first = Math.floor(corner / scale / side) * side;
    const start = Math.round(first * scale) - corner + ((position - first) / side) * tilePixels;
    return { start, length: tilePixels };
  }
  const start = Math.round(position * scale) - corner;
  return { start, length: Math.round((position + side) * scale) - corner - start };
}
