import { readParameter } from '../base/page-parameter';
import { decodeOrKeep } from '../base/safe-decode';
import type { Permission } from '../frame/permissions';

/** The addresses of the service and of one document there. All of them follow from the page variables. */

/** The part of the page's own address that opens a document: a host's source, or a file of the server. */
export interface DocumentSource {
  /** The parameter as it came, still encoded; empty for a file of the server. */
  wopiSrc: string;
  docURL: string;
  accessParameters: Record<string, string>;
}

export function readDocumentSource(query = location.search): DocumentSource {
  const wopiSrc = readParameter('WOPISrc', query);
  if (!wopiSrc) return { wopiSrc, docURL: readParameter('file_path', query), accessParameters: {} };
  return { wopiSrc, docURL: decodeOrKeep(wopiSrc), accessParameters: accessParameters() };
}

/** What proves to the document's host that we may open it. */
function accessParameters(): Record<string, string> {
  if (accessToken) return { access_token: accessToken, access_token_ttl: accessTokenTTL };
  if (accessHeader) return { access_header: accessHeader };
  return {};
}

/** The web address that belongs to the socket address `host`. */
export function webServerOf(host: string, protocol = location.protocol): string {
  const webProtocol = protocol === 'file:' ? 'https:' : protocol;
  return host.replace(/^wss?:/i, webProtocol).replace(/\/+$/, '');
}

export function makeWsUrl(path: string): string {
  app.console.assert(host.startsWith('ws'), `host is not ws: ${host}`);
  return host + serviceRoot + path;
}

export function makeHttpUrl(path: string): string {
  app.console.assert(webserver.startsWith('http'), `webserver is not http: ${webserver}`);
  return webserver + serviceRoot + path;
}

export function makeWsUrlWopiSrc(
  path: string,
  documentText: string,
  suffix?: string,
  query?: string,
): string {
  return makeDocAndWopiSrcUrl(makeWsUrl(path), documentText, suffix, query);
}

export function makeHttpUrlWopiSrc(
  path: string,
  documentText: string,
  suffix?: string,
  query?: string,
): string {
  return makeDocAndWopiSrcUrl(makeHttpUrl(path), documentText, suffix, query);
}

/** The server expects the closing "/ws" on every address of a document, downloads included. */
export function makeDocAndWopiSrcUrl(root: string, documentText: string, suffix = '/ws', query = ''): string {
  const parameters = wopiSrc ? [`WOPISrc=${wopiSrc}`, 'compat='] : [];
  if (query) parameters.push(query);
  const queryPart = parameters.length > 0 ? `?${parameters.join('&')}` : '';
  const body = encodeURIComponent(documentText) + suffix + queryPart;
  return `${root}${hexifyUrl ? hexEncode(body) : body}/ws`;
}

/**
 * The early transport's address: the access parameters travel inside the document's part. The core must know of readers, since
 * it has buttons of its own in the document.
 */
export function earlySocketAddress(
  { docURL, accessParameters }: DocumentSource,
  permission: Permission,
): string {
  const access = Object.entries({ ...accessParameters, ...(permission !== 'edit' && { permission }) })
    .map((pair) => pair.map(encodeURIComponent).join('='))
    .join('&');
  const separator = access && (docURL.includes('?') ? '&' : '?');
  return makeWsUrlWopiSrc('/mivo/', docURL + separator + access);
}

/** "0x" and two digits for each byte of the text in UTF-8. */
export function hexEncode(text: string): string {
  const digits = Array.from(new TextEncoder().encode(text), (byte) => byte.toString(16).padStart(2, '0'));
  return `0x${digits.join('')}`;
}

export function hexDecode(text: string): string {
  const pairs = text.replace(/^0x/, '').match(/../g) ?? [];
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(
    Uint8Array.from(pairs, (pair) => parseInt(pair, 16)),
  );
}
