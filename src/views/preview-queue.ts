import type { Map as DocumentMap } from '../map/map';
import type { DocumentPreview } from '../map/optional-features';

const mostOnFly = 3;
/** The core does not answer for a picture that it believes we have. */
const patienceMs = 2000;

/** Lets only a few requests for previews be under way, so that the document's own tiles come first. */
export class PreviewQueue {
  /** The ids of those that wait. What to ask for is looked up last, since slides move meanwhile. */
  private readonly _previewQueue = new Set<string>();
  private _previewRequestsOnFly = 0;
  /** Of the last request or answer. */
  private lastSignMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly write: (preview: DocumentPreview) => string,
  ) {
    map.on('tilepreview', () => this.onAnswer());
    map.on('docloaded', ({ status }) => {
      if (status) this.askAgain();
      else this.reset();
    });
    map.on('unload', () => this.reset());
  }

  add(id: string): void {
    // Whoever asks for several does so at once.
    if (this._previewQueue.size === 0) queueMicrotask(() => this._processPreviewQueue());
    this._previewQueue.add(id);
  }

  private onAnswer(): void {
    this._previewRequestsOnFly = Math.max(0, this._previewRequestsOnFly - 1);
    this.lastSignMs = Date.now();
    this._processPreviewQueue();
  }

  /** The connection is gone, and with it all that was asked. */
  private reset(): void {
    clearTimeout(this.timer);
    this._previewQueue.clear();
    this._previewRequestsOnFly = 0;
  }

  /** The strip asks for its small slides by itself, as far as one sees them. */
  private askAgain(): void {
    for (const preview of Object.values(this.map._docPreviews ?? {}))
      if (!('index' in preview)) this.add(preview.id);
  }

  private _processPreviewQueue(): void {
    clearTimeout(this.timer);
    if (this._previewRequestsOnFly > 1 && Date.now() - this.lastSignMs >= patienceMs)
      this._previewRequestsOnFly = 0;
    if (this._previewRequestsOnFly <= 1) this.sendNext();
    if (this._previewQueue.size > 0) this.timer = setTimeout(() => this._processPreviewQueue(), patienceMs);
  }

  private sendNext(): void {
    for (const id of this._previewQueue) {
      if (this._previewRequestsOnFly >= mostOnFly) return;
      this._previewQueue.delete(id);
      const preview = this.map._docPreviews?.[id];
      if (!preview || !this.isWanted(preview)) continue;
      this._previewRequestsOnFly += 1;
      this.lastSignMs = Date.now();
      app.socket?.sendMessage(this.write(preview));
    }
  }

  /** Slides that were scrolled away meanwhile are asked for when they come back. */
  private isWanted(preview: DocumentPreview): boolean {
    return !('index' in preview) || (this.map.isPreviewVisible?.(preview.index, true) ?? true);
  }
}
