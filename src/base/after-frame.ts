/** Acts when the next display frame is on the screen: the browser shows it before it runs the timer. */
export function afterFrame(act: () => void): void {
  requestAnimationFrame(() => setTimeout(act));
}
