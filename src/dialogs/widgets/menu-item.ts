import type { DocumentMap } from '../../map/map';
import type { BuilderHost, BuildWidget } from '../builder';
import { followCommandState } from '../command-states';
import type { WidgetNode } from '../nodes';
import { pressOpener } from '../phone/opener';
import { numberIn, showNumber } from './spin-button';
import { buildLevelBelow } from './explorable';
import { createMenuIcon } from './icons';
import { buildToolButton } from './tool-button';

/** Buttons and menu entries for what the page does itself. */

export const customtoolitem: BuildWidget = (parent, node, builder) => {
  const action = (node.command ??= node.id ?? '');
  buildToolButton(parent, node, builder, { onClick: () => builder.map.dispatch(action) });
  return false;
};

export interface MenuItemNode extends WidgetNode {
  /** "action" is something that the menu bar can do, "callback" a function, and anything else a command. */
  executionType?: string;
  callback?(): void;
  checked?: boolean;
  /** The entry is a link. */
  hyperlink?: boolean;
}

/** An entry of a phone's menus. */
export const menuitem: BuildWidget = (parent, node: MenuItemNode, builder) => {
  // Separators have no place in the phone's panel.
  if (node.text === '') return false;
  const special = builder.menuItems[node.id ?? ''];
  if (special) return special(parent, node, builder);
  const { map, host } = builder;
  const classes = `ui-header level-${builder.depth} ui-widget`;
  const entry = builder.append(parent, node.hyperlink ? 'div' : 'button', classes);
  if (entry instanceof HTMLButtonElement) entry.type = 'button';
  let face: HTMLElement = entry;
  if (node.hyperlink) {
    const link = builder.append(entry, 'a', 'context-menu-link');
    link.href = '#';
    link.addEventListener('click', (event) => event.preventDefault());
    face = link;
  }

  const { id, command = id } = node;
  const icon = createMenuIcon(command?.startsWith('.vyn:') ? command.slice(5) : (id ?? command), map);
  if (icon) face.append(icon);
  face.classList.toggle('menu-entry-checked', node.checked ?? false);
  const titleClass = icon ? 'menu-entry-with-icon flex-fullwidth' : 'menu-entry-no-icon';
  builder.append(face, 'span', titleClass).textContent = node.text ?? '';
  if (host)
    face.addEventListener('click', () => {
      closePanel(map, host);
      run(node, map);
    });
  const isCommand = node.executionType !== 'action' && node.executionType !== 'callback';
  if (isCommand && entry instanceof HTMLButtonElement) disableWithCommand(map, node.command, entry);
  map.hideRestrictedItems(node, entry);
  return false;
};

/** What the core can't do at the moment looks like it. */
export function disableWithCommand(map: DocumentMap, command = '', entry: HTMLButtonElement): void {
  // The core does not know what the clipboard of the phone holds.
  if (!command.startsWith('.vyn:') || command.startsWith('.vyn:Paste')) return;
  followCommandState(map, command, entry, (state) => {
    entry.disabled = state === 'disabled';
    entry.classList.toggle('disabled', entry.disabled);
  });
}

/** After a choice, the menu closes. Other panels stay. */
function closePanel(map: DocumentMap, { isContextMenu }: BuilderHost): void {
  if (isContextMenu) map.fire('closemobilewizard');
  else if (app.phonePanelShows === 'insertion' || app.phonePanelShows === 'menu') pressOpener();
}

function run(node: MenuItemNode, map: DocumentMap): void {
  const { executionType, command = '', checked } = node;
  if (executionType === 'action') map.menubar?.runAction(node);
  else if (executionType === 'callback') node.callback?.();
  else if (!map.clipboard?.filterExecCopyPaste(command)) {
    // The command would take away a header or footer that is there already.
    const isThere = checked && /^\.vyn:InsertPage(Header|Footer)/.test(command);
    if (!isThere) map.sendVynCommand(command);
  }
}

/** Asks for the size of the table before it is inserted. */
export const insertTableItem: BuildWidget = (parent, node, builder) => {
  const { map, widgets } = builder;
  const controls = document.createElement('div');
  controls.className = 'inserttablecontrols';
  const addSize = (id: string, label: string): HTMLInputElement => {
    const size = { id, label, text: '2', min: 0, type: 'spinfield' };
    widgets['spinfield']?.(controls, size, builder, (_value, eventType) => {
      const count = countIn(field);
      if (eventType === 'plus') showNumber(field, String(count + 1));
      else if (eventType === 'minus') showNumber(field, String(Math.max(0, count - 1)));
    });
    const field = [...controls.querySelectorAll<HTMLInputElement>('input.spinfield')].at(-1)!;
    return field;
  };
  const rows = addSize('rows', _('Rows'));
  const columns = addSize('cols', _('Columns'));
  widgets['pushbutton']?.(controls, { text: _('Insert Table') }, builder, () => {
    map.sendVynCommand(`.vyn:InsertTable?Columns=${countIn(columns)}&Rows=${countIn(rows)}`);
    map.fire('closemobilewizard');
  });
  buildLevelBelow(parent, builder, { title: node.text, command: node.id, content: controls });
  const entry = parent.lastElementChild?.querySelector<HTMLButtonElement>(':scope > button');
  if (entry) disableWithCommand(map, '.vyn:InsertTable', entry);
  return false;
};

function countIn(field: HTMLInputElement): number {
  return Number.parseInt(numberIn(field), 10) || 0;
}
