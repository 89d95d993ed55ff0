import type { SKRSContext2D } from '@napi-rs/canvas';
import { getOrCreate } from '../shared/get-or-create';
import { boundsOf, middleOf, type Point, turn, withHeight } from '../shared/placement';
import { hull, type Rectangle } from '../shared/rectangle';
import type { Stretch } from '../shared/search';
import type { StyledText } from '../shared/styled-text';
import { page } from '../text/layout/page-size';
import { selectionArea } from '../text/layout/selection-area';
import { hiddenStyle } from '../text/layout/styles';
import { TextLayout } from '../text/layout/text-layout';
import { paintBetween } from '../text/text-painter';
import { drawnBounds, isLine } from './outline';
import type { Shape } from './presentation';
import { readShapeText } from './text-content';

/** Where a text stands in its shape. Layouts count from the corner of a page, and begin at its margin. */
export interface PlacedText {
  layout: TextLayout;
  /** Where the corner of that page would be on the slide, while the shape stands upright. */
  origin: Point;
}

/** So much higher than its text may a box be that still counts as filled. */
const looseness = 30;
/** Between a shape and the text in it. Texts without a shape fill their place. */
const padding = 180;
const ink = '#1f2328';
const fonts = { light: 'DejaVu Sans Light', regular: 'DejaVu Sans Condensed', bold: 'DejaVu Sans Condensed' };

export function takesText(shape: Shape): boolean {
  return !isLine(shape) && shape.kind !== 'slice' && shape.kind !== 'picture';
}

/** How the letters of a shape look that have no formats of their own. `slideColour` is that of the slide's texts. */
export function styleOfShape(shape: Shape, slideColour = ink): string {
  const { kind, color, size, weight, align } = shape;
  const ownWeight = weight ?? (kind === 'title' ? 'bold' : 'regular');
  return hiddenStyle({
    font: fonts[ownWeight],
    bold: ownWeight === 'bold',
    size: (size ?? (kind === 'title' ? 660 : 300)) / 20,
    color: color ?? slideColour,
    align: align ?? (isFree(shape) ? 'left' : 'center'),
    lineSpacing: 1.125,
  });
}

/** How wide its lines may be. */
export function columnWidthOf(shape: Shape): number {
  return Math.max(1, shape.width - 2 * insetOf(shape));
}

const known = new WeakMap<Shape, Map<string, PlacedText>>();

export function placeText(shape: Shape, slideColour?: string): PlacedText {
  const style = styleOfShape(shape, slideColour);
  const placed = getOrCreate(known, shape, () => new Map<string, PlacedText>());
  return getOrCreate(placed, style, () =>
    placeLayout(shape, layOut(shape, readShapeText(shape.text, style))),
  );
}

export function layOut(shape: Shape, whole: StyledText): TextLayout {
  return TextLayout.of(whole, columnWidthOf(shape));
}

function heightOf(layout: TextLayout): number {
  const last = layout.paragraphs.length - 1;
  return (layout.rowOf(last)?.bottom ?? layout.bottomOf(last)) - page.margin;
}

/** A text box has room for all that is written in it, and gives the room back that it took. */
export function fitToText(before: Shape, after: Shape): Shape {
  if (after.kind !== 'text' || after.placeholder) return after;
  const needed = heightOf(placeText(after).layout);
  const wasFilled = before.height <= heightOf(placeText(before).layout) + looseness;
  return needed > after.height || wasFilled ? withHeight(after, needed) : after;
}

export function placeLayout(shape: Shape, layout: TextLayout): PlacedText {
  const height = heightOf(layout);
  const top = isFree(shape) ? shape.y : shape.y + (shape.height - height) / 2;
  return { layout, origin: { x: shape.x + insetOf(shape) - page.margin, y: top - page.margin } };
}

/** A place in the layout, on the slide. */
export function toSlide(shape: Shape, { origin }: PlacedText, place: Rectangle): Rectangle {
  return boundsOf(shape, { ...place, x: place.x + origin.x, y: place.y + origin.y });
}

/** A point of the slide, in the layout. */
export function toLayout(shape: Shape, { origin }: PlacedText, point: Point): Point {
  const { x, y } = turn(point, middleOf(shape), -(shape.angle ?? 0));
  return { x: Math.round(x - origin.x), y: Math.round(y - origin.y) };
}

/** Where a piece of a shape's text is on the slide, with one rectangle for each line or block of lines. */
export function placesOfText(shape: Shape, { start, end }: Stretch, text = placeText(shape)): Rectangle[] {
  return selectionArea(text.layout, start, end).map((area) => toSlide(shape, text, area));
}

/** All that a shape may cover, text that has grown out of it included. */
export function paintedArea(shape: Shape): Rectangle {
  const drawn = drawnBounds(shape);
  if (!shape.text) return boundsOf(shape, drawn);
  const { layout, origin } = placeText(shape);
  const text = layout.paragraphs
    .flatMap((_paragraph, index) => layout.boxesOf(index))
    .map((box) => ({ ...box, x: box.x + origin.x, y: box.y + origin.y }));
  return boundsOf(shape, text.reduce<Rectangle>(hull, drawn));
}

/** Paints on a slide that is turned with the shape. */
export function paintText(context: SKRSContext2D, shape: Shape, slideColour?: string): void {
  if (!shape.text) return;
  const { layout, origin } = placeText(shape, slideColour);
  context.translate(origin.x, origin.y);
  paintBetween(context, layout, 0, layout.height);
}

function isFree({ kind }: Shape): boolean {
  return kind === 'text' || kind === 'title';
}

function insetOf(shape: Shape): number {
  return isFree(shape) ? 0 : padding;
}
