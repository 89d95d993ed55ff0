import { isSwitch } from '../../channel/delivery';
import type { OutgoingMessage } from '../../channel/transport';
import type { Map } from '../../map/map';

/** Slides have names, too, which nobody sees. */
export function sheetNamesOf({ docLayer: layer }: Map): readonly string[] {
  return layer?.slides?.slideIds ?? layer?.sheets?.sheetNames ?? [];
}

/** What is kept for later names the sheet or slide that the user goes to or means, as others may change its number. */
export function withSheetName(map: Map, message: OutgoingMessage): OutgoingMessage {
  const text = String(message);
  const [, part = slideIn(text)] = /^setclientpart part=(\d+)/.exec(text) ?? [];
  const name = part && sheetNamesOf(map)[Number(part)];
  if (!name) return message;
  return isSwitch(message)
    ? messageToGoTo(name)
    : text.replace(slideArgument, `name=${encodeURIComponent(name)}`);
}

export function messageToGoTo(name: string): string {
  return `setclientpart name=${encodeURIComponent(name)}`;
}

export function sheetNameIn(message: OutgoingMessage): string | undefined {
  const [, name] = /^setclientpart name=(.*)/.exec(String(message)) ?? [];
  return name && decodeURIComponent(name);
}

/** A command may be for a certain slide, such as to give it another layout. */
const slideArgument = /(?<="WhatPage":\{[^}]*"value":")[^"]*/;

function slideIn(message: OutgoingMessage): string | undefined {
  const text = String(message);
  return text.startsWith('vyn .vyn:AssignLayout ') ? slideArgument.exec(text)?.[0] : undefined;
}

function slideNameIn(message: OutgoingMessage): string | undefined {
  const [, name] = /^name=(.*)/.exec(slideIn(message) ?? '') ?? [];
  return name && decodeURIComponent(name);
}

/** What is sent at last names its number again. */
export function withSheetNumber(map: Map, message: OutgoingMessage): OutgoingMessage {
  const name = sheetNameIn(message) ?? slideNameIn(message);
  if (name === undefined) return message;
  const part = sheetNamesOf(map).indexOf(name);
  return isSwitch(message)
    ? `setclientpart part=${part}`
    : String(message).replace(slideArgument, String(part));
}

/** What was done on a sheet that is gone is `lost`. With `isLastLost`, the user is there still. */
export function findSheets(
  map: Map,
  messages: readonly OutgoingMessage[],
): { found: OutgoingMessage[]; lost: OutgoingMessage[]; isLastLost: boolean } {
  const lists = { found: [] as OutgoingMessage[], lost: [] as OutgoingMessage[] };
  const isThere = (name: string): boolean => sheetNamesOf(map).includes(name);
  let list = lists.found;
  for (const message of messages) {
    const name = sheetNameIn(message);
    if (name !== undefined) list = isThere(name) ? lists.found : lists.lost;
    const slideName = slideNameIn(message);
    (slideName !== undefined && !isThere(slideName) ? lists.lost : list).push(message);
  }
  return { ...lists, isLastLost: list === lists.lost };
}
