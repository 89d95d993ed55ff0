import { type Dialog, openDialog } from '../kit/dialog';
import type { MapEvents } from '../map/events';
import { Handler } from '../map/handler';
import { processSlideshowLinks } from './slideshow-links';
import { endMessage, playSlideshow, startMessage } from './slideshow-player';

/** Leaving the whole screen takes the window a moment, more so where it is animated. */
const windowSettlesMs = 500;

/**
 * Plays a presentation, which the core writes as an SVG file that turns its slides by itself. It plays in a frame that
 * fills the page, and the screen if the browser lets it.
 */
export class SlideShow extends Handler {
  /** While it is true, the document takes no keys and clicks. */
  fullscreen = false;
  frame: HTMLIFrameElement | undefined;
  /** From 0 on. */
  firstSlide = 0;
  address = '';
  private dialog: Dialog | undefined;

  protected override addHooks(signal: AbortSignal): void {
    this.map.on('fullscreen', (event) => this.start(event), signal);
    this.map.on('slidedownloadready', ({ url }) => this.onReady(url), signal);
    // A notice tells why the slides don't come, and the dialog that waits for them would cover it.
    for (const trouble of ['warn', 'error'] as const)
      this.map.on(trouble, () => this.giveUpWaiting(), signal);
    this.map.on('docloaded', ({ status }) => status || this.giveUpWaiting(), signal);
    signal.addEventListener('abort', () => this.dialog?.close());
  }

  start(event: MapEvents['fullscreen']): void {
    if (globalThis.ThisIsTheiOSApp || globalThis.ThisIsTheAndroidApp) {
      postMobileMessage('SLIDESHOW');
      return;
    }
    this.dialog?.close();
    this.firstSlide = event?.startSlideNumber ?? 0;
    // A host page that takes downloads plays it. Without the document, there is only a notice to be read.
    if (!this.map.wopi.DownloadAsPostMessage && this.map.docLoaded) this.openFrame();
    this.map.downloadAs('slideshow.svg', 'svg', 'slideshow');
  }

  onReady(url: string): void {
    // The user may have left by now, or the file of an earlier start plays already.
    if (!this.frame || this.address) return;
    this.address = globalThis.processMivoUrl?.({ url, type: 'slideshow' }) ?? url;
    app.console.debug(`slide file url : ${this.address}`);
    void this.play(this.frame);
  }

  async play(frame: HTMLIFrameElement): Promise<void> {
    const query = `StartSlideNumber=${this.firstSlide}`;
    const rewrite = globalThis.processMivoUrl;
    // On the whole screen, the browser itself ends the show on Escape. But it makes a step back of a swipe.
    if (rewrite || document.fullscreenElement !== frame || !mode.isDesktop()) {
      try {
        const response = await fetch(this.address);
        if (!response.ok) throw new Error(`the server answered with ${response.status}`);
        let file = await response.text();
        if (rewrite) file = rewriteLinks(file, rewrite);
        const policy = response.headers.get('Content-Security-Policy');
        // Our frame has its own sandbox, and a document can't set one for itself.
        const filePolicy = policy && policy.replace(/\bsandbox\b[^;]*;?/, '');
        if (frame === this.frame) playSlideshow(frame, { file, policy: filePolicy }, query);
        return;
      } catch (error) {
        // Another server may refuse to be read and still show the file.
        app.console.warn('The slideshow plays as it is:', error);
      }
    }
    frame.addEventListener('load', () => removePicture(frame));
    frame.src = `${this.address}${this.address.includes('?') ? '&' : '?'}${query}`;
  }

  private openFrame(): void {
    const frame = document.createElement('iframe');
    frame.title = _('Fullscreen presentation');
    frame.className = 'slideshow-frame';
    // The file holds what others wrote into the document. Its scripts may turn slides, and must not reach the editor.
    frame.sandbox.add('allow-scripts', 'allow-popups', 'allow-popups-to-escape-sandbox');
    // Large presentations take the core and the browser some seconds, and a black screen looks like a fault.
    const picture = this.map.docLayer?.slides?.smallPictureOf(this.firstSlide);
    if (picture) frame.style.backgroundImage = `url("${picture.src}")`;
    frame.addEventListener('load', () => {
      if (!this.address) return;
      // Some browsers give the keys to the element that has the focus, others to the window in it.
      frame.focus();
      frame.contentWindow?.focus();
    });

    const show = new AbortController();
    this.frame = frame;
    this.address = '';
    this.fullscreen = true;
    this.dialog = openDialog({
      content: frame,
      label: frame.title,
      overlayClass: 'slideshow',
      hasCloseButton: true,
      closesOnOverlayClick: false,
      // Others go on saving, and each save closes what the core had to say before.
      staysOnCloseAll: true,
      onClose: () => {
        show.abort();
        this.dialog = undefined;
        this.frame = undefined;
        this.fullscreen = false;
      },
    });
    // Until the slides take the keys, none of them may press the button that ends the show.
    this.dialog.element.tabIndex = -1;
    this.dialog.element.focus();
    if (document.fullscreenEnabled) this.fillScreen(frame, show.signal);
    addEventListener(
      'message',
      ({ source, data }) => {
        if (source !== frame.contentWindow) return;
        if (data === startMessage) removePicture(frame);
        else if (data === endMessage) this.dialog?.close();
      },
      { signal: show.signal },
    );
  }

  private fillScreen(frame: HTMLIFrameElement, signal: AbortSignal): void {
    // Behind the show, the page would grow with the window, and its views would not be where they were afterwards.
    const { width, height } = document.body.getBoundingClientRect();
    setPageSize(`${width}px`, `${height}px`);
    signal.addEventListener('abort', () =>
      setTimeout(() => {
        if (!this.fullscreen) setPageSize('', '');
      }, windowSettlesMs),
    );

    let isFilled = false;
    const onChange = (): void => {
      const wasFilled = isFilled;
      isFilled = document.fullscreenElement === frame;
      if (wasFilled && !isFilled) this.dialog?.close();
    };
    document.addEventListener('fullscreenchange', onChange, { signal });
    frame.requestFullscreen().catch((error: unknown) => {
      // A page in a frame often may not. The slides fill the page then.
      app.console.debug('No full screen:', error);
      setPageSize('', '');
    });
  }

  private giveUpWaiting(): void {
    if (!this.address) this.dialog?.close();
  }
}

/** It stands in for the slides while they load, and would show through a page without a background. */
function removePicture(frame: HTMLIFrameElement): void {
  frame.style.backgroundImage = '';
}

function setPageSize(width: string, height: string): void {
  Object.assign(document.body.style, { width, height });
}

function rewriteLinks(file: string, rewrite: NonNullable<typeof globalThis.processMivoUrl>): string {
  const slideshow = new DOMParser().parseFromString(file, 'image/svg+xml');
  processSlideshowLinks(slideshow, rewrite);
  return new XMLSerializer().serializeToString(slideshow);
}
