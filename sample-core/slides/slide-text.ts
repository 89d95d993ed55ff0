import { Ruler } from '../shared/fonts';
import { hull, type Rectangle } from '../shared/rectangle';
import type { Stretch } from '../shared/search';
import { drawnBounds } from './outline';
import { boundsOf } from './placement';
import type { Shape } from './presentation';

/** A line of a shape's text. Its place is that on the slide while the shape stands upright. */
export interface TextLine extends Rectangle {
  text: string;
  /** Where it begins in the text of the shape. */
  start: number;
  baseline: number;
}

const families = {
  light: '"DejaVuSans-ExtraLight", "DejaVuSans"',
  regular: '"DejaVuSansCondensed", "DejaVuSans"',
  bold: '"DejaVuSansCondensed-Bold", "DejaVuSans-Bold"',
};

/** Letters grow evenly, so measures of one size do for all. */
const measuredSize = 1000;
const rulers = {
  light: new Ruler(`${measuredSize}px ${families.light}`),
  regular: new Ruler(`${measuredSize}px ${families.regular}`),
  bold: new Ruler(`${measuredSize}px ${families.bold}`),
};

const lineHeight = 1.35;
/** Between a shape and the text in it. Texts without a shape fill their place. */
const padding = 180;

export function fontOf(shape: Shape): string {
  return `${sizeOf(shape)}px ${families[weightOf(shape)]}`;
}

export function layOutText(shape: Shape): TextLine[] {
  if (!shape.text) return [];
  const isFree = shape.kind === 'text' || shape.kind === 'title';
  const inset = isFree ? 0 : padding;
  const width = shape.width - 2 * inset;
  const height = sizeOf(shape) * lineHeight;
  const lines = breakText(shape, width);
  const top = isFree ? shape.y : shape.y + (shape.height - lines.length * height) / 2;
  const share = { left: 0, center: 0.5, right: 1 }[shape.align ?? (isFree ? 'left' : 'center')];
  return lines.map(({ text, start }, index) => {
    const textWidth = measure(shape, text);
    return {
      text,
      start,
      x: shape.x + inset + (width - textWidth) * share,
      y: top + index * height,
      width: textWidth,
      height,
      baseline: top + index * height + sizeOf(shape) * 1.02,
    };
  });
}

/** Where a piece of a shape's text is on the slide, with one rectangle for each line. */
export function placesOfText(shape: Shape, { start, end }: Stretch): Rectangle[] {
  return layOutText(shape)
    .map((line) => {
      const before = line.text.slice(0, Math.max(0, start - line.start));
      const piece = line.text.slice(before.length, Math.max(0, end - line.start));
      return { ...line, x: line.x + measure(shape, before), width: measure(shape, piece) };
    })
    .filter(({ width }) => width > 0)
    .map((piece) => boundsOf(shape, piece));
}

/** All that a shape may cover, text that has grown out of it included. */
export function paintedArea(shape: Shape): Rectangle {
  return boundsOf(shape, layOutText(shape).reduce<Rectangle>(hull, drawnBounds(shape)));
}

function breakText(shape: Shape, width: number): { text: string; start: number }[] {
  const lines: { text: string; start: number }[] = [];
  let paragraphStart = 0;
  for (const paragraph of (shape.text ?? '').split('\n')) {
    let start = 0;
    for (const { 0: word, index } of paragraph.matchAll(/\S+\s*/g)) {
      if (index === start || measure(shape, paragraph.slice(start, index) + word.trimEnd()) <= width)
        continue;
      lines.push({ text: paragraph.slice(start, index).trimEnd(), start: paragraphStart + start });
      start = index;
    }
    lines.push({ text: paragraph.slice(start), start: paragraphStart + start });
    paragraphStart += paragraph.length + 1;
  }
  return lines;
}

function measure(shape: Shape, text: string): number {
  return (rulers[weightOf(shape)].measure(text) * sizeOf(shape)) / measuredSize;
}

function sizeOf({ kind, size }: Shape): number {
  return size ?? (kind === 'title' ? 660 : 300);
}

function weightOf({ kind, weight }: Shape): NonNullable<Shape['weight']> {
  return weight ?? (kind === 'title' ? 'bold' : 'regular');
}
