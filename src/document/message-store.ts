const ends = ['textselectionstart', 'textselectionend'];

/**
 * Keeps the last message of each kind that tells where something is. The core sends them once, but after a zoom
 * everything is at another place on the screen.
 */
export class MessageStore {
  private readonly own: Map<string, string>;
  private readonly ofOthers: Map<string, Map<number, string>>;

  /** Other types are not kept. The order here is that of the replay. */
  constructor(ownTypes: readonly string[], otherViewTypes: readonly string[]) {
    this.own = new Map(ownTypes.map((type) => [type, '']));
    this.ofOthers = new Map(otherViewTypes.map((type) => [type, new Map()]));
  }

  /** Without a view id it is a message about this view. */
  save(type: string, message: string, viewId?: number): void {
    if (viewId !== undefined) this.ofOthers.get(type)?.set(viewId, message);
    else if (this.own.has(type)) this.own.set(type, message);
  }

  get(type: string, viewId?: number): string | undefined {
    return viewId === undefined ? this.own.get(type) : this.ofOthers.get(type)?.get(viewId);
  }

  /** Another view may get its id. */
  forgetView(viewId: number): void {
    for (const messages of this.ofOthers.values()) messages.delete(viewId);
  }

  forEach(replay: (message: string) => void): void {
    this.forgetEndsOfNothing();
    for (const message of this.own.values()) replay(message);
    this.forEachOfOthers(replay);
  }

  forEachOfOthers(replay: (message: string) => void): void {
    for (const messages of this.ofOthers.values())
      for (const viewId of [...messages.keys()].sort((a, b) => a - b)) replay(messages.get(viewId)!);
  }

  /** Handles must not come back to a selection that is gone. */
  private forgetEndsOfNothing(): void {
    const selection = this.own.get('textselection')?.slice('textselection:'.length).trim();
    if (selection && selection !== 'EMPTY') return;
    for (const type of ends) this.own.set(type, `${type}: `);
  }
}
