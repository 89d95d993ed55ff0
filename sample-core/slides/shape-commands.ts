/*
 * Answers the commands that insert, align, copy, cut, paste and delete shapes, and tells whether
 * aligning, cutting and copying are possible at the moment. The commands act on the slide and the
 * selected shape that the view names. Their changes go through session.edit or session.placeShape,
 * which do nothing for a view without the right to edit. A copied shape lies in the view's
 * clipboard as a presentation of one slide, which pasting reads again and inserts the same way as
 * a new shape.
 */
import { writeHtml } from '../protocol/html';
import type { Command } from '../shared/commands';
import { enabledIf } from '../shared/news';
import { moveFromOthers, newShapes, placeNewShape } from './new-shapes';
import { frameOf, moveFrame } from './outline';
import { readPresentation, type Shape, writePresentation } from './presentation';
import { writeSvg } from './slide-painter';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { openText } from './text-answers';

type SlideCommand = Command<SlideSession, SlideView>;

/** A presentation with nothing but the copied shape. */
const shapeType = 'application/x-slide-shape';

/**
 * Shares of the width that the shape leaves free: on a slide 28000 wide, a shape 8000 wide gets x
 * = 0, 10000 or 20000.
 */
const alignments = { ObjectAlignLeft: 0, AlignCenter: 0.5, ObjectAlignRight: 1 };

export const shapeCommands: [name: string, command: SlideCommand][] = [
  ...[...newShapes].map(([name, looks]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) =>
      insertShape(session, view, placeNewShape(looks, shapesOf(session, view), session.size)),
  ]),
  ...Object.entries(alignments).map(([name, share]): [string, SlideCommand] => [
    `.vyn:${name}`,
    (session, view) => alignShape(session, view, share),
  ]),
  ['.vyn:Delete', deleteShape],
  ['.vyn:Copy', copy],
  [
    '.vyn:Cut',
    (session, view) => {
      // Copying comes first, since it reads the shape that the next call removes.
      copy(session, view);
      deleteShape(session, view);
    },
  ],
  ['.vyn:Paste', pasteShape],
];

/** What needs a selected shape. */
export function shapeStates(session: SlideSession, view: SlideView): Record<string, string> {
  const hasShape = Boolean(session.shapeSelectedIn(view));
  // Aligning and cutting need the right to edit, while copying does not.
  const canChange = enabledIf(hasShape && view.permission === 'edit');
  return {
    ...Object.fromEntries(Object.keys(alignments).map((name) => [name, canChange])),
    Cut: canChange,
    Copy: enabledIf(hasShape || session.selectedText(view).length > 0),
  };
}

function shapesOf(session: SlideSession, view: SlideView): readonly Shape[] {
  return session.slides[view.part]!.shapes;
}

function insertShape(session: SlideSession, view: SlideView, shape: Shape): void {
  const { part } = view;
  // No steps mean that nothing was inserted, for instance without the right to edit. The old
  // selection then stays as it is.
  const steps = session.edit(view, (editor) => editor.insertShape(part, shape));
  if (steps.length === 0) return;
  // Deselecting must come before the new selection, which it would otherwise clear. The index
  // below counts on the editor putting a new shape last.
  session.deselect(view);
  view.selectedShape = { part, index: shapesOf(session, view).length - 1 };
  if (shape.kind === 'text' && !shape.text) openText(session, view);
}

export function deleteShape(session: SlideSession, view: SlideView): void {
  const place = view.selectedShape;
  if (place) session.edit(view, (editor) => editor.removeShape(place));
}

/** To a side of the slide, or to its middle. */
function alignShape(session: SlideSession, view: SlideView, share: number): void {
  session.placeShape(view, (shape) => {
    // The frame is that of the turned shape, so what one sees touches the side. Its y is handed
    // back unchanged.
    const { y, width } = frameOf(shape);
    return moveFrame(shape, { x: Math.round((session.size.width - width) * share), y });
  });
}

function copy(session: SlideSession, view: SlideView): void {
  const shape = session.shapeSelectedIn(view);
  // Found text goes before a selected shape, and the session copies it as text.
  if (view.found || !shape) {
    session.copy(view);
    return;
  }
  const svg = writeSvg(shape, session.slides[view.part]!.color);
  const picture = `<img src="data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}"/>`;
  view.clipboard = new Map([
    [shapeType, Buffer.from(writePresentation({ slides: [{ shapes: [shape] }] }))],
    // For other programs.
    ['text/html', Buffer.from(writeHtml(picture, view.clipboardAddress))],
  ]);
}

function pasteShape(session: SlideSession, view: SlideView): void {
  const content = view.clipboard.get(shapeType);
  // Without a copied shape the list is empty, copied is undefined, and nothing is pasted.
  const [copied] = content ? readPresentation(content.toString()).slides[0]!.shapes : [];
  if (copied) insertShape(session, view, moveFromOthers(copied, shapesOf(session, view)));
}
