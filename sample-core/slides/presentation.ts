import type { StoredComment } from '../shared/comments';
import { readPictures, withPictures } from '../shared/pictures';
import type { Placement } from '../shared/placement';
import type { Size } from '../shared/rectangle';
import { newPlaceholders } from './layouts';
import { plainTextOf, type ShapeText } from './text-content';

/** In twips, as all lengths here. A file may have another size. */
export const slideSize: Size = { width: 14_400, height: 8_100 };

type Kind =
  | 'title'
  | 'text'
  | 'rectangle'
  | 'ellipse'
  | 'triangle'
  | 'bubble'
  | 'polygon'
  | 'line'
  | 'connector'
  | 'slice'
  | 'figure'
  | 'picture';

/** Of a shape's rectangle: 0, 0 is its upper left corner and 1, 1 the lower right one. */
export type Fraction = readonly [x: number, y: number];

/** The later ones of a slide lie over the earlier ones. Files may hold more than this, and it stays as it is. */
export interface Shape extends Placement {
  kind: Kind;
  /** Colours are written like "#0f6cbd", or "#0f6cbd80" when something shines through. */
  fill?: string;
  /** A layout's box for text. While it is empty, it says what to do. */
  placeholder?: 'title' | 'subtitle' | 'content';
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
  /** Of what a line is made, unless it has no gaps. */
  dashes?: 'dashes' | 'dots';
  arrows?: 'end' | 'both';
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
  weight?: 'light' | 'regular' | 'bold';
  align?: 'left' | 'center' | 'right';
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

/** An empty file is where a talk begins. */
export function readPresentation(json: string): Presentation {
  if (!json.trim()) return { slides: [{ layout: 0, shapes: newPlaceholders(0) }] };
  const { pictures, ...presentation } = JSON.parse(json) as Presentation & { pictures?: object };
  readPictures({ pictures });
  if (!presentation.slides?.length) throw new Error('There are no slides.');
  return presentation;
}

export function writePresentation(presentation: Presentation): string {
  return withPictures(`${JSON.stringify(presentation, null, 2)}\n`);
}

export function titleOfSlide({ shapes }: Slide): string {
  return plainTextOf(shapes.find(({ kind }) => kind === 'title')?.text).replaceAll('\n', ' ');
}
