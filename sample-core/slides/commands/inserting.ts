/*
 * Inserts a shape into the slide that the user looks at, selects it and opens an empty text box
 * for writing.
 */
import type { Shape } from '../presentation';
import type { SlideSession } from '../slide-session';
import type { SlideView } from '../slide-view';
import { isEmpty } from '../text-content';
import { openText } from '../writing/writing-answers';

/** Selects it, too. Who inserts a text box writes in it next. */
export function insertShape(session: SlideSession, view: SlideView, shape: Shape): void {
  const { part } = view;
  const steps = session.edit(view, (editor) => editor.insertShape(part, shape));
  if (steps.length === 0) return;
  session.deselect(view);
  // Relies on the editor putting the new shape at the end of the list.
  view.selectedShape = { part, index: session.slides[part]!.shapes.length - 1 };
  if (shape.kind === 'text' && isEmpty(shape)) openText(session, view);
}
