const xlink = 'http://www.w3.org/1999/xlink';

/** Sends the links of a slideshow through the hook that integrators rewrite addresses with. */
export function processSlideshowLinks(
  slideshow: Document,
  rewrite: NonNullable<typeof globalThis.processMivoUrl>,
): void {
  const links = [...slideshow.querySelectorAll('a')].filter((link) => addressOf(link) !== null);
  const parents = new Set(links.flatMap(({ parentElement }) => parentElement ?? []));
  const linked = [...parents].filter((parent) => parent.hasAttributeNS(xlink, 'href'));
  for (const element of new Set<Element>([...links, ...linked])) {
    const url = addressOf(element) ?? '';
    element.setAttributeNS(xlink, 'xlink:href', rewrite({ url, type: 'slide' }));
    element.setAttribute('target', '_blank');
  }
  // Browsers go on with the old addresses until the elements are new.
  for (const parent of parents) parent.replaceWith(parent.cloneNode(true));
}

function addressOf(element: Element): string | null {
  return element.getAttribute('href') ?? element.getAttributeNS(xlink, 'href');
}
