const watchdogMs = 1000;

interface FrameDialogOptions {
  /** Begins the names of its classes and messages. */
  prefix?: string;
  method?: 'get' | 'post';
  /** Of the frame. */
  id?: string;
}

/**
 * A page of its own over the editor. It stays hidden until somebody shows it, usually when the page says that it is ready. A
 * page that has loaded and says nothing is told by a message to our own window.
 */
export class IFrameDialog {
  private readonly prefix: string;
  private readonly wrapper = document.createElement('div');
  private readonly frame = document.createElement('iframe');
  private readonly hooks = new AbortController();
  private watchdog: ReturnType<typeof setTimeout> | undefined;
  hasLoaded = false;

  /** The page gets the parameters as fields of a form. */
  constructor(
    address: string,
    parameters: readonly Record<string, unknown>[] = [],
    options: FrameDialogOptions = {},
  ) {
    const { wrapper, frame } = this;
    const { prefix = 'iframe-none', method = 'get', id } = options;
    this.prefix = prefix;
    wrapper.className = `${prefix}-wrap frame-dialog`;
    wrapper.style.display = 'none';
    wrapper.tabIndex = -1;
    wrapper.role = 'dialog';
    const content = document.createElement('div');
    content.className = `${prefix}-content frame-dialog-content`;
    frame.className = `${prefix}-modal`;
    frame.name = `${prefix}-form`;
    if (id) frame.id = id;
    const form = document.createElement('form');
    Object.assign(form, { action: address, method, target: frame.name });
    form.append(...parameters.flatMap(createField));
    content.append(form, frame);
    wrapper.append(content);
    document.body.append(wrapper);

    const { signal } = this.hooks;
    frame.addEventListener('load', () => this.onLoad(), { signal });
    window.addEventListener('keyup', ({ key }) => this.onKeyUp(key), { signal });
    form.submit();
  }

  get window(): Window | null {
    return this.frame.contentWindow;
  }

  isVisible(): boolean {
    return this.wrapper.isConnected && this.wrapper.style.display !== 'none';
  }

  show(): void {
    this.clearTimeout();
    this.wrapper.style.display = '';
    this.wrapper.focus();
  }

  clearTimeout(): void {
    clearTimeout(this.watchdog);
  }

  send(message: object): void {
    this.window?.postMessage(JSON.stringify(message), '*');
  }

  remove(): void {
    this.clearTimeout();
    this.hooks.abort();
    this.wrapper.remove();
  }

  private onLoad(): void {
    this.hasLoaded = true;
    this.clearTimeout();
    this.watchdog = setTimeout(() => {
      if (!this.isVisible()) this.tell(`${this.prefix}-load`);
    }, watchdogMs);
  }

  private onKeyUp(key: string): void {
    if (key === 'Escape' && this.isVisible()) this.tell('welcome-close');
  }

  private tell(MessageId: string): void {
    window.postMessage(JSON.stringify({ MessageId }), window.location.origin);
  }
}

function createField(parameter: Record<string, unknown>): HTMLInputElement[] {
  return Object.entries(parameter)
    .slice(0, 1)
    .map(([name, value]) => {
      const field = document.createElement('input');
      Object.assign(field, { type: 'hidden', name, value: String(value) });
      return field;
    });
}

/** What a dialog's page, or the dialog itself, says; nothing for messages of others. */
export function readFrameMessage(
  { source, data }: MessageEvent,
  dialog: IFrameDialog | undefined,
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
