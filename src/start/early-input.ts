import type { Map as DocumentMap } from '../map/map';

/** What the mouse did, and what was typed, letter by letter. */
export interface EarlyInput {
  events: (MouseEvent | string)[];
  /** Nothing is kept any more: the document hears of it itself. */
  end(): void;
}

const modifiers = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock']);

/** The early picture looks like a document that one can work with. What one does there is kept until it is one. */
export function keepEarlyInput(): void {
  const events: EarlyInput['events'] = [];
  const hooks = new AbortController();
  const { signal } = hooks;
  const room = document.getElementById('document-container');
  for (const type of ['mousedown', 'mouseup', 'click'] as const)
    room?.addEventListener(type, (event) => events.push(event), { signal, capture: true });
  const onKey = (event: KeyboardEvent): void => {
    const { key, ctrlKey, altKey, metaKey, target } = event;
    if (modifiers.has(key)) return;
    const text = key === 'Enter' ? '\n' : key;
    const isPlain = target === document.body && !ctrlKey && !altKey && !metaKey;
    if (isPlain && text.length === 1) events.push(text);
    else if (isPlain && key === 'Backspace' && typeof events.at(-1) === 'string') events.pop();
    else {
      // It may move the caret, and what comes then would be written in another place.
      document.removeEventListener('keydown', onKey);
      return;
    }
    // A blank would scroll, and some browsers search for what one types.
    event.preventDefault();
  };
  document.addEventListener('keydown', onKey, { signal });
  globalThis.earlyInput = { events, end: () => hooks.abort() };
}

export function handOverEarlyInput(map: DocumentMap): void {
  const input = globalThis.earlyInput;
  globalThis.earlyInput = undefined;
  if (!input) return;
  const hooks = new AbortController();
  map.on(
    'docloaded',
    ({ status }) => {
      // The first connection may fail before there is a document.
      if (!status) return;
      hooks.abort();
      input.end();
      for (const event of input.events) repeat(map, event);
    },
    hooks.signal,
  );
}

function repeat(map: DocumentMap, event: MouseEvent | string): void {
  if (typeof event !== 'string') {
    map.getContainer().dispatchEvent(new MouseEvent(event.type, event));
    return;
  }
  if (!map.hasFocus() || !map.isPermissionEdit()) return;
  const field = map.textInput.activeElement();
  // A press before it is held back until something else happens.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: event, bubbles: true }));
  field.setRangeText(event, field.selectionStart, field.selectionEnd, 'end');
  field.dispatchEvent(new InputEvent('input', { inputType: 'insertText', data: event, bubbles: true }));
}
