import { median, openDocument, type Benchmark } from './benchmark';

const runs = 200;

/** Draws the headers of a sheet on a large display anew, and beside that nothing but their texts. */
export const sheetHeaders: Benchmark = async ({ browser, documentAddress }) => {
  const address = new URL('A year at home.sheet', documentAddress).href;
  const page = await openDocument(browser, address, { viewport: { width: 1920, height: 1080 } });
  const [durationsMs, textDurationsMs] = await page.evaluate((runs) => {
    const container = mivo.Map.THIS!.painter!.sections;
    const context = container.getContext();
    const headers = (['column header', 'row header'] as const).map((name) =>
      container.getSectionWithName(name)!,
    );
    const drawHeaders = (): void => {
      for (const header of headers) {
        // They find out anew what is in view, as after each scroll.
        header.onResize();
        container.setPenPosition(header);
        header.onDraw();
      }
    };
    const drawTexts = (): void => {
      for (const header of headers) {
        container.setPenPosition(header);
        context.fillStyle = 'black';
        header.headerInfo.forEachElement(({ index, pos }) => {
          context.fillText(String(index), header.isColumn ? pos : 24, header.isColumn ? 10 : pos);
        });
      }
    };
    const durations: [ours: number[], texts: number[]] = [[], []];
    for (let run = 0; run < runs; run += 1)
      // In turns, since the machine may have other things to do for a while.
      for (const [i, draw] of [drawHeaders, drawTexts].entries()) {
        const beginMs = performance.now();
        // The page's clock is too coarse for one of these.
        for (let drawing = 0; drawing < 4; drawing += 1) {
          draw();
          // Only reading a pixel back makes the browser really draw.
          context.getImageData(0, 0, 1, 1);
        }
        durations[i]!.push((performance.now() - beginMs) / 4);
      }
    container.requestReDraw();
    return durations;
  }, runs);
  await page.close();
  return [
    {
      name: 'The headers of a sheet drawn anew, at 1920 × 1080',
      value: median(durationsMs.slice(runs / 4)),
      unit: 'ms',
      besides: { name: 'nothing but their texts', value: median(textDurationsMs.slice(runs / 4)) },
      mostTimes: 3,
    },
  ];
};
