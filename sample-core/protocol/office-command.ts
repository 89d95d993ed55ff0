/** What follows "vyn": a name, and maybe parameters, as in '.vyn:GoTo {"Place":{"type":"string","value":"B7"}}'. */
export class OfficeCommand {
  readonly name: string;
  private readonly parameters: Map<string, unknown>;

  constructor(text: string) {
    this.name = /^[^\s?]*/.exec(text)?.[0] ?? '';
    const start = text.indexOf('{');
    this.parameters = start < 0 ? new Map() : readParameters(text.slice(start));
  }

  has(parameter: string): boolean {
    return this.parameters.has(parameter);
  }

  textOf(parameter: string): string {
    return String(this.parameters.get(parameter) ?? '');
  }

  /** Pages write some numbers as texts. */
  numberOf(parameter: string): number {
    const number = Number(this.textOf(parameter));
    return Number.isFinite(number) ? number : 0;
  }
}

function readParameters(json: string): Map<string, unknown> {
  const record = JSON.parse(json) as Record<string, { value?: unknown } | null>;
  return new Map(Object.entries(record).map(([name, parameter]) => [name, parameter?.value]));
}
