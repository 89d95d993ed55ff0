import { parseCoreJson } from '../base/core-json';
import type { MapEvents } from '../map/events';

/** Reads the JSON of "formfieldbutton:"; throws when it shows a field and doesn't say where, or what one can choose. */
export function readFormField(text: string): MapEvents['formfieldbutton'] {
  const message = parseCoreJson(text) as Partial<
    Extract<MapEvents['formfieldbutton'], { action: 'show' }>
  > | null;
  if (message?.action !== 'show') return { action: 'hide' };
  const { textArea, params } = message;
  if (typeof textArea !== 'string' || !Array.isArray(params?.items))
    throw new Error(`Not a form field: ${text}`);
  const { items, selected, placeholderText } = params;
  return {
    action: 'show',
    type: 'drop-down',
    textArea,
    params: { items: items.map(String), selected, placeholderText: String(placeholderText ?? '') },
  };
}
