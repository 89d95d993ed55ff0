import { expect, test, vi } from 'vitest';
import { openTestDocument } from '../document/test-document';
import { TabuloTileLayer } from './sheet-layer';

/** A sheet of 2000 by 2000 CSS pixels whose cell cursor the core has not told yet. */
function openSheet() {
  const { map, socket, layer: text } = openTestDocument();
  map.removeLayer(text);
  socket.take();
  const layer = new TabuloTileLayer({
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'spreadsheet',
  });
  map._docLayer = layer;
  map.addLayer(layer);
  layer._onMessage('status: type=spreadsheet parts=2 current=0 width=30000 height=30000 viewid=0\nOne\nTwo');
  return { map, socket, layer };
}

test('a sheet is asked for and drawn from its first cell cursor on', () => {
  const { socket, layer } = openSheet();
  expect(app.sectionContainer!.drawingAllowed()).toBe(false);
  const before = socket.take();
  expect(before.filter((message) => message.startsWith('tilecombine'))).toEqual([]);
  expect(before).toContain(
    'commandvalues command=.vyn:CellCursor?outputHeight=256&outputWidth=256&tileHeight=3840&tileWidth=3840',
  );
  layer._onMessage('cellcursor: EMPTY');
  expect(app.sectionContainer!.drawingAllowed()).toBe(false);

  layer._onMessage(
    'commandvalues: {"commandName":".vyn:CellCursor","commandValues":"0, 0, 1280, 256, 0, 0"}',
  );
  expect(app.sectionContainer!.drawingAllowed()).toBe(true);
  expect(socket.take().join()).toContain('tilecombine');
});

test('a copy gets the formula of the cell, unless the host forbids copying', () => {
  const { map, layer } = openSheet();
  const copy = vi.spyOn(map._clip!, 'setTextSelectionText').mockReturnValue();
  layer._onMessage('cellformula: =A1<B1');
  layer._onMessage('celladdress: C1');
  Object.assign(map.wopi, { DisableCopy: true });
  layer._onMessage('celladdress: C2');
  expect(copy.mock.calls).toEqual([['=A1<B1']]);
});

test('the list of values opens only from the cell that has one', () => {
  const { map, layer } = openSheet();
  const send = vi.spyOn(map, 'sendVynCommand');
  const { validityButton: button } = layer;
  const cell = map.getSize();
  Object.assign(button, { validatedCell: cell, currentCell: cell.add([1, 0]) });
  map.fire('dropdownmarkertapped');
  button.show({ lat: 0, lng: 0 });
  expect([send.mock.calls.length, button.marker.getMap()]).toEqual([0, undefined]);
  button.currentCell = cell.clone();
  button.show({ lat: 0, lng: 0 });
  button.marker.fire('click', {} as never);
  expect(send).toHaveBeenCalledExactlyOnceWith('.vyn:DataSelect');
});
