import type { Handler } from './handler';
import type { Map } from './map';
import type { MapOptions } from './options';

export type HandlerClass = new (map: Map) => Handler;

/** A handler is a member of the map; the option of the same name says whether it starts switched on. */
export type HandlerName = keyof Map & keyof MapOptions;

export interface HandlerRow {
  name: HandlerName;
  /** Absent where the page has no use for it. */
  handler: HandlerClass | undefined;
}

/** All handlers of one map, in the order of their creation. */
export class Handlers {
  private readonly all: Handler[] = [];

  constructor(private readonly map: Map) {}

  add(name: HandlerName, HandlerClass: HandlerClass | undefined): void {
    if (!HandlerClass) return;
    const handler = new HandlerClass(this.map);
    Object.assign(this.map, { [name]: handler });
    this.all.push(handler);
    // A host page may frame a plain file, too, and then talks to us through the same handler.
    const isWanted = this.map.options[name] || (name === 'wopi' && this.map.options.notWopiButIframe);
    if (isWanted) handler.enable();
  }

  disableAll(): void {
    for (const handler of this.all) handler.disable();
  }
}
