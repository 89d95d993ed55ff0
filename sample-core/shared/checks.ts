/** Whether a value from a file is what we can work with. */
export type Check = (value: unknown) => boolean;

export const isNumber: Check = (value) => Number.isFinite(value);
export const isPositive: Check = (value) => isNumber(value) && Number(value) > 0;
export const isText: Check = (value) => typeof value === 'string';
export const isTruth: Check = (value) => typeof value === 'boolean';
export const isColour: Check = (value) => isText(value) && /^#[\da-f]{6}([\da-f]{2})?$/i.test(String(value));

export function isOneOf(values: readonly string[]): Check {
  return (value) => values.includes(String(value));
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** What a table holds under a name from outside. All objects have things like "constructor", which are in no table. */
export function entryOf<Value>(table: Readonly<Record<string, Value>>, name: string): Value | undefined {
  return Object.hasOwn(table, name) ? table[name] : undefined;
}

/** Fails for a record with a field that is not sound or missing, and tells which. It may hold others that we don't know. */
export function checkRecord(
  value: unknown,
  place: string,
  checks: Record<string, Check>,
  needed: string[] = [],
): Record<string, unknown> {
  if (!isRecord(value)) throw new Error(`There is no ${place}.`);
  for (const [name, isSound] of Object.entries(checks))
    if ((name in value || needed.includes(name)) && !isSound(value[name]))
      throw new Error(`The ${place} has no good "${name}": ${JSON.stringify(value[name])}`);
  return value;
}
