import { expect, vi } from 'vitest';
import type { TestSocket } from '../map/test-map';
import type { WayToPart } from './way-to-part';

/** The core answers until it counts as there. Returns what has led it there last. */
export async function arrive(opened: { layer: { way: WayToPart }; socket: TestSocket }): Promise<string[]> {
  const { layer, socket } = opened;
  await vi.waitFor(() => {
    socket.delivery.onPong();
    expect(layer.way.isUnderWay).toBe(false);
  });
  const told = socket.take().filter((message) => message.includes('clientpart'));
  return told.slice(told.findLastIndex((message) => message.startsWith('setclientpart')));
}
