/** Labels by command name (without ".vyn:"), document kind and form. */
export type CommandLabels = Record<string, Record<string, { menu?: string; context?: string }>>;

/** Translates every label of the English table, once for the page's life. */
export function buildCommandLabels(table: CommandLabels): CommandLabels {
  return mapValues(table, (components) => mapValues(components, (labels) => mapValues(labels, _)));
}

function mapValues<Value>(
  record: Record<string, Value>,
  change: (value: Value) => Value,
): Record<string, Value> {
  const changed: Record<string, Value> = {};
  // The start of the page waits for hundreds of them, and lists of entries would hold it up.
  for (const key in record) changed[key] = change(record[key]!);
  return changed;
}

/**
 * The label of a command such as ".vyn:Bold", ready to be shown. `isContext` asks for the wording that stands
 * on its own, outside a menu. Without a label, the command's bare name is better than nothing.
 */
export function labelOf(command: string, component = '', isContext = false): string {
  const name = command.slice('.vyn:'.length);
  const components = Object.hasOwn(vynCommandsArray, name) ? vynCommandsArray[name] : undefined;
  // A document kind's own entry counts as a whole: without a context wording, its menu wording is taken.
  const labels = components?.[component] ?? components?.['global'];
  const label = (isContext === true ? labels?.context : undefined) ?? labels?.menu;
  return label === undefined ? name : removeAccessKey(label);
}

/** "~File" becomes "File". Scripts without Latin letters carry the key in brackets, as in "ファイル(~F)". */
export function removeAccessKey(label: string): string {
  return label.replace(/\(~[A-Za-z]\)/, '').replace('~', '');
}
