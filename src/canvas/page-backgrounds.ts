/*
 * Paints what stands in for tiles: page edges, white pages, numbered part outlines and small
 * pictures of slides. The kind of document decides which of these apply. Rectangles in twips
 * become whole canvas pixels through the origin and scale of the pane's frame, so everything here
 * keeps its place during a zoom as well. Callers pass in what is already covered, so that white is
 * filled just in the gaps.
 */
import type { Rectangle } from '../base/geometry';
import type { PaintedDocument } from './painted-document';
import { partStride } from './stacked-parts';
import { findUncovered } from './uncovered';
import type { PaneFrame } from './zoom-frame';

/** White on the light ground around it would hardly be seen. */
export const edgeColor = '#c3cad3';

/** Shows where pages and slides end. Until tiles come, those of a text are white, and stacked parts have numbers. */
export function drawPageBackgrounds(
  context: CanvasRenderingContext2D,
  layer: PaintedDocument,
  frame: PaneFrame,
  covered: readonly Rectangle[] = [],
): void {
  // The file based view goes first, whatever the type of the document. Outside of it, a
  // spreadsheet gets nothing.
  if (app.file.fileBasedView) drawPartOutlines(context, layer, frame);
  else if (layer.docType === 'text') drawTextPages(context, frame, covered);
  else if (!layer.isSpreadsheet()) drawEdge(context, frame, [0, 0, ...app.file.size.twips]);
}

/** What there is of slides until their tiles come. */
export function drawSmallSlides(
  context: CanvasRenderingContext2D,
  layer: PaintedDocument,
  frame: PaneFrame,
): void {
  if (!layer.smallPictureOf) return;
  // Outside the file based view, the selected slide starts at the document's origin and takes up
  // its whole size.
  const slides = app.file.fileBasedView
    ? stackedPartsIn(layer, frame)
    : [{ part: layer.selectedPart, place: placeOf(frame, [0, 0, ...app.file.size.twips]) }];
  for (const { part, place } of slides) {
    const picture = layer.smallPictureOf(part);
    if (picture) context.drawImage(picture, ...place);
  }
}

function drawTextPages(
  context: CanvasRenderingContext2D,
  frame: PaneFrame,
  covered: readonly Rectangle[],
): void {
  context.fillStyle = 'white';
  for (const page of pagesInView(frame))
    for (const piece of findUncovered(drawEdge(context, frame, page), covered)) context.fillRect(...piece);
}

/** Where on the canvas something white lies below the tiles. */
export function findWhitePages(layer: PaintedDocument, frame: PaneFrame): Rectangle[] {
  // These conditions mirror the branch of `drawPageBackgrounds` that fills pages with white.
  // Change both together, or the answer no longer matches what was painted.
  if (layer.docType !== 'text' || app.file.fileBasedView) return [];
  return pagesInView(frame).map((page) => placeOf(frame, page));
}

function pagesInView({ area }: PaneFrame): Rectangle[] {
  const { twipsToPixels } = app;
  // Compares heights alone, so a page that is out of sight sideways is kept. One that merely
  // touches the pane's upper or lower border is not.
  return app.file.prosel.pageRectangleList.filter(
    ([, y, , height]) => (y + height) * twipsToPixels > area.min.y && y * twipsToPixels < area.max.y,
  );
}

/** The edge lies around the page, where no tile covers it. Returns where the page itself is on the canvas. */
function drawEdge(context: CanvasRenderingContext2D, frame: PaneFrame, page: Readonly<Rectangle>): Rectangle {
  const { roundedDpiScale: line } = app;
  const place = placeOf(frame, page);
  context.strokeStyle = edgeColor;
  context.lineWidth = line;
  // A stroke is centred on its path, so the path runs half a line outside the page. With a line of
  // 2, a page from 10 to 110 gets a path from 9 to 111, which paints 8 to 10 and 110 to 112.
  context.strokeRect(place[0] - line / 2, place[1] - line / 2, place[2] + line, place[3] + line);
  return place;
}

function placeOf({ origin, scale }: PaneFrame, [x, y, width, height]: Readonly<Rectangle>): Rectangle {
  const { twipsToPixels } = app;
  return [
    Math.round((x * twipsToPixels - origin.x) * scale),
    Math.round((y * twipsToPixels - origin.y) * scale),
    Math.round(width * twipsToPixels * scale),
    Math.round(height * twipsToPixels * scale),
  ];
}

function drawPartOutlines(context: CanvasRenderingContext2D, layer: PaintedDocument, frame: PaneFrame): void {
  context.fillStyle = 'grey';
  context.strokeStyle = 'lightgrey';
  context.lineWidth = app.roundedDpiScale;
  context.font = `${40 * app.roundedDpiScale}px Arial`;
  for (const { part, place } of stackedPartsIn(layer, frame)) {
    const [left, top, width, height] = place;
    context.strokeRect(...place);
    context.fillText(
      String(part + 1),
      Math.round(left + width / 2),
      Math.round(top + height / 2),
      0.4 * width,
    );
  }
}

function stackedPartsIn(
  layer: PaintedDocument,
  { origin, scale, area }: PaneFrame,
): { part: number; place: Rectangle }[] {
  const stride = partStride(layer, layer.map.getZoom());
  // The stride is a divisor below, so without one there are no parts to place.
  if (stride <= 0) return [];
  const width = Math.round((layer.partWidthTwips ?? 0) * app.twipsToPixels * scale);
  const height = Math.round((layer.partHeightTwips ?? 0) * app.twipsToPixels * scale);
  const first = Math.max(0, Math.floor(area.min.y / stride));
  // With a stride of 1000 and a pane from 1500 to 2500, this gives parts 1 to 3. Part 3 starts at
  // 3000, already out of sight, which costs one needless outline at most.
  const last = Math.min(layer.partCount - 1, Math.ceil(area.max.y / stride));
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => {
    const part = first + index;
    const top = Math.round((part * stride - origin.y) * scale);
    return { part, place: [Math.round(-origin.x * scale), top, width, height] };
  });
}
