/*
 * Runs the slide layer against a test document, feeding it core messages by hand and looking at
 * the document size, the messages sent and the events fired. openSlides swaps the text layer for a
 * slide layer and sends it one status of three slides. Whether the file is read-only decides
 * between one slide at a time and all of them in a column.
 */
import { expect, test } from 'vitest';
import { openTestDocument } from '../document/test-document';
import type { MapEvents } from '../map/events';
import { SlidraTileLayer } from './slide-layer';

/**
 * The last three lines are the slides' names, which come back as partNames.
 */
const status = 'status: type=presentation parts=3 current=1 width=15000 height=9000 viewid=0\na\nb\nc';

function openSlides(readOnly: boolean) {
  const { map, socket, layer: text } = openTestDocument();
  map.removeLayer(text);
  socket.take();
  // Must be set before the layer is added, as onAdd derives the view from it.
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
  return { map, layer, socket, told };
}

test('one slide is shown at a time, and the core may turn to another one', () => {
  const { layer, socket, told } = openSlides(false);
  expect(app.file.size.twips).toEqual([15000, 9000]);
  expect(socket.take().join()).toContain('tilecombine nviewid=0 part=1 ');
  layer._onMessage('setpart: 2');
  // The repeated message names the slide already shown, so it adds neither a tile request nor an
  // event.
  layer._onMessage('setpart: 2');
  expect(socket.take().filter((message) => message.startsWith('tilecombine'))).toEqual([
    expect.stringContaining(' part=2 '),
  ]);
  expect(told.map(({ selectedPart, partNames }) => [selectedPart, partNames])).toEqual([
    [1, ['a', 'b', 'c']],
    [2, undefined],
  ]);
});

test('who only reads has all slides below each other', () => {
  openSlides(true);
  expect(app.file.size.twips).toEqual([15000, 3 * 9300]);
});

test('who only reads goes on by most of a view, and comes to the very end and back to the start', () => {
  const { map, layer } = openSlides(true);
  const asked: object[] = [];
  map.on('scrollto', (place) => asked.push(place));
  map.on('scrollby', (distance) => asked.push(distance));
  const [, viewHeight] = app.sectionContainer!.getViewSize();
  // The height of a slide with its gap in pixels: 9300 / 15 = 620.
  const stride = 9300 / 15;
  const step = Math.floor(viewHeight * 0.75);
  const { _preview: preview } = layer;

  layer._selectedPart = 1;
  preview?._scrollViewByDirection('next');
  preview?._scrollViewByDirection('prev');
  // From the first slide, going back leads to the very top instead of by a step.
  layer._selectedPart = 0;
  preview?._scrollViewByDirection('prev');
  preview?._scrollViewToPartPosition(2, true);
  expect(asked).toEqual([
    { x: 0, y: step },
    { x: 0, y: -step },
    { x: 0, y: 0 },
    { x: 0, y: 3 * stride - viewHeight },
  ]);
});
