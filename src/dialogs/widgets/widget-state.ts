import type { WidgetBuilder } from '../builder';
import { nameGradientStyle } from '../labels';

/** Widgets of the sidebar that show the state of a command, or one field of it. */
const states: Record<string, [command: string, field?: string]> = {
  fillattr: ['.vyn:FillPageColor'],
  fillattr2: ['.vyn:FillPageGradient', 'startcolor'],
  fillattr3: ['.vyn:FillPageGradient', 'endcolor'],
  gradientstyle: ['.vyn:FillGradient', 'style'],
  gradangle: ['.vyn:FillGradient', 'angle'],
  fillgrad1: ['.vyn:FillGradient', 'startcolor'],
  fillgrad2: ['.vyn:FillGradient', 'endcolor'],
  LB_SHADOW_COLOR: ['.vyn:FillShadowColor'],
};

/** What the document has where the widget with this id is about; null when nobody knows. */
export function stateOfWidget(id: string, { map }: WidgetBuilder): unknown {
  const [command, field] = (Object.hasOwn(states, id) && states[id]) || [];
  const state = command && map.stateChangeHandler.getItemValue(command);
  if (!state) return null;
  if (!field) return state;
  const value = (state as Record<string, unknown>)[field];
  return id === 'gradientstyle' ? nameGradientStyle(String(value)) : value;
}
