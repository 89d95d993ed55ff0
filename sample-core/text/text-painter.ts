import { createCanvas } from '@napi-rs/canvas';
import { drawnText } from '../shared/fonts';
import { StyledText } from '../shared/styled-text';
import type { Tile } from '../shared/tile';
import { page, type TextLayout } from './text-layout';
import { fonts, measureText, textStyle } from './text-style';

/** Paints a piece of the document. What lies between pages stays transparent. */
export function paintText(layout: TextLayout, tile: Tile): Promise<Buffer> {
  const { x: left, y: top, widthTwips, heightTwips, widthPixels, heightPixels } = tile;
  const canvas = createCanvas(widthPixels, heightPixels);
  const context = canvas.getContext('2d');
  context.scale(widthPixels / widthTwips, heightPixels / heightTwips);
  context.translate(-left, -top);

  context.fillStyle = 'white';
  for (const { x, y, width, height } of layout.pagesBetween(top, top + heightTwips))
    context.fillRect(x, y, width, height);

  context.fillStyle = textStyle.colour;
  for (const line of layout.linesBetween(top, top + heightTwips)) {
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
