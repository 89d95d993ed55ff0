export interface Token {
  kind: 'number' | 'text' | 'reference' | 'name' | 'sign' | 'error';
  text: string;
  /** Where it begins in the formula. */
  start: number;
}

const sheetName = String.raw`(?:(?:[\p{L}_][\p{L}\p{N}_.]*|'(?:[^']|'')+')!)?`;
const column = String.raw`\$?[A-Za-z]{1,3}`;
const row = String.raw`\$?\d{1,7}`;
const cells = `(?:${column}${row}(?::${column}${row})?|${column}:${column}|${row}:${row})`;

/** The kinds in the order in which they are tried. */
const patterns: [Token['kind'] | 'blank', RegExp][] = [
  ['blank', /\s+/uy],
  ['text', /"(?:[^"]|"")*"/uy],
  ['error', /#(?:REF!|VALUE!|DIV\/0!|NAME\?|CYCLE!)/uy],
  ['reference', new RegExp(String.raw`${sheetName}${cells}(?![\p{L}\p{N}_(])`, 'uy')],
  ['number', /(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?/uy],
  ['name', /[\p{L}_][\p{L}\p{N}_.]*/uy],
  ['sign', /<=|>=|<>|[-+*/^&=<>%(),;]/uy],
];

/** Undefined for a formula with something in it that has no meaning. */
export function readTokens(formula: string): Token[] | undefined {
  const tokens: Token[] = [];
  let start = 0;
  while (start < formula.length) {
    const found = patterns.find(([, pattern]) => {
      pattern.lastIndex = start;
      return pattern.test(formula);
    });
    if (!found) return undefined;
    const [kind, { lastIndex: end }] = found;
    if (kind !== 'blank') tokens.push({ kind, text: formula.slice(start, end), start });
    start = end;
  }
  return tokens;
}

/** Nobody has to end a formula with brackets that say nothing new. */
export function closeBrackets(formula: string): string {
  const count = (sign: string): number =>
    readTokens(formula)?.filter(({ text }) => text === sign).length ?? 0;
  return formula + ')'.repeat(Math.max(0, count('(') - count(')')));
}
