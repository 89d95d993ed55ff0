/**
 * Two fingers on the document zoom that. But whoever has enlarged the whole page must get it small again wherever they
 * touch it, as the bars may be out of sight. So for that time, two fingers are for the browser.
 */
export function followPageZoom(): void {
  const { visualViewport: visible } = globalThis;
  if (!visible) return;
  const { classList } = document.documentElement;
  visible.addEventListener('resize', () => classList.toggle('is-enlarged', visible.scale > 1.01));
  const leaveToBrowser = (event: TouchEvent): void => {
    if (event.touches.length > 1 && classList.contains('is-enlarged')) event.stopImmediatePropagation();
  };
  for (const type of ['touchstart', 'touchmove'] as const)
    window.addEventListener(type, leaveToBrowser, { capture: true, passive: true });
}
