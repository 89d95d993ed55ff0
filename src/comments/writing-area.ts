import { fitToContent } from '../kit/fit-content';
import { addBelow } from './records';

interface WritingOptions {
  /** Of the area. */
  className: string;
  fieldId: string;
  label: string;
  cancelId: string;
  doneId: string;
  doneLabel: string;
  /** Returns whether the text has gone out. If not, the area stays open with it. */
  onDone(text: string): boolean;
  /** Only its writer can tell what becomes of the text, which stays open until then. */
  isForWriter(): boolean;
  onCancel(): void;
  /** It needs more room. */
  onGrow(): void;
  /** Its user has finished, and goes nowhere else with the keyboard. */
  onFree(): void;
}

/** The document, for readers too, its small slides, and where one writes another comment. */
const elsewhere = '#map, #clipboard-area, #slide-sorter *, .mivo-annotation-textarea';

/** Where a comment or an answer is written. The text is safe here until its user ends it. */
export class WritingArea {
  readonly element = document.createElement('div');
  isOpen = false;
  private madeField: HTMLTextAreaElement | undefined;
  private textBefore = '';

  constructor(private readonly options: WritingOptions) {
    this.element.className = `mivo-annotation-edit ${options.className}`;
    this.element.hidden = true;
  }

  /** Most are never opened, and a field takes a browser longer than other elements. */
  get field(): HTMLTextAreaElement {
    return (this.madeField ??= document.createElement('textarea'));
  }

  private build(): void {
    const { element, field, options } = this;
    field.className = 'mivo-annotation-textarea';
    field.id = options.fieldId;
    field.dir = 'auto';
    field.ariaLabel = options.label;
    field.addEventListener('input', () => this.grow());
    const buttons = document.createElement('div');
    buttons.className = 'annotation-btns-container';
    buttons.append(
      this.createButton(options.cancelId, _('Cancel'), 'secondary', () => this.cancel()),
      this.createButton(options.doneId, options.doneLabel, 'primary', () => this.finish()),
    );
    element.append(field, buttons);
    element.addEventListener('focusin', () => {
      app.view.commentHasFocus = true;
      document.addEventListener('focusin', this.onFocusAnywhere);
    });
    element.addEventListener('focusout', (event) => this.onLostFocus(event));
    element.addEventListener('keydown', (event) => this.onKeyDown(event));
  }

  /** It has words that nobody else has yet. */
  get isBegun(): boolean {
    return this.isOpen && this.field.value !== this.textBefore;
  }

  open(text: string): void {
    if (!this.element.hasChildNodes()) this.build();
    if (!this.isOpen) {
      this.field.value = text;
      this.textBefore = text;
    }
    this.isOpen = true;
    this.element.hidden = false;
    this.grow();
  }

  /** The text, and the place in it, come from the same area of another box. */
  goOnFrom(other: WritingArea): void {
    if (!other.isOpen) return;
    const { value, selectionStart, selectionEnd } = other.field;
    this.open(other.textBefore);
    this.field.value = value;
    this.field.setSelectionRange(selectionStart, selectionEnd);
    other.close();
  }

  /** What was begun in another area stands below the text of this one. */
  addFrom(other: WritingArea): void {
    this.field.value = addBelow(this.field.value, other.field.value);
    other.close();
    this.grow();
  }

  /** A text from here has not arrived, and its user may have begun another one. */
  bringBack(text: string): void {
    const begun = this.isBegun ? this.field.value : '';
    this.open('');
    this.textBefore = '';
    this.field.value = begun ? `${text}\n\n${begun}` : text;
    this.grow();
  }

  focus(): void {
    this.field.focus({ preventScroll: true });
  }

  /** What was written is lost unless somebody has taken it. */
  close(): void {
    const { activeElement } = document;
    this.isOpen = false;
    document.removeEventListener('focusin', this.onFocusAnywhere);
    // What is hidden would keep the keyboard for a while.
    if (activeElement instanceof HTMLElement && this.element.contains(activeElement)) activeElement.blur();
    this.element.hidden = true;
    this.field.value = '';
    this.grow();
  }

  private grow(): void {
    if (this.isOpen) fitToContent(this.field);
    this.options.onGrow();
  }

  private finish(isLeft = false): void {
    if (!this.isOpen) return;
    const text = this.field.value;
    const isEmpty = text.trim() === '' && this.textBefore === '';
    if (isEmpty || text === this.textBefore) this.cancel();
    else if (!isLeft || !this.options.isForWriter()) {
      // `onDone` moves the focus away, and that would otherwise send the text a second time.
      this.isOpen = false;
      if (this.options.onDone(text)) this.end();
      else this.isOpen = true;
    }
  }

  private cancel(): void {
    if (!this.isOpen) return;
    this.end();
    this.options.onCancel();
  }

  /** What one types right after it is for the document already. */
  private end(): void {
    const hasFocus = this.element.contains(document.activeElement);
    this.close();
    if (hasFocus) this.options.onFree();
  }

  private onLostFocus({ relatedTarget }: FocusEvent): void {
    if (relatedTarget instanceof Node && this.element.contains(relatedTarget)) return;
    app.view.commentHasFocus = false;
    // A press where nothing takes the keyboard leaves it here.
    if (!relatedTarget)
      queueMicrotask(() => this.isOpen && document.activeElement === document.body && this.focus());
  }

  /**
   * A menu, a search or a dialog only has the keyboard for a while. Who goes on in the document or in another comment has finished,
   * whichever way has led there.
   */
  private readonly onFocusAnywhere = ({ target }: FocusEvent): void => {
    if (target instanceof Element && !this.element.contains(target) && target.matches(elsewhere))
      this.leave();
  };

  /** Its user goes on elsewhere. */
  leave(): void {
    document.removeEventListener('focusin', this.onFocusAnywhere);
    this.finish(true);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.isComposing || event.key !== 'Escape') return;
    event.preventDefault();
    this.cancel();
  }

  private createButton(id: string, label: string, kind: string, onClick: () => void): HTMLInputElement {
    const button = document.createElement('input');
    button.type = 'button';
    button.id = id;
    button.value = label;
    button.className = `annotation-button button-${kind}`;
    // A press leaves the focus in the field.
    button.addEventListener('mousedown', (event) => event.preventDefault());
    button.addEventListener('click', (event) => {
      // The box takes a click for one on itself.
      event.stopPropagation();
      onClick();
    });
    return button;
  }
}
