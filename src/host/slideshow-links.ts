const xlink = 'http://www.w3.org/1999/xlink';

/**
 * Sends the links of a slideshow through the hook that integrators rewrite addresses with. The file does not play yet,
 * so that nothing in it runs as a part of our page.
 */
export function processSlideshowLinks(
  slideshow: Document,
  rewrite: NonNullable<typeof globalThis.processMivoUrl>,
): void {
  const links = [...slideshow.querySelectorAll('a')].filter((link) => addressOf(link) !== null);
  const parents = links.flatMap(({ parentElement }) => parentElement ?? []);
  const linked = parents.filter((parent) => parent.hasAttributeNS(xlink, 'href'));
  for (const element of new Set<Element>([...links, ...linked])) {
    const url = rewrite({ url: addressOf(element) ?? '', type: 'slide' });
    element.setAttributeNS(xlink, 'xlink:href', url);
    // Browsers prefer the plain one where both are there.
    if (element.hasAttribute('href')) element.setAttribute('href', url);
    element.setAttribute('target', '_blank');
  }
}

function addressOf(element: Element): string | null {
  return element.getAttribute('href') ?? element.getAttributeNS(xlink, 'href');
}
