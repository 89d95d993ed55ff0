const claimed = new WeakSet<HTMLElement>();

/** The element in which a map lives; there is one map to an element. */
export function claimContainer(id: string): HTMLElement {
  const container = document.getElementById(id);
  if (!container) throw new Error('Map container not found.');
  if (claimed.has(container)) throw new Error('Map container is already initialized.');
  claimed.add(container);
  return container;
}

export function releaseContainer(container: HTMLElement): void {
  claimed.delete(container);
}
