import type { BarEntry, ItemCommand } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';

/** From what an item runs to the core's command, and back from a command to the item that shows its state. */

export function chosenCommand(map: DocumentMap, vyn: ItemCommand): string {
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

const sheetItems = new Map([
  ['alignleft', 'leftpara'],
  ['alignhorizontalcenter', 'centerpara'],
  ['alignright', 'rightpara'],
]);

/** The same items align text and objects, and show the state for what is selected. */
const objectItems = new Map([
  ['objectalignleft', 'leftpara'],
  ['aligncenter', 'centerpara'],
  ['objectalignright', 'rightpara'],
]);

/** The id of the item that shows the state of a command, or "" when none should. */
export function itemIdOf(map: DocumentMap, commandName: string): string {
  const name = commandName.slice('.vyn:'.length).toLowerCase();
  if (name === 'hyperlinkdialog') return 'link';
  if (map.docLayer?.docType === 'spreadsheet') return sheetItems.get(name) ?? name;
  const objectItem = objectItems.get(name);
  if (!areObjectsSelected(map)) return objectItem ? '' : name;
  return objectItem ?? ([...objectItems.values()].includes(name) ? '' : name);
}

function areObjectsSelected(map: DocumentMap): boolean {
  return map.clipboard?.selectionType === 'complex';
}
