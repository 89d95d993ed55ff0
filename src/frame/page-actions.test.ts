/*
 * Runs actions by their ids against a test map whose saving, downloading and permission are
 * replaced, and checks what reaches the map, the host page or the user. Each test gets its own
 * page from openPage, and changes the permission, the layer or single methods before it calls
 * runAction.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { giveLayer } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import { runAction } from './page-actions';

afterEach(() => vi.unstubAllGlobals());

function openPage(features: object = {}) {
  const { map } = createTestMap({}, { handlers: [] });
  const layer = giveLayer(map);
  let permission = 'edit';
  Object.assign(map, {
    wopi: { BaseFileName: '' },
    save: vi.fn(),
    downloadAs: vi.fn(),
    // Reads the variable at every call, so that allow() still works once the map is built.
    isPermissionReadOnly: () => permission === 'readonly',
    ...features,
  });
  const allow = (newPermission: string): void => void (permission = newPermission);
  const told: unknown[] = [];
  map.on('postMessage', ({ msgId, args }) => told.push([msgId, args]));
  return { map, allow, layer, told };
}

test('saving is told to the host page, which may do it itself', () => {
  const { map, allow, told } = openPage();
  runAction(map, { id: 'save' });
  // With this set, the host page is told as before, but the page no longer saves. Hence two
  // notices and a single call of save.
  map.leftToHost['UI_Save'] = true;
  runAction(map, { id: 'save' });
  expect(map.save).toHaveBeenCalledExactlyOnceWith();
  const notice = ['UI_Save', { source: 'filemenu' }];
  expect(told).toEqual([notice, notice]);
  // For a reader the action stops before the notice, so the count stays at two.
  allow('readonly');
  runAction(map, { id: 'save' });
  expect(told).toHaveLength(2);
});

// Only what follows the last dot goes: 'Report.final.odt' keeps 'Report.final'. Nothing is left of
// '.odt', as of the empty name, and 'document' takes its place.
test.each([
  ['Report.final.odt', 'Report.final.pdf'],
  ['Report', 'Report.pdf'],
  ['.odt', 'document.pdf'],
  ['', 'document.pdf'],
])('the download of "%s" is called "%s"', (BaseFileName, name) => {
  const { map } = openPage();
  map.wopi.BaseFileName = BaseFileName;
  runAction(map, { id: 'downloadas-pdf' });
  expect(map.downloadAs).toHaveBeenCalledExactlyOnceWith(name, 'pdf');
});

test('one zooms no further than the map goes', () => {
  const { map } = openPage();
  const zoomIn = vi.spyOn(map, 'zoomIn').mockReturnValue();
  const getZoom = vi.spyOn(map, 'getZoom').mockReturnValue(map.getMaxZoom());
  runAction(map, { id: 'zoomin' });
  expect(zoomIn).not.toHaveBeenCalled();
  getZoom.mockReturnValue(10);
  runAction(map, { id: 'zoomin' });
  expect(zoomIn).toHaveBeenCalledOnce();
});

test('a slide is deleted only when the user agrees', () => {
  const deletePage = vi.fn();
  const { map, layer } = openPage({ deletePage });
  // Finds no slide and acts at once, so that the user's answer alone decides whether deletePage is
  // called.
  const way = { partAt: () => undefined, ifStillAt: (_slide: undefined, act: () => void) => act() };
  Object.assign(layer, { docType: 'presentation', slides: { selectedSlides: [0], way } });
  const answer = (name: string): void => {
    runAction(map, { id: 'deletepage' });
    const dialog = document.querySelector('dialog[open]')!;
    expect(dialog.textContent).toContain('Are you sure you want to delete this slide?');
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === name)!.click();
  };
  answer('Cancel');
  expect(deletePage).not.toHaveBeenCalled();
  answer('OK');
  expect(deletePage).toHaveBeenCalledOnce();
});

test('the slide show starts where it was asked to, and in presentations only', () => {
  const { map, layer } = openPage({ getCurrentPartNumber: () => 2 });
  const start = vi.fn();
  map.on('fullscreen', start);
  runAction(map, { id: 'presentation-currentslide' });
  // The layer is not a presentation yet, so the action ends without an event.
  expect(start).not.toHaveBeenCalled();
  layer.docType = 'presentation';
  runAction(map, { id: 'presentation-currentslide' });
  runAction(map, { id: 'fullscreen-presentation' });
  // The start from the current slide carries its number, 2. The start from the beginning fires
  // without data, which the listener gets as undefined.
  expect(start.mock.calls).toEqual([[{ startSlideNumber: 2 }], [undefined]]);
});
