import { checkRecord, isColour, isNumber, isOneOf, isPositive, isRecord, isText } from '../shared/checks';
import { isComment, type StoredComment } from '../shared/comments';
import { readPictures, withPictures } from '../shared/pictures';
import type { Placement } from '../shared/placement';
import type { Size } from '../shared/rectangle';
import { newPlaceholders } from './layouts';
import { isShapeText, plainTextOf, type ShapeText } from './text-content';

/** In twips, as all lengths here. A file may have another size. */
export const slideSize: Size = { width: 14_400, height: 8_100 };

export const kinds = [
  'title',
  'text',
  'rectangle',
  'ellipse',
  'triangle',
  'bubble',
  'polygon',
  'line',
  'connector',
  'slice',
  'figure',
  'picture',
] as const;
export const weights = ['light', 'regular', 'bold'] as const;
export const arrowPlaces = ['end', 'both'] as const;
export const ways = ['curve', 'lines'] as const;
export const placeholders = ['title', 'subtitle', 'content'] as const;
export const alignments = ['left', 'center', 'right'] as const;

/** Of a shape's rectangle: 0, 0 is its upper left corner and 1, 1 the lower right one. */
export type Fraction = readonly [x: number, y: number];

/** The later ones of a slide lie over the earlier ones. Files may hold more than this, and it stays as it is. */
export interface Shape extends Placement {
  kind: (typeof kinds)[number];
  /** Colours are written like "#0f6cbd", or "#0f6cbd80" when something shines through. */
  fill?: string;
  /** A layout's box for text. While it is empty, it says what to do. */
  placeholder?: (typeof placeholders)[number];
  /** What a figure shows, such as "symbolshapes_heart". Pages offer them by these names. */
  figure?: string;
  /** The name of what a picture shows. */
  picture?: string;
  /** The radius of a rectangle's corners. */
  corner?: number;
  /** The corners of a polygon, and the ends of a line or connector. */
  points?: readonly Fraction[];
  /** How thick a line or connector is, which has the colour of its fill. */
  thickness?: number;
  arrows?: (typeof arrowPlaces)[number];
  /** How a connector gets around the corner, unless at a right angle. */
  way?: (typeof ways)[number];
  /** Where a connector turns, as a part of its way. */
  bend?: number;
  /** What a speech bubble points at. */
  tip?: Fraction;
  /** The slice of a pie, which fills the rectangle: from where to where, clockwise from 0 up to a full turn of 1. */
  from?: number;
  to?: number;
  /** How far the slice is pulled out, from 0 to 1. */
  offset?: number;
  text?: ShapeText;
  /** Of the letters. */
  size?: number;
  weight?: (typeof weights)[number];
  align?: (typeof alignments)[number];
  color?: string;
}

/** On a slide, each one stands for itself: an answer is a comment beside the one that it answers. */
export interface SlideComment extends StoredComment {
  x: number;
  y: number;
}

export interface Slide {
  background?: string;
  /** The name of a picture that covers the background. */
  backgroundPicture?: string;
  /** The colour of texts that have none of their own. */
  color?: string;
  /** The number of the layout that it was made from. */
  layout?: number;
  shapes: readonly Shape[];
  comments?: readonly SlideComment[];
}

/** Drawings are the same, with pages for slides. */
export interface Presentation {
  size?: Size;
  slides: readonly Slide[];
}

/** Fails for a file that is no presentation, and tells what is wrong with it. An empty one is where a talk begins. */
export function readPresentation(json: string): Presentation {
  if (!json.trim()) return { slides: [{ layout: 0, shapes: newPlaceholders(0) }] };
  const { pictures, ...presentation } = readRecord(JSON.parse(json));
  readPictures({ pictures });
  const { slides, size } = presentation;
  if (!Array.isArray(slides) || slides.length === 0) throw new Error('There are no slides.');
  if (size !== undefined) checkRecord(size, 'size', { width: isPositive, height: isPositive });
  for (const [index, slide] of slides.entries()) checkSlide(slide, `slide ${index + 1}`);
  return presentation as unknown as Presentation;
}

export function writePresentation(presentation: Presentation): string {
  return withPictures(`${JSON.stringify(presentation, null, 2)}\n`);
}

function readRecord(file: unknown): Record<string, unknown> {
  return isRecord(file) ? file : {};
}

export function titleOfSlide({ shapes }: Slide): string {
  return plainTextOf(shapes.find(({ kind }) => kind === 'title')?.text).replaceAll('\n', ' ');
}

const isFraction = (value: unknown): boolean =>
  Array.isArray(value) && value.length === 2 && value.every(isNumber);
const isSlideComment = (value: unknown): boolean =>
  isComment(value) && [(value as SlideComment).x, (value as SlideComment).y].every(isNumber);
const slideChecks = {
  background: isColour,
  backgroundPicture: isText,
  color: isColour,
  layout: isNumber,
  shapes: Array.isArray,
  comments: (value: unknown) => Array.isArray(value) && value.every(isSlideComment),
};

const shapeChecks = {
  kind: isOneOf(kinds),
  x: isNumber,
  y: isNumber,
  width: isPositive,
  height: isPositive,
  angle: isNumber,
  fill: isColour,
  placeholder: isOneOf(placeholders),
  figure: isText,
  picture: isText,
  corner: isPositive,
  points: (value: unknown) => Array.isArray(value) && value.length > 1 && value.every(isFraction),
  thickness: isPositive,
  arrows: isOneOf(arrowPlaces),
  way: isOneOf(ways),
  bend: isNumber,
  tip: isFraction,
  from: isNumber,
  to: isNumber,
  offset: isNumber,
  text: isShapeText,
  size: isPositive,
  weight: isOneOf(weights),
  align: isOneOf(alignments),
  color: isColour,
};

function checkSlide(slide: unknown, place: string): void {
  const { shapes } = checkRecord(slide, place, slideChecks, ['shapes']);
  for (const [index, shape] of (shapes as unknown[]).entries())
    checkRecord(shape, `shape ${index + 1} of ${place}`, shapeChecks, ['kind', 'x', 'y', 'width', 'height']);
}
