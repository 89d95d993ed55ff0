/*
 * Paints the part of a laid-out text that lies between two heights onto a canvas. `paintText`
 * fills the pages white for one tile and then leaves the rest to `paintBetween`, which can also be
 * called alone, without spelling marks. That one goes over the paragraphs twice: first for grounds
 * and table borders, then for list marks, letters and mistakes. Coordinates are those of the
 * layout, and the context's transform turns them into pixels. All painters share one context, so a
 * setting that is not reset affects what is painted next.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { drawnText } from '../shared/fonts';
import { drawPicture } from '../shared/pictures';
import type { Rectangle } from '../shared/rectangle';
import { paintTile, type Tile } from '../shared/tile';
import type { SpellChecker } from './commands/spelling';
import { type Look, lookOf, type Pen, penOf } from './layout/looks';
import type { TableRow } from './layout/page-flow';
import { borderWidth, pageAt, textBottom, textTop } from './layout/page-size';
import { isPicture } from './layout/paragraph';
import { styleOf } from './layout/styles';
import { blanksIn, type Line, placeIn, type TextLayout } from './layout/text-layout';

/** Paints a piece of the document. What lies between pages stays transparent. */
export function paintText(layout: TextLayout, tile: Tile, spelling: SpellChecker): Promise<Buffer> {
  const bottom = tile.y + tile.heightTwips;
  return paintTile(tile, (context) => {
    for (const page of layout.pagesBetween(tile.y, bottom)) fill(context, 'white', page);
    paintBetween(context, layout, tile.y, bottom, spelling);
  });
}

export function paintBetween(
  context: SKRSContext2D,
  layout: TextLayout,
  top: number,
  bottom: number,
  spelling?: SpellChecker,
): void {
  const [first, last] = layout.paragraphsBetween(top, bottom);
  // The grounds of all paragraphs come before any letters; in a single pass, the ground of one
  // paragraph could cover letters of another that reach into it. Both loops include `last`.
  for (let index = first; index <= last; index += 1) paintGround(context, layout, index);
  for (let index = first; index <= last; index += 1) {
    paintListMark(context, layout, index);
    for (const line of layout.linesOf(index)) {
      // A line that only touches the range is left out: with a range from 1000 to 2000, one that
      // ends at 1000 or begins at 2000 is not painted.
      if (line.top >= bottom || line.top + line.height <= top) continue;
      paintLine(context, line);
      if (spelling) markMistakes(context, line, spelling);
    }
  }
}

/** What lies behind the letters: the colours of a style, and the borders of a table. */
function paintGround(context: SKRSContext2D, layout: TextLayout, index: number): void {
  const row = layout.rowOf(index);
  // The row belongs to all paragraphs in its cells, so only its first one paints the borders, and
  // they are painted once.
  if (row?.first === index) paintBorders(context, row);
  const { edge, ground } = styleOf(layout.paragraphs[index]!.format);
  if (!edge && !ground) return;
  // A paragraph can have several boxes, and each gets its ground and its edge. The edge comes
  // second, or the ground would cover it.
  for (const { x, y, width, height } of layout.boxesOf(index)) {
    if (ground) fill(context, ground, { x, y, width, height });
    if (edge) fill(context, edge, { x: x + 160, y, width: 45, height });
  }
}

function paintBorders(context: SKRSContext2D, { edges, top, bottom }: TableRow): void {
  // Whole pixels are sharp, and the line between two rows is painted with each of them.
  const pixelsPerTwip = context.getTransform().a;
  // Rounds to the nearest whole pixel but stays in twips: at 15 twips to the pixel, 100 is 6.67
  // pixels, which becomes 7 and so 105.
  const snap = (twips: number): number => Math.round(twips * pixelsPerTwip) / pixelsPerTwip;
  // At a small scale the width would round to 0 and the border would vanish, so it is at least one
  // pixel.
  const thickness = Math.max(1 / pixelsPerTwip, snap(borderWidth));
  const left = snap(edges[0]!);
  const right = snap(edges.at(-1)!);
  // A row that runs over several pages gets a closed frame on each of them, cut to the part of the
  // page that holds text.
  for (let pageIndex = pageAt(top); pageIndex <= pageAt(bottom); pageIndex += 1) {
    const y = snap(Math.max(top, textTop(pageIndex)));
    const end = snap(Math.min(bottom, textBottom(pageIndex)));
    // The right border begins at `right` and reaches one thickness further, so the horizontal
    // lines must be that much longer to fill the corner.
    for (const line of [y, end])
      fill(context, borderColor, { x: left, y: line, width: right - left + thickness, height: thickness });
    for (const edge of edges)
      fill(context, borderColor, { x: snap(edge), y, width: thickness, height: end - y });
  }
}

const borderColor = '#b9c2cc';
/** Behind the fields of a form. */
const fieldColor = '#e6ebf2';

function paintListMark(context: SKRSContext2D, layout: TextLayout, index: number): void {
  const mark = layout.listMarkOf(index);
  // Only the first line carries the mark.
  const [line] = layout.linesOf(index);
  if (!mark || !line) return;
  const { format } = line.paragraph;
  // It looks like the first letter, but never like a link.
  const {
    link: _link,
    choices: _choices,
    ...letters
  } = line.content.length > 0 ? line.content.formatAt(0) : format;
  // The overrides stand behind the spread so that they win: the mark keeps font and colour of the
  // letters but gets no highlight, underline or strikeout.
  const look = lookOf({ ...letters, highlight: 'none', underline: 'none', strikeout: false }, format);
  const pen = penOf(look);
  // The mark ends half a letter size before the line. With the line at 1000, a mark 100 wide and
  // letters of size 240, it begins at 780.
  drawLetters(context, mark, look, pen, line.x - pen.measure(mark) - pen.size * 0.5, line.baseline);
}

function paintLine(context: SKRSContext2D, line: Line): void {
  // Moves right by the width of each piece, so every piece begins where the one before it ended.
  let { x } = line;
  const { paragraph } = line;
  // Widens the blanks as the canvas draws them; the widths below must add the same stretch, or
  // later pieces would not follow on.
  context.wordSpacing = `${line.stretch}px`;
  for (const { text, format } of paragraph.piecesOf(line.content)) {
    if (isPicture(text, format)) {
      // Each character of such a piece stands for one picture, so a text of two characters draws
      // it twice, side by side, standing on the baseline.
      const size = paragraph.sizeOfPicture(format.picture);
      for (let count = 0; count < text.length; count += 1, x += size.width)
        drawPicture(context, format.picture.name, { x, y: line.baseline - size.height, ...size });
      continue;
    }
    const look = lookOf(format, paragraph.format);
    const pen = penOf(look);
    // With a stretch of 10, a piece with three blanks is 30 wider. Highlight and strokes use this
    // width too, so they cover the widened blanks.
    const width = paragraph.widthOfPiece(text, format, x - line.columnX) + line.stretch * blanksIn(text);
    // A highlight of its own goes before the colour of a form field.
    const ground = look.highlight === 'none' && look.choices.length > 0 ? fieldColor : look.highlight;
    if (ground !== 'none') fill(context, ground, { x, y: line.top, width, height: line.height });
    drawLetters(context, text, look, pen, x, line.baseline);
    // `above` counts upwards from the baseline in letter sizes. At size 200 and without a rise,
    // -0.1 puts the underline 20 below it, 11 thick.
    for (const { above, thickness } of strokesOf(look))
      fill(context, look.color, {
        x,
        y: line.baseline - pen.rise - above * pen.size,
        width,
        height: thickness * pen.size,
      });
    x += width;
  }
  // The context is used on for list marks and other lines, which would otherwise be spaced like
  // this one.
  context.wordSpacing = '0px';
}

function drawLetters(
  context: SKRSContext2D,
  text: string,
  { color }: Look,
  { font, rise }: Pen,
  x: number,
  baseline: number,
): void {
  context.fillStyle = color;
  context.font = font;
  // Heights grow downwards, so a positive rise lifts the letters.
  context.fillText(drawnText(text), x, baseline - rise);
}

/** The lines under, through and over letters, in sizes of these. */
function strokesOf({ underline, strikeout, overline }: Look): { above: number; thickness: number }[] {
  // A double underline meets both of the first two conditions and gets a second stroke below the
  // first.
  return [
    ...(underline === 'none' ? [] : [{ above: -0.1, thickness: 0.055 }]),
    ...(underline === 'double' ? [{ above: -0.2, thickness: 0.055 }] : []),
    ...(strikeout ? [{ above: 0.3, thickness: 0.055 }] : []),
    ...(overline ? [{ above: 0.9, thickness: 0.055 }] : []),
  ];
}

function fill(context: SKRSContext2D, color: string, { x, y, width, height }: Rectangle): void {
  context.fillStyle = color;
  context.fillRect(x, y, width, height);
}

function markMistakes(context: SKRSContext2D, line: Line, spelling: SpellChecker): void {
  for (const { start, end } of spelling.mistakesIn(line.content)) {
    const look = lookOf(line.content.formatAt(start), line.paragraph.format);
    // The language of the mistake's first letter decides, and any that begins with "en" counts,
    // such as "en-US" and "en-GB".
    if (!look.language.startsWith('en')) continue;
    const right = placeIn(line, end);
    const y = line.baseline + 45;
    context.strokeStyle = '#d13438';
    context.lineWidth = 14;
    context.beginPath();
    // Draws a zigzag between 30 and 60 below the baseline, beginning at its lower side. From 1000
    // to 1100 it has points at 1000, 1035 and 1070. The first `lineTo` on an empty path only sets
    // the starting point.
    for (let x = placeIn(line, start), isUp = false; x < right; x += 35, isUp = !isUp)
      context.lineTo(x, isUp ? y - 15 : y + 15);
    context.stroke();
  }
}
