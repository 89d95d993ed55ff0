import { decodeOrKeep } from './request';

/** What the address of a connection says. */
export interface DocumentAddress {
  /** Where the document lies, such as "http://127.0.0.1:9980/documents/Welcome.txt". */
  document: string;
  accessToken: string;
  /** Asked for on the way back from a lost connection; else empty. */
  permission: string;
  /** Only requests of the polling channel have one. */
  polling?: { session: string; command: string; serial: number };
}

/**
 * Takes apart "/mivo/<document>?<its parameters>/ws?WOPISrc=...&compat=/ws", where the document with its parameters
 * is percent-encoded. All behind "/mivo/" may come as hexadecimal digits instead, for servers that meddle with "%2F".
 */
export function parseDocumentAddress(address: string): DocumentAddress | undefined {
  const hexadecimal = /^\/mivo\/0x([0-9a-f]*)(\/ws.*)$/i.exec(address);
  const plain = hexadecimal
    ? `/mivo/${Buffer.from(hexadecimal[1] ?? '', 'hex').toString()}${hexadecimal[2]}`
    : address;

  const match = /^\/mivo\/([^/?]+)\/ws(?:\?.*)?\/ws(?:\/([^/]+)\/(open|write|close)\/(\d+))?$/.exec(plain);
  if (!match) return undefined;
  const [, body = '', session, command, serial] = match;

  const [document = '', ...query] = decodeOrKeep(body).split('?');
  const parameters = new URLSearchParams(query.join('?'));
  return {
    document,
    accessToken: parameters.get('access_token') ?? '',
    permission: parameters.get('permission') ?? '',
    polling: session && command ? { session, command, serial: Number(serial) } : undefined,
  };
}
