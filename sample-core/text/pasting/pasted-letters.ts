import { createCanvas } from '@napi-rs/canvas';
import { largestSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import type { LetterFormat, ParagraphFormat } from '../../shared/format';
import { getOrCreate } from '../../shared/get-or-create';
import { paragraphLookOf } from '../layout/looks';

/** What an element says of its looks, by the names of CSS. */
export type Styles = ReadonlyMap<string, string>;

export interface PastedLetters extends LetterFormat {
  /** Of the text around, in points. Pages have sizes of their own, so only what differs from it counts. */
  textSize: number;
}

const typewriter = 'DejaVu Sans Mono';

const bold: LetterFormat = { bold: true };
const italic: LetterFormat = { italic: true };
const underlined: LetterFormat = { underline: 'single' };
const struck: LetterFormat = { strikeout: true };
const code: LetterFormat = { font: typewriter };

/** How elements look by themselves. */
const elementLooks = new Map<string, LetterFormat>(
  Object.entries({
    ...{ b: bold, strong: bold, th: bold },
    ...{ i: italic, em: italic, cite: italic, dfn: italic, var: italic },
    ...{ u: underlined, ins: underlined, s: struck, strike: struck, del: struck },
    ...{ code, kbd: code, samp: code, tt: code },
    sup: { script: 'super' },
    sub: { script: 'sub' },
    mark: { highlight: '#ffff00' },
  }),
);

/** How letters look inside of an element, among those around it. */
export function enterElement(
  around: PastedLetters,
  tag: string,
  styles: Styles,
  isBlock: boolean,
): PastedLetters {
  const letters = { ...around, ...elementLooks.get(tag) };
  applyShape(letters, styles, isBlock);
  const font = styles.get('font-family');
  if (font && font !== 'inherit') letters.font = fontLike(font);
  const color = styles.get('color');
  if (color && color !== 'inherit') letters.color = colorOnPaper(color);

  // Browsers write the look of the whole page onto the outermost elements of what is copied.
  const isPageLook = styles.has('orphans');
  const size = readSize(valueOf(styles, 'font-size'), around.size ?? around.textSize);
  if (size && (isBlock || isPageLook)) Object.assign(letters, { textSize: size, size: undefined });
  else if (size) letters.size = size === letters.textSize ? undefined : size;

  const ground = styles.get('background-color') ?? styles.get('background');
  if (ground && !isBlock) {
    const highlight = colorOnPaper(ground);
    if (brightnessOf(highlight) < 250 && !(isPageLook && brightnessOf(highlight) < 60))
      letters.highlight = highlight;
  }
  return letters;
}

function applyShape(letters: LetterFormat, styles: Styles, isBlock: boolean): void {
  // Usual letters are those of the style: only a piece of a paragraph can be less than it.
  const usual = isBlock ? undefined : false;
  const weight = valueOf(styles, 'font-weight');
  if (/^(bold|[6-9]00)/.test(weight)) letters.bold = true;
  else if (/^(normal|lighter|[1-5]00)$/.test(weight)) letters.bold = usual;
  const slant = valueOf(styles, 'font-style');
  if (/^(italic|oblique)/.test(slant)) letters.italic = true;
  else if (slant === 'normal') letters.italic = usual;

  const lines = `${valueOf(styles, 'text-decoration')} ${valueOf(styles, 'text-decoration-line')}`;
  const isDouble = /double/.test(lines + valueOf(styles, 'text-decoration-style'));
  if (lines.includes('underline')) letters.underline = isDouble ? 'double' : 'single';
  if (lines.includes('line-through')) letters.strikeout = true;
  if (lines.includes('overline')) letters.overline = true;
  const rise = /^(super|sub)$/.exec(valueOf(styles, 'vertical-align'))?.[1];
  if (rise) letters.script = rise === 'super' ? 'super' : 'sub';
}

function valueOf(styles: Styles, name: string): string {
  return styles.get(name) ?? '';
}

/** A paragraph may have thousands of pieces. */
const usualLooks = new WeakMap<ParagraphFormat, ReadonlyMap<string, unknown>>();

/** Only what the paragraph does not say already. Links look as links do here. */
export function letterFormatIn(
  { textSize: _textSize, ...pasted }: PastedLetters,
  paragraph: ParagraphFormat,
): LetterFormat {
  const letters: LetterFormat = pasted;
  if (letters.link) Object.assign(letters, { color: undefined, underline: undefined });
  else if (isInk(letters)) letters.color = undefined;
  const usual = getOrCreate(usualLooks, paragraph, () => {
    const look: object = paragraphLookOf(paragraph);
    return new Map(Object.entries(look));
  });
  return Object.fromEntries(
    Object.entries(letters).filter(([name, value]) => value !== undefined && value !== usual.get(name)),
  );
}

function fontLike(families: string): string | undefined {
  const [first = ''] = families.split(',');
  const name = first.replace(/["']/g, '').trim().toLowerCase();
  const known = fontNames.find((font) => font.toLowerCase() === name);
  return known ?? (/\bmonospace$/i.test(families) ? typewriter : undefined);
}

const pointsByUnit: Record<string, number> = { pt: 1, px: 0.75, rem: 12 };

/** In half points, as one chooses them here. */
function readSize(size: string, aroundPoints: number): number | undefined {
  const [, number = '', unit = ''] = /^([\d.]+)(pt|px|rem|em|%)$/.exec(size) ?? [];
  const points = Number(number) * (pointsByUnit[unit] ?? (unit === '%' ? aroundPoints / 100 : aroundPoints));
  const rounded = Math.round(points * 2) / 2;
  return rounded > 0 ? Math.min(rounded, largestSize) : undefined;
}

const canvas = createCanvas(1, 1).getContext('2d');

/** Pages say the same few colours again and again. */
const knownColors = new Map<string, string>();

export function colorOnPaper(color: string): string {
  if (knownColors.size > 1000) knownColors.clear();
  return getOrCreate(knownColors, color, () => paintColor(color));
}

/** There are a dozen ways to write a colour, and the canvas knows them all. What is none stays white. */
function paintColor(color: string): string {
  for (const layer of ['#ffffff', color]) {
    canvas.fillStyle = layer;
    canvas.fillRect(0, 0, 1, 1);
  }
  const [red = 0, green = 0, blue = 0] = canvas.getImageData(0, 0, 1, 1).data;
  return `#${((red << 16) | (green << 8) | blue).toString(16).padStart(6, '0')}`;
}

function channelsOf(color: string): [red: number, green: number, blue: number] {
  const number = Number.parseInt(color.slice(1), 16);
  return [number >> 16, (number >> 8) & 255, number & 255];
}

function brightnessOf(color: string): number {
  const [red, green, blue] = channelsOf(color);
  return red * 0.3 + green * 0.59 + blue * 0.11;
}

/**
 * Pages write in almost black, or in almost white on a dark ground. That is no colour that somebody gave to a word, and
 * our own ink takes its place wherever one can read it.
 */
function isInk({ color, highlight = '#ffffff' }: LetterFormat): boolean {
  if (!color || brightnessOf(highlight) < 145) return false;
  const channels = channelsOf(color);
  const [lowest, highest] = [Math.min(...channels), Math.max(...channels)];
  return highest < 100 || (lowest > 150 && highest - lowest < 60);
}
