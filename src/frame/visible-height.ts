/**
 * Some phones lay their keyboard over the page and tell only what is left in sight. The page then takes just that room,
 * so that nothing is behind the keyboard.
 */
export function followVisibleHeight(): void {
  const { visualViewport: visible } = globalThis;
  visible?.addEventListener('resize', () => {
    // Zooming in makes the visible part smaller, too.
    const isCovered = visible.scale === 1 && visible.height < innerHeight - 1;
    document.body.style.height = isCovered ? `${visible.height}px` : '';
    if (!isCovered) return;
    // The browser has moved the page up to show the field, which has its place above the keyboard now.
    scrollTo(0, 0);
    window.dispatchEvent(new Event('resize'));
  });
}
