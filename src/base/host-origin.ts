/** The last origin that was found to be allowed. */
let accepted: string | undefined;

/**
 * Whether a message comes from the page that embeds ours, and from one that may. A sandboxed page has no origin that
 * anybody could check; as our parent, it may steer us all the same.
 */
export function isFromHost({ source, origin }: MessageEvent): boolean {
  if (source !== window.parent || window.parent === window) return false;
  if (origin === accepted || origin === 'null' || origin === originOfParent()) return true;
  const isKnown =
    frameAncestors
      .trim()
      .split(/\s+/)
      .some((host) => isOriginOf(host, origin)) ||
    ('ancestorOrigins' in location && location.ancestorOrigins.contains(origin));
  if (isKnown) accepted = origin;
  return isKnown;
}

function originOfParent(): string | undefined {
  try {
    return window.parent.location.origin;
  } catch {
    // It is a foreign one.
    return undefined;
  }
}

/** Reads an entry of the server's list as browsers do: "*.example" is whatever lies below "example", and ":*" any port. */
function isOriginOf(host: string, origin: string): boolean {
  const sender = URL.parse(origin);
  if (!sender || !/^https?:$/.test(sender.protocol)) return false;
  const listed = URL.parse(`${sender.protocol}//${host.replace(/^\*\./, '').replace(/:\*$/, '')}`);
  if (!listed || (!host.endsWith(':*') && listed.port !== sender.port)) return false;
  return host.startsWith('*.')
    ? sender.hostname.endsWith(`.${listed.hostname}`)
    : sender.hostname === listed.hostname;
}
