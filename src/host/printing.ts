import { Handler } from '../map/handler';

declare module '../map/map' {
  interface Map {
    printHandler: Print;
  }
}

/** The browser may still read the file while its dialog is open. */
const frameLifeMs = 300_000;

/** Opens the browser's print dialog for the pages that the core has made ready, without leaving the document. */
export class Print extends Handler {
  /** That of the last print. Each has one of its own, since the one before may still be in use. */
  _printIframe: HTMLIFrameElement | undefined;

  protected override addHooks(signal: AbortSignal): void {
    this.map.on('filedownloadready', ({ url }) => void this._onFileReady(url), signal);
  }

  async _onFileReady(url: string): Promise<void> {
    try {
      const response = await fetch(url);
      if (response.status !== 200) throw new Error(`the server answered with ${response.status}`);
      // The type is ours: whatever came must not be read as a page.
      this._onInitPrint(new Blob([await response.arrayBuffer()], { type: 'application/pdf' }));
    } catch (error) {
      app.console.warn('The pages to print did not arrive:', error);
    }
  }

  _onInitPrint(file: Blob): void {
    const frame = document.createElement('iframe');
    frame.className = 'print-frame';
    frame.tabIndex = -1;
    frame.ariaHidden = 'true';
    frame.src = URL.createObjectURL(file);
    frame.addEventListener('load', () => this._onIframeLoaded(frame), { once: true });
    document.body.append(frame);
    this._printIframe = frame;
  }

  _onIframeLoaded(frame: HTMLIFrameElement): void {
    const focused = document.activeElement;
    frame.contentWindow?.focus();
    frame.contentWindow?.print();
    // What is typed next would go to the frame, where nobody sees it.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    setTimeout(() => this._closePrintIframe(frame), frameLifeMs);
  }

  _closePrintIframe(frame: HTMLIFrameElement): void {
    // The user has long gone on, perhaps to write a comment.
    const hadFocus = document.activeElement === frame;
    frame.remove();
    URL.revokeObjectURL(frame.src);
    if (this._printIframe === frame) this._printIframe = undefined;
    if (hadFocus) this.map.focus();
  }
}
