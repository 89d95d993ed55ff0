const watchdogMs = 1000;

interface FrameDialogOptions {
  /** Begins the names of its classes and messages. */
  prefix: string;
  /** Of the frame. */
  id?: string;
  /** Names it for screen readers. */
  title: string;
  /** What the page is to know, as fields of a form. */
  fields?: Record<string, unknown>;
}

/**
 * A page of its own over the editor. It stays hidden until somebody shows it, usually when the page says that it is ready. A
 * page that has loaded and says nothing is told by a message to our own window.
 */
export class FrameDialog {
  private readonly prefix: string;
  private readonly wrapper = document.createElement('div');
  private readonly frame = document.createElement('iframe');
  private readonly hooks = new AbortController();
  private readonly origin: string;
  private watchdog: ReturnType<typeof setTimeout> | undefined;

  constructor(address: string, { prefix, id, title, fields = {} }: FrameDialogOptions) {
    const { wrapper, frame } = this;
    this.prefix = prefix;
    this.origin = new URL(address, document.baseURI).origin;
    wrapper.className = `${prefix}-wrap frame-dialog`;
    wrapper.style.display = 'none';
    wrapper.tabIndex = -1;
    wrapper.role = 'dialog';
    wrapper.ariaLabel = title;
    const content = document.createElement('div');
    content.className = `${prefix}-content frame-dialog-content`;
    frame.className = `${prefix}-modal`;
    frame.name = `${prefix}-form`;
    frame.title = title;
    if (id) frame.id = id;
    const form = document.createElement('form');
    Object.assign(form, { action: address, target: frame.name });
    form.append(...Object.entries(fields).map(createField));
    content.append(form, frame);
    wrapper.append(content);
    document.body.append(wrapper);

    const { signal } = this.hooks;
    frame.addEventListener('load', () => this.onLoad(), { signal });
    window.addEventListener('keyup', ({ key }) => this.onKeyUp(key), { signal });
    form.submit();
  }

  /** Whoever sends messages from there is the framed page. */
  get window(): Window | null {
    return this.frame.contentWindow;
  }

  isVisible(): boolean {
    return this.wrapper.style.display !== 'none';
  }

  show(): void {
    this.wrapper.style.display = '';
    this.focus();
  }

  focus(): void {
    this.wrapper.focus();
  }

  clearTimeout(): void {
    clearTimeout(this.watchdog);
  }

  /** Only the page that was asked for hears it, not one that the frame may have gone on to. */
  postMessage(message: object): void {
    // Files of the phone apps have no origin.
    const target = this.origin === 'null' ? '*' : this.origin;
    this.window?.postMessage(JSON.stringify(message), target);
  }

  remove(): void {
    this.clearTimeout();
    this.hooks.abort();
    this.wrapper.remove();
  }

  private onLoad(): void {
    this.clearTimeout();
    this.watchdog = setTimeout(() => {
      if (!this.isVisible()) tellPage(`${this.prefix}-load`);
    }, watchdogMs);
  }

  /** Escape in the document must not count as having read what is still to come. */
  private onKeyUp(key: string): void {
    if (key === 'Escape' && this.isVisible()) tellPage('welcome-close');
  }
}

function tellPage(MessageId: string): void {
  window.postMessage(JSON.stringify({ MessageId }), window.location.origin);
}

function createField([name, value]: [string, unknown]): HTMLInputElement {
  const field = document.createElement('input');
  return Object.assign(field, { type: 'hidden', name, value: String(value) });
}

/** What a dialog's page, or the dialog itself, says; nothing for messages of others. */
export function readFrameMessage(
  { source, data }: MessageEvent,
  dialog: FrameDialog | undefined,
): Record<string, unknown> | undefined {
  if (!dialog || (source !== dialog.window && source !== window) || typeof data !== 'string')
    return undefined;
  try {
    const message: unknown = JSON.parse(data);
    return typeof message === 'object' && message !== null ? (message as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}
