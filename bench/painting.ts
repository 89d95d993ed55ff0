import { median, type Benchmark } from './benchmark';

const runs = 101;
/** The page is then wider than the view, so that tiles are all there is. */
const zoom = 15;

/** Draws the canvas of a large display over and over, and beside that nothing but its tiles. */
export const painting: Benchmark = async ({ browser, documentAddress }) => {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.goto(documentAddress);
  await page.waitForFunction(() => mivo?.Map.THIS?.initComplete);
  await page.evaluate((zoom) => mivo.Map.THIS!.setZoom(zoom), zoom);
  await page.waitForFunction(() => {
    const painter = mivo.Map.THIS!.getTileSectionMgr();
    return painter?._tilesSection?.haveAllTilesInView();
  });

  const durationsMs = await page.evaluate((runs) => {
    const map = mivo.Map.THIS!;
    const painter = map.getTileSectionMgr()!;
    const container = painter._sectionContainer;
    const context = container.getContext();
    // People have no mirror of the sections in their page.
    container.testing = false;
    const { min, max } = map.getPixelBoundsCore();
    const tiles = [...painter._layer._tiles.values()].filter(
      ({ coords: { x, y } }) => x + 256 > min.x && x < max.x && y + 256 > min.y && y < max.y,
    );
    const center = map.getCenter();
    const draws: ((run: number) => void)[] = [
      () => container.drawSections(),
      () => {
        context.resetTransform();
        context.fillRect(0, 0, container.canvas.width, container.canvas.height);
        for (const { coords, el } of tiles)
          context.drawImage(el as ImageBitmap, coords.x - min.x, coords.y - min.y);
      },
      // It comes last, since the view then stays in the zoom.
      (run) => painter.zoomStep(map.getZoom() - (2 * run) / runs, center),
    ];
    return draws.map((draw) =>
      Array.from({ length: runs }, (_, run) => {
        const beginMs = performance.now();
        draw(run);
        // Only reading a pixel back makes the browser really draw.
        context.getImageData(0, 0, 1, 1);
        return performance.now() - beginMs;
      }),
    );
  }, runs);
  await page.close();

  const [redraw, bareLoop, zoomFrame] = durationsMs.map(median);
  const besides = { name: 'a bare loop that draws the same tiles', value: bareLoop! };
  return [
    { name: 'Canvas of 1920 × 1080 drawn anew', value: redraw!, unit: 'ms', besides },
    { name: 'The same for a frame of a zoom', value: zoomFrame!, unit: 'ms', besides },
  ];
};
