const modifierKeys = ['Control', 'Shift', 'Alt', 'Meta'];

/** Tells whether the user has done nothing since some moment, as long as that is not too long ago. */
export class UserPause {
  private end: AbortController | undefined;

  get isOn(): boolean {
    return this.end !== undefined && !this.end.signal.aborted;
  }

  start(longestMs: number): void {
    this.end?.abort();
    const end = new AbortController();
    this.end = end;
    const { signal } = end;
    const timer = setTimeout(() => end.abort(), longestMs);
    signal.addEventListener('abort', () => clearTimeout(timer));
    document.addEventListener('pointerdown', () => end.abort(), { signal, capture: true });
    document.addEventListener(
      'keydown',
      ({ key }) => {
        if (!modifierKeys.includes(key)) end.abort();
      },
      { signal, capture: true },
    );
  }
}
