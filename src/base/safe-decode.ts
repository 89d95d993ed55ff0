/** Percent-decodes a text from outside. A malformed one stays as it is instead of stopping the caller. */
export function decodeOrKeep(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
