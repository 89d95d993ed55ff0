import { decodeOrKeep } from './request';

/** What the address of a connection says. */
export interface DocumentAddress {
  /** Where the document lies, such as "http://127.0.0.1:9980/documents/Welcome.txt". */
  document: string;
  accessToken: string;
  /** What the page asks for; empty when it is all that the user may do. */
  permission: string;
  /** Only requests of the polling channel have one. */
  polling?: { session: string; command: string; serial: number };
}

/**
 * Takes apart "/mivo/<document>?<its parameters>/ws?WOPISrc=...&compat=/ws", where the document with its parameters
 * is percent-encoded. All behind "/mivo/" may come as hexadecimal digits instead, for servers that meddle with "%2F".
 */
export function parseDocumentAddress(address: string): DocumentAddress | undefined {
  const match = /^\/mivo\/([^/?]+)\/ws(?:\?.*)?\/ws(?:\/([^/]+)\/(open|write|close)\/(\d+))?$/.exec(
    withoutDigits(address),
  );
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

/** The document that a file is uploaded for, at "/mivo/<document>/insertfile?WOPISrc=...&compat=/ws". */
export function documentOfUpload(address: string): string | undefined {
  const [, document] = /^\/mivo\/([^/?]+)\/insertfile\b/.exec(withoutDigits(address)) ?? [];
  return document && decodeOrKeep(document);
}

function withoutDigits(address: string): string {
  const [, digits, rest] = /^\/mivo\/0x([0-9a-f]*)(\/ws.*)$/i.exec(address) ?? [];
  return digits === undefined ? address : `/mivo/${Buffer.from(digits, 'hex').toString()}${rest}`;
}
