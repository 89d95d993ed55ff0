import { Handler } from '../map/handler';

declare module '../map/map' {
  interface DocumentMap {
    printHandler: Print;
  }
}

/** The browser may still read the file while its dialog is open. */
const frameLifeMs = 300_000;

/** Opens the browser's print dialog for the pages that the core has made ready, without leaving the document. */
export class Print extends Handler {
  /** The frame of the last print. Each print has its own, since the one before may still be in use. */
  frame: HTMLIFrameElement | undefined;

  protected override addHooks(signal: AbortSignal): void {
    this.map.on('filedownloadready', ({ url }) => void this.onFileReady(url), signal);
  }

  async onFileReady(url: string): Promise<void> {
    try {
      const response = await fetch(url);
      if (response.status !== 200) throw new Error(`the server answered with ${response.status}`);
      // The type is ours: whatever came must not be read as a page.
      this.open(new Blob([await response.arrayBuffer()], { type: 'application/pdf' }));
    } catch (error) {
      app.console.warn('The pages to print did not arrive:', error);
    }
  }

  open(file: Blob): void {
    const frame = document.createElement('iframe');
    frame.className = 'print-frame';
    frame.tabIndex = -1;
    frame.ariaHidden = 'true';
    frame.src = URL.createObjectURL(file);
    frame.addEventListener('load', () => this.onLoaded(frame), { once: true });
    document.body.append(frame);
    this.frame = frame;
    // Not only once it has loaded: some browsers download such files instead.
    setTimeout(() => this.close(frame), frameLifeMs);
  }

  onLoaded(frame: HTMLIFrameElement): void {
    const focused = document.activeElement;
    frame.contentWindow?.focus();
    frame.contentWindow?.print();
    // What is typed next would go to the frame, where nobody sees it.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }

  close(frame: HTMLIFrameElement): void {
    // The user has long gone on, perhaps to write a comment.
    const hadFocus = document.activeElement === frame;
    frame.remove();
    URL.revokeObjectURL(frame.src);
    if (this.frame === frame) this.frame = undefined;
    if (hadFocus) this.map.focus();
  }
}
