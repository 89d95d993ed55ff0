/*
 * Checks the map from outside: the tests fire events on it or call its methods, then look at the
 * events, progress texts, sent messages and page marks that result. `createTestMap` builds the map
 * and hands out the objects that record this, such as `progress` and `socket`. Several tests
 * depend on the order of calls, above all those around `remove`, which ends the connection for
 * good and must let pending work out before that.
 */
import { expect, test, vi } from 'vitest';
import { DocumentMap } from './map';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from './test-map';

test('the start is complete once all has come, in any order, and says so once', () => {
  const { map } = createTestMap();
  const complete = vi.fn();
  map.on('statusindicator', ({ statusType }) => statusType === 'initializationcomplete' && complete());
  map.fire('updatetoolbarcommandvalues', { commandName: '.vyn:CharFontName' });
  map.meetStartCondition('statusindicatorfinish');
  // The permission comes twice, and the repetition must not stand in for the style list, which is
  // still missing.
  map.fire('updatepermission', { perm: 'edit' });
  map.fire('updatepermission', { perm: 'edit' });
  map.fire('doclayerinit');
  expect(complete).not.toHaveBeenCalled();
  map.fire('updatetoolbarcommandvalues', { commandName: '.vyn:StyleApply' });
  // A condition that is met again after completion must not announce it a second time.
  map.fire('doclayerinit');
  expect(complete).toHaveBeenCalledOnce();
});

test('what takes its time shows over the empty page first, and in the bars once there is a document', () => {
  const { map, progress } = createTestMap();
  const inBars = vi.fn();
  map.on('showbusy', inBars);
  map.fire('statusindicator', { statusType: 'start', text: 'Opening' });
  map.fire('statusindicator', { statusType: 'setvalue', value: '40' });
  map.fire('statusindicator', { statusType: 'finish' });
  // The constructor itself shows the first text, so it precedes what the status events bring.
  expect(progress).toEqual(['Initializing...', 'Opening', '40%', 'end']);

  giveLayer(map);
  map.showBusy('Saving...');
  expect(inBars).toHaveBeenCalledWith({ label: 'Saving...' });
  // Still the four entries from before: with a layer there, the label goes out as `showbusy` and
  // leaves the overlay alone.
  expect(progress).toHaveLength(4);
});

test('only a read-only document marks the page as read-only', () => {
  const { map } = createTestMap();
  const marked = () => [...document.querySelectorAll('.readonly')].map(({ id }) => id);
  expect(marked()).toEqual([]);
  map.fire('updatepermission', { perm: 'readonly' });
  // `querySelectorAll` returns elements in document order, so this list depends on their order in
  // the page.
  expect(marked()).toEqual([
    'toolbar-wrapper',
    'main-menu',
    'presentation-controls-wrapper',
    'document-container',
  ]);
  map.fire('updatepermission', { perm: 'edit' });
  expect(marked()).toEqual([]);
});

test('the host page hears of every change of the modified state, and we remember that there was one', () => {
  const { map } = createTestMap();
  const told: unknown[] = [];
  map.on('postMessage', ({ args }) => told.push((args as { Modified: boolean }).Modified));
  for (const state of ['true', 'true', 'false'])
    map.fire('commandstatechanged', { commandName: '.vyn:ModifiedStatus', state });
  // The repeated 'true' is passed on as well. `splice` empties the list, so the expectations below
  // see only later messages.
  expect(told.splice(0)).toEqual([true, true, false]);
  expect(map.everModified).toBe(true);
  // The letters of a cell arrive while it is open, and are not in the document before it is entered.
  map.fire('unsentwork', { isThere: true });
  map.fire('cellwriting', { isWriting: true });
  map.fire('unsentwork', { isThere: false });
  // Nothing is unsent any more, but the cell is still open, so the three events have led to one
  // message.
  expect(told).toEqual([true]);
  map.fire('cellwriting', { isWriting: false });
  expect(told).toEqual([true, false]);
});

test('a loaded document greets the core and has the keyboard', () => {
  const { map, socket } = createTestMap();
  map.fire('docloaded', { status: true });
  expect(socket.take()).toEqual(['blockingcommandstatus isRestrictedUser=false']);
  expect(map.hasFocus()).toBe(true);
});

test.each([
  [{ wopi: true }, 1],
  [{ notWopiButIframe: true }, 1],
  [{ wopi: true, notWopiButIframe: true }, 1],
  [{}, 0],
])(
  'with the options %o the host page is listened to %i times, and no more after the end',
  (options, times) => {
    const { map, wopi } = createTestMap(options);
    expect(wopi.installed).toBe(times);
    map.remove();
    expect(wopi.installed).toBe(0);
  },
);

test('what is being written goes out before the end', () => {
  const { map } = createTestMap();
  const canSend: boolean[] = [];
  map.on('leavepage', () => canSend.push(!map.connection.ended));
  map.remove();
  // The second call returns early because the connection has ended, so `leavepage` is heard once.
  map.remove();
  expect(canSend).toEqual([true]);
});

test('a map that was removed never connects again, and keeps nobody waiting', () => {
  const { map, socket, progress } = createTestMap();
  const documentLayer = giveLayer(map);
  // `removeLayer` calls `onRemove` only for a layer that the map holds.
  map.addLayer(documentLayer);
  map.fire('docloaded', { status: true });
  map.remove();
  expect(progress.at(-1)).toBe('end');
  expect(documentLayer.onRemove).toHaveBeenCalledOnce();
  // Drops what loading has sent, so that the check below sees only messages from after the
  // removal.
  socket.take();

  map.makeActive();
  map.loadDocument();
  window.dispatchEvent(new Event('focus'));
  expect(socket.attempts).toBe(0);
  expect(socket.take()).toEqual([]);
  expect(map.connection.retryTimer.purpose).toBe('');
});

test('there is one map to an element', () => {
  createTestMap();
  // Both constructor calls throw before they need any other part.
  const parts = { handlers: [] } as unknown as ConstructorParameters<typeof DocumentMap>[2];
  expect(() => new DocumentMap('map', {}, parts)).toThrow('Map container is already initialized.');
  expect(() => new DocumentMap('nowhere', {}, parts)).toThrow('Map container not found.');
});
