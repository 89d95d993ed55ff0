const callbacks = new WeakMap<Element, () => void>();
let observer: IntersectionObserver | undefined;

/** Calls back once, when the element has come into view or will soon be scrolled there. */
export function whenNear(element: Element, onNear: () => void): void {
  callbacks.set(element, onNear);
  // Not every browser looks ahead inside of what scrolls.
  const ahead = { rootMargin: '100%', scrollMargin: '100%' };
  observer ??= new IntersectionObserver((entries, self) => {
    for (const { target, isIntersecting } of entries) {
      if (!isIntersecting) continue;
      self.unobserve(target);
      callbacks.get(target)?.();
    }
  }, ahead);
  observer.observe(element);
}
