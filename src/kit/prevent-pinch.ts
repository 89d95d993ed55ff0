/** Two fingers on what lies over the document would zoom the whole page. */
export function preventPinch(element: HTMLElement): void {
  element.addEventListener(
    'touchstart',
    (event) => {
      if (event.touches.length > 1) event.preventDefault();
    },
    { passive: false },
  );
}
