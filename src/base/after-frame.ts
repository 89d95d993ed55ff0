/** Once one sees what the next display frame draws: the browser shows it before it takes up anything else. */
export function afterFrame(act: () => void): void {
  requestAnimationFrame(() => setTimeout(act));
}
