/** Named events with one typed record each: the way in which modules talk without knowing each other. */
export class EventHub<Events> {
  private readonly listeners: { [K in keyof Events]?: Set<(event: Events[K]) => void> } = {};

  /** Listens until `signal` aborts, just like `addEventListener` of the page. */
  on<K extends keyof Events>(type: K, listener: (event: Events[K]) => void, signal?: AbortSignal): void {
    if (signal?.aborted) return;
    const listeners = (this.listeners[type] ??= new Set());
    listeners.add(listener);
    signal?.addEventListener('abort', () => listeners.delete(listener), { once: true });
  }

  off<K extends keyof Events>(type: K, listener: (event: Events[K]) => void): void {
    this.listeners[type]?.delete(listener);
  }

  /** An event without a record is fired by its name alone. */
  fire<K extends keyof Events>(
    type: K,
    ...[event]: void extends Events[K] ? [Events[K]?] : [Events[K]]
  ): void {
    // Listeners may come and go while we fire, so we walk over a copy.
    for (const listener of [...(this.listeners[type] ?? [])]) listener(event as Events[K]);
  }

  /** Whether anybody listens to `type`. */
  listens(type: keyof Events): boolean {
    return (this.listeners[type]?.size ?? 0) > 0;
  }
}
