import { expect, test } from 'vitest';
import type { DocumentMap } from '../map/map';
import { openTestSheet, statusOf as sheetStatusOf } from '../sheet/test-sheet';
import { navigationFeatures } from './navigation';
import { partFeatures } from './operations';
import { openTestSlides, statusOf } from '../slides/test-slides';

const isAboutParts = (message: string): boolean => /^(vyn|setclientpart|selectclientpart)/.test(message);

test.each<[string, number, (map: DocumentMap) => void, string[], { parts: number; shown: number }]>([
  ['adds one', 1, (map) => map.insertPage(), ['vyn .vyn:InsertPage', '2'], { parts: 4, shown: 2 }],
  [
    'adds one and shows another',
    1,
    (map) => map.insertPage(0),
    ['vyn .vyn:InsertPage', '0'],
    { parts: 4, shown: 0 },
  ],
  ['copies one', 2, (map) => map.duplicatePage(), ['vyn .vyn:DuplicatePage', '3'], { parts: 4, shown: 3 }],
  [
    'deletes the last one',
    2,
    (map) => map.deletePage(),
    ['vyn .vyn:DeletePage', '1'],
    { parts: 2, shown: 1 },
  ],
])('who %s sees slide and number at once', (_name, current, run, [command, next], expected) => {
  const { map, layer, socket } = openTestSlides(false, statusOf(current));
  socket.take();
  run(map);
  expect(socket.take().filter(isAboutParts)).toEqual([command, `setclientpart part=${next}`]);
  expect({ parts: layer.partCount, shown: layer.selectedPart }).toEqual(expected);
});

test('who deletes several slides sees the next one, wherever among them he was', () => {
  const { map, layer, socket } = openTestSlides(false, statusOf(2, 'abcde', ' selectedparts=1,2'));
  socket.take();
  map.deletePage();
  expect(socket.take().filter(isAboutParts)).toEqual(['vyn .vyn:DeletePage', 'setclientpart part=1']);
  expect([layer.slideIds.join(''), layer.selectedPart]).toEqual(['ade', 1]);
});

test('a refused change is taken back with the next status, even if that is as before', () => {
  const { map, layer } = openTestSlides();
  map.insertPage();
  layer.onMessage(statusOf(1));
  expect([layer.partCount, layer.selectedPart, layer.slideIds]).toEqual([3, 1, ['a', 'b', 'c']]);
});

test('the core decides about the only slide, and readers change nothing', () => {
  const { map, layer, socket } = openTestSlides(false, statusOf(0, 'a'));
  socket.take();
  map.deletePage();
  expect(socket.take()).toEqual(['vyn .vyn:DeletePage']);
  expect(layer.partCount).toBe(1);
  map.isPermissionEdit = () => false;
  map.deletePage();
  map.insertPage();
  expect(socket.take()).toEqual([]);
});

test('slides are selected one by one, and the core hears of each even if nothing changes', () => {
  const { map, layer, socket } = openTestSlides(false, statusOf(1, 'abcd', ' selectedparts=1,3'));
  socket.take();
  map.selectPart(3, 1);
  map.selectPart(0, 0);
  expect(layer.selectedSlides).toEqual([1, 3]);
  map.selectPart(2, 2, true);
  map.deselectAll();
  expect(layer.selectedSlides).toEqual([]);
  expect(socket.take()).toEqual(
    ['3 how=1', '0 how=0', '1 how=0', '3 how=0', '2 how=0'].map((end) => `selectclientpart part=${end}`),
  );
});

test('hidden sheets are shown again by the names they had when one was asked', () => {
  const { map, socket, receive } = openTestSheet('hiddenparts=1,2');
  Object.assign(map, navigationFeatures, partFeatures);
  socket.take();
  // It is the only one that one sees.
  map.hidePage(0);
  map.showPage();
  for (const part of [1, 2]) document.getElementById(`hidden-part-checkbox-${part}`)!.click();
  receive(sheetStatusOf(0).replace('One\nTwo', 'New\nOne'));
  socket.take();
  [...document.querySelectorAll('button')]
    .find((button) => button.textContent === 'Show Selected Sheets')!
    .click();
  expect(socket.take().filter(isAboutParts)).toEqual(
    ['Two', 'Three'].map((value) => `vyn .vyn:Show {"aTableName":{"type":"string","value":"${value}"}}`),
  );
});
