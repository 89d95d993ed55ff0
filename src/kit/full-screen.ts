/** Shows the page alone on the screen, or as before. */
export function toggleFullScreen(): void {
  const change = document.fullscreenElement
    ? document.exitFullscreen()
    : document.documentElement.requestFullscreen();
  change.catch((error: unknown) => app.console.warn('The browser refuses to change to full screen:', error));
}
