/** Below that, the bars of a sheet leave less than three rows of cells. */
const lowPixels = 235;
/** And here, the one at the top leaves less than three lines of a text. */
const lowestPixels = 130;

/**
 * Some phones lay their keyboard over the page and tell only what is left in sight. The page then takes just that room,
 * so that nothing is behind the keyboard.
 */
export function followVisibleHeight(): void {
  const { visualViewport: visible } = globalThis;
  visible?.addEventListener('resize', () => {
    const { style, classList } = document.body;
    const height = visible.height * visible.scale;
    classList.toggle('is-low', height < lowPixels);
    classList.toggle('is-lowest', height < lowestPixels);
    // Zooming in makes the visible part smaller, too.
    const isCovered = visible.scale === 1 && height < innerHeight - 1;
    style.height = isCovered ? `${height}px` : '';
    if (!isCovered) return;
    // The browser has moved the page up to show the field, which has its place above the keyboard now.
    scrollTo(0, 0);
    window.dispatchEvent(new Event('resize'));
  });
}
