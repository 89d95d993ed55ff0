const claimed = new WeakSet<HTMLElement>();

/** The element in which a map lives; there is one map to an element. */
export function claimContainer(id: string): HTMLElement {
  const container = document.getElementById(id);
  if (!container) throw new Error('Map container not found.');
  if (claimed.has(container)) throw new Error('Map container is already initialized.');
  claimed.add(container);
  return container;
}

/** Nothing scrolls the element itself: when the browser brings a focused field into sight, we undo that. */
export function keepUnscrolled(container: HTMLElement, signal: AbortSignal): void {
  container.addEventListener('scroll', () => container.scrollTo(0, 0), { signal });
}

/** The browser downloads whatever address this frame is given, and the page stays. */
export function addFileDownloader(container: HTMLElement): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.style.display = 'none';
  container.append(frame);
  return frame;
}

export function releaseContainer(container: HTMLElement): void {
  claimed.delete(container);
}
