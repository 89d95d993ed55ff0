import type { DocumentMap } from '../map/map';

/** What mouse and keyboard did in the document, in its order. */
export interface EarlyInput {
  events: (MouseEvent | KeyboardEvent)[];
  /** Nothing is kept any more: the document hears of it itself. */
  end(): void;
}

const modifiers = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock']);

/**
 * One sees the document before one can work with it: as an early picture, or while the bars are still being made. What one
 * does there is kept until then, and nobody else hears of it.
 */
export function keepEarlyInput(): EarlyInput {
  const events: EarlyInput['events'] = [];
  const hooks = new AbortController();
  const options = { signal: hooks.signal, capture: true };
  // A blank would scroll, and some browsers search for what one types.
  const take = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const onMouse = (event: MouseEvent): void => {
    if (!isInDocument(event)) return;
    take(event);
    events.push(event);
  };
  for (const type of ['mousedown', 'mouseup', 'click'] as const)
    document.addEventListener(type, onMouse, options);
  const onKey = (event: KeyboardEvent): void => {
    const isElsewhere = event.target !== document.body && !isInDocument(event);
    if (isElsewhere || modifiers.has(event.key)) return;
    const last = events.at(-1);
    if (textOf(event) || movesCaret(event)) events.push(event);
    else if (event.key === 'Backspace' && last && textOf(last)) events.pop();
    else {
      // Other keys may do anything, and what is typed after them would be written in another place.
      document.removeEventListener('keydown', onKey, options);
      return;
    }
    take(event);
  };
  document.addEventListener('keydown', onKey, options);
  return { events, end: () => hooks.abort() };
}

export function handOverEarlyInput(map: DocumentMap): void {
  const input = globalThis.earlyInput ?? (mode.isDesktop() ? keepEarlyInput() : undefined);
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
      for (const event of input.events)
        if (event instanceof MouseEvent) repeatClick(map, event);
        else repeatKey(map, event);
    },
    hooks.signal,
  );
}

function repeatClick(map: DocumentMap, event: MouseEvent): void {
  const container = map.getContainer();
  const { target } = event;
  const isThere = target instanceof Element && container.contains(target);
  (isThere ? target : container).dispatchEvent(new MouseEvent(event.type, event));
}

/** Readers have the keyboard in the map, and writers in a field of it. */
function repeatKey(map: DocumentMap, event: KeyboardEvent): void {
  const field = map.textInput.activeElement();
  const target = map.isPermissionEdit() ? field : map.getContainer();
  if (document.activeElement !== target) return;
  const isLeftToField = target.dispatchEvent(new KeyboardEvent('keydown', event));
  const data = textOf(event);
  if (data && target === field && isLeftToField) {
    field.setRangeText(data, field.selectionStart, field.selectionEnd, 'end');
    field.dispatchEvent(new InputEvent('input', { inputType: 'insertText', data, bubbles: true }));
  }
  target.dispatchEvent(new KeyboardEvent('keyup', event));
}

function isInDocument({ target }: Event): boolean {
  return target instanceof Element && target.closest('#map') !== null;
}

/** Undefined for what types nothing. */
function textOf(event: MouseEvent | KeyboardEvent): string | undefined {
  if (event instanceof MouseEvent) return undefined;
  const { key, ctrlKey, altKey, metaKey } = event;
  if ((ctrlKey || altKey || metaKey) && !event.getModifierState('AltGraph')) return undefined;
  if (key === 'Enter') return '\n';
  return key.length === 1 ? key : undefined;
}

function movesCaret({ key, altKey, metaKey }: KeyboardEvent): boolean {
  return /^(Arrow|Home|End|Page)/.test(key) && !altKey && !metaKey;
}
