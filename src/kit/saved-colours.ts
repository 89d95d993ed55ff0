/** What is stored may have been written by anything; a list that holds something else counts as none. */
export function loadColours(key: string): string[] | undefined {
  try {
    const colours: unknown = JSON.parse(localStorage.getItem(key) ?? 'null');
    return Array.isArray(colours) && colours.every(isColour) ? colours : undefined;
  } catch {
    return undefined;
  }
}

export function saveColours(key: string, colours: string[]): void {
  try {
    localStorage.setItem(key, JSON.stringify(colours));
  } catch {
    // The browser forbids it or is full: the colours last as long as the page.
  }
}

function isColour(value: unknown): value is string {
  return typeof value === 'string' && /^([\dA-F]{6})?$/.test(value);
}
