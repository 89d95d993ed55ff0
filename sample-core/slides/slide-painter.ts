/*
 * Paints slides onto a canvas and single shapes into SVG. A slide is painted from its background
 * upwards, shape by shape in the order of the list, so later shapes cover earlier ones. Both ways
 * meet in drawShape, which turns the canvas, paints a picture, a figure or an outline, and puts
 * the text on top. Pictures in SVG go another way and are embedded as a small preview. The helpers
 * for outlines add to the current path, and their caller begins it and fills or strokes it.
 */
import { createCanvas, type SKRSContext2D, SvgExportFlag } from '@napi-rs/canvas';
import { translate } from '../shared/dialogs/translation';
import { coverWithPicture, drawPicture, previewOfPicture } from '../shared/pictures';
import { middleOf, type Point } from '../shared/placement';
import type { Size } from '../shared/rectangle';
import { drawFigure } from './figures';
import { cornersOf, frameOf, isLine, thicknessOf, tipOf } from './outline';
import { type Shape, type Slide, slideSize } from './presentation';
import { paintText } from './slide-text';
import { isEmpty } from './text-content';

interface Surroundings {
  size?: Size;
  /** With a language, empty boxes say in it what they are for. */
  language?: string;
}

export function drawSlide(
  context: SKRSContext2D,
  slide: Slide,
  { size = slideSize, language }: Surroundings = {},
): void {
  // The clip cuts off what sticks out of the slide. It leaves the path in place, so the fill below
  // paints the same rectangle, and it stays on the context after the return.
  context.beginPath();
  context.rect(0, 0, size.width, size.height);
  context.clip();
  context.fillStyle = slide.background ?? '#ffffff';
  context.fill();
  if (slide.backgroundPicture) coverWithPicture(context, slide.backgroundPicture, { x: 0, y: 0, ...size });
  // An empty placeholder gets a frame and a prompt if there is a language. Otherwise it is painted
  // without text, but with its fill.
  for (const shape of slide.shapes) {
    if (!shape.placeholder || !isEmpty(shape)) drawShape(context, shape, slide.color);
    else if (language !== undefined) {
      drawFrame(context, shape);
      drawShape(context, withPrompt(shape, language, slide.color), slide.color);
    } else drawShape(context, { ...shape, text: undefined });
  }
}

function withPrompt(shape: Shape, language: string, textColour = '#1f2328'): Shape {
  const prompt = translate(language, shape.kind === 'title' ? 'Click to add a title' : 'Click to add text');
  // Text in parts keeps the looks of its first part, so the prompt appears as typed text would.
  const text = typeof shape.text === 'object' ? [{ ...shape.text[0], text: prompt }] : prompt;
  // Seven characters are "#rrggbb". Cutting there drops an opacity the colour may have, before 90
  // makes it a little more than half opaque: #1f2328 becomes #1f232890.
  return { ...shape, text, color: `${(shape.color ?? textColour).slice(0, 7)}90` };
}

function drawFrame(context: SKRSContext2D, shape: Shape): void {
  context.save();
  turnWith(context, shape);
  context.strokeStyle = '#80889280';
  context.lineWidth = 15;
  context.setLineDash([90, 75]);
  context.strokeRect(shape.x, shape.y, shape.width, shape.height);
  context.restore();
}

/**
 * Turns about the middle of the shape, so callers go on drawing with its unturned coordinates.
 * They must save the context before and restore it after, or the next shape would be turned as
 * well.
 */
function turnWith(context: SKRSContext2D, shape: Shape): void {
  const { x, y } = middleOf(shape);
  context.translate(x, y);
  // A canvas turns clockwise.
  context.rotate((-(shape.angle ?? 0) * Math.PI) / 180);
  context.translate(-x, -y);
}

/** The preview that follows the pointer while the shape is dragged. */
export function writeSvg(shape: Shape, textColour?: string): string {
  if (shape.picture) return writePictureSvg(shape, shape.picture);
  // A turned shape sticks out of its own rectangle, so the canvas takes the size of the upright
  // frame.
  const { x, y, width, height } = frameOf(shape);
  // Letters become outlines, so the page needs none of the fonts.
  const canvas = createCanvas(width, height, SvgExportFlag.ConvertTextToPaths);
  const context = canvas.getContext('2d');
  // Brings the corner of the frame to the corner of the canvas.
  context.translate(-x, -y);
  drawShape(context, shape, textColour);
  // An empty drawing has no closing tag.
  const [drawing = ''] = /<svg.*>/s.exec(canvas.getContent().toString()) ?? [];
  // Without it, the drawing would not grow with its frame.
  return drawing.replace('<svg', `<svg viewBox="0 0 ${width} ${height}"`);
}

/** A photo would take too long on its way to the page, and again each time it is selected. */
function writePictureSvg(shape: Shape, picture: string): string {
  // The image keeps its unturned size and is turned about the middle that it shares with the
  // frame. A shape of 400 by 200 turned by 90 has a frame of 200 by 400, so the image lies at x =
  // -100, y = 100 and turns about 100 200.
  const { x, y, width, height } = frameOf(shape);
  const middle = `${width / 2} ${height / 2}`;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">` +
    `<image x="${shape.x - x}" y="${shape.y - y}" width="${shape.width}" height="${shape.height}"` +
    ` transform="rotate(${-(shape.angle ?? 0)} ${middle})" preserveAspectRatio="none"` +
    ` href="${previewOfPicture(picture)}"/></svg>`
  );
}

function drawShape(context: SKRSContext2D, shape: Shape, textColour?: string): void {
  context.save();
  turnWith(context, shape);
  // The first case that fits wins: a picture hides a fill, and a shape with neither shows its text
  // alone.
  if (shape.picture) drawPicture(context, shape.picture, shape);
  else if (shape.fill && shape.kind === 'figure') drawFigure(context, shape, shape.fill);
  else if (shape.fill) {
    context.fillStyle = shape.fill;
    context.beginPath();
    trace(context, shape);
    if (isLine(shape)) {
      context.strokeStyle = shape.fill;
      context.lineWidth = thicknessOf(shape);
      context.lineJoin = 'round';
      context.lineCap = 'round';
      context.setLineDash(dashesOf(shape));
      context.stroke();
      // The arrows are stroked with the same colour and thickness, but must not be dashed.
      context.setLineDash([]);
      if (shape.arrows) drawArrows(context, shape);
    } else context.fill();
  }
  // Painted before the restore, so the text turns with the shape.
  paintText(context, shape, textColour);
  context.restore();
}

/** The round ends of each make it longer by the thickness of the line. */
function dashesOf(shape: Shape): number[] {
  // With a thickness of 50, dots are strokes of length 0 that the round ends make 50 wide, with 50
  // free between them. Dashes of 150 look 200 long, with gaps of 100. An empty list gives a solid
  // line.
  const thickness = thicknessOf(shape);
  if (shape.dashes === 'dots') return [0, 2 * thickness];
  return shape.dashes === 'dashes' ? [3 * thickness, 3 * thickness] : [];
}

function trace(context: SKRSContext2D, shape: Shape): void {
  const { kind, x, y, width, height, corner = 0 } = shape;
  // Shapes with corners of their own are traced by these, whatever their kind. A line stays open,
  // or a stroke would lead from its end back to its start.
  const corners = cornersOf(shape);
  if (corners) traceCorners(context, corners, !isLine(shape));
  else if (kind === 'ellipse') {
    context.ellipse(x + width / 2, y + height / 2, width / 2, height / 2, 0, 0, 2 * Math.PI);
  } else if (kind === 'triangle') {
    context.moveTo(x + width / 2, y);
    context.lineTo(x + width, y + height);
    context.lineTo(x, y + height);
    context.closePath();
  } else {
    // Also for kinds not named above. With a corner of 0 it is a plain rectangle.
    context.roundRect(x, y, width, height, corner);
    if (kind === 'bubble') traceTip(context, shape);
  }
}

/**
 * Starts with moveTo, so several calls can add separate pieces to one path, as drawArrows does.
 */
function traceCorners(context: SKRSContext2D, corners: Point[], isClosed: boolean): void {
  for (const [index, { x, y }] of corners.entries())
    if (index === 0) context.moveTo(x, y);
    else context.lineTo(x, y);
  if (isClosed) context.closePath();
}

function drawArrows(context: SKRSContext2D, shape: Shape): void {
  const corners = cornersOf(shape) ?? [];
  // Each pair runs from the neighbouring corner to the tip. For corners A, B, C that is B to C,
  // and with arrows at both ends also B to A.
  const tips = [corners.slice(-2), ...(shape.arrows === 'both' ? [corners.slice(0, 2).toReversed()] : [])];
  const length = 150 + 2 * thicknessOf(shape);
  context.beginPath();
  for (const [from, tip] of tips) {
    // Fewer than two corners give no direction.
    if (!from || !tip) continue;
    const angle = Math.atan2(tip.y - from.y, tip.x - from.x);
    // The wings go back from the tip, half a radian to each side. A line to the right ending at
    // (1000, 0) with a thickness of 50 has wings 250 long, ending near (781, 120) and (781, -120).
    const wings = [-0.5, 0.5].map((turn) => ({
      x: tip.x - length * Math.cos(angle + turn),
      y: tip.y - length * Math.sin(angle + turn),
    }));
    traceCorners(context, [wings[0]!, tip, wings[1]!], false);
  }
  context.stroke();
}

/** From the middle of the bubble, where it is as wide as it gets, to what the bubble points at. */
function traceTip(context: SKRSContext2D, shape: Shape): void {
  const tip = tipOf(shape);
  const middle = middleOf(shape);
  // The 1 prevents a division by zero when the tip lies in the middle.
  const way = Math.hypot(tip.x - middle.x, tip.y - middle.y) || 1;
  const halfWidth = Math.min(shape.width, shape.height) / 5;
  // At right angles to the way to the tip. A bubble of 1000 by 500 has a half width of 100. With
  // its middle at (500, 250) and its tip at (500, 850), across is (-100, 0), and the corners are
  // (600, 250), the tip and (400, 250).
  const across = {
    x: (-(tip.y - middle.y) / way) * halfWidth,
    y: ((tip.x - middle.x) / way) * halfWidth,
  };
  // Clockwise like the bubble itself, or there would be a hole where the two meet.
  const corners = [
    { x: middle.x - across.x, y: middle.y - across.y },
    tip,
    { x: middle.x + across.x, y: middle.y + across.y },
  ];
  traceCorners(context, corners, true);
}
