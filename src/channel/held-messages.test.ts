import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Map as DocumentMap } from '../map/map';
import { ConnectionState } from './connection-state';
import { HeldMessages } from './held-messages';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('keeps early states until page and layer are there, then delivers them in order', () => {
  const delivered: string[] = [];
  const map = { connection: new ConnectionState(), _docLayer: undefined as unknown };
  let isReady = false;
  const held = new HeldMessages(map as unknown as DocumentMap, () => isReady);

  expect(held.hold('statechanged: .vyn:Bold=true')).toBe(true);
  expect(held.hold('invalidatetiles: EMPTY')).toBe(false);
  map._docLayer = {
    _onMessage(text: string): void {
      delivered.push(text);
      if (text.startsWith('window:')) throw new Error('bad window');
    },
  };
  vi.advanceTimersByTime(200);
  expect(held.hold('window: 1')).toBe(true);
  expect(delivered).toEqual([]);

  isReady = true;
  // Ready or not, what came first goes first.
  expect(held.hold('viewinfo: []')).toBe(true);
  vi.advanceTimersByTime(100);
  expect(delivered).toEqual(['statechanged: .vyn:Bold=true', 'window: 1', 'viewinfo: []']);
  expect(held.hold('window: 2')).toBe(false);
});
