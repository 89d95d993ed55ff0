import { isDeepStrictEqual } from 'node:util';
import { withoutGaps } from '../shared/records';
import { mergeComments } from './comment-merging';
import { idOf, indexOfId, withIdentityOf } from './identities';
import type { Shape, Slide, SlideComment } from './presentation';
import type { ShapeText } from './text-content';
import { mergeTexts } from './writing/text-merging';

/** Where something lies in its list. What lies before it tells the place even after others have changed the list. */
interface Spot {
  index: number;
  behind?: string;
}

/** A slide, or a shape of the slide with that id, comes, goes, or moves to another place in its list. */
export interface PlaceStep {
  kind: 'place';
  slide?: string;
  item: Slide | Shape;
  from?: Spot;
  to?: Spot;
}

type Fields = Record<string, unknown>;

/** Some fields of a slide or of one of its shapes are different. */
export interface ChangeStep {
  kind: 'change';
  slide: string;
  shape?: string;
  before: Fields;
  after: Fields;
  /** Where in the text somebody wrote. The texts alone do not tell which "o" of "boo" is the new one. */
  textStart?: number;
}

export type Step = PlaceStep | ChangeStep;
type Slides = readonly Slide[];

/** These belong together: a shape that someone else has moved since stays where it is. */
const placementFields = ['x', 'y', 'width', 'height', 'angle', 'points'];

export function spotAt(items: readonly object[], index: number): Spot {
  const before = items[index - 1];
  return { index, behind: before && idOf(before) };
}

export function reverse(step: Step): Step {
  return step.kind === 'place'
    ? { ...step, from: step.to, to: step.from }
    : { ...step, before: step.after, after: step.before };
}

/** What is different between two states of an item; undefined when nothing is. */
export function changedFields(
  before: object,
  after: object,
): Pick<ChangeStep, 'before' | 'after'> | undefined {
  const [old, now] = [before as Fields, after as Fields];
  const names = [...new Set([...Object.keys(old), ...Object.keys(now)])].filter(
    (name) => !isDeepStrictEqual(old[name], now[name]),
  );
  return names.length > 0 ? { before: pick(old, names), after: pick(now, names) } : undefined;
}

/** Gives what could be done of a step, with the slides after it; undefined when others have left nothing to do. */
export function carryOut(slides: Slides, step: Step): { slides: Slides; done: Step } | undefined {
  return step.kind === 'place' ? place(slides, step) : change(slides, step);
}

function place(slides: Slides, step: PlaceStep): { slides: Slides; done: PlaceStep } | undefined {
  const part = indexOfId(slides, step.slide);
  const slide = slides[part];
  if (step.slide !== undefined && !slide) return undefined;
  const items: readonly (Slide | Shape)[] = slide ? slide.shapes : slides;
  const index = indexOfId(items, idOf(step.item));
  if (index < 0 === Boolean(step.from)) return undefined;
  const item = items[index] ?? step.item;
  const others = items.filter((_other, number) => number !== index);
  // There is no presentation without slides.
  if (!slide && others.length === 0 && !step.to) return undefined;
  const done = { ...step, item, from: step.from && spotAt(items, index) };
  const placed = step.to ? others.toSpliced(indexOf(others, step.to), 0, item) : others;
  if (!slide) return { slides: placed as Slide[], done };
  const changed = withIdentityOf(slide, { ...slide, shapes: placed as Shape[] });
  return { slides: slides.with(part, changed), done };
}

function indexOf(items: readonly object[], { index, behind }: Spot): number {
  if (index === 0) return 0;
  return indexOfId(items, behind) + 1 || Math.min(index, items.length);
}

function change(slides: Slides, given: ChangeStep): { slides: Slides; done: ChangeStep } | undefined {
  const part = indexOfId(slides, given.slide);
  const slide = slides[part];
  const index = indexOfId(slide?.shapes ?? [], given.shape);
  const item = given.shape === undefined ? slide : slide?.shapes[index];
  if (!slide || !item) return undefined;
  const step = 'comments' in given.after ? mergeSlideComments(given, item) : mergeText(given, item);
  const isAsBefore = (name: string): boolean =>
    isDeepStrictEqual((item as unknown as Fields)[name], step.before[name]);
  const names = Object.keys(step.after);
  const isPlaceTaken = names.some((name) => placementFields.includes(name) && !isAsBefore(name));
  const free = names.filter((name) => isAsBefore(name) && !(isPlaceTaken && placementFields.includes(name)));
  if (free.length === 0) return undefined;
  const done = { ...step, before: pick(step.before, free), after: pick(step.after, free) };
  const changed = withIdentityOf(item, withoutGaps({ ...item, ...done.after }));
  if (item === slide) return { slides: slides.with(part, changed as Slide), done };
  const shapes = slide.shapes.with(index, changed as Shape);
  return { slides: slides.with(part, withIdentityOf(slide, { ...slide, shapes })), done };
}

/** Several people can write in one text, and each undoes only what he wrote. */
function mergeText(step: ChangeStep, item: Slide | Shape): ChangeStep {
  const now = 'text' in item ? item.text : undefined;
  if (!('text' in step.after) || now === undefined || isDeepStrictEqual(now, step.before.text)) return step;
  const [before, after] = [step.before.text ?? '', step.after.text ?? ''] as ShapeText[];
  const text = mergeTexts(before!, after!, now);
  if (text === undefined) return step;
  return { ...step, before: { ...step.before, text: now }, after: { ...step.after, text } };
}

/** The same for the comments of a slide. */
function mergeSlideComments(step: ChangeStep, item: Slide | Shape): ChangeStep {
  const now = 'comments' in item ? item.comments : undefined;
  const comments = mergeComments(
    (step.before.comments ?? []) as SlideComment[],
    (step.after.comments ?? []) as SlideComment[],
    now ?? [],
  );
  if (!comments) return step;
  return { ...step, before: { ...step.before, comments: now }, after: { ...step.after, comments } };
}

function pick(fields: Fields, names: string[]): Fields {
  return Object.fromEntries(names.map((name) => [name, fields[name]]));
}
