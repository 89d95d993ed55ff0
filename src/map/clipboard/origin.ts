import { decodeOrKeep } from '../../base/safe-decode';
import { redact } from '../../base/redact';

const parameters = ['WOPISrc', 'ServerId', 'ViewId', 'Tag'];

/** Safari keeps only what the body holds of HTML that a page writes by itself, so the origin has to be there, too. */
export function keepOrigin(html: string): string {
  const [, value] = /<meta name="origin" content="([^"]*)"/.exec(html) ?? [];
  if (!value) return html;
  const mark = `<div data-origin="${value}">`;
  return html.replace(/<body[^>]*>/, (start) => start + mark).replace('</body>', '</div></body>');
}

/**
 * The address of the clipboard that pasted HTML came from, or the pseudonym of this page's own one; empty when it is not
 * from one of our documents.
 */
export function readOrigin(html: string, pseudonym?: string): string {
  const [, value] = /<(?:meta name="origin" content|div data-origin)="([^"]*)"/.exec(html) ?? [];
  if (!value) return '';
  const address = decodeOrKeep(value);
  if (address === pseudonym || isClipboardAddress(address)) return address;
  app.console.log(`Clipboard content of another origin: ${redact(value)}`);
  return '';
}

/** We fetch from there, so a page that somebody copied from must not be able to name just any address. */
function isClipboardAddress(address: string): boolean {
  const url = URL.parse(address);
  return (
    url !== null &&
    ['http:', 'https:'].includes(url.protocol) &&
    url.pathname.endsWith('/clipboard') &&
    parameters.every((name) => url.searchParams.has(name))
  );
}
