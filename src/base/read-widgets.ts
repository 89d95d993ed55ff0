type Fields = Record<string, unknown>;

/** The others stay as they came, such as the row of an entry, which goes back to the core. */
const readers: readonly [fields: string, read: (value: unknown) => unknown][] = [
  [
    'action action_type clickToClose command context control_id dialogid functionName group id image image64 ' +
      'init_focus_id jsontype label layoutstyle orientation placeholder popupParent selection style symbol text title ' +
      'type unit',
    readText,
  ],
  ['left max min position posx posy step top value width', readNumber],
  [
    'cancellable checked collapsed cursor dropdown enabled expanded has_default hidden loading nosubmenu ondemand ' +
      'placeholderText postmessage rawKeyEvents readOnly singleclickactivate vertical',
    readFlag,
  ],
  // A tab control names one of its tabs there, which is often the first.
  ['selected', (value) => (String(value) === '1' ? value : (readFlag(value) ?? value))],
  ['children', (value) => readList(value)?.filter(isRecord)],
  ['columns entries headers responses selectedEntries tabs', readList],
];
const readerOf = new Map(
  readers.flatMap(([fields, read]) => fields.split(' ').map((field) => [field, read])),
);

/**
 * Cores write the same in different ways: an empty list as "", a number as a text or the other way round, and yes and no
 * as texts. Behind this, each field of a widget and of what is in it is what its type says, or missing.
 */
export function readWidgets(record: Fields): void {
  for (const [field, value] of Object.entries(record)) {
    const known = (record[field] = (readerOf.get(field) ?? keep)(value));
    for (const part of Array.isArray(known) ? known : [known]) if (isRecord(part)) readWidgets(part);
  }
}

const keep = (value: unknown): unknown => value;

function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function readText(value: unknown): string | undefined {
  return ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : undefined;
}

function readNumber(value: unknown): number | undefined {
  const number = Number.parseFloat(String(value));
  return Number.isNaN(number) ? undefined : number;
}

function readFlag(value: unknown): boolean | undefined {
  const text = String(value);
  if (text === 'true' || text === '1') return true;
  return text === 'false' ? false : undefined;
}

/** Some write an empty list as "". The entries of a simple list are texts. */
function readList(value: unknown): unknown[] | undefined {
  if (value === '') return [];
  return Array.isArray(value)
    ? value.map((entry) => (isRecord(entry) ? entry : (readText(entry) ?? '')))
    : undefined;
}
