/*
 * Feeds whole messages to `parseServerCommand` and compares the complete result, so a key that is
 * read wrongly fails its row. The second table covers the zoom level, which comes out only when
 * the caller passes a `LayerZoom`.
 */
import { expect, test } from 'vitest';
import { parseServerCommand } from './server-command';

// An empty `hiddenparts=` still splits into one empty piece, hence the `NaN` instead of an empty
// list. `constructor` and `__proto__` yield nothing because keys are looked up in a `Map`.
test.each([
  [
    'tile: part=0 width=256 height=256 tileposx=0 tileposy=3840 wid=1 nopng',
    { part: 0, width: 256, height: 256, x: 0, y: 3840, wireId: '1', nopng: true },
  ],
  ['the later token wins: x=12 tileposx=7', { x: 7 }],
  [
    'error: cmd=load\nkind=passwordrequired:to-view',
    { errorCmd: 'load', errorKind: 'passwordrequired:to-view' },
  ],
  ['status: type=text\r\nhiddenparts= params=', { type: 'text', hiddenparts: [Number.NaN], params: [''] }],
  ['saveas: url=http://a/?b=c', { url: 'http://a/?b=c' }],
  [
    'pagerectangles=0,1,2,3;4,5,6,7 rendercount=0x1f',
    {
      pageRectangleList: [
        [0, 1, 2, 3],
        [4, 5, 6, 7],
      ],
      rendercount: 31,
    },
  ],
  [
    'parts=999999999 tilewidth=-5 tileposx=99999999999999999999 tileposy=-99999999999999999999',
    { parts: 65_536, tileWidth: 0, x: 2_147_483_647, y: -2_147_483_647 },
  ],
  ['nopngs constructor=1 __proto__=1 unknown=2', {}],
])('reads "%s"', (message, expected) => {
  expect(parseServerCommand(message)).toEqual(expected);
});

// 4608 / 3840 = 1.2 is one level out, so 10 - 1 = 9; 3200 / 3840 = 1 / 1.2 is one level in, so 11.
test.each([
  [3840, 10],
  [4608, 9],
  [3200, 11],
])('a tile of %i twips belongs to zoom level %i', (width, zoom) => {
  const message = `tile: tilewidth=${width} tileheight=${width}`;
  expect(parseServerCommand(message, { zoom: 10, tileWidthTwips: 3840 }).zoom).toBe(zoom);
  expect(parseServerCommand(message)).not.toHaveProperty('zoom');
});
