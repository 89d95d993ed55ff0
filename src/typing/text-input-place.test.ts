import { expect, test, vi } from 'vitest';
import { openTestDocument } from '../document/test-document';

const caretMessage = 'invalidatecursor: {"viewId":"0","rectangle":"1500, 3000, 0, 300"}';

test('on a touch screen one drags the caret by its handle, which makes room for those of a selection', () => {
  const { map, socket, receive } = openTestDocument();
  const handle = map.textInput.caretHandle;
  receive(caretMessage);
  expect(handle.getMap()).toBeUndefined();
  Browser.touch = true;
  receive(caretMessage);
  expect(map.latLngToContainerPoint(handle.getLatLng())).toMatchObject({ x: 100, y: 220 });

  socket.take();
  handle.setLatLng(map.layerPointToLatLng(map.containerPointToLayerPoint([200, 420])));
  handle.fire('dragend', {} as never);
  // The line that the handle hangs from, not the next one.
  const place = 'x=3000 y=6150 count=1 buttons=1 modifier=0';
  expect(socket.take().filter((message) => message.startsWith('mouse'))).toEqual([
    `mouse type=buttondown ${place}`,
    `mouse type=buttonup ${place}`,
  ]);
  receive('textselection: 1500, 3000, 600, 300', caretMessage);
  expect(handle.getMap()).toBeUndefined();
  // A tap ends the selection, and some cores tell of the caret first.
  receive(caretMessage, 'textselection: EMPTY');
  expect(handle.getMap()).toBe(map);
});

test('the field stays in sight where input methods open their windows, so that typing never scrolls the page', () => {
  const { map, layer, receive } = openTestDocument();
  const place = (): [number, number] => {
    const map_ = map.getContainer().getBoundingClientRect();
    const { x, y } = map.textInput.activeElement().getBoundingClientRect();
    return [x - map_.x, y - map_.y];
  };
  receive(caretMessage);
  expect(place()).toEqual([100, 200]);
  map.scrollTop(100);
  expect(place()).toEqual([100, 100]);
  map.scrollTop(900);
  expect(place()).toEqual([100, 0]);
  // A sheet that runs from right to left is drawn like in a mirror.
  vi.spyOn(layer, 'isSheetRTL').mockReturnValue(true);
  map.scrollTop(0);
  expect(place()).toEqual([map.getSize().x - 101, 200]);
});
