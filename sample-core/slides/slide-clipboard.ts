/*
 * Copies text, a shape or whole slides into the clipboard of a view, and pastes what lies there.
 * Copying prefers text over a shape and a shape over the marked slides. Pasting looks for slides,
 * then a shape, then a picture, and ends with text. Text is written into a box by a ShapeWriting
 * of its own before the session hears of it, so the slide changes in a single edit.
 */
import { writeHtml } from '../protocol/html';
import { Request } from '../protocol/request';
import type { Incoming } from '../shared/answers';
import { keepPicture } from '../shared/pictures';
import { copyPicture, pasteCopiedPicture } from '../shared/uploads';
import { insertShape } from './commands/inserting';
import { moveFromOthers, newShapes, placeNewShape } from './commands/new-shapes';
import { addSlides, markedSlides } from './commands/part-commands';
import { frameOf } from './outline';
import { readPresentation, writePresentation } from './presentation';
import { writeSvg } from './slide-painter';
import type { SlideSession } from './slide-session';
import { fitToText, takesText } from './slide-text';
import type { SlideView } from './slide-view';
import { isEmpty } from './text-content';
import { ShapeWriting } from './writing/shape-writing';
import { selectEmptyBox } from './writing/writing-answers';

/** A presentation with nothing but the copied shape. */
const shapeType = 'application/x-slide-shape';
/** A presentation of the copied slides. */
const slidesType = 'application/x-slides';

export function copy(session: SlideSession, view: SlideView): void {
  const shape = session.shapeSelectedIn(view);
  // While someone writes, the shape around the text is selected too, so this must be asked before
  // the shape.
  if (view.found || view.writing?.isOpen) {
    session.copy(view);
    return;
  }
  if (!shape) {
    const slides = markedSlides(session, view);
    view.clipboard = new Map([
      [slidesType, Buffer.from(writePresentation({ slides }))],
      ['text/html', Buffer.from(writeHtml('', view.clipboardAddress))],
    ]);
    return;
  }
  // A new map drops what was copied before. Otherwise old slides would stay in it, and paste would
  // take them first.
  view.clipboard = new Map();
  // That is what it is to texts, sheets and other programs.
  if (shape.picture) copyPicture(view, shape.picture, shape);
  else {
    // The drawing covers the upright frame of the shape, so it is copied with the size of that
    // frame. If it cannot be kept, the shape itself is still copied below.
    const drawing = keepPicture(Buffer.from(writeSvg(shape, session.slides[view.part]!.color)));
    if (drawing) copyPicture(view, drawing, frameOf(shape));
  }
  // Added to the map as it now stands, so that the picture stays beside the shape.
  view.clipboard.set(shapeType, Buffer.from(writePresentation({ slides: [{ shapes: [shape] }] })));
}

export function paste(session: SlideSession, view: SlideView): void {
  const slides = view.clipboard.get(slidesType);
  if (slides) {
    // The pasted slides go behind the last marked one. indexOf compares objects, so markedSlides
    // has to return the session's own slides.
    const behind = session.slides.indexOf(markedSlides(session, view).at(-1)!);
    addSlides(session, view, readPresentation(slides.toString()).slides, behind);
    return;
  }
  const content = view.clipboard.get(shapeType);
  const [copied] = content ? readPresentation(content.toString()).slides[0]!.shapes : [];
  if (copied) insertShape(session, view, moveFromOthers(copied, session.slides[view.part]!.shapes));
  else if (!pasteCopiedPicture(session, view))
    pasteText({ request: new Request('vyn .vyn:Paste'), attachment: Buffer.alloc(0), session, view });
}

/** Text that was copied elsewhere. It goes into an empty box like what one types, or else brings a box of its own. */
export function pasteText({ request, attachment, session, view }: Incoming<SlideSession, SlideView>): void {
  if (view.permission !== 'edit') return;
  // This may change the selection, so the selected shape is read after it.
  if (!view.selectedShape) selectEmptyBox(session, view);
  const { shapes, color: slideColour } = session.slides[view.part]!;
  const selected = session.shapeSelectedIn(view);
  // A box that already holds text is left alone, and the text gets a new box.
  const emptyBox = selected && takesText(selected) && isEmpty(selected) ? selected : undefined;
  const box = emptyBox ?? placeNewShape(newShapes.get('Text')!, shapes, session.size);
  // It is written before it is on the slide, so that undo takes back both at once.
  const writing = new ShapeWriting(box, { file: session.file, slideColour, onUpdate: () => {} }, view);
  // The answer is not awaited: the text must be in place when the call returns, for takeChanges to
  // find it. Nobody sees this box yet, so onUpdate has nothing to do.
  void writing.answer(writing.writer, request, attachment);
  const text = writing.takeChanges();
  // Nothing was written, so no empty box is left on the slide and undo gets no step.
  if (text === undefined) return;
  if (emptyBox) session.changeShape(view, (shape) => ({ ...shape, text }));
  else insertShape(session, view, fitToText(box, { ...box, text }));
}
