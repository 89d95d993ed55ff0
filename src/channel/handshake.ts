import { ReadyState, type Transport } from './transport';

export const protocolVersion = '0.1';

/** The first message on every transport. The two clocks let the core place our trace events in time. */
export function handshake(): string {
  const before = Date.now();
  const monotonicMs = performance.now();
  const wallClockMs = (before + Date.now()) / 2;
  return `mivoclient ${protocolVersion} ${wallClockMs} ${monotonicMs}`;
}

export interface LoadFields {
  /** The document's address. */
  url: string;
  /** The part to show, when a document that is already on screen loads again. */
  part?: number;
  timestamp?: string;
  password?: string;
  /** Percent-encoded already; an empty one is sent too. */
  lang?: string;
  renderingOptions?: unknown;
}

/** The second message on every transport. */
export function loadRequest({ url, part, timestamp, password, lang, renderingOptions }: LoadFields): string {
  const fields = [`load url=${encodeURIComponent(url)}`];
  if (part !== undefined) fields.push(`part=${part}`);
  if (timestamp) fields.push(`timestamp=${encodeURIComponent(timestamp)}`);
  if (password) fields.push(`password=${keepInOneField(password)}`);
  if (lang !== undefined) fields.push(`lang=${lang}`);
  if (globalThis.deviceFormFactor) fields.push(`deviceFormFactor=${deviceFormFactor}`);
  if (renderingOptions) fields.push(`options=${JSON.stringify({ rendering: renderingOptions })}`);
  const spellOnline = isLocalStorageAllowed && localStorage.getItem('SpellOnline');
  if (spellOnline) fields.push(`spellOnline=${spellOnline}`);
  return fields.join(' ');
}

/** Greets the core and asks for the document while the `Socket` does not exist yet. */
export function sendEarlyHandshake(transport: Transport): void {
  if (transport.readyState !== ReadyState.open) return;
  const lang = encodeURIComponent(getParameterByName('lang'));
  transport.send(handshake());
  transport.send(
    ThisIsAMobileApp
      ? loadRequest({ url: docURL, lang })
      : loadRequest({ url: docURL, timestamp: getParameterByName('timestamp'), lang: lang || undefined }),
  );
}

/** The core takes a password as it is, but a blank or a line feed would end the field. */
function keepInOneField(password: string): string {
  return password.replace(/[ \p{Cc}]/gu, encodeURIComponent);
}
