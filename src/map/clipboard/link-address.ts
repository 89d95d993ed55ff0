const end = '</p>\n</body>\n</html>';

/** Puts its address in place of the link with which a copied page ends. */
export function linkToAddress(html: string): string {
  const link = [...html.matchAll(/<a href="([^"]+)">/g)].at(-1);
  if (!link || !html.endsWith(`</a>${end}`)) return html;
  return html.slice(0, link.index) + link[1] + end;
}
