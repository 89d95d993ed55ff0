import { createCanvas } from '@napi-rs/canvas';
import { StyledText } from './styled-text';
import { page, type Rectangle, type TextLayout } from './text-layout';
import { drawnText, fonts, measureText, textStyle } from './text-style';

/** Paints a piece of the document into an image of the given size. What lies between pages stays transparent. */
export function paintTile(
  layout: TextLayout,
  area: Rectangle,
  widthPixels: number,
  heightPixels: number,
): Promise<Buffer> {
  const canvas = createCanvas(widthPixels, heightPixels);
  const context = canvas.getContext('2d');
  context.scale(widthPixels / area.width, heightPixels / area.height);
  context.translate(-area.x, -area.y);

  context.fillStyle = 'white';
  for (const { x, y, width, height } of layout.pages) context.fillRect(x, y, width, height);

  context.fillStyle = textStyle.colour;
  for (const line of layout.linesBetween(area.y, area.y + area.height)) {
    let x = page.margin;
    for (const { text, isBold } of line.content.runs) {
      context.font = isBold ? fonts.bold : fonts.regular;
      context.fillText(drawnText(text), x, line.top + textStyle.baseline);
      x += measureText(StyledText.of(text, isBold));
    }
  }
  // Encoding takes longer than painting, and this way it takes other threads.
  return canvas.encode('png');
}
