/** A user name can look like the host: "https://bank.example@evil.example" leads to evil.example. */
export function withoutUser(address: string): string {
  const url = URL.parse(address);
  if (!url || !(url.username || url.password)) return address;
  url.username = '';
  url.password = '';
  return url.href;
}

/** What one reads before one follows a link from a document. Nothing in it hides where that leads. */
export function shownAddress(address: string): string {
  // Letters that turn the direction would let it read as another one.
  return withoutUser(address).replace(/\p{Bidi_Control}/gu, encodeURIComponent);
}
