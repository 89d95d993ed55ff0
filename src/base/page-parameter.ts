/**
 * The raw value of a parameter in an address or its query, "" when there is none. A plus sign is a blank;
 * percent-encoding stays.
 */
export function readParameter(name: string, query = location.search): string {
  const value = new RegExp(`[?&]${escapePattern(name)}=([^&#]*)`).exec(query)?.[1] ?? '';
  return value.replaceAll('+', ' ');
}

function escapePattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
}
