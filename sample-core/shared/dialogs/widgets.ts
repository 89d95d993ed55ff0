/** A widget as pages build it. Each type has fields of its own. */
export interface Widget {
  type: string;
  id?: string;
  /** A label, with a "~" before the letter of its access key. */
  text?: string;
  children?: Widget[];
  [field: string]: unknown;
}

/** One below the other. */
export function column(...children: Widget[]): Widget {
  return { type: 'container', vertical: true, children };
}

/** Side by side. */
export function row(...children: Widget[]): Widget {
  return { type: 'container', vertical: false, children };
}

export function label(text: string, id = ''): Widget {
  return { type: 'fixedtext', id, text };
}

/** Widgets in rows and columns. */
export function grid(...rows: Widget[][]): Widget {
  const children = rows.flatMap((widgets, top) => widgets.map((widget, left) => ({ ...widget, top, left })));
  return { type: 'grid', children };
}

export function group(text: string, ...children: Widget[]): Widget {
  return { type: 'frame', children: [label(text), column(...children)] };
}

export function button(id: string, text: string, fields: object = {}): Widget {
  return { type: 'pushbutton', id, text, ...fields };
}

export function checkBox(id: string, text: string, isChecked: boolean): Widget {
  return { type: 'checkbox', id, text, checked: isChecked };
}

/** Its id tells the group and the value, as in "align-center". */
export function radioButtons(name: string, values: Record<string, string>, current?: string): Widget[] {
  return Object.entries(values).map(([value, text]) => ({
    type: 'radiobutton',
    id: `${name}-${value}`,
    group: name,
    text,
    checked: value === current,
  }));
}

/** By these, phones know what to call lists that have no label. */
const listCommands: Record<string, string> = {
  applystyle: '.vyn:StyleApply',
  fontnamecombobox: '.vyn:CharFontName',
  fontsizecombobox: '.vyn:FontHeight',
};

export function listBox(id: string, entries: string[], selected = ''): Widget {
  return { type: 'listbox', id, entries, text: selected, command: listCommands[id] };
}

export function textField(id: string, text = '', placeholder = ''): Widget {
  return { type: 'edit', id, text, placeholder };
}

/** The pages of a dialog, of which one is open. */
export function tabs(pages: Record<string, Widget>, open = Object.keys(pages)[0]!): Widget {
  const names = Object.keys(pages);
  return {
    type: 'tabcontrol',
    id: 'tabs',
    selected: String(names.indexOf(open) + 1),
    tabs: names.map((text, index) => ({ text, id: String(index + 1), name: `page${index + 1}` })),
    children: names.map((name) => ({ type: 'tabpage', children: [pages[name]!] })),
  };
}
