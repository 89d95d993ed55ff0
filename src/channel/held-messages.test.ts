/*
 * Runs one queue of held messages through a change of connection, a time without a layer and the
 * later delivery, with a fake layer that records what it gets.
 */
import { expect, test } from 'vitest';
import { EventHub } from '../base/event-hub';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { HeldMessages } from './held-messages';

test('whatever comes before the layer waits for it, in order, but not beyond its connection', () => {
  const delivered: string[] = [];
  const layer = {
    onMessage(text: string): void {
      delivered.push(text);
      // It throws after recording, so the messages behind "window: 1" show whether one failure
      // stops the rest.
      if (text.startsWith('window:')) throw new Error('bad window');
    },
  };
  const map = Object.assign(new EventHub<MapEvents>(), { docLayer: layer as typeof layer | undefined });
  const held = new HeldMessages(map as unknown as DocumentMap);
  const hold = (textMsg: string): boolean => held.hold({ textMsg });

  hold('cursorvisible: true');
  // This drops what was held before: the first "cursorvisible: true" never turns up among the
  // delivered.
  map.fire('docloaded', { status: false });
  const early = ['rulerupdate: {}', 'window: 1', 'context: Text Table', 'setpart: 2'];
  map.docLayer = undefined;
  expect([...early, 'tile: 1'].map(hold)).toEqual([true, true, true, true, true]);
  map.docLayer = layer;
  held.deliverPicture();
  expect(delivered).toEqual(['tile: 1']);
  held.deliver();
  expect(delivered).toEqual(['tile: 1', ...early]);
  // Once the queue has been delivered, a message is no longer held, and the caller has to pass it
  // on itself.
  expect(hold('cursorvisible: true')).toBe(false);
});
