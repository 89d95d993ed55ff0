import type { DocumentMap } from '../map/map';
import type { PartPreview } from './previews';

const mostOnFly = 3;
/** The next ones go out together, once there are no more than so many. */
const fewOnFly = 1;
/** The core does not answer for a picture that it believes we have. */
const patienceMs = 2000;

/** Lets only a few requests for previews be under way, so that the document's own tiles come first. */
export class PreviewQueue {
  /** The ids of those that wait. What to ask for is looked up last, since slides move meanwhile. */
  private readonly waiting = new Set<string>();
  private readonly onFly = new Set<string>();
  /** Of the last request or answer. */
  private lastSignMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly write: (preview: PartPreview) => string,
  ) {
    map.on('tilepreview', ({ id }) => this.onAnswer(id));
    map.on('picturesdropped', () => this.askAgain());
    map.on('docloaded', ({ status }) => {
      // The strip asks again by itself, as far as one sees it.
      if (!status) this.reset();
    });
    map.on('unload', () => this.reset());
  }

  add(id: string): void {
    // The strip asks for several at once, and they go out together.
    if (this.waiting.size === 0) queueMicrotask(() => this.process());
    this.waiting.add(id);
  }

  private onAnswer(id: string): void {
    this.onFly.delete(id);
    this.lastSignMs = Date.now();
    this.process();
  }

  /** The connection is gone, and with it all that was asked. */
  private reset(): void {
    clearTimeout(this.timer);
    this.waiting.clear();
    this.onFly.clear();
  }

  /** Behind the tiles that the page turns to. */
  private askAgain(): void {
    for (const id of this.onFly) this.waiting.add(id);
    this.onFly.clear();
    queueMicrotask(() => this.process());
  }

  private process(): void {
    clearTimeout(this.timer);
    if (this.onFly.size > fewOnFly && Date.now() - this.lastSignMs >= patienceMs) this.onFly.clear();
    if (this.onFly.size <= fewOnFly) this.sendNext();
    if (this.waiting.size > 0) this.timer = setTimeout(() => this.process(), patienceMs);
  }

  private sendNext(): void {
    for (const id of this.waiting) {
      if (this.onFly.size >= mostOnFly) return;
      this.waiting.delete(id);
      const preview = this.map.previews[id];
      if (!preview || !this.isWanted(preview)) continue;
      this.onFly.add(id);
      this.lastSignMs = Date.now();
      app.socket?.sendMessage(this.write(preview));
    }
  }

  /** Slides that were scrolled away meanwhile are asked for when they come back. */
  private isWanted({ part }: PartPreview): boolean {
    return this.map.isPreviewVisible?.(part, true) ?? true;
  }
}
