import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import type { StyledText } from './styled-text';

/** In twips. */
export const textStyle = { size: 230, lineHeight: 360, baseline: 255, colour: '#1f2328' };

export const fontName = 'DejaVu Serif Condensed';

const fontsFolder = join(
  dirname(createRequire(import.meta.url).resolve('dejavu-fonts-ttf/package.json')),
  'ttf',
);
// The sans-serif ones have letters that the others lack.
for (const name of ['DejaVuSerifCondensed', 'DejaVuSerifCondensed-Bold', 'DejaVuSans', 'DejaVuSans-Bold'])
  GlobalFonts.registerFromPath(join(fontsFolder, `${name}.ttf`), name);

/** One pixel of these fonts is one twip, so that measures hold at every zoom. */
export const fonts = {
  regular: `${textStyle.size}px "DejaVuSerifCondensed", "DejaVuSans"`,
  bold: `${textStyle.size}px "DejaVuSerifCondensed-Bold", "DejaVuSans-Bold"`,
};

/** Measures texts of one font. It remembers the short ones, since most words come again. */
class Ruler {
  private readonly context = createCanvas(1, 1).getContext('2d');
  private readonly widths = new Map<string, number>();

  constructor(font: string) {
    this.context.font = font;
  }

  measure(text: string): number {
    const known = this.widths.get(text);
    if (known !== undefined) return known;
    const { width } = this.context.measureText(drawnText(text));
    if (this.widths.size > 50_000) this.widths.clear();
    if (text.length < 32) this.widths.set(text, width);
    return width;
  }
}

const rulers = { regular: new Ruler(fonts.regular), bold: new Ruler(fonts.bold) };

export function measureText(text: StyledText): number {
  let width = 0;
  for (const run of text.runs) width += rulers[run.isBold ? 'bold' : 'regular'].measure(run.text);
  return width;
}

/** A canvas draws a tab as one narrow blank. */
export function drawnText(text: string): string {
  return text.replaceAll('\t', '      ');
}
