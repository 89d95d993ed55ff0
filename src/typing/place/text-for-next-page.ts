import type { DocumentMap } from '../../map/map';

const prefix = 'UnsentText';

/**
 * Keeps text in the tab's own storage, for when the same user loads the page again, or a phone has dropped it in the background. Each
 * document has its own.
 */
export class TextForNextPage {
  /** Undefined until the core has told who it is. Then, what others have left in this tab goes. */
  private user: string | undefined;
  private key = '';
  private text = '';

  constructor(private readonly map: DocumentMap) {}

  /** Returns what the user's last page has left, but only once. */
  take(): string {
    const { viewInfo: views, docLayer: layer } = this.map;
    const view = views[layer?.viewId ?? -1];
    if (this.user !== undefined || !view) return '';
    this.user = `${prefix} ${JSON.stringify([view.userid, view.username])} `;
    this.key = this.currentKey;
    use((storage) => {
      for (const key of Object.keys(storage))
        if (key.startsWith(prefix) && !key.startsWith(this.user!)) storage.removeItem(key);
      this.text = storage.getItem(this.key) ?? '';
    });
    return this.text;
  }

  /** In place of the last one; empty when there is nothing to keep. */
  keep(text: string): void {
    const { key, currentKey } = this;
    if (this.user === undefined || (text === this.text && key === currentKey)) return;
    this.key = currentKey;
    this.text = text;
    use((storage) => {
      storage.removeItem(key);
      if (text) storage.setItem(currentKey, text);
    });
  }

  /** Saving under another name leads to another document. */
  private get currentKey(): string {
    return this.user + this.map.options.doc;
  }
}

/** Some browsers forbid it in a frame, and it may be full. */
function use(act: (storage: Storage) => void): void {
  try {
    act(sessionStorage);
  } catch {
    // Then nothing is kept.
  }
}
