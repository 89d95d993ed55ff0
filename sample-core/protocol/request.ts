/** A line from the page: its first word, and the "key=value" words behind it. */
export class Request {
  readonly name: string;
  /** All that follows the first word. */
  readonly rest: string;
  private readonly fields: Map<string, string>;

  constructor(readonly text: string) {
    const line = text.trimEnd();
    const end = line.search(/\s/);
    this.name = end < 0 ? line : line.slice(0, end);
    this.rest = end < 0 ? '' : line.slice(end + 1);
    this.fields = new Map(this.rest.split(/\s+/).map(splitField));
  }

  textOf(key: string): string {
    return this.fields.get(key) ?? '';
  }

  /** A text that was percent-encoded to keep it in one word. A malformed one stays as it is. */
  decodedTextOf(key: string): string {
    return decodeOrKeep(this.textOf(key));
  }

  numberOf(key: string): number {
    return finiteNumber(this.textOf(key));
  }

  numbersOf(key: string): number[] {
    return this.textOf(key).split(',').map(finiteNumber);
  }
}

function splitField(word: string): [string, string] {
  const [key = '', ...value] = word.split('=');
  return [key, value.join('=')];
}

function finiteNumber(text: string): number {
  const number = Number(text);
  return Number.isFinite(number) ? number : 0;
}

export function decodeOrKeep(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
