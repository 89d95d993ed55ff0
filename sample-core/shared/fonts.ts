import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

const fontsFolder = join(
  dirname(createRequire(import.meta.url).resolve('dejavu-fonts-ttf/package.json')),
  'ttf',
);
// The sans-serif ones have letters that the others lack.
const names = [
  'DejaVuSerifCondensed',
  'DejaVuSerifCondensed-Bold',
  'DejaVuSans',
  'DejaVuSans-Bold',
  'DejaVuSans-ExtraLight',
  'DejaVuSansCondensed',
  'DejaVuSansCondensed-Bold',
];
for (const name of names) GlobalFonts.registerFromPath(join(fontsFolder, `${name}.ttf`), name);

/** Measures texts of one font. It remembers the short ones, since most words come again. */
export class Ruler {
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

/** A canvas draws a tab as one narrow blank. */
export function drawnText(text: string): string {
  return text.replaceAll('\t', '      ');
}
