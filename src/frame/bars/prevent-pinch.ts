/** Two fingers on a bar would zoom the whole page. */
export function preventPinch(bar: HTMLElement): void {
  bar.addEventListener(
    'touchstart',
    (event) => {
      if (event.touches.length > 1) event.preventDefault();
    },
    { passive: false },
  );
}
