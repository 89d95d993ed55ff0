import { InterruptedTyping } from './interrupted-typing';
import { closeAllPopups } from './popup';
import { keepTabInside } from './tab-stops';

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
  /** Names it for screen readers where it shows neither title nor message. */
  label?: string;
  /** Text from anywhere; it is never read as markup. */
  message?: string;
  /** More page elements below the message. */
  content?: HTMLElement;
  buttons?: DialogButton[];
  /** A single field whose value comes with the answer. */
  field?: {
    name: string;
    id?: string;
    type: 'text' | 'password';
    label: string;
    required?: boolean;
    /** Stands in the field at first, selected. */
    value?: string;
    placeholder?: string;
  };
  /** Stands in the page's lower corner and leaves the page usable. */
  inCorner?: boolean;
  /** Stands in the middle and leaves the page usable around it, for what one reads while working. */
  isBesideWork?: boolean;
  /** Screen readers announce its text at once. */
  isAlert?: boolean;
  contentClass?: string;
  overlayClass?: string;
  widthPixels?: number;
  /** Those with a title have one, unless something must be answered. */
  hasCloseButton?: boolean;
  /** Both true unless said otherwise. */
  closesOnOverlayClick?: boolean;
  closesOnEscape?: boolean;
  /**
   * Stays when all dialogs are closed: something waits for the user's own action. Those with fields and those that change the
   * document do, unless this is false.
   */
  staysOnCloseAll?: boolean;
  /** It asks for something that changes the document, so it outlasts an outage and can be answered after that. */
  changesDocument?: boolean;
  onAnswer?(answer: string, fieldValue: string): void;
  /** Runs however the dialog closes; `byUser` unless our own code closed it. */
  onClose?(byUser: boolean): void;
}

/** In the order of opening: the last one lies on top. */
const openDialogs: Dialog[] = [];
let textCount = 0;

/** On the browser's own `<dialog>`. The full-size element is the overlay; the content sits inside. */
export class Dialog {
  readonly element = document.createElement('dialog');
  readonly content = document.createElement('form');
  closedMs: number | undefined;
  private isAside = false;
  private readonly noteElement = document.createElement('p');
  private pressedOverlay = false;
  private returnFocusTo = document.activeElement;
  private readonly interruptedTyping = new InterruptedTyping();

  constructor(readonly options: DialogOptions) {
    this.build();
    document.body.append(this.element);
    this.element.addEventListener('cancel', this.onCancel);
    this.element.addEventListener('close', this.onForcedClose);
    this.element.addEventListener('keydown', this.onKeyDown);
    this.element.addEventListener('mousedown', this.onPress);
    this.element.addEventListener('click', this.onClick);
    this.content.addEventListener('submit', this.onSubmit);
    if (!this.options.inCorner) keepTabInside(this.element);
    // Opened by its attribute, it leaves the focus in the document.
    if (!this.isModal) this.element.open = true;
    else this.element.showModal();
    openDialogs.push(this);
  }

  /** Whether it keeps the user from the page. */
  get isModal(): boolean {
    return !this.isInCorner && !this.options.isBesideWork;
  }

  get isInCorner(): boolean {
    return this.isAside || (this.options.inCorner ?? false);
  }

  get closesOnOverlayClick(): boolean {
    return this.options.closesOnOverlayClick ?? true;
  }

  get closesOnEscape(): boolean {
    return this.options.closesOnEscape ?? true;
  }

  close(byUser = false): void {
    if (!this.isOpen) return;
    this.closedMs = Date.now();
    openDialogs.splice(openDialogs.indexOf(this), 1);
    // A dialog that was opened from this one gives the focus back to where this one found it.
    for (const dialog of openDialogs)
      if (this.element.contains(dialog.returnFocusTo)) dialog.returnFocusTo = this.returnFocusTo;
    const hadFocus = this.isModal || this.element.contains(document.activeElement);
    // In this order: Chromium keeps a frame forever that has filled the screen in a dialog which closes first.
    this.element.remove();
    this.element.close();
    if (hadFocus && this.returnFocusTo instanceof HTMLElement)
      this.returnFocusTo.focus({ preventScroll: true });
    this.options.onClose?.(byUser);
  }

  get isOpen(): boolean {
    return this.closedMs === undefined;
  }

  /** Stands below the buttons, and is read out. What has no buttons has no such note. */
  set note(text: string) {
    const { style, offsetHeight } = this.noteElement;
    // It keeps its room: the user may just be about to press a button.
    style.minHeight = `${offsetHeight}px`;
    style.visibility = text ? '' : 'hidden';
    if (text) this.noteElement.replaceChildren(text);
  }

  /** From now on, it leaves the page usable. One that was closed comes back with all that was entered. */
  standAside(): void {
    const { element } = this;
    const { activeElement } = document;
    const hadFocus = element.contains(activeElement);
    if (!this.isOpen) {
      openDialogs.push(this);
      document.body.append(element);
    }
    this.isAside = true;
    this.closedMs = undefined;
    element.classList.add('in-corner');
    element.setAttribute('closedby', 'none');
    element.close();
    element.open = true;
    if (hadFocus && activeElement instanceof HTMLElement) activeElement.focus();
  }

  private build(): void {
    const { title, message, content, buttons, field, widthPixels, hasCloseButton, inCorner } = this.options;
    this.element.className = `dialog-overlay ${this.options.overlayClass ?? ''}`;
    this.element.classList.toggle('in-corner', inCorner ?? false);
    this.element.classList.toggle('is-beside-work', this.options.isBesideWork ?? false);
    this.element.classList.toggle('changes-document', this.options.changesDocument ?? false);
    if (this.options.label) this.element.ariaLabel = this.options.label;
    if (this.options.isAlert) this.element.role = 'alertdialog';
    // In the corner, an Escape that is meant for the document must not close it.
    this.element.setAttribute('closedby', this.closesOnEscape && this.isModal ? 'closerequest' : 'none');
    this.content.className = `dialog-content ${this.options.contentClass ?? ''}`;
    if (widthPixels) this.content.style.width = `${widthPixels}px`;
    this.element.append(this.content);

    if (title) this.nameAfter('aria-labelledby', this.add('h2', 'title', title));
    if (message)
      this.nameAfter(title ? 'aria-describedby' : 'aria-labelledby', this.add('p', 'content', message));
    // What opens without the focus is not read out by itself.
    if (inCorner) for (const text of this.content.children) text.role = 'alert';
    if (content) this.content.append(content);
    if (field) this.addField(field);
    if (buttons?.length) this.addButtons(buttons);
    if (hasCloseButton ?? (title && buttons?.length && this.closesOnEscape && !inCorner))
      this.addCloseButton();
    // With nothing to say, only the darkened page shows.
    this.content.hidden = !this.content.hasChildNodes();

    if (!this.isModal) return;
    // Without a hint the browser takes the first button, and that may be the one that throws work away.
    const first =
      this.content.querySelector('input, select, textarea') ??
      this.content.querySelector('.primary') ??
      this.content.querySelector('button');
    first?.setAttribute('autofocus', '');
  }

  private nameAfter(attribute: 'aria-labelledby' | 'aria-describedby', text: HTMLElement): void {
    text.id = `dialog-text-${(textCount += 1)}`;
    this.element.setAttribute(attribute, text.id);
  }

  private addField(field: NonNullable<DialogOptions['field']>): void {
    const label = this.add('label', 'dialog-field', field.label);
    const input = document.createElement('input');
    input.name = field.name;
    if (field.id) input.id = field.id;
    input.type = field.type;
    input.required = field.required ?? false;
    input.autocomplete = 'off';
    input.value = field.value ?? '';
    input.placeholder = field.placeholder ?? '';
    input.addEventListener('focus', () => input.select(), { once: true });
    label.append(input);
  }

  private addButtons(buttons: DialogButton[]): void {
    const row = this.add('div', 'dialog-buttons', '');
    for (const { label, answer, kind, standsApart } of buttons) {
      const button = document.createElement('button');
      button.className = `button ${kind ?? 'secondary'}`;
      button.classList.toggle('stands-apart', standsApart ?? false);
      button.value = answer;
      button.textContent = label;
      // Enter takes the first submit button, which must be the main one wherever it stands.
      button.type = kind === 'primary' ? 'submit' : 'button';
      if (kind !== 'primary') button.addEventListener('click', () => this.answer(answer));
      row.append(button);
    }
    this.noteElement.className = 'dialog-note';
    this.noteElement.role = 'status';
    row.append(this.noteElement);
  }

  private addCloseButton(): void {
    this.content.classList.add('has-close-button');
    const button = this.add('button', 'close-button dialog-close', '×');
    button.type = 'button';
    button.setAttribute('aria-label', _('Close'));
    button.addEventListener('click', () => this.close(true));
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

  private readonly onCancel = (event: Event): void => {
    // A file field inside fires an event of the same name when its user picks nothing.
    if (event.target !== this.element) return;
    event.preventDefault();
    if (this.closesOnEscape) this.close(true);
  };

  /** Some browsers let a repeated Escape or "back" close a dialog whatever the page says. */
  private readonly onForcedClose = (): void => {
    if (this.isOpen && this.isModal) this.element.showModal();
  };

  /** A dialog without any control has the focus itself, and the keyboard must get past it as a click does. */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    // The blank after a word is no answer to a question that came up in the middle of it.
    if (this.interruptedTyping.takes(event) && event.target instanceof HTMLButtonElement) {
      event.preventDefault();
      return;
    }
    if (!this.isModal && event.key === 'Escape' && this.closesOnEscape) this.close(true);
    if (this.content.elements.length > 0 || !this.closesOnOverlayClick) return;
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    this.close(true);
  };

  private readonly onPress = (event: MouseEvent): void => {
    this.pressedOverlay = event.target === this.element;
    // The focus stays in what is to be answered.
    if (this.pressedOverlay) event.preventDefault();
  };

  /** Selecting text in the content and letting go outside of it is no click on the overlay. */
  private readonly onClick = (event: MouseEvent): void => {
    const isOnOverlay = event.target === this.element && this.pressedOverlay && this.isModal;
    if (isOnOverlay && this.closesOnOverlayClick) this.close(true);
  };
}

export function openDialog(options: DialogOptions): Dialog {
  // What is open would lie below, and could not be used. It gives the focus back first.
  if (!options.inCorner) closeAllPopups();
  return new Dialog(options);
}

/** Closes every dialog, except those that wait for an action of the user's own, or hold what the user has written. */
export function closeAllDialogs(): void {
  for (const dialog of openDialogs.toReversed()) {
    const { staysOnCloseAll, changesDocument } = dialog.options;
    const isKept =
      staysOnCloseAll ?? (changesDocument || dialog.content.querySelector('input, textarea') !== null);
    if (!isKept) dialog.close();
  }
}

/** Whether a dialog keeps the user from the document. */
export function isAnyDialogActive(): boolean {
  return openDialogs.some(({ isModal }) => isModal);
}

export function getOpenDialogs(): readonly Dialog[] {
  return openDialogs;
}
