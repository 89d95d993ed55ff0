import type { DocumentMap } from '../../map/map';

/**
 * Keeps text in the tab's own storage, for when the page is loaded again: somebody does so, or a phone has dropped it in the
 * background. Each document has its own.
 */
export class TextForNextPage {
  private key = '';
  private text = '';
  private isTaken = false;

  constructor(private readonly map: DocumentMap) {}

  /** Returns what the last page has left, but only once. */
  take(): string {
    if (this.isTaken) return '';
    this.isTaken = true;
    this.key = this.currentKey;
    this.text = use((storage) => storage.getItem(this.key)) ?? '';
    return this.text;
  }

  /** In place of the last one; empty when there is nothing to keep. */
  keep(text: string): void {
    const { key, currentKey } = this;
    if (!this.isTaken || (text === this.text && key === currentKey)) return;
    this.key = currentKey;
    this.text = text;
    use((storage) => {
      storage.removeItem(key);
      if (text) storage.setItem(currentKey, text);
    });
  }

  /** Saving under another name leads to another document. */
  private get currentKey(): string {
    return `UnsentText ${this.map.options.doc}`;
  }
}

/** Some browsers forbid it in a frame, and it may be full. */
function use<Result>(act: (storage: Storage) => Result): Result | undefined {
  try {
    return act(sessionStorage);
  } catch {
    return undefined;
  }
}
