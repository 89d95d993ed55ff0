import { expect, test } from 'vitest';
import { openTestDocument } from '../document/test-document';
import type { MapEvents } from '../map/events';
import { SlidraTileLayer } from './slide-layer';

const status = 'status: type=presentation parts=3 current=1 width=15000 height=9000 viewid=0\na\nb\nc';

function openSlides(readOnly: boolean) {
  const { map, socket, layer: text } = openTestDocument();
  map.removeLayer(text);
  socket.take();
  app.file.readOnly = readOnly;
  const layer = new SlidraTileLayer({
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'presentation',
  });
  map._docLayer = layer;
  map.addLayer(layer);
  const told: MapEvents['updateparts'][] = [];
  map.on('updateparts', (record) => told.push(record));
  layer._onMessage(status);
  return { layer, socket, told };
}

test('one slide is shown at a time, and the core may turn to another one', () => {
  const { layer, socket, told } = openSlides(false);
  expect(app.file.size.twips).toEqual([15000, 9000]);
  expect(socket.take().join()).toContain('tilecombine nviewid=0 part=1 ');
  layer._onMessage('setpart: 2');
  layer._onMessage('setpart: 2');
  expect(socket.take().filter((message) => message.startsWith('tilecombine'))).toEqual([
    expect.stringContaining(' part=2 '),
  ]);
  expect(told.map(({ selectedPart, partNames }) => [selectedPart, partNames])).toEqual([
    [1, ['a', 'b', 'c']],
    [2, ['a', 'b', 'c']],
  ]);
});

test('who only reads has all slides below each other', () => {
  openSlides(true);
  expect(app.file.size.twips).toEqual([15000, 3 * 9300]);
});
