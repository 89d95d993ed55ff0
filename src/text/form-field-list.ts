import type { DocumentMap } from '../map/map';
import type { FormField } from './form-field-button';

/** From the list to the edge of the view, in CSS pixels. */
const margin = 8;

/** The values of a field of a form, for the user to choose one. */
export class FormFieldList {
  readonly element = document.createElement('div');
  private readonly entries: HTMLElement[];
  private hooks: AbortController | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly field: FormField,
    private readonly button: HTMLButtonElement,
  ) {
    const { items, selected, placeholderText } = field.params;
    const texts = items.length > 0 ? items : [placeholderText];
    const { element } = this;
    element.className = 'drop-down-field-list';
    element.setAttribute('role', 'listbox');
    element.hidden = true;
    this.entries = texts.map((text, index) => {
      const entry = document.createElement('div');
      entry.className = 'drop-down-field-list-item';
      entry.setAttribute('role', 'option');
      entry.tabIndex = -1;
      entry.textContent = text;
      entry.addEventListener('click', ({ detail }) => {
        // The list lies over the button: a double click there only opens it.
        if (detail < 2) this.select(index);
      });
      entry.addEventListener('mousemove', ({ movementX, movementY }) => {
        // The list may also have come to where the mouse rests.
        if (movementX || movementY) entry.focus({ preventScroll: true });
      });
      return entry;
    });
    element.append(...this.entries);
    if (items.length > 0) this.mark(Number.parseInt(selected, 10));
    element.addEventListener('keydown', this.onKey);

    button.type = 'button';
    // Only the pointer comes here: with the keyboard, one opens the list from the text.
    button.tabIndex = -1;
    button.setAttribute('aria-haspopup', 'listbox');
    const name = _('Choose from a list');
    for (const part of [button, element]) {
      part.setAttribute('aria-label', name);
      keepFromDocument(part);
    }
    button.addEventListener('click', () => this.open());
  }

  open(): void {
    const { element, entries, map } = this;
    if (this.hooks) return;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    element.hidden = false;
    this.button.setAttribute('aria-expanded', 'true');
    this.keepInView();
    const present = entries.find((entry) => entry.classList.contains('selected')) ?? entries[0];
    present?.focus({ preventScroll: true });
    present?.scrollIntoView({ block: 'nearest' });
    document.addEventListener(
      'pointerdown',
      ({ target }) => {
        if (!element.contains(target as Node)) this.close();
      },
      { signal, capture: true },
    );
    map.on('movestart', () => this.close(), signal);
  }

  close(): void {
    if (!this.hooks) return;
    this.hooks.abort();
    this.hooks = undefined;
    const hadFocus = this.element.contains(document.activeElement);
    this.element.hidden = true;
    this.button.setAttribute('aria-expanded', 'false');
    if (hadFocus) this.map.focus();
  }

  private select(index: number): void {
    this.close();
    if (this.field.params.items.length === 0) return;
    this.mark(index);
    app.socket?.sendMessage(`formfieldevent {"type": "drop-down","cmd": "selected","data":"${index}"}`);
  }

  private mark(index: number): void {
    for (const [i, entry] of this.entries.entries()) {
      entry.classList.toggle('selected', i === index);
      entry.setAttribute('aria-selected', String(i === index));
    }
  }

  /** A field may be at the edge of the view, and its list be long. */
  private keepInView(): void {
    const { style } = this.element;
    const view = this.map.getContainer().getBoundingClientRect();
    style.maxHeight = `${view.height - 2 * margin}px`;
    style.maxWidth = `${view.width - 2 * margin}px`;
    style.margin = '';
    const { top, right, bottom, left } = this.element.getBoundingClientRect();
    const excessBelow = Math.min(bottom - view.bottom + margin, top - view.top - margin);
    const excessRight = Math.min(right - view.right + margin, left - view.left - margin);
    style.margin = `${-Math.max(0, excessBelow)}px 0 0 ${-Math.max(0, excessRight)}px`;
  }

  private readonly onKey = (event: KeyboardEvent): void => {
    const { entries } = this;
    const current = entries.indexOf(document.activeElement as HTMLElement);
    const next = {
      ArrowUp: current - 1,
      ArrowDown: current + 1,
      Home: 0,
      End: entries.length - 1,
    }[event.key];
    if (next !== undefined) entries[Math.max(0, Math.min(next, entries.length - 1))]?.focus();
    else if (event.key === 'Enter' || event.key === ' ') this.select(current);
    else if (event.key === 'Escape' || event.key === 'Tab') this.close();
    // The document takes all other keys.
    event.preventDefault();
    event.stopPropagation();
  };
}

/** Or a press would also put the caret there, and take the focus. */
function keepFromDocument(element: HTMLElement): void {
  for (const type of ['pointerdown', 'touchstart', 'touchend', 'mousedown', 'mouseup', 'click', 'dblclick'])
    element.addEventListener(type, (event) => event.stopPropagation());
  element.addEventListener('mousedown', (event) => event.preventDefault());
}
