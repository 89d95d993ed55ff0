/*
 * Measures the cell cursor on the largest sheet in two ways: the work per display frame while an
 * arrow key is held, and the script time from a cursor message to the finished drawing. The held
 * rounds come first, and the trace of each is handed on to move bare tiles for comparison. Only
 * then are the message handler and the drawing wrapped with marks, and single key presses traced
 * on the same page.
 */
import type { Page } from '@playwright/test';
import { median, openDocument, type Benchmark } from './benchmark';
import { moveBareTiles, watchTiles } from './bare-tiles';
import { compareFrames, workOfFrames } from './frames';
import { traceMainThread, type Moment } from './trace';

const moveCount = 40;
const pauseMs = 60;
/** A key that is held, as keyboards repeat it. */
const repeatMs = 33;
/**
 * 150 repeats, 33 ms apart, hold the key for about five seconds in each round.
 */
const heldCount = 150;
const heldRounds = 3;

/** Holds an arrow key until far below the view, and then moves the cell cursor about there. */
export const sheetCursor: Benchmark = async ({ browser, largeSheetAddress }) => {
  const options = { viewport: { width: 1920, height: 1080 } };
  const page = await openDocument(browser, largeSheetAddress, options);
  await page.evaluate(() => {
    mivo.Map.THIS!.painter!.sections.testing = false;
  });
  await watchTiles(page);
  const held: number[][] = [];
  const bareHeld: number[][] = [];
  for (let round = 0; round < heldRounds; round += 1) {
    const moments = await traceMainThread(browser, page, () => holdArrow(page));
    held.push(workOfFrames(moments));
    bareHeld.push(await moveBareTiles(browser, page, moments, options));
  }
  // Only now, since marks take time themselves.
  await markSteps(page);
  const moved = await traceMainThread(browser, page, async () => {
    for (let i = 0; i < moveCount; i += 1) {
      // Up and right in turns, so that each press leads to another cell and the cursor wanders off
      // diagonally.
      await page.keyboard.press(i % 2 === 0 ? 'ArrowUp' : 'ArrowRight');
      await page.waitForTimeout(pauseMs);
    }
  });
  await page.close();
  return [
    {
      name: 'Script time from the message with the new cell to the canvas with the cell cursor there',
      value: median(findMs(moved, 'told', 'drawn')),
      unit: 'ms',
      besides: { name: 'drawing the canvas anew alone', value: median(findMs(moved, 'draw', 'drawn')) },
      mostTimes: 2.5,
    },
    compareFrames('What 99 of 100 display frames need while an arrow key is held', 0.99, held, bareHeld, 3),
  ];
};

async function markSteps(page: Page): Promise<void> {
  await page.evaluate(() => {
    const layer = mivo.Map.THIS!.docLayer!;
    const container = mivo.Map.THIS!.painter!.sections;
    const { cursor } = layer.sheets!.cells;
    const { onMessage: handle } = cursor;
    const { drawSections } = container;
    cursor.onMessage = (message) => {
      performance.mark('told');
      // The original handler was taken off its object, so it needs the cursor handed back as its
      // 'this'; the same holds for the drawing below.
      handle.call(cursor, message);
    };
    container.drawSections = (...frame) => {
      performance.mark('draw');
      drawSections.apply(container, frame);
      performance.mark('drawn');
    };
  });
}

/** In the page itself, since commands from outside come too slowly. */
async function holdArrow(page: Page): Promise<void> {
  await page.evaluate(
    async ({ heldCount, repeatMs }) => {
      const key = {
        key: 'ArrowDown',
        code: 'ArrowDown',
        keyCode: 40,
        which: 40,
        bubbles: true,
        cancelable: true,
      };
      const target = document.activeElement!;
      for (let i = 0; i < heldCount; i += 1) {
        performance.mark('key');
        // As with a real keyboard, only the first event is a fresh press and the others are marked
        // as repeats.
        target.dispatchEvent(new KeyboardEvent('keydown', { ...key, repeat: i > 0 }));
        await new Promise((resolve) => setTimeout(resolve, repeatMs));
      }
      target.dispatchEvent(new KeyboardEvent('keyup', key));
      // Leaves time for the last steps to be drawn while the trace still runs.
      await new Promise((resolve) => setTimeout(resolve, 300));
    },
    { heldCount, repeatMs },
  );
}

/** The cursor is on the canvas with the first drawing after its message. */
function findMs(moments: readonly Moment[], begin: string, end: string): number[] {
  return moments.flatMap((moment, i) => {
    // Pairs each beginning with the first end after it and drops one that has none. With script
    // times of 100 for 'told', 103 for 'draw' and 105 for 'drawn', the whole way takes 5 ms and
    // the drawing alone 2 ms. Two messages before one drawing both count up to that drawing.
    const last = moment.name === begin ? moments.slice(i).find(({ name }) => name === end) : undefined;
    return last ? [last.scriptMs - moment.scriptMs] : [];
  });
}
