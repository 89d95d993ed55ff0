import { decodeOrKeep } from './request';

/**
 * What follows "vyn": a name, and maybe parameters. They come as a record, as in
 * '.vyn:GoTo {"Place":{"type":"string","value":"B7"}}', or in the name, as in ".vyn:GoTo?Place:string=B7",
 * where the type may be missing.
 */
export class OfficeCommand {
  readonly name: string;
  private readonly parameters: Map<string, unknown>;

  constructor(text: string) {
    const [, name = '', query = '', json = ''] = /^([^\s?]*)(?:\?([^{]*))?\s*(\{.*)?$/s.exec(text) ?? [];
    this.name = name;
    this.parameters = new Map([...readQuery(query), ...(json ? readRecord(json) : [])]);
  }

  has(parameter: string): boolean {
    return this.parameters.has(parameter);
  }

  valueOf(parameter: string): unknown {
    return this.parameters.get(parameter);
  }

  textOf(parameter: string): string {
    return String(this.valueOf(parameter) ?? '');
  }

  /** Pages write some numbers as texts. */
  numberOf(parameter: string): number {
    const number = Number(this.textOf(parameter));
    return Number.isFinite(number) ? number : 0;
  }
}

function readQuery(query: string): [string, unknown][] {
  return Array.from(query.matchAll(/([^&:=]+)(?::[^&=]*)?=([^&]*)/g), ([, name = '', value = '']) => [
    name,
    decodeOrKeep(value.trim()),
  ]);
}

function readRecord(json: string): [string, unknown][] {
  const record = JSON.parse(json) as Record<string, { value?: unknown } | null>;
  return Object.entries(record).map(([name, parameter]) => [name, parameter?.value]);
}
