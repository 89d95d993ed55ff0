import type { DocumentMap } from '../map/map';

/**
 * The panel of phones that are held upright covers the small slides. While it is open, they are in its header: one sees
 * which slide it is about, and can go to another one.
 */
export function showSlidesInPanel(map: DocumentMap, signal: AbortSignal): void {
  const panel = document.getElementById('mobile-wizard');
  const strip = document.getElementById('presentation-controls-wrapper');
  const slides = document.getElementById('slide-sorter');
  if (!panel || !strip || !slides) return;
  const header = document.createElement('div');
  header.id = 'mobile-wizard-header';
  panel.prepend(header);

  const place = (): void => {
    // Where all slides are in view, no panel is about one of them.
    const isInPanel =
      !app.file.fileBasedView && strip.classList.contains('portrait') && header.checkVisibility();
    if (isInPanel === header.contains(slides)) return;
    if (isInPanel) header.append(slides);
    else strip.prepend(slides);
    map.fire('scrolltopart');
  };
  // A closed panel has no size, so this also hears when it opens or closes.
  const observer = new ResizeObserver(place);
  observer.observe(panel);
  signal.addEventListener('abort', () => {
    observer.disconnect();
    strip.prepend(slides);
    header.remove();
  });
}
