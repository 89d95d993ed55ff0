import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentMap } from '../map/map';
import { isVisible } from './entry-visibility';
import type { MenuDefinition } from './menu-definition';
import { allowedReadonlyMenus } from './menus';

/** Entries that show whether they are on. */
const toggles = new Set([
  '.vyn:TrackChanges',
  '.vyn:ShowTrackedChanges',
  '.vyn:ControlCodes',
  '.vyn:SpellOnline',
  '.vyn:ShowResolvedAnnotations',
]);

interface TreeOptions {
  /** The ids of entries that the host page has hidden. */
  hidden: ReadonlySet<string>;
  /** Each can have a header and a footer. */
  pageStyles: readonly string[];
}

/** The entries that there are for this user and this document, as the phone's panel shows them. */
export function createNodes(
  map: DocumentMap,
  definitions: readonly MenuDefinition[],
  options: TreeOptions,
): WidgetNode[] {
  return definitions
    .filter((definition) => isOffered(map, definition, options))
    .map((definition) => createNode(map, definition, options));
}

function isOffered(map: DocumentMap, definition: MenuDefinition, { hidden }: TreeOptions): boolean {
  const { id, name, mobileapp, vyn } = definition;
  if (!name || (id && hidden.has(id))) return false;
  if (mobileapp !== undefined && mobileapp !== ThisIsAMobileApp) return false;
  if (vyn && map.isRestrictedUser() && map.isRestrictedItem(definition)) return false;
  return isVisible(map, definition, allowedReadonlyMenus);
}

export function createNode(
  map: DocumentMap,
  definition: MenuDefinition,
  options: TreeOptions,
  type = definition.menu ? 'submenu' : 'menuitem',
): WidgetNode {
  const { id, name = '', vyn, menu = [], disabled = false } = definition;
  const styles = menu.flatMap((entry) => listPageStyles(entry, options.pageStyles));
  return {
    id,
    type,
    enabled: !disabled,
    text: name,
    command: vyn,
    executionType: definition.type,
    data: definition,
    children: createNodes(map, [...menu, ...styles], options),
    ...(isChecked(map, definition) && { checked: true }),
  };
}

/** Headers and footers can be had for one page style alone: these entries follow the one for all pages. */
function listPageStyles({ id, vyn = '' }: MenuDefinition, styles: readonly string[]): MenuDefinition[] {
  if (id !== 'insertheader' && id !== 'insertfooter') return [];
  const [command] = vyn.split('?');
  return styles.map((style) => ({
    name: _(style),
    tag: style,
    vyn: `${command}?PageStyle:string=${encodeURIComponent(style)}&On:bool=true`,
  }));
}

function isChecked({ stateChangeHandler: states }: DocumentMap, { vyn = '', tag }: MenuDefinition): boolean {
  if (toggles.has(vyn)) return states.getItemValue(vyn) === 'true';
  if (!vyn.includes('?PageStyle:') || !tag) return false;
  const [command = ''] = vyn.split('?');
  const state = states.getItemValue(command);
  return typeof state === 'object' && String((state as Record<string, unknown>)[tag]) === 'true';
}
