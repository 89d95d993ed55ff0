import type { DocumentType } from '../document/document-layer';
import type { ShortcutName } from './menu-shortcuts';

/** One entry of a menu: a command of the core, something that the page does itself, a submenu or a line. */
export interface MenuDefinition {
  /** What the user reads. Without it, the label of the command. */
  name?: string;
  /** Entries that the page carries out itself are known by it. No other entry of the document's menus has the same. */
  id?: string;
  /** Plain commands have none. */
  type?: 'menu' | 'action' | 'separator';
  /** The core's command, such as ".vyn:Bold", perhaps with arguments. */
  vyn?: string;
  menu?: MenuDefinition[];
  /** For commands whose state is a record: the field that says whether the entry is ticked. */
  tag?: string;
  disabled?: boolean;
  hidden?: boolean;
  /** False where tablets have no use for it. */
  tablet?: boolean;
  /** False where the iOS app has none. */
  iosapp?: boolean;
  /** Phones only: false leaves it out of the phone apps, true keeps it to them. */
  mobileapp?: boolean;
  shortcut?: ShortcutName;
}

export type Command = `.vyn:${string}`;

/**
 * How the tables write a definition. A command that needs nothing else is just its text, and "-" is a line. `label`
 * names an entry like a command that it does not run.
 */
export type MenuRow = Command | '-' | (Omit<MenuDefinition, 'menu'> & { label?: Command; menu?: MenuRow[] });

/** Without a kind of document, commands have the names that fit all of them. */
export function defineMenu(rows: MenuRow[], docType?: DocumentType): MenuDefinition[] {
  return rows.map((row): MenuDefinition => {
    if (row === '-') return { type: 'separator' };
    if (typeof row === 'string') return { vyn: row, name: _VYN(row, docType) };
    const { label = row.vyn, menu, ...definition } = row;
    return {
      ...definition,
      name: row.name ?? (label && _VYN(label, docType)),
      ...(menu && { menu: defineMenu(menu, docType) }),
    };
  });
}
