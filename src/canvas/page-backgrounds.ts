import type { PaintedDocument } from './painted-document';
import { partStride } from './stacked-parts';
import type { PaneFrame } from './zoom-frame';

/** White on the light ground around it would hardly be seen. */
const edgeColor = '#c3cad3';

/** Shows where the pages are until their tiles come: white ones of a text, outlined ones of stacked parts. */
export function drawPageBackgrounds(
  context: CanvasRenderingContext2D,
  layer: PaintedDocument,
  frame: PaneFrame,
): void {
  if (app.file.fileBasedView) drawPartOutlines(context, layer, frame);
  else if (layer._docType === 'text') drawTextPages(context, frame);
}

function drawTextPages(context: CanvasRenderingContext2D, { origin, scale, area }: PaneFrame): void {
  const { twipsToPixels, roundedDpiScale: line } = app;
  for (const [x, y, width, height] of app.file.prosel.pageRectangleList) {
    if ((y + height) * twipsToPixels <= area.min.y || y * twipsToPixels >= area.max.y) continue;
    const left = Math.round((x * twipsToPixels - origin.x) * scale);
    const top = Math.round((y * twipsToPixels - origin.y) * scale);
    const widthPixels = Math.round(width * twipsToPixels * scale);
    const heightPixels = Math.round(height * twipsToPixels * scale);
    // The edge lies around the page, where no tile covers it.
    context.fillStyle = edgeColor;
    context.fillRect(left - line, top - line, widthPixels + 2 * line, heightPixels + 2 * line);
    context.fillStyle = 'white';
    context.fillRect(left, top, widthPixels, heightPixels);
  }
}

function drawPartOutlines(
  context: CanvasRenderingContext2D,
  layer: PaintedDocument,
  { origin, scale, area }: PaneFrame,
): void {
  const stride = partStride(layer, layer._map.getZoom());
  if (stride <= 0) return;
  const width = (layer._partWidthTwips ?? 0) * app.twipsToPixels;
  const height = (layer._partHeightTwips ?? 0) * app.twipsToPixels;
  context.fillStyle = 'grey';
  context.strokeStyle = 'lightgrey';
  context.lineWidth = app.roundedDpiScale;
  context.font = `${40 * app.roundedDpiScale}px Arial`;
  const last = Math.min(layer._parts - 1, Math.ceil(area.max.y / stride));
  for (let part = Math.max(0, Math.floor(area.min.y / stride)); part <= last; part += 1) {
    const left = -origin.x * scale;
    const top = (part * stride - origin.y) * scale;
    context.strokeRect(
      Math.round(left),
      Math.round(top),
      Math.round(width * scale),
      Math.round(height * scale),
    );
    context.fillText(
      String(part + 1),
      Math.round(left + (width * scale) / 2),
      Math.round(top + (height * scale) / 2),
      0.4 * width * scale,
    );
  }
}
