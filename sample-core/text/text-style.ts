import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

/** In twips. */
export const textStyle = { size: 230, lineHeight: 360, baseline: 255, colour: '#1f2328' };

export const fontName = 'DejaVu Serif Condensed';

const fontsFolder = join(
  dirname(createRequire(import.meta.url).resolve('dejavu-fonts-ttf/package.json')),
  'ttf',
);
GlobalFonts.registerFromPath(join(fontsFolder, 'DejaVuSerifCondensed.ttf'), fontName);
// It has letters that the first one lacks.
GlobalFonts.registerFromPath(join(fontsFolder, 'DejaVuSans.ttf'), 'DejaVu Sans');

/** One pixel of this font is one twip, so that measures hold at every zoom. */
export const font = `${textStyle.size}px "${fontName}", "DejaVu Sans"`;

const ruler = createCanvas(1, 1).getContext('2d');
ruler.font = font;

export function measureText(text: string): number {
  return ruler.measureText(drawnText(text)).width;
}

/** A canvas draws a tab as one narrow blank. */
export function drawnText(text: string): string {
  return text.replaceAll('\t', '      ');
}
