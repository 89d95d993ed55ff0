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

/** The ids of what shows the state of a command: what runs it, and else what is named after it. */
export function itemsThatShow(map: DocumentMap, bar: Bar, commandName: string): string[] {
  const name = commandName.slice(prefix.length);
  const id = name.toLowerCase();
  return bar.items.flatMap((item) => {
    if (item.id === undefined) return [];
    const own = commandOf(map, item) ?? colourCommandOf(map, item.id) ?? otherNames.get(item.id);
    return (own === undefined ? item.id === id : isSameCommand(own, name)) ? item.id : [];
  });
}

/** The core tells the state of a command without its arguments. */
function isSameCommand(command: string, name: string): boolean {
  const start = command.startsWith(prefix) ? prefix.length : 0;
  const end = start + name.length;
  return command.startsWith(name, start) && (command.length === end || command[end] === '?');
}

function areObjectsSelected(map: DocumentMap): boolean {
  return map.clipboard?.selectionType === 'complex';
}
