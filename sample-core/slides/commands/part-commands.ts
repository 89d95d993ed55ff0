import type { OfficeCommand } from '../../protocol/office-command';
import type { Command } from '../../shared/commands';
import { assignLayout, layoutAfter, newPlaceholders } from '../layouts';
import type { Slide } from '../presentation';
import type { SlideSession } from '../slide-session';
import type { SlideView } from '../slide-view';

type SlideCommand = Command<SlideSession, SlideView>;

/** Pages go to the slide that they expect, so they hear of the slides even when nothing came of it. */
const partCommand =
  (run: SlideCommand): SlideCommand =>
  (session, view, command) => {
    run(session, view, command);
    view.forget('status');
    session.update();
  };

export const partCommands: [name: string, command: SlideCommand][] = [
  ['.vyn:InsertPage', partCommand(insertSlide)],
  ['.vyn:DuplicatePage', partCommand(duplicateSlide)],
  ['.vyn:DeletePage', partCommand(deleteSlides)],
  ['.vyn:AssignLayout', changeLayout],
];

/** What the buttons for slides show. A presentation always has a slide. */
export function partStates({ slides }: SlideSession): Record<string, string> {
  return {
    InsertPage: 'enabled',
    DuplicatePage: 'enabled',
    DeletePage: slides.length > 1 ? 'enabled' : 'disabled',
  };
}

export function insertSlide(session: SlideSession, view: SlideView): void {
  const slide = session.slides[view.part]!;
  const { background, backgroundPicture, color } = slide;
  const looks = { background, backgroundPicture, color };
  if (session.type === 'drawing') {
    addSlides(session, view, [{ ...looks, shapes: [] }]);
    return;
  }
  const layout = layoutAfter(slide);
  addSlides(session, view, [{ ...looks, layout, shapes: newPlaceholders(layout) }]);
}

function duplicateSlide(session: SlideSession, view: SlideView): void {
  const slide = session.slides[view.part]!;
  addSlides(session, view, [{ ...slide, shapes: slide.shapes.map((shape) => ({ ...shape })) }]);
}

function changeLayout(session: SlideSession, view: SlideView, command: OfficeCommand): void {
  const layout = command.numberOf('WhatLayout');
  session.edit(view, (editor) => assignLayout(editor, command.numberOf('WhatPage'), layout));
}

/** Behind the one that the user looks at, or another one. */
export function addSlides(
  session: SlideSession,
  view: SlideView,
  slides: readonly Slide[],
  behind = view.part,
): void {
  const part = behind + 1;
  const steps = session.edit(view, (editor) => {
    // What was said about a slide is not about its copy.
    for (const [index, { comments: _comments, ...slide }] of slides.entries())
      editor.insertSlide(part + index, slide);
  });
  if (steps.length === 0) return;
  session.follow(view, part);
  view.selectedParts = new Set(slides.map((_slide, index) => part + index));
}

/** All that are marked, or else the one that the user looks at. */
export function markedSlides({ slides }: SlideSession, { part, selectedParts }: SlideView): Slide[] {
  return slides.filter((_slide, number) =>
    selectedParts.has(part) ? selectedParts.has(number) : number === part,
  );
}

export function deleteSlides(session: SlideSession, view: SlideView): void {
  const slides = markedSlides(session, view);
  if (slides.length === session.slides.length) slides.shift();
  session.edit(view, (editor) => {
    for (const slide of slides) editor.removeSlide(slide);
  });
}

/** Puts the marked slides behind another one, or in front of all at -1. They keep their order. */
export function moveSlides(session: SlideSession, view: SlideView, position: number): void {
  const { slides } = session;
  if (!Number.isInteger(position) || position < -1 || position >= slides.length) return;
  const moved = slides.filter((_slide, part) => view.selectedParts.has(part));
  const [before, after] = [slides.slice(0, position + 1), slides.slice(position + 1)].map((side) =>
    side.filter((slide) => !moved.includes(slide)),
  ) as [Slide[], Slide[]];
  if ([...before, ...moved, ...after].every((slide, part) => slide === slides[part])) return;
  session.edit(view, (editor) => {
    for (const slide of moved.toReversed()) editor.moveSlide(slide, before.at(-1));
  });
}
