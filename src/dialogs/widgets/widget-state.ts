import type { WidgetBuilder } from '../builder';
import { nameGradientStyle } from '../labels';

/** What widgets of the sidebar are about: the state of a command, or one field of it. */
const subjects: Record<string, [command: string, field?: string]> = {
  fillattr: ['.vyn:FillPageColor'],
  fillattr2: ['.vyn:FillPageGradient', 'startcolor'],
  fillattr3: ['.vyn:FillPageGradient', 'endcolor'],
  gradientstyle: ['.vyn:FillGradient', 'style'],
  gradangle: ['.vyn:FillGradient', 'angle'],
  fillgrad1: ['.vyn:FillGradient', 'startcolor'],
  fillgrad2: ['.vyn:FillGradient', 'endcolor'],
  LB_SHADOW_COLOR: ['.vyn:FillShadowColor'],
};

export function subjectOf(id: string): [command?: string, field?: string] {
  return (Object.hasOwn(subjects, id) && subjects[id]) || [];
}

/** What the document has where the widget with this id is about; null when nobody knows. */
export function stateOfWidget(id: string, { map }: WidgetBuilder): unknown {
  const [command, field] = subjectOf(id);
  const state = command && map.stateChangeHandler.getItemValue(command);
  if (!state) return null;
  if (!field) return state;
  const value = (state as Record<string, unknown>)[field];
  return id === 'gradientstyle' ? nameGradientStyle(String(value)) : value;
}
