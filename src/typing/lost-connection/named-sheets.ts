import type { OutgoingMessage } from '../../channel/transport';
import type { Map } from '../../map/map';

/** Slides have names, too, which nobody sees. */
export function sheetNamesOf({ docLayer: layer }: Map): readonly string[] {
  return layer?.slides?.slideIds ?? layer?.sheets?.sheetNames ?? [];
}

/** What is kept for later names the sheet or slide that the user goes to, as others may change its number. */
export function withSheetName(map: Map, message: OutgoingMessage): OutgoingMessage {
  const [, part] = /^setclientpart part=(\d+)/.exec(String(message)) ?? [];
  const name = part && sheetNamesOf(map)[Number(part)];
  return name ? messageToGoTo(name) : message;
}

export function messageToGoTo(name: string): string {
  return `setclientpart name=${encodeURIComponent(name)}`;
}

export function sheetNameIn(message: OutgoingMessage): string | undefined {
  const [, name] = /^setclientpart name=(.*)/.exec(String(message)) ?? [];
  return name && decodeURIComponent(name);
}

/** What is sent at last names its number again. */
export function withSheetNumber(map: Map, message: OutgoingMessage): OutgoingMessage {
  const name = sheetNameIn(message);
  return name === undefined ? message : `setclientpart part=${sheetNamesOf(map).indexOf(name)}`;
}

/** What was done on a sheet that is gone is `lost`. With `isLastLost`, the user is there still. */
export function findSheets(
  map: Map,
  messages: readonly OutgoingMessage[],
): { found: OutgoingMessage[]; lost: OutgoingMessage[]; isLastLost: boolean } {
  const lists = { found: [] as OutgoingMessage[], lost: [] as OutgoingMessage[] };
  let list = lists.found;
  for (const message of messages) {
    const name = sheetNameIn(message);
    if (name !== undefined) list = sheetNamesOf(map).includes(name) ? lists.found : lists.lost;
    list.push(message);
  }
  return { ...lists, isLastLost: list === lists.lost };
}
