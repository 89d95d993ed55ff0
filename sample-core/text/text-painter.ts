import { createCanvas } from '@napi-rs/canvas';
import { page, type Rectangle, type TextLayout } from './text-layout';
import { drawnText, font, textStyle } from './text-style';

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

  context.font = font;
  context.fillStyle = textStyle.colour;
  for (const line of layout.linesBetween(area.y, area.y + area.height)) {
    context.fillText(drawnText(line.text), page.margin, line.top + textStyle.baseline);
  }
  // Encoding takes longer than painting, and this way it takes other threads.
  return canvas.encode('png');
}
