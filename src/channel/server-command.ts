import { limitNumber, limitParts, limitSize } from '../base/core-numbers';
import type { Rectangle } from '../base/geometry';

/** What it takes to tell the zoom level of a tile from its width in twips. */
export interface LayerZoom {
  /** The level at which a tile covers `tileWidthTwips`. */
  zoom: number;
  tileWidthTwips: number;
}

/** The keys in messages, with the members that they give a `ServerCommand`, and what reads their values. */
const readers = {
  tileposx: ['x', integer],
  tileposy: ['y', integer],
  x: ['x', integer],
  y: ['y', integer],
  tilewidth: ['tileWidth', size],
  tileheight: ['tileHeight', size],
  width: ['width', size],
  height: ['height', size],
  part: ['part', part],
  parts: ['parts', part],
  current: ['selectedPart', part],
  id: ['id', singleLine],
  type: ['type', singleLine],
  cmd: ['errorCmd', text],
  code: ['errorCode', text],
  kind: ['errorKind', text],
  jail: ['jail', text],
  dir: ['dir', text],
  downloadid: ['downloadid', text],
  name: ['name', text],
  filename: ['filename', text],
  port: ['port', text],
  font: ['font', text],
  char: ['char', text],
  url: ['url', text],
  viewid: ['viewid', text],
  nviewid: ['nviewid', text],
  params: ['params', texts],
  renderid: ['renderid', text],
  rendercount: ['rendercount', integer],
  wid: ['wireId', text],
  title: ['title', text],
  dialogwidth: ['dialogwidth', text],
  dialogheight: ['dialogheight', text],
  rectangle: ['rectangle', text],
  hiddenparts: ['hiddenparts', integers],
  selectedparts: ['selectedParts', integers],
  rtlparts: ['rtlParts', integers],
  hash: ['hash', text],
  username: ['username', text],
  pagerectangles: ['pageRectangleList', rectangles],
} as const;

type Readers = typeof readers;

/** The parameters of a message from the core, for page scripts, too (`src/start/published.ts`). A member exists only when the message named it. */
export type ServerCommand = {
  [Key in keyof Readers as Readers[Key][0]]?: ReturnType<Readers[Key][1]>;
} & {
  nopng?: true;
  /** The zoom level at which a tile covers `tileWidth`. */
  zoom?: number;
};

const readersByKey = new Map<string, Readers[keyof Readers]>(Object.entries(readers));

/** The later of two tokens wins, also when they have different keys for the same member. */
export function parseServerCommand(message: string, layerZoom?: LayerZoom): ServerCommand {
  const command: ServerCommand = {};
  const members = command as Record<string, unknown>;
  for (const token of message.split(/[ \n]+/)) {
    const keyEnd = token.indexOf('=');
    if (keyEnd < 0) {
      if (token === 'nopng') command.nopng = true;
      continue;
    }
    const reader = readersByKey.get(token.slice(0, keyEnd));
    if (reader) members[reader[0]] = reader[1](token.slice(keyEnd + 1));
  }
  if (layerZoom && command.tileWidth && command.tileHeight) {
    // A tile covers 1.2 times as many twips for every level further out.
    const scale = command.tileWidth / layerZoom.tileWidthTwips;
    command.zoom = Math.round(layerZoom.zoom - Math.log(scale) / Math.log(1.2));
  }
  return command;
}

function integer(value: string): number {
  // Without a radix, since some values are hexadecimal with a leading "0x".
  return limitNumber(Number.parseInt(value));
}

function size(value: string): number {
  return limitSize(integer(value));
}

function part(value: string): number {
  return limitParts(integer(value));
}

function text(value: string): string {
  return value;
}

function singleLine(value: string): string {
  return value.replaceAll('\r', '');
}

function texts(value: string): string[] {
  return value.split(',');
}

function integers(value: string): number[] {
  return value.split(',').map(integer);
}

function rectangles(value: string): Rectangle[] {
  return value.split(';').map((piece) => integers(piece) as Rectangle);
}
