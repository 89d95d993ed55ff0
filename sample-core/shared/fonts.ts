import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { entryOf } from './entry-of';

const fontsFolder = join(
  dirname(createRequire(import.meta.url).resolve('dejavu-fonts-ttf/package.json')),
  'ttf',
);

/** The files of each font: regular, bold, italic, and both. */
const fonts: Record<string, [string, string, string, string]> = {
  'DejaVu Sans': ['DejaVuSans', 'DejaVuSans-Bold', 'DejaVuSans-Oblique', 'DejaVuSans-BoldOblique'],
  'DejaVu Sans Condensed': withStyles('DejaVuSansCondensed', 'Oblique'),
  // There is no light one in bold or italic.
  'DejaVu Sans Light': [
    'DejaVuSans-ExtraLight',
    'DejaVuSans',
    'DejaVuSans-Oblique',
    'DejaVuSans-BoldOblique',
  ],
  'DejaVu Sans Mono': withStyles('DejaVuSansMono', 'Oblique'),
  'DejaVu Serif': withStyles('DejaVuSerif', 'Italic'),
  'DejaVu Serif Condensed': withStyles('DejaVuSerifCondensed', 'Italic'),
};

export const fontNames = Object.keys(fonts);

/** Pages expect a list of sizes with each font, but don't read it. */
export const fontChoices = Object.fromEntries(fontNames.map((name) => [name, ['12']]));

function withStyles(file: string, italic: string): [string, string, string, string] {
  return [file, `${file}-Bold`, `${file}-${italic}`, `${file}-Bold${italic}`];
}

for (const file of new Set(Object.values(fonts).flat()))
  GlobalFonts.registerFromPath(join(fontsFolder, `${file}.ttf`), file);

/** The font families for a canvas. */
export function familiesOf(font: string, isBold: boolean, isItalic: boolean): string {
  const file = (entryOf(fonts, font) ?? fonts['DejaVu Sans']!)[Number(isBold) + 2 * Number(isItalic)];
  // The sans-serif ones have letters that the others lack.
  return `"${file}", "${isBold ? 'DejaVuSans-Bold' : 'DejaVuSans'}"`;
}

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

/** A canvas draws a tab as one narrow blank, and some marks that nobody is to see as a box. */
export function drawnText(text: string): string {
  return text.replaceAll('\t', '      ').replace(/[\u00ad\u200b\u200e\u200f\u2060]/g, '');
}
