import type { CanvasTileLayer } from './canvas-tile-layer';
import { MessageStore } from './message-store';

/** In the order in which they are replayed. */
const types = {
  spreadsheet: {
    own: [
      'cellcursor',
      'referencemarks',
      'cellselectionarea',
      'cellautofillarea',
      'textselection',
      'invalidatecursor',
      'textselectionstart',
      'textselectionend',
      'graphicselection',
    ],
    others: ['cellviewcursor', 'textviewselection', 'invalidateviewcursor', 'graphicviewselection'],
  },
  other: {
    own: ['invalidatecursor', 'textselection', 'graphicselection'],
    others: ['textviewselection', 'invalidateviewcursor'],
  },
};

/** Handles the last messages about places in the document again, once those are elsewhere on the screen. */
export class Replay {
  /** Nothing has changed in the document, so that the clipboard, say, keeps what it has. */
  isUnderWay = false;
  private readonly store: MessageStore;

  constructor(private readonly layer: CanvasTileLayer) {
    const { own, others } = types[layer.isSpreadsheet() ? 'spreadsheet' : 'other'];
    this.store = new MessageStore(own, others);
  }

  /** Returns what brings the message before it back. */
  save(message: string, viewId?: number): () => void {
    const type = message.slice(0, Math.max(0, message.indexOf(':')));
    const before = this.store.get(type, viewId) ?? '';
    this.store.save(type, message, viewId);
    return () => this.store.save(type, before, viewId);
  }

  /** What the core told last of our own view is no longer so. */
  forgetOwn(type: string): void {
    this.store.save(type, '');
  }

  forgetView(viewId: number): void {
    this.store.forgetView(viewId);
  }

  all(): void {
    this.run(() => this.store.forEach((message) => this.layer.onMessage(message)));
  }

  own(type: string): void {
    this.run(() => this.layer.onMessage(this.store.get(type) ?? ''));
  }

  ofViews(type: string, viewIds: readonly number[]): void {
    this.run(() => {
      for (const viewId of viewIds) this.layer.onMessage(this.store.get(type, viewId) ?? '');
    });
  }

  /** Sheets have other numbers now, or none where they are gone. What others have there goes along. */
  renumberParts(partNow: (part: number) => number | undefined): void {
    const renumber = (message: string): string =>
      message.replace(/(?<="part": *"?)\d+/, (part) => String(partNow(Number(part)) ?? -1));
    this.run(() => this.store.forEachOfOthers((message) => this.layer.onMessage(renumber(message))));
  }

  private run(replay: () => void): void {
    this.isUnderWay = true;
    try {
      replay();
    } finally {
      this.isUnderWay = false;
    }
  }
}
