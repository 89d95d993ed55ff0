/*
 * Turns the text of a formula into a tree of expressions by recursive descent. Tokens are read
 * once, from left to right, through the shared position `next`. A level of signs gets its operands
 * from the level that binds tighter, down to signed values and single operands; brackets and
 * parameters start again at the loosest level. What doesn't fit throws, and `parseFormula` turns
 * that into undefined, so a Parser serves for one formula.
 */
import type { FormulaError } from './values';
import { readReference, type Reference } from './references';
import { readTokens, type Token } from './tokens';

export type Expression =
  | { kind: 'value'; value: number | string | FormulaError }
  | { kind: 'cells'; reference: Reference }
  | { kind: 'call'; name: string; parameters: Expression[] }
  /** A sign between two expressions, or in front of or behind one. */
  | { kind: 'sign'; sign: string; operands: Expression[] };

/** From those that bind least to those that bind most. */
const levels = [['=', '<>', '<', '>', '<=', '>='], ['&'], ['+', '-'], ['*', '/'], ['^']];

/** Undefined for what is no formula. It begins with an equals sign. */
export function parseFormula(input: string): Expression | undefined {
  const tokens = readTokens(input.slice(1));
  if (!tokens) return undefined;
  const parser = new Parser(tokens);
  try {
    return parser.parse();
  } catch {
    return undefined;
  }
}

class Parser {
  private next = 0;

  constructor(private readonly tokens: Token[]) {}

  parse(): Expression {
    const expression = this.readLevel(0);
    // Without this, "=1 2" would pass as 1.
    if (this.next < this.tokens.length) throw new Error('There is more behind the formula.');
    return expression;
  }

  /**
   * The loop groups from the left: 1-2-3 is (1-2)-3, and 2^3^2 is (2^3)^2, which is 64. Past the
   * last level come the signs in front.
   */
  private readLevel(level: number): Expression {
    const signs = levels[level];
    if (!signs) return this.readSigned();
    let expression = this.readLevel(level + 1);
    for (let sign = this.take(signs); sign; sign = this.take(signs))
      expression = { kind: 'sign', sign, operands: [expression, this.readLevel(level + 1)] };
    return expression;
  }

  /**
   * It lies below "^", so -2^2 is (-2)^2. Percents wrap the operand first: -50% is -(50%).
   */
  private readSigned(): Expression {
    const sign = this.take(['-', '+']);
    if (sign) return { kind: 'sign', sign, operands: [this.readSigned()] };
    let expression = this.readOperand();
    while (this.take(['%'])) expression = { kind: 'sign', sign: '%', operands: [expression] };
    return expression;
  }

  private readOperand(): Expression {
    const { kind, text } = this.tokens[this.next] ?? { kind: 'sign', text: 'nothing' };
    this.next += 1;
    if (kind === 'number') return { kind: 'value', value: Number(text) };
    // Drops the outer quotes; a doubled quote inside means one.
    if (kind === 'text') return { kind: 'value', value: text.slice(1, -1).replaceAll('""', '"') };
    if (kind === 'error') return { kind: 'value', value: { error: text } };
    if (kind === 'reference') return { kind: 'cells', reference: readReference(text) };
    if (kind === 'name') return this.readCall(text.toUpperCase());
    if (text !== '(') throw new Error(`There is ${text} where a value should be.`);
    const inside = this.readLevel(0);
    this.expect(')');
    return inside;
  }

  private readCall(name: string): Expression {
    const parameters: Expression[] = [];
    this.expect('(');
    // No parameters at all is allowed, but after a separator a value must follow.
    if (this.take([')'])) return { kind: 'call', name, parameters };
    do parameters.push(this.readLevel(0));
    while (this.take([',', ';']));
    this.expect(')');
    return { kind: 'call', name, parameters };
  }

  /**
   * Moves on only when the sign fits, so callers can try one set of signs after another.
   */
  private take(signs: readonly string[]): string | undefined {
    const token = this.tokens[this.next];
    if (token?.kind !== 'sign' || !signs.includes(token.text)) return undefined;
    this.next += 1;
    return token.text;
  }

  private expect(sign: string): void {
    if (!this.take([sign])) throw new Error(`There is no ${sign}.`);
  }
}
