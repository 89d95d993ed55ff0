import { vi } from 'vitest';
import { decodePng } from '../channel/decode-png';
import type { DecodedImage } from '../channel/incoming-message';
import { openTestDocument, type TestDocument } from './test-document';

let png: Promise<Uint8Array<ArrayBuffer>> | undefined;

/** The picture of a tile, all red. */
export async function createTestImage(): Promise<DecodedImage> {
  png ??= paint();
  return Object.assign(await decodePng({ png: await png }), { png: await png });
}

async function paint(): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(256, 256);
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'red';
  context.fillRect(0, 0, 256, 256);
  const blob = await canvas.convertToBlob();
  return new Uint8Array(await blob.arrayBuffer());
}

/**
 * A test document that has come to rest: the page tells the size of the view only with the next frame, and all looks
 * for its tiles again. Timers stand still from then on.
 */
export async function openRestingDocument(
  ...kind: Parameters<typeof openTestDocument>
): Promise<TestDocument> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  const document = openTestDocument(...kind);
  for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame);
  vi.advanceTimersByTime(1000);
  // Up to now, the core has answered.
  document.socket.delivery.toldMs = Date.now();
  document.socket.take();
  return document;
}

/** Lets all tiles come that are waited for, and returns their places as "column,row". */
export async function receiveTiles({ layer, socket }: TestDocument): Promise<string[]> {
  const images = await Promise.all(
    Array.from({ length: layer.tileStore.waitingCount }, () => createTestImage()),
  );
  const waiting = [...layer.tileStore.tiles.values()].filter(({ loaded }) => !loaded);
  for (const { coords } of waiting)
    layer.onMessage(
      tileMessage(coords.x / 256, coords.y / 256, layer.tileWidthTwips, coords.part),
      images.pop(),
    );
  socket.take();
  return waiting.map(({ coords: { x, y } }) => `${x / 256},${y / 256}`);
}

export function tileMessage(column: number, row: number, side = 3840, part = 0): string {
  return (
    `tile: nviewid=0 part=${part} width=256 height=256 tileposx=${column * side} tileposy=${row * side}` +
    ` tilewidth=${side} tileheight=${side} wid=1`
  );
}
