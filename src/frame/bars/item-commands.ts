import type { Bar, BarEntry, ItemCommand } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { colourCommandOf } from './colours';

/** From what an item runs to the core's command, and back from a command to the items that show its state. */

const prefix = '.vyn:';

function chosenCommand(map: DocumentMap, vyn: ItemCommand): string {
  if (typeof vyn === 'string') return vyn;
  return areObjectsSelected(map) ? vyn.objectCommand : vyn.textCommand;
}

/** The command that an item or a menu entry runs in this document, if any. */
function commandOf(map: DocumentMap, { vyn, vynsheet }: BarEntry): string | undefined {
  if (!vyn) return undefined;
  return (map.docLayer?.docType === 'spreadsheet' && vynsheet) || chosenCommand(map, vyn);
}

/** What a click does in every bar, for what runs a command. */
export function runItemCommand(map: DocumentMap, entry: BarEntry): void {
  const command = commandOf(map, entry);
  if (command && !entry.disabled) map.toggleCommandState(command);
}

/** Tools that run no command themselves, and aren't named after the one whose state they show. The last shows none. */
const otherNames = new Map([
  ['link', 'HyperlinkDialog'],
  ['menugraphic', 'InsertGraphic'],
  ['aligncenter', ''],
]);

/** The ids of what shows each command's state, by its name. They change with the kind of document and of selection. */
const shownIn = new WeakMap<Bar['items'], { kind: string; ids: Map<string, string[]> }>();

/**
 * The ids of what shows the state of a command: what runs it, and else what is named after it. Asked by the dozen whenever
 * the caret moves.
 */
export function itemsThatShow(map: DocumentMap, { items }: Bar, commandName: string): readonly string[] {
  const kind = `${map.docLayer?.docType} ${areObjectsSelected(map)}`;
  let shown = shownIn.get(items);
  if (shown?.kind !== kind) {
    shown = { kind, ids: new Map() };
    shownIn.set(items, shown);
    for (const item of items) {
      if (item.id === undefined) continue;
      const own = commandOf(map, item) ?? colourCommandOf(map, item.id) ?? otherNames.get(item.id);
      const name = own === undefined ? item.id : nameOf(own);
      shown.ids.set(name, [...(shown.ids.get(name) ?? []), item.id]);
    }
  }
  return shown.ids.get(nameOf(commandName)) ?? [];
}

/** The core tells the state of a command without its arguments. */
function nameOf(command: string): string {
  return command.replace(prefix, '').replace(/\?.*/, '').toLowerCase();
}

function areObjectsSelected(map: DocumentMap): boolean {
  return map.clipboard?.selectionType === 'complex';
}
