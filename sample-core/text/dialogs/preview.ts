/*
 * Draws the first line of a text into a picture and puts it into a drawing area. The layout
 * measures in twips and the picture in pixels, so the canvas is scaled before it is moved, and all
 * that follows is in twips.
 */
import { drawPicture } from '../../shared/dialogs/picture';
import type { Widget } from '../../shared/dialogs/widgets';
import { twipsPerPixel } from '../../shared/rectangle';
import type { StyledText } from '../../shared/styled-text';
import { page } from '../layout/page-size';
import { placeIn, TextLayout } from '../layout/text-layout';
import { paintBetween } from '../text-painter';

const width = 460;
const height = 96;
const margin = 160;

/** A picture of a text, which begins with the line feed of its paragraph. */
export function describePreview(whole: StyledText): Widget {
  const layout = TextLayout.of(whole);
  const [line] = layout.linesOf(0);
  if (!line) return { type: 'drawingarea', id: 'preview' };
  const textWidth = placeIn(line, line.content.length) - line.x;
  // Centres the text, but never begins left of margin, so a long one runs out on the right.
  const left = Math.max(margin, (width * twipsPerPixel - textWidth) / 2);
  const image = drawPicture(width, height, (context) => {
    context.fillStyle = '#f4f6f8';
    context.fillRect(0, 0, width, height);
    context.scale(1 / twipsPerPixel, 1 / twipsPerPixel);
    context.translate(left - line.x, (height * twipsPerPixel - line.height) / 2 - line.top);
    paintBetween(context, layout, page.margin, page.margin + height * twipsPerPixel);
  });
  return { type: 'drawingarea', id: 'preview', text: 'Preview', image };
}
