/** Without the fields that are undefined. */
export function withoutGaps<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
}

/** The same fields, all undefined: what takes them away from a format that this is put onto. */
export function emptied<Fields extends object>(fields: Fields): { [Name in keyof Fields]?: undefined } {
  return Object.fromEntries(Object.keys(fields).map((name) => [name, undefined])) as {
    [Name in keyof Fields]?: undefined;
  };
}
