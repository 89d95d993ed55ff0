import type { Point } from '../../base/geometry';

/** What a path tells its listeners. */
export interface PathEvent {
  /** Where the pointer is, in core pixels of the document. */
  position?: Point;
}

export type PathListener = (event: PathEvent) => void;

/** A mistake of a caller shows in the browser's console even while our own logging is off. */
function warn(text: string): void {
  // oxlint-disable-next-line no-console
  console.warn(text);
}

/** Events with a fixed list of names. A listener counts once for each name, however often it is added. */
export class CEventsHandler {
  private readonly handlers = new Map<string, Set<PathListener>>();

  constructor() {
    this.addSupportedEvents(['add', 'remove', 'mouseenter', 'mouseleave']);
  }

  get supportedEventNames(): string[] {
    return [...this.handlers.keys()];
  }

  addSupportedEvents(names: string[]): void {
    for (const name of names) if (!this.handlers.has(name)) this.handlers.set(name, new Set());
  }

  on(name: string, listener: PathListener): boolean {
    const listeners = this.handlers.get(name);
    if (!listeners) {
      warn(`Unknown event type: ${name} used to register a handler`);
      return false;
    }
    listeners.add(listener);
    return true;
  }

  off(name: string, listener: PathListener): boolean {
    const listeners = this.handlers.get(name);
    if (!listeners) {
      warn(`Unknown event type: ${name} used to unregister a handler`);
      return false;
    }
    if (listeners.delete(listener)) return true;
    warn('Unregistered handler!');
    return false;
  }

  fire(name: string, event: PathEvent = {}): boolean {
    const listeners = this.handlers.get(name);
    if (!listeners) {
      warn(`Unknown event type: ${name}`);
      return false;
    }
    for (const listener of [...listeners]) listener.call(this, event);
    return true;
  }
}
