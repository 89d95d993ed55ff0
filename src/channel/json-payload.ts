/** The JSON object in a message's text, whatever stands before it. Throws when there is none. */
export function parseRecord(text: string): Record<string, unknown> {
  return JSON.parse(text.replace(/^[^{]*/, ''));
}
