const modifierKeys = ['Control', 'Shift', 'Alt', 'Meta'];
const copyCodes = ['KeyC', 'KeyX', 'Insert'];

/** Tells whether the user has done nothing but copy since some moment, as long as that is not too long ago. */
export class UserPause {
  private end: AbortController | undefined;

  get isOn(): boolean {
    return this.end !== undefined && !this.end.signal.aborted;
  }

  start(longestMs?: number): void {
    this.end?.abort();
    const end = new AbortController();
    this.end = end;
    const { signal } = end;
    if (longestMs !== undefined) {
      const timer = setTimeout(() => end.abort(), longestMs);
      signal.addEventListener('abort', () => clearTimeout(timer));
    }
    document.addEventListener('pointerdown', () => end.abort(), { signal, capture: true });
    document.addEventListener(
      'keydown',
      ({ key, code, ctrlKey, metaKey }) => {
        const copies = (ctrlKey || metaKey) && copyCodes.includes(code);
        if (!copies && !modifierKeys.includes(key)) end.abort();
      },
      { signal, capture: true },
    );
  }
}
