/*
 * Draws documents through the real painter and compares single pixels of the canvas. As the test
 * tiles encode their column, row and zoom level in their colours, an expected pixel is the
 * document position modulo 256, followed by the level 10. `open` remembers how to dispose of the
 * painter, and `afterEach` does so whether or not the test passed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import type { SplitPanes } from '../document/document-layer';
import type { PaintedTile } from './painted-document';
import { openPaintedDocument } from './test-painted-document';

const clearColor = [0xf8, 0xf9, 0xfa];
const pageEdge = [0xc3, 0xca, 0xd3];
const white = [255, 255, 255];

let removeLast: (() => void) | undefined;
afterEach(() => removeLast?.());

function open(...options: Parameters<typeof openPaintedDocument>) {
  const document = openPaintedDocument(...options);
  removeLast = () => document.painter.dispose();
  return document;
}

/** The first 300 columns and 200 rows of pixels are frozen. */
const frozenPanes: SplitPanes = {
  getSplitPos: () => new Point(300, 200),
  // With the view at 1000, 2000, the last pane runs from 1300, 2200 to 1900, 2500. The order
  // matters: the pane that scrolls in both directions comes last.
  getPxBoundList: (view = new Bounds([0, 0], [900, 500])) => {
    const { min, max } = view;
    return [
      new Bounds([0, 0], [300, 200]),
      new Bounds([min.x + 300, 0], [max.x, 200]),
      new Bounds([0, min.y + 200], [300, max.y]),
      new Bounds([min.x + 300, min.y + 200], [max.x, max.y]),
    ];
  },
};

test('a scrolled document is drawn pixel by pixel, and its pages below the tiles', () => {
  const { map, container, addTiles, pixelAt } = open();
  // In twips, 15 to a pixel: the page starts at 1000 and is 1000 wide. Panned by 700, that start
  // is at 300 on the canvas, with the edge one pixel before it.
  app.file.prosel.pageRectangleList = [[15000, 0, 15000, 75000]];
  addTiles(10, [0, 0, 3000, 1000]);
  map.panBy([700, 600]);
  container.drawSections();
  expect([pixelAt(0, 0), pixelAt(899, 423)]).toEqual([
    [700 % 256, 600 % 256, 10],
    [1599 % 256, 1023 % 256, 10],
  ]);
  // The page begins at 1000, and the last tile ends at 1024.
  expect([298, 299, 300].map((x) => pixelAt(x, 424))).toEqual([clearColor, pageEdge, white]);
});

/**
 * Drops `readonly`, so that a deed can change tiles as the core's answer would.
 */
type Tile = { -readonly [Key in keyof PaintedTile]: PaintedTile[Key] };

// `movedBy` is 0 while the still picture stays, and 24 once the moved view shows. Scrolling adds
// its own 100. A new `picture` counts as painted even while the tile is invalid, and 600 ms is
// just enough to be late.
test.each<[what: string, deed: (document: ReturnType<typeof open>, tiles: Tile[]) => void, movedBy: number]>([
  ['nothing else happens', () => {}, 0],
  [
    'it moves once more',
    ({ map, painter }) => painter.tilesSection!.stayStill(100, () => map.panBy([0, 24])),
    0,
  ],
  ['only some of it is painted', (_document, [first]) => (first!.isValid = true), 0],
  [
    'all of it is painted',
    (_document, tiles) =>
      tiles.forEach((tile, index) => Object.assign(tile, index ? { isValid: true } : { picture: 'new' })),
    24,
  ],
  ['its user scrolls', ({ map }) => map.panBy([0, 100]), 124],
  ['the core paints nothing for long', () => vi.advanceTimersByTime(600), 24],
])(
  'text that others have moved stays on the screen, and when %s, one sees it moved by',
  (_what, deed, movedBy) => {
    // The still picture measures its age with `Date`, so a test can let time pass without waiting.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
    const document = open();
    const { map, layer, painter, container, addTiles, pixelAt } = document;
    addTiles();
    container.drawSections();
    const tiles = [...layer.tileStore.tiles.values()] as Tile[];
    // The core has told that it will paint them anew.
    for (const tile of tiles) tile.isValid = false;
    // The place 100 divides the screen: what is below it is held, what is above it follows the
    // view. Hence the checks at 110 and 90.
    painter.tilesSection!.stayStill(100, () => map.panBy([0, 24]));
    container.drawSections();
    deed(document, tiles);
    container.drawSections();
    // No modulo is needed, as even 110 + 124 = 234 is within the first tile.
    expect(pixelAt(100, 110)).toEqual([100, 110 + movedBy, 10]);
    // What stands above them is where it was in the document.
    expect(pixelAt(100, 90)).toEqual([100, 90 + map.getPixelBounds().min.y, 10]);
    vi.useRealTimers();
  },
);

test('where a slide has no tiles yet, one sees its small picture, enlarged', () => {
  // One plain colour, so that enlarging it cannot blend in another.
  const smallPicture = new OffscreenCanvas(3, 1);
  const context = smallPicture.getContext('2d')!;
  context.fillStyle = 'blue';
  context.fillRect(0, 0, 3, 1);
  const { layer, container, addTiles, pixelAt } = open({
    size: [768, 256],
    layer: { docType: 'presentation', smallPictureOf: () => smallPicture },
  });
  addTiles();
  container.drawSections();
  const tiles = layer.tileStore.tiles as Map<string, unknown>;
  // The slide is three tiles wide. Without the third, 600 falls in the gap, while 300 is still
  // column 44 of the second.
  tiles.delete('512:0:10:0');
  container.drawSections();
  expect([300, 600].map((x) => pixelAt(x, 100))).toEqual([
    [300 - 256, 100, 10],
    [0, 0, 255],
  ]);
});

test('frozen rows and columns stay while the rest scrolls, and a tile across their edge is shared', () => {
  const { map, container, addTiles, pixelAt } = open({ panes: frozenPanes });
  addTiles();
  map.panBy([1000, 2000]);
  container.drawSections();
  const places: [canvas: [number, number], document: [number, number]][] = [
    [
      [299, 199],
      [299, 199],
    ],
    [
      [300, 199],
      [1300, 199],
    ],
    [
      [299, 200],
      [299, 2200],
    ],
    [
      [300, 200],
      [1300, 2200],
    ],
  ];
  // The four pixels meet at the corner of the split. The one at 300, 200 shows 1300, 2200, which
  // is 20, 152 in its tile.
  for (const [canvas, [x, y]] of places) expect(pixelAt(...canvas)).toEqual([x % 256, y % 256, 10]);
});

test('a sheet that runs from right to left is drawn mirrored', () => {
  const { container, addTiles, pixelAt } = open({
    panes: frozenPanes,
    layer: { isSheetRTL: () => true },
  });
  addTiles();
  container.drawSections();
  // On a canvas 900 wide, column 0 is at 899 and column 10 at 889; rows stay as they are.
  expect([pixelAt(899, 0), pixelAt(889, 20)]).toEqual([
    [0, 0, 10],
    [10, 20, 10],
  ]);
});
