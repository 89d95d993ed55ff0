/*
 * Checks the store through the map's own events: a test fires 'commandstatechanged' as a report
 * from the core and then looks at the kept value, the classes on the page or the messages to the
 * layer. Each test gets its map from createStore, so no state passes from one case to the next.
 */
import { expect, test, vi } from 'vitest';
import { StateChangeHandler } from './state-change-handler';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from './test-map';

function createStore() {
  const handler = { name: 'stateChangeHandler', handler: StateChangeHandler } as const;
  const { map } = createTestMap({ documentContainer: 'document-container' }, { handlers: [handler] });
  const report = (commandName: string, state: unknown): void =>
    map.fire('commandstatechanged', { commandName, state: state as string });
  return { map, store: map.stateChangeHandler, report };
}

// Text is parsed from its first brace on and kept whole when that fails. A number is neither text
// nor object, so nothing is kept for it.
test.each([
  ['true', 'true'],
  ['{"a":1}', { a: 1 }],
  ['Locale {"a":1}', { a: 1 }],
  ['a { in a text', 'a { in a text'],
  [{ a: 1 }, { a: 1 }],
  [1, undefined],
])('the state %j is kept as %j', (state, kept) => {
  const { store, report } = createStore();
  report('.vyn:Bold', state);
  expect(store.getItemValue('Bold')).toEqual(kept);
  expect(store.getItemValue('.vyn:Bold')).toEqual(kept);
  expect(store.getItemValue('constructor')).toBeUndefined();
});

test('the view of the master slides is marked, and gets tiles of its own', () => {
  const { map, report } = createStore();
  const onMessage = vi.fn();
  const layer = giveLayer(map, { onMessage });
  const { classList } = map.options.documentContainer!;
  report('.vyn:SlideMasterPage', 'disabled');
  expect([...classList]).toEqual(['slide-master-mode']);
  // Tiles go by whether the state is exactly 'true', so 'disabled' drops none. The class is less
  // strict and is set for 'disabled', too.
  expect(onMessage).not.toHaveBeenCalled();
  report('.vyn:SlideMasterPage', 'true');
  expect(onMessage).toHaveBeenCalledExactlyOnceWith('invalidatetiles: EMPTY');
  expect(layer.masterPageChanged).toBe(true);
  report('.vyn:SlideMasterPage', 'false');
  expect([...classList]).toEqual(['slide-normal-mode']);
});

test('the paintbrush shows at the pointer', () => {
  const { map, report } = createStore();
  report('.vyn:FormatPaintbrush', 'true');
  expect(map.getPane('mapPane').classList).toContain('bucket-cursor');
  report('.vyn:FormatPaintbrush', 'false');
  expect(map.getPane('mapPane').classList).not.toContain('bucket-cursor');
});
