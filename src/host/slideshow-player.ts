/** What the frame says when the show is over. */
export const endMessage = 'slideshow-end';

interface Slideshow {
  /** The SVG file's text. */
  file: string;
  /** What the server lets the file do. */
  policy: string | null;
}

/**
 * Plays a slideshow that had to be read first, and ends it on Escape. Keys that are pressed in a frame reach nobody but
 * the document in it, and a document with scripts from outside must not have our origin. So the frame gets an empty
 * document, which has no origin, and takes the slides into itself.
 */
export function playSlideshow(frame: HTMLIFrameElement, slideshow: Slideshow, query: string): void {
  const script = `(${hostSlides.toString()})(${JSON.stringify(endMessage)})`;
  const page = `<html xmlns="http://www.w3.org/1999/xhtml"><head><script><![CDATA[${script}]]></script></head></html>`;
  // The slides read the query from the address that they play at. Here, it stands in a comment behind the page.
  frame.src = `data:application/xhtml+xml,${encodeURIComponent(page)}<!--?${query}&-->`;
  frame.addEventListener('load', () => frame.contentWindow?.postMessage(slideshow, '*'), { once: true });
}

/** Runs in the frame, as text: it can use nothing from outside of itself. */
function hostSlides(end: string): void {
  addEventListener('keydown', ({ key }) => key === 'Escape' && parent.postMessage(end, '*'), true);
  addEventListener(
    'message',
    ({ data }: MessageEvent<{ file: string; policy: string | null }>) => {
      if (data.policy) {
        const policy = document.createElement('meta');
        policy.httpEquiv = 'Content-Security-Policy';
        policy.content = data.policy;
        document.head.append(policy);
      }
      const parsed = new DOMParser().parseFromString(data.file, 'image/svg+xml');
      const slides = document.importNode(parsed.documentElement, true);
      document.documentElement.replaceWith(slides);
      // Scripts run only in the document that they were made for.
      for (const parsedScript of slides.querySelectorAll('script')) {
        const script = document.createElementNS(parsedScript.namespaceURI, 'script');
        for (const { name, value } of parsedScript.attributes) script.setAttribute(name, value);
        script.textContent = parsedScript.textContent;
        parsedScript.replaceWith(script);
      }
      for (const target of [slides, window]) target.dispatchEvent(new Event('load'));
    },
    { once: true },
  );
}
