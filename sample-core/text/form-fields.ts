/*
 * Offers the values of a form field as a drop-down and puts the chosen one into the text. A field
 * is no object of its own but a stretch of letters whose formats carry the same choices, so both
 * exported functions look it up again with fieldAt at the caret.
 */
import { writeRectangle } from '../shared/rectangle';
import type { Stretch } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import { stretchAround } from './commands/stretch-around';
import { selectionArea } from './layout/selection-area';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

interface FormField extends Stretch {
  choices: readonly string[];
  text: string;
}

/** The field of a form that a place is in or touches. */
function fieldAt({ document }: TextSession, offset: number): FormField | undefined {
  // Goes through JSON because equal lists make equal strings, while two separate arrays are never
  // equal to each other.
  const field = stretchAround(document, offset, ({ choices }) => choices && JSON.stringify(choices));
  if (!field) return undefined;
  const { start, end, value } = field;
  return { start, end, choices: JSON.parse(value), text: document.text.slice(start, end) };
}

/** Tells which values the field with the caret takes. */
export function tellFormField(session: TextSession, view: TextView): void {
  const field = session.canEdit(view) ? fieldAt(session, view.caret.offset) : undefined;
  if (!field) {
    view.tell('field', 'formfieldbutton: {"action":"hide"}', '');
    return;
  }
  const { start, end, choices, text } = field;
  const record = {
    action: 'show',
    type: 'drop-down',
    textArea: writeRectangle(selectionArea(session.layout, start, end)[0]!),
    params: { items: choices, selected: String(choices.indexOf(text)), placeholderText: 'No values' },
  };
  view.tell('field', `formfieldbutton: ${JSON.stringify(record)}`);
}

/** `json` tells which value the user has chosen. */
export function chooseValue(session: TextSession, view: TextView, json: string): void {
  const { cmd, data } = JSON.parse(json) as { cmd?: string; data?: string };
  const field = fieldAt(session, view.caret.offset);
  // The index arrives as text: "1" gives the second value, while "7" of two values or a missing
  // index gives undefined.
  const choice = field?.choices[Number(data)];
  if (cmd !== 'selected' || !field || choice === undefined || choice === field.text) return;
  const { start, end } = field;
  // Taking the format at the start keeps the choices on the new letters, so it stays a field.
  session.replace(view, start, end, StyledText.of(choice, session.document.content.formatAt(start)));
}
