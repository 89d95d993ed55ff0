import { findById } from './element-index';
import type { WidgetAction } from './nodes';
import { showNumber } from './widgets/spin-button';
import { cleanLabel, numberWithoutUnit } from './labels';
import { revealIn, setHidden } from './visibility';

/** Panels of the sidebar of which many have the same id. When one of them comes or goes, the core sends everything anew. */
const sharedIds = new Set(['contents', 'Panel', 'titlebar']);

/** Whether nobody can tell which panel of the sidebar is meant. */
export function isForUnknownPanel({ action_type: type, control_id: id = '' }: WidgetAction): boolean {
  const isShared = sharedIds.has(id);
  if (isShared) app.console.log(`Ignored action: ${type} for control: ${id}`);
  return isShared;
}

/** Changes a widget in place, as the core asks. */
export function applyAction(container: HTMLElement, action: WidgetAction): void {
  const id = action.control_id ?? '';
  const element = findById(container, id) ?? findById(container, action.control?.id ?? '');
  if (!element) {
    app.console.warn(`executeAction: not found control with id: "${id}"`);
    return;
  }
  switch (action.action_type) {
    case 'select':
      select(element, action);
      break;
    case 'show':
      element.style.display = '';
      element.hidden = false;
      setHidden(element, false);
      break;
    case 'hide':
      setHidden(element, true);
      break;
    case 'setText':
      setText(element, action);
      break;
    default:
      app.console.error(`unknown action: "${action.action_type}"`);
  }
}

function select(list: HTMLElement, { position, control_id: id }: WidgetAction): void {
  for (const entry of list.children) {
    entry.classList.remove('selected');
    entry.ariaSelected &&= 'false';
  }
  const entry = list.children[position ?? -1];
  if (!entry) {
    app.console.warn(`not found entry: "${position}" in: "${id}"`);
    return;
  }
  entry.classList.add('selected');
  entry.ariaSelected &&= 'true';
  revealIn(list, entry);
}

function setText(element: HTMLElement, { text, selection }: WidgetAction): void {
  // A label, or lines that can only be read.
  if (element instanceof HTMLParagraphElement) element.textContent = cleanLabel(text);
  const fields = 'input, textarea';
  const field = element.matches(fields) ? element : element.querySelector(fields);
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  // The core's texts have their units.
  if (field instanceof HTMLInputElement && field.role === 'spinbutton')
    showNumber(field, numberWithoutUnit(text));
  else field.value = cleanLabel(text);
  field.defaultValue = field.value;
  const ends = selection?.split(';').map(Number) ?? [];
  if (ends.length === 2) field.setSelectionRange(ends[0]!, ends[1]!);
}
