import { randomBytes } from 'node:crypto';
import { getOrCreate } from '../shared/get-or-create';

const identities = new WeakMap<object, string>();

/** A slide or a shape keeps its identity when it changes or moves. No two ever had the same. A copy gets one of its own. */
export function idOf(item: object): string {
  return getOrCreate(identities, item, () => randomBytes(6).toString('hex'));
}

/** Makes a record the new state of the item that another one stood for. */
export function withIdentityOf<Item extends object>(before: Item, after: Item): Item {
  identities.set(after, idOf(before));
  return after;
}

export function indexOfId(items: readonly object[], id: string | undefined): number {
  return id === undefined ? -1 : items.findIndex((item) => idOf(item) === id);
}
