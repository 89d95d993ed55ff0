/*
 * Compares the slides before and after a change, for one view at a time. One half finds the area
 * of each slide that must be painted again, the other moves the selection, the search result and
 * the current slide to where they are now. Both match slides and shapes by identity, since
 * positions shift when something is inserted or removed.
 */
import { hull, type Rectangle, type Size } from '../shared/rectangle';
import { idOf, indexOfId } from './identities';
import type { Shape, Slide } from './presentation';
import type { ShapePlace } from './presentation-document';
import { paintedArea } from './slide-text';
import type { SlideView } from './slide-view';

type Slides = readonly Slide[];

/** Has a page paint anew what looks different, and what it knows as another slide. */
export function showChanges(view: SlideView, before: Slides, after: Slides, size: Size): void {
  const wholeSlide = { x: 0, y: 0, ...size };
  const olds = new Map(before.map((slide) => [idOf(slide), slide]));
  for (const [part, slide] of after.entries()) {
    // Compared as objects: an edit has to put a new slide object into the list, or nothing is
    // painted.
    if (slide === before[part]) continue;
    const old = olds.get(idOf(slide));
    // Where the list has become shorter and grows again, the page may still have those of a slide that is gone.
    const hasOtherPictures = (!old || old !== before[part]) && view.seenParts.has(part);
    // A slide without an old one gives no area, unless the page has already seen a picture at that
    // position.
    const area = hasOtherPictures ? wholeSlide : old && changedArea(old, slide, wholeSlide);
    if (area) view.showChange(part, area);
  }
}

function changedArea(before: Slide, after: Slide, wholeSlide: Rectangle): Rectangle | undefined {
  if (before === after) return undefined;
  const isOtherGround = (['background', 'backgroundPicture', 'color'] as const).some(
    (field) => before[field] !== after[field],
  );
  if (isOtherGround) return wholeSlide;
  const ids = (shapes: readonly Shape[]): string => shapes.map(idOf).join();
  const isSameOrder = ids(before.shapes) === ids(after.shapes);
  const old = new Set(before.shapes);
  const now = new Set(after.shapes);
  const changed = [
    ...before.shapes.filter((shape) => !now.has(shape)),
    ...after.shapes.filter((shape) => !old.has(shape)),
  ];
  // A moved shape is in `changed` twice, as it was and as it is, so the area covers both places.
  // If only the order differs, `changed` is empty and all shapes count, as any overlap may look
  // different.
  const areas = (changed.length > 0 || isSameOrder ? changed : after.shapes).map(paintedArea);
  return areas.length > 0 ? areas.reduce(hull) : undefined;
}

/** Everybody goes on looking at the same slide and the same shape, or at the nearest slide if it is gone. */
export function followSlides(view: SlideView, before: Slides, after: Slides): void {
  const parts = new Map(after.map((slide, part) => [idOf(slide), part]));
  // Gives -1 for a slide that is gone. With `??`, position 0 still counts as found.
  const partNow = (part: number): number => (before[part] && parts.get(idOf(before[part]))) ?? -1;
  const placeNow = <Place extends ShapePlace>(place: Place | undefined): Place | undefined => {
    const shape = place && before[place.part]?.shapes[place.index];
    const part = place ? partNow(place.part) : -1;
    const index = indexOfId(after[part]?.shapes ?? [], shape && idOf(shape));
    return place && index >= 0 ? { ...place, part, index } : undefined;
  };
  view.selectedShape = placeNow(view.selectedShape);
  view.found = placeNow(view.found);
  if (!view.selectedShape) view.isInChart = false;
  const left = [...before.keys()].filter((part) => partNow(part) >= 0);
  // The next slide that is left comes first, then the last one before. If the view is at 2 of 0 to
  // 3 and that slide goes, 3 is nearest, and `partNow` makes it 2.
  const nearest = left.find((part) => part >= view.part) ?? left.findLast((part) => part < view.part);
  const part = nearest === undefined ? 0 : partNow(nearest);
  const marked = [...view.selectedParts].map(partNow).filter((number) => number >= 0);
  view.selectedParts = new Set(marked.length > 0 ? marked : [part]);
  view.showPart(part);
}
