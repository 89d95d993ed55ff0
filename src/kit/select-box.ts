import { createChevron } from './icon';
import { Popup } from './popup';
import { selectFromStart } from './tab-stops';

export type SelectEntry = { type?: undefined; value: string; text: string } | { type: 'separator' };

export interface SelectBoxOptions {
  /** Shown while nothing is selected, and names the box unless it has a label. */
  placeholder: string;
  entries?: SelectEntry[];
  /** Also takes what is typed and is no entry. */
  freeEntries?: boolean;
  /** How the page's language writes the text of an entry. Asked for only when the user sees that entry. */
  localise?(text: string): string;
  /** The user chose. Values that are set by code are not reported. */
  onSelect?(value: string): void;
}

/**
 * A select element that one can search by typing. The native element stays in the page, hidden: it holds the entries,
 * the value and whether it is disabled. Change them there or here, as you like; after setting its `value`, let it
 * fire a "change".
 */
export class SelectBox {
  readonly element = document.createElement('div');
  private readonly input = document.createElement('input');
  private readonly hooks = new AbortController();
  private readonly listId = `select-box-${(boxCount += 1)}`;
  private popup: Popup | undefined;
  private readonly list = document.createElement('ul');
  /** The options in the list, in its order. */
  private shown: HTMLOptionElement[] = [];
  private active = -1;
  /** It was opened by a click, and the user has neither typed nor marked anything yet. */
  private isUntouched = false;
  private returnFocusTo: EventTarget | null = null;

  constructor(
    readonly select: HTMLSelectElement,
    private readonly options: SelectBoxOptions,
  ) {
    if (options.entries) this.fill(options.entries);
    this.build();
    this.follow();
    const { signal } = this.hooks;
    select.addEventListener('change', () => this.follow(), { signal });
    const observer = new MutationObserver(() => this.follow());
    observer.observe(select, { attributes: true, attributeFilter: ['disabled'] });
    signal.addEventListener('abort', () => observer.disconnect());
    select.hidden = true;
    select.after(this.element);
  }

  setEntries(entries: SelectEntry[]): void {
    const { value } = this.select;
    this.fill(entries);
    this.setValue(value);
  }

  /** A value without an entry selects nothing. */
  setValue(value: string): void {
    this.select.value = value;
    this.follow();
  }

  /** Gives the native element back. */
  detach(): void {
    this.popup?.close();
    this.hooks.abort();
    this.element.remove();
    this.select.hidden = false;
  }

  private fill(entries: SelectEntry[]): void {
    const elements = entries.map((entry) =>
      entry.type === 'separator' ? document.createElement('hr') : new Option(entry.text, entry.value),
    );
    this.select.replaceChildren(...elements);
    this.select.selectedIndex = -1;
  }

  private build(): void {
    const { element, input, list, select, options } = this;
    const { signal } = this.hooks;
    element.className = `select-box ${select.className}`;
    input.type = 'text';
    input.role = 'combobox';
    input.placeholder = options.placeholder;
    input.ariaLabel = select.ariaLabel ?? select.labels[0]?.textContent ?? options.placeholder;
    input.ariaAutoComplete = 'list';
    input.ariaExpanded = 'false';
    input.autocomplete = 'off';
    input.spellcheck = false;
    input.tabIndex = select.tabIndex;
    this.showKeyboard(mode.isDesktop());
    element.append(input, createChevron());
    element.addEventListener('mousedown', this.onMouseDown, { signal });
    input.addEventListener('focus', this.onFocus, { signal });
    input.addEventListener('blur', () => this.giveUp(), { signal });
    input.addEventListener('input', () => this.open(input.value), { signal });
    input.addEventListener('keydown', this.onKeyDown, { signal });

    list.className = 'select-list';
    list.id = this.listId;
    list.role = 'listbox';
    list.ariaLabel = input.ariaLabel;
    list.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    list.addEventListener('click', this.onListClick, { signal });
  }

  /** Takes over what the native element says, also when the user has just opened the list. What they have begun to choose stays. */
  private follow(): void {
    const { input, select, popup } = this;
    input.disabled = select.disabled;
    if (popup && !this.isUntouched) return;
    input.value = this.textOf(select.selectedOptions[0]);
    if (!popup) return;
    selectFromStart(input);
    // The list doesn't scroll there: one may be about to click an entry.
    this.markSelected();
  }

  private textOf(option: HTMLOptionElement | undefined): string {
    const text = option?.text ?? '';
    return this.options.localise?.(text) ?? text;
  }

  /** A tablet's keyboard would hide half of the list, so it comes when one touches the text again. */
  private showKeyboard(isShown: boolean): void {
    this.input.inputMode = isShown ? 'text' : 'none';
  }

  private readonly onFocus = ({ relatedTarget }: FocusEvent): void => {
    // When the keyboard has led here within a bar, the focus stays here afterwards.
    const isFromBar =
      relatedTarget instanceof Node && this.element.closest('[role=toolbar]')?.contains(relatedTarget);
    this.returnFocusTo = isFromBar ? this.input : relatedTarget;
  };

  private readonly onMouseDown = (event: MouseEvent): void => {
    if (this.select.disabled || event.button !== 0) return;
    const isOnText = event.target === this.input;
    if (!this.popup) {
      event.preventDefault();
      this.input.focus();
      selectFromStart(this.input);
      this.open();
      this.isUntouched = true;
    } else if (!isOnText) {
      event.preventDefault();
      this.giveUp();
    } else if (this.input.inputMode === 'none') {
      this.showKeyboard(true);
    }
  };

  private readonly onListClick = ({ target }: MouseEvent): void => {
    const row = target instanceof Element ? target.closest('[role=option]') : null;
    const option = this.shown[this.rows.findIndex((other) => other === row)];
    if (option) this.choose(option);
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    if (event.isComposing) return;
    const { key } = event;
    const isOpen = this.popup !== undefined;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      this.isUntouched = false;
      if (isOpen) this.activate(this.active + (key === 'ArrowDown' ? 1 : -1));
      else this.open();
    } else if (key === 'Enter' && !this.isUntouched) this.commit();
    else if (key === 'Enter' || (key === 'Escape' && isOpen)) this.giveUp();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  /** Lists the entries that hold the text; without one, all of them. */
  private open(text?: string): void {
    const wanted = text?.trim().toLocaleLowerCase() ?? '';
    this.isUntouched = false;
    this.popup ??= this.openPopup();
    this.shown = [];
    const rows: HTMLElement[] = [];
    for (const entry of this.select.children) {
      const isOption = entry instanceof HTMLOptionElement && !entry.disabled;
      if (isOption && entry.text && this.textOf(entry).toLocaleLowerCase().includes(wanted))
        rows.push(this.createRow(entry));
      // Among what was found, lines would only be in the way.
      else if (!isOption && !wanted) rows.push(createLine());
    }
    if (this.shown.length === 0 && !this.options.freeEntries) rows.push(createHint(_('No results')));
    this.list.replaceChildren(...rows);
    this.list.hidden = rows.length === 0;
    this.popup.place();
    this.markSelected();
    this.activate(wanted ? (this.options.freeEntries ? -1 : 0) : this.active);
  }

  private markSelected(): void {
    const selected = this.shown.findIndex(({ value }) => value === this.select.value);
    for (const [index, row] of this.rows.entries()) row.ariaSelected = String(index === selected);
    this.mark(selected);
  }

  private openPopup(): Popup {
    const { list, input } = this;
    input.ariaExpanded = 'true';
    input.setAttribute('aria-controls', this.listId);
    list.style.minWidth = `${this.element.offsetWidth}px`;
    return new Popup(list, { at: this.element, onClose: () => this.onClose() });
  }

  private get rows(): HTMLElement[] {
    return [...this.list.querySelectorAll<HTMLElement>('[role=option]')];
  }

  private createRow(option: HTMLOptionElement): HTMLElement {
    const row = document.createElement('li');
    row.role = 'option';
    row.id = `${this.listId}-${this.shown.push(option)}`;
    row.textContent = this.textOf(option);
    return row;
  }

  private activate(index: number): void {
    this.mark(index);
    this.rows[this.active]?.scrollIntoView({ block: 'nearest' });
  }

  private mark(index: number): void {
    const { rows } = this;
    rows[this.active]?.classList.remove('is-active');
    this.active = Math.max(-1, Math.min(index, rows.length - 1));
    const row = rows[this.active];
    row?.classList.add('is-active');
    this.input.setAttribute('aria-activedescendant', row?.id ?? '');
  }

  /** Enter takes the marked entry, or else what was typed. */
  private commit(): void {
    const text = this.input.value.trim();
    const marked = this.popup && this.shown[this.active];
    const named = [...this.select.options].find((option) => this.textOf(option) === text && !option.disabled);
    const typed = this.options.freeEntries && text ? new Option(text, text) : undefined;
    const option = marked ?? named ?? typed;
    if (!option) return;
    if (option === typed) this.select.append(option);
    this.choose(option);
  }

  private choose(option: HTMLOptionElement): void {
    // The entries may have come anew since.
    this.select.value = option.value;
    this.giveUp();
    this.select.dispatchEvent(new Event('change', { bubbles: true }));
    this.options.onSelect?.(option.value);
  }

  /** Leaves the box as the native element is, and the focus where it came from. */
  private giveUp(): void {
    this.popup?.close();
    this.follow();
    if (document.activeElement !== this.input) return;
    if (this.returnFocusTo instanceof HTMLElement) this.returnFocusTo.focus({ preventScroll: true });
    else this.input.blur();
  }

  private onClose(): void {
    this.popup = undefined;
    this.isUntouched = false;
    this.input.ariaExpanded = 'false';
    this.input.removeAttribute('aria-controls');
    this.input.removeAttribute('aria-activedescendant');
    this.showKeyboard(mode.isDesktop());
    this.giveUp();
  }
}

let boxCount = 0;

function createLine(): HTMLElement {
  const line = document.createElement('li');
  line.role = 'presentation';
  line.className = 'separator';
  return line;
}

function createHint(text: string): HTMLElement {
  const hint = document.createElement('li');
  hint.role = 'presentation';
  hint.className = 'hint';
  hint.textContent = text;
  return hint;
}

const attached = new WeakMap<HTMLSelectElement, SelectBox>();

/** Attached again, the box is rebuilt with the new options. */
export function attachSelectBox(select: HTMLSelectElement, options: SelectBoxOptions): SelectBox {
  attached.get(select)?.detach();
  const box = new SelectBox(select, options);
  attached.set(select, box);
  return box;
}
