import type { Handler } from './handler';
import type { DocumentMap } from './map';

export type HandlerClass = new (map: DocumentMap) => Handler;

/** The members of the map that are handlers. */
export type HandlerName = {
  [Name in keyof DocumentMap]-?: NonNullable<DocumentMap[Name]> extends Handler ? Name : never;
}[keyof DocumentMap];

export interface HandlerRow {
  name: HandlerName;
  /** Absent where the page has no use for it. */
  handler: HandlerClass | undefined;
}

/** All handlers of one map, in the order of their creation. */
export class Handlers {
  private readonly all: Handler[] = [];

  constructor(private readonly map: DocumentMap) {}

  add(name: HandlerName, HandlerClass: HandlerClass | undefined): void {
    if (!HandlerClass) return;
    const handler = new HandlerClass(this.map);
    Object.assign(this.map, { [name]: handler });
    this.all.push(handler);
    // Where there is no host page, nobody talks to us. It may frame a plain file, too.
    const { wopi, notWopiButIframe } = this.map.options;
    if (name !== 'wopi' || wopi || notWopiButIframe) handler.enable();
  }

  disableAll(): void {
    for (const handler of this.all) handler.disable();
  }
}
