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
    const durationsMs: number[][] = [[], [], []];
    for (let run = 0; run < runs; run += 1)
      // In turns, since the machine may have other things to do for a while.
      for (const [i, draw] of [
        () => container.drawSections(),
        () => {
          context.resetTransform();
          context.fillRect(0, 0, container.canvas.width, container.canvas.height);
          for (const { coords, el } of tiles)
            context.drawImage(el as ImageBitmap, coords.x - min.x, coords.y - min.y);
        },
      ].entries()) {
        const beginMs = performance.now();
        draw();
        // Only reading a pixel back makes the browser really draw.
        context.getImageData(0, 0, 1, 1);
        durationsMs[i]!.push(performance.now() - beginMs);
      }
    // From here on the view stays in the zoom.
    for (let run = 0; run < runs; run += 1) {
      const beginMs = performance.now();
      painter.zoomStep(map.getZoom() - (2 * run) / runs, center);
      context.getImageData(0, 0, 1, 1);
      durationsMs[2]!.push(performance.now() - beginMs);
    }
    return durationsMs;
  }, runs);
  await page.close();

  const [redraw, bareLoop, zoomFrame] = durationsMs.map(median);
  return [
    {
      name: 'Canvas of 1920 × 1080 drawn anew',
      value: redraw!,
      unit: 'ms',
      besides: { name: 'a bare loop that draws the same tiles', value: bareLoop! },
    },
    {
      name: 'The same for a frame of a zoom',
      value: zoomFrame!,
      unit: 'ms',
      besides: { name: 'the time between two display frames', value: 1000 / 60 },
    },
  ];
};
