import type { OutgoingMessage } from '../../channel/transport';
import type { Map } from '../../map/map';

export function sheetNamesOf(map: Map): readonly string[] {
  return map.docLayer?.sheets?.sheetNames ?? [];
}

/** What is kept for later names the sheet that the user goes to, as others may change its number. */
export function withSheetName(map: Map, message: OutgoingMessage): OutgoingMessage {
  const [, part] = /^setclientpart part=(\d+)/.exec(String(message)) ?? [];
  const name = part && sheetNamesOf(map)[Number(part)];
  return name ? `setclientpart name=${encodeURIComponent(name)}` : message;
}

function sheetNameIn(message: OutgoingMessage): string | undefined {
  const [, name] = /^setclientpart name=(.*)/.exec(String(message)) ?? [];
  return name && decodeURIComponent(name);
}

/** Turns the names into numbers again. What was done on a sheet that is gone is `lost`. */
export function findSheets(
  map: Map,
  messages: readonly OutgoingMessage[],
): { found: OutgoingMessage[]; lost: OutgoingMessage[] } {
  const lists = { found: [] as OutgoingMessage[], lost: [] as OutgoingMessage[] };
  let list = lists.found;
  for (const message of messages) {
    const name = sheetNameIn(message);
    const part = name === undefined ? undefined : sheetNamesOf(map).indexOf(name);
    if (part !== undefined) list = part < 0 ? lists.lost : lists.found;
    list.push(part === undefined ? message : `setclientpart part=${part}`);
  }
  return lists;
}
