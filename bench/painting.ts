import { median, openDocument, type Benchmark, type BenchmarkRow, type BenchmarkTools } from './benchmark';

/** At a pixel ratio of 1. */
const usualRuns = 240;
/** The page is then wider than the view, so that tiles are all there is. */
const zoom = 15;

/** Draws the canvas of a large display over and over, and beside that nothing but its tiles. */
export const painting: Benchmark = async (tools) => [
  ...(await paintAt(1, tools)),
  ...(await paintAt(2, tools)),
];

async function paintAt(
  pixelRatio: number,
  { browser, longDocumentAddress }: BenchmarkTools,
): Promise<BenchmarkRow[]> {
  // Four times the pixels take four times as long.
  const runs = usualRuns / pixelRatio ** 2;
  const size = { width: 1920, height: 1080 };
  const page = await openDocument(browser, longDocumentAddress, {
    viewport: size,
    deviceScaleFactor: pixelRatio,
  });
  // Bars take some of the window's room.
  const room = (await page.locator('#document-canvas').boundingBox())!;
  await page.setViewportSize({ width: 2 * size.width - room.width, height: 2 * size.height - room.height });
  await page.evaluate((zoom) => mivo.Map.THIS!.setZoom(zoom), zoom);
  await page.waitForFunction((zoom) => {
    const map = mivo.Map.THIS!;
    return map.getZoom() === zoom && map.painter!.tilesSection!.haveAllTilesInView();
  }, zoom);

  const durationsMs = await page.evaluate((runs) => {
    const map = mivo.Map.THIS!;
    const painter = map.painter!;
    const container = painter.sections;
    const context = container.getContext();
    // People have no mirror of the sections in their page.
    container.testing = false;
    const { min, max } = map.getPixelBoundsCore();
    const tiles = [...painter.layer.tileStore.tiles.values()].filter(
      ({ coords: { x, y } }) => x + 256 > min.x && x < max.x && y + 256 > min.y && y < max.y,
    );
    const whole = { x: 0, y: 0, width: 256, height: 256 };
    const drawTiles = (): void => {
      const { origin, scale } = painter.paneFrames()[0]!;
      context.resetTransform();
      context.fillRect(0, 0, container.canvas.width, container.canvas.height);
      for (const tile of tiles) {
        const { coords } = tile;
        const left = Math.round((coords.x - origin.x) * scale);
        const top = Math.round((coords.y - origin.y) * scale);
        const width = Math.round((coords.x + 256 - origin.x) * scale) - left;
        const height = Math.round((coords.y + 256 - origin.y) * scale) - top;
        tile.draw(context, whole, left, top, width, height);
      }
    };
    const center = map.getCenter();
    const kinds = [
      // The page's clock is too coarse for one of these.
      { draw: () => container.drawSections(), drawings: 4, runs },
      // From here on the view stays in the zoom.
      { draw: () => painter.zoomStep(map.getZoom() + 0.5, center), drawings: 1, runs: runs / 4 },
    ];
    return kinds.map(({ draw, drawings, runs }) => {
      const durationsMs: [ours: number[], bare: number[]] = [[], []];
      for (let run = 0; run < runs; run += 1)
        // In turns, since the machine may have other things to do for a while.
        for (const [i, work] of [draw, drawTiles].entries()) {
          const beginMs = performance.now();
          for (let drawing = 0; drawing < drawings; drawing += 1) {
            work();
            // Only reading a pixel back makes the browser really draw.
            context.getImageData(0, 0, 1, 1);
          }
          durationsMs[i]!.push((performance.now() - beginMs) / drawings);
        }
      return durationsMs;
    });
  }, runs);
  await page.close();

  // Until then the browser compiles what runs often.
  const warmUpShare = 1 / 4;
  const [redraw, tiles, zoomFrame, scaledTiles] = durationsMs
    .flat()
    .map((kind) => median(kind.slice(kind.length * warmUpShare)));
  return [
    {
      name: `1920 × 1080 drawn anew, at a pixel ratio of ${pixelRatio}`,
      value: redraw!,
      unit: 'ms',
      besides: { name: 'a bare loop that draws the same tiles', value: tiles! },
      mostTimes: 1.3,
    },
    {
      name: 'The same for a frame of a zoom',
      value: zoomFrame!,
      unit: 'ms',
      besides: { name: 'a bare loop that draws the same tiles as large', value: scaledTiles! },
    },
  ];
}
