/** Dialogs on the browser's own `<dialog>`. The full-size element is the overlay; the content sits inside. */

export interface DialogButton {
  label: string;
  /** What `onAnswer` receives. */
  answer: string;
  kind?: 'primary' | 'secondary';
  /** Leaves room between this button, with those after it, and the ones before it. */
  standsApart?: boolean;
}

export interface DialogOptions {
  title?: string;
  /** Text from anywhere; it is never read as markup. */
  message?: string;
  /** More page elements below the message. */
  content?: HTMLElement;
  buttons?: DialogButton[];
  /** A single field whose value comes with the answer. */
  field?: { name: string; type: 'text' | 'password'; label: string; required?: boolean };
  contentClass?: string;
  overlayClass?: string;
  widthPixels?: number;
  hasCloseButton?: boolean;
  /** Both true unless said otherwise. */
  closesOnOverlayClick?: boolean;
  closesOnEscape?: boolean;
  /** Stays when all dialogs are closed: something waits for the user's own action. */
  staysOnCloseAll?: boolean;
  onAnswer?(answer: string, fieldValue: string): void;
  /** Runs once, however the dialog closes; `byUser` unless our own code closed it. */
  onClose?(byUser: boolean): void;
}

const openDialogs: Dialog[] = [];

export class Dialog {
  readonly element = document.createElement('dialog');
  readonly content = document.createElement('form');
  private closed = false;

  constructor(readonly options: DialogOptions) {
    this.build();
    document.body.append(this.element);
    this.element.addEventListener('cancel', this.onEscape);
    this.element.addEventListener('click', this.onOverlayClick);
    this.element.showModal();
    openDialogs.push(this);
  }

  get closesOnOverlayClick(): boolean {
    return this.options.closesOnOverlayClick ?? true;
  }

  get closesOnEscape(): boolean {
    return this.options.closesOnEscape ?? true;
  }

  close(byUser = false): void {
    if (this.closed) return;
    this.closed = true;
    openDialogs.splice(openDialogs.indexOf(this), 1);
    this.element.close();
    this.element.remove();
    this.options.onClose?.(byUser);
  }

  private build(): void {
    const { title, message, content, buttons, field, widthPixels } = this.options;
    this.element.className = `dialog-overlay ${this.options.overlayClass ?? ''}`;
    this.content.className = `dialog-content ${this.options.contentClass ?? ''}`;
    this.content.method = 'dialog';
    if (widthPixels) this.content.style.width = `${widthPixels}px`;
    this.element.append(this.content);

    if (title) {
      const heading = this.add('h2', 'title', title);
      heading.id = `dialog-title-${(titleCount += 1)}`;
      this.element.setAttribute('aria-labelledby', heading.id);
    } else if (message) this.element.setAttribute('aria-label', message);
    if (message) this.add('p', 'content', message);
    if (content) this.content.append(content);
    if (field) this.addField(field);
    if (buttons) this.addButtons(buttons);
    if (this.options.hasCloseButton) {
      const button = this.add('button', 'dialog-close', '×');
      button.type = 'button';
      button.setAttribute('aria-label', _('Close'));
      button.addEventListener('click', () => this.close(true));
    }
    this.content.addEventListener('submit', this.onSubmit);
  }

  private addField(field: NonNullable<DialogOptions['field']>): void {
    const label = this.add('label', 'dialog-field', field.label);
    const input = document.createElement('input');
    input.name = field.name;
    input.type = field.type;
    input.required = field.required ?? false;
    input.autocomplete = 'off';
    label.append(input);
  }

  private addButtons(buttons: DialogButton[]): void {
    const row = this.add('div', 'dialog-buttons', '');
    for (const { label, answer, kind } of buttons) {
      const button = document.createElement('button');
      button.className = `button ${kind ?? 'secondary'}`;
      button.value = answer;
      button.textContent = label;
      // Enter takes the first submit button, which must be the main one wherever it stands.
      button.type = kind === 'primary' ? 'submit' : 'button';
      if (kind !== 'primary') button.addEventListener('click', () => this.answer(answer));
      row.append(button);
    }
  }

  private add<Name extends keyof HTMLElementTagNameMap>(
    name: Name,
    className: string,
    text: string,
  ): HTMLElementTagNameMap[Name] {
    const element = document.createElement(name);
    element.className = className;
    element.textContent = text;
    this.content.append(element);
    return element;
  }

  private answer(answer: string): void {
    const field = this.options.field && this.content.elements.namedItem(this.options.field.name);
    const value = field instanceof HTMLInputElement ? field.value : '';
    this.close(true);
    this.options.onAnswer?.(answer, value);
  }

  private readonly onSubmit = (event: SubmitEvent): void => {
    event.preventDefault();
    if (event.submitter instanceof HTMLButtonElement) this.answer(event.submitter.value);
  };

  private readonly onEscape = (event: Event): void => {
    event.preventDefault();
    if (this.closesOnEscape) this.close(true);
  };

  private readonly onOverlayClick = (event: MouseEvent): void => {
    if (event.target === this.element && this.closesOnOverlayClick) this.close(true);
  };
}

let titleCount = 0;

export function openDialog(options: DialogOptions): Dialog {
  return new Dialog(options);
}

/** Closes every dialog, except those that wait for an action of the user's own. */
export function closeAllDialogs(): void {
  for (const dialog of [...openDialogs]) if (!dialog.options.staysOnCloseAll) dialog.close();
}

export function isAnyDialogActive(): boolean {
  return openDialogs.length > 0;
}

export function getOpenDialogs(): readonly Dialog[] {
  return openDialogs;
}
