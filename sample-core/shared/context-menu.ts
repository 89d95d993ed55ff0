export interface MenuItem {
  type: 'command' | 'separator' | 'menu';
  /** With a "~" before the letter of its access key. */
  text?: string;
  command?: string;
  enabled?: string;
  menu?: MenuItem[];
}

export function menuItem(text: string, command: string): MenuItem {
  return { type: 'command', text, command: `.vyn:${command}` };
}

export const clipboardItems = [
  menuItem('Cu~t', 'Cut'),
  menuItem('~Copy', 'Copy'),
  menuItem('~Paste', 'Paste'),
];

/** The message that opens a menu, with a line between its groups. The page puts its own labels to most commands. */
export function writeMenu(groups: MenuItem[][], states: Record<string, unknown>): string {
  const menu = groups
    .filter((items) => items.length > 0)
    .flatMap((items, index): MenuItem[] => (index > 0 ? [{ type: 'separator' }, ...items] : items))
    .map((item) => ({ ...item, ...enabledOf(item, states) }));
  return `contextmenu: ${JSON.stringify({ menu })}`;
}

function enabledOf({ command = '' }: MenuItem, states: Record<string, unknown>): Partial<MenuItem> {
  const state = states[command.replace('.vyn:', '').replace(/\?.*/, '')];
  return state === undefined ? {} : { enabled: String(state !== 'disabled') };
}
