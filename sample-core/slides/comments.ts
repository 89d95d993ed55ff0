/*
 * Adds, answers, moves, edits and deletes the comments on slides, and describes them for pages.
 * The commands build a new list of comments for one slide and give it to session.changeComments as
 * a function of the present list. New comments and answers go through freePlace, so that their
 * markers do not cover each other, and moved ones only through onSlide. commentsOn reads the
 * result.
 */
import type { OfficeCommand } from '../protocol/office-command';
import type { Command } from '../shared/commands';
import { changeComments, createComment, describeComment } from '../shared/comments';
import { getOrCreate } from '../shared/get-or-create';
import type { Point } from '../shared/placement';
import { idOf } from './identities';
import type { Slide, SlideComment } from './presentation';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';

/** Pages mark a comment with a square of this size. */
const markerTwips = 566;

/**
 * The array of slides itself is the key, so this relies on changes making a new array. One that
 * was changed in place would still give its old records. Arrays no longer in use take their
 * records with them.
 */
const recordsBySlides = new WeakMap<readonly Slide[], Map<string, object>>();

/** As pages hear of them, by their ids. */
export function commentsOn(slides: readonly Slide[]): Map<string, object> {
  return getOrCreate(recordsBySlides, slides, () => {
    const records = slides.flatMap((slide) =>
      (slide.comments ?? []).map((comment) => {
        const rectangle = `${comment.x}, ${comment.y}, ${markerTwips}, ${markerTwips}`;
        const place = { anchorPos: rectangle, rectangle, parthash: idOf(slide) };
        return [comment.id, describeComment(comment, place)] as const;
      }),
    );
    return new Map(records);
  });
}

const allOf = ({ slides }: SlideSession): SlideComment[] => slides.flatMap(({ comments = [] }) => comments);

/** Where the page has shown the new comment: in the corner of what its user sees of the slide. */
function insertComment(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  // With all slides in sight there is no visible corner to go by, so the corner of the slide is
  // used.
  const { x, y } = view.showsAllSlides ? { x: 0, y: 0 } : view.visibleArea;
  const comment = createComment(view, command, allOf(session));
  session.changeComments(view, view.part, (comments) => [
    ...comments,
    { ...comment, ...freePlace(session, comments, { x, y }) },
  ]);
}

/** An answer stands right beside what it answers. */
function replyToComment(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  const { parent, ...answer } = createComment(view, command, allOf(session));
  changeOn(session, view, parent, (comments) => {
    // Is found because changeOn has picked the slide by this same id.
    const answered = comments.find(({ id }) => id === parent)!;
    return [...comments, { ...answer, ...freePlace(session, comments, answered) }];
  });
}

/** Beside all others that would cover it. */
function freePlace({ size }: SlideSession, others: readonly SlideComment[], { x, y }: Point): Point {
  const place = onSlide(size, { x, y });
  const isTaken = (): boolean =>
    others.some(
      (other) => Math.abs(other.x - place.x) < markerTwips && Math.abs(other.y - place.y) < markerTwips,
    );
  // Goes right in steps of one marker, and at the edge on to the start of the next row. With a
  // comment at 0, 0, a new one for the same place moves to 566, 0, where the distance is no longer
  // below 566. Below the last row the search ends, and the comment goes to the left end of the
  // bottom, even if one is there.
  while (isTaken() && place.y < size.height) {
    place.x += markerTwips;
    if (place.x + markerTwips > size.width) Object.assign(place, { x: 0, y: place.y + markerTwips });
  }
  return onSlide(size, place);
}

/**
 * Keeps the whole marker on the slide, not just its corner: on a height of 8100, y is at most
 * 7534. Rounds to whole numbers.
 */
function onSlide({ width, height }: SlideSession['size'], { x, y }: Point): Point {
  return {
    x: Math.round(Math.max(0, Math.min(x, width - markerTwips))),
    y: Math.round(Math.max(0, Math.min(y, height - markerTwips))),
  };
}

/**
 * Serves edits and deletions. A command with PositionX only moves the comment, and everything else
 * is left to the shared changeComments.
 */
function changeComment(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  const id = command.textOf('Id');
  const place = { x: command.numberOf('PositionX'), y: command.numberOf('PositionY') };
  changeOn(session, view, id, (comments) =>
    command.has('PositionX')
      ? comments.map((one) => (one.id === id ? { ...one, ...onSlide(session.size, place) } : one))
      : changeComments(comments, command),
  );
}

function changeOn(
  session: SlideSession,
  view: SlideView,
  id: string | undefined,
  change: (comments: readonly SlideComment[]) => readonly SlideComment[] | undefined,
): void {
  // Commands name a comment but not its slide, which need not be the one that the view shows.
  const part = session.slides.findIndex(({ comments = [] }) => comments.some((one) => one.id === id));
  session.changeComments(view, part, change);
}

export const commentCommands: [name: string, command: Command<SlideSession, SlideView>][] = [
  ['.vyn:InsertAnnotation', insertComment],
  ['.vyn:ReplyToAnnotation', replyToComment],
  ['.vyn:EditAnnotation', changeComment],
  ['.vyn:DeleteAnnotation', changeComment],
];
