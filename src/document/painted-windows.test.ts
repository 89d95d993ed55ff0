/*
 * Checks which dialog pictures `PaintedWindows` keeps, reuses, replaces or asks the core for, and
 * how it passes on other window events. The helper joins a new instance to a test map, and the
 * tests hand it messages directly. They then look at the events fired on the map, the lines the
 * socket has collected, and the static list of pictures, which instances share and which is
 * therefore emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DecodedImage } from '../channel/incoming-message';
import { createTestMap } from '../map/test-map';
import { PaintedWindows } from './painted-windows';

beforeEach(() => void (PaintedWindows.images.length = 0));

function createWindows(capacity: number) {
  const { map, socket } = createTestMap();
  Object.assign(socket, { paintedImageCacheSize: capacity });
  app.roundedDpiScale = 1;
  const painted = vi.fn();
  map.on('windowpaint', painted);
  const windows = new PaintedWindows(map);
  // Without a picture the message ends in `nopng`, so the hash is looked up in the list instead.
  const paint = (hash: string, img?: object): void =>
    windows.onDialogPaintMsg(
      `windowpaint: id=7 width=300 height=200 rectangle=0,0,300,200 hash=${hash}${img ? '' : ' nopng'}`,
      img as DecodedImage | undefined,
    );
  return { map, socket, windows, painted, paint };
}

test('a picture that the core has sent before comes from here', () => {
  const { socket, painted, paint } = createWindows(2);
  const [a, b, c] = [{ name: 'a' }, { name: 'b' }, { name: 'c' }];
  paint('a', a);
  paint('b', b);
  paint('a');
  expect(painted).toHaveBeenLastCalledWith({
    id: '7',
    img: a,
    width: 300,
    height: 200,
    rectangle: '0,0,300,200',
    hash: 'a',
  });
  // The one that was not used for longest goes first.
  paint('c', c);
  // Using a again has put it before b, so c makes the list c, a, b, and the capacity of 2 cuts off
  // b.
  expect(PaintedWindows.images.map(({ hash }) => hash)).toEqual(['c', 'a']);
  expect(socket.take()).toEqual([]);
});

test('a picture that is not here is asked for, but only once', () => {
  const { socket, painted, paint } = createWindows(2);
  const complaint =
    'ERROR windowpaint: message assumed PNG for hash a is cached here in the client but not found';
  paint('a');
  paint('a');
  // Both messages are reported, but window 7 is still waiting at the second, so no other request
  // goes out.
  expect(socket.take()).toEqual([complaint, 'paintwindow 7 rectangle=0,0,300,200 dpiscale=1', complaint]);
  expect(painted).not.toHaveBeenCalled();
});

test('a picture that comes again replaces the old one, and the core hears that it need not', () => {
  const { socket, painted, paint } = createWindows(2);
  const again = { name: 'again' };
  paint('a', {});
  paint('a', again);
  expect(socket.take()).toEqual([
    'ERROR windowpaint: message included PNG for hash a even if it was already cached here in the client',
  ]);
  expect(painted.mock.lastCall![0].img).toBe(again);
  // The old entry is taken out before the new one goes in front, so one hash doesn't fill two
  // places.
  expect(PaintedWindows.images).toEqual([{ hash: 'a', img: again }]);
});

test('nothing is kept for a core that does not count on it', () => {
  const { painted, paint } = createWindows(0);
  paint('a', {});
  expect(painted).toHaveBeenCalledOnce();
  expect(PaintedWindows.images).toEqual([]);
});

test('what happens to a window is told with its kind', () => {
  const { map, windows } = createWindows(0);
  const told = vi.fn();
  map.on('window', told);
  windows.onDialogMsg('window: {"id":"8","type":"child","action":"created"}');
  expect(told).toHaveBeenCalledWith({ id: '8', type: 'child', winType: 'child', action: 'created' });
});
