/**
 * Parts of the page that wait for their kind of document. The policy that the page is served with allows no styles in
 * its markup, and scripts may set them.
 */
export function hideUnusedParts(): void {
  for (const part of document.querySelectorAll<HTMLElement>('[data-starts-hidden]')) {
    part.style.display = 'none';
    delete part.dataset.startsHidden;
  }
}
