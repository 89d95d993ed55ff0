/** What the frame says when it shows the slides that it was given. */
export const startMessage = 'slideshow-start';
/** And when the show is over. */
export const endMessage = 'slideshow-end';

interface Slideshow {
  /** The SVG file's text. */
  file: string;
  /** What the server lets the file do. */
  policy: string | null;
}

/**
 * Plays a slideshow that had to be read first, and ends it on Escape. A page of its own takes the slides into itself: what
 * we would write into the frame ourselves would come under the policy of our page, which lets none of their scripts run.
 */
export function playSlideshow(frame: HTMLIFrameElement, slideshow: Slideshow, query: string): void {
  // The slides read the query from the address that they play at.
  frame.src = `slideshow.html?${query}`;
  frame.addEventListener('load', () => frame.contentWindow?.postMessage(slideshow, '*'), { once: true });
}
