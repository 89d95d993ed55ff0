import type { Page } from '@playwright/test';

interface PagePoint {
  x: number;
  y: number;
}

/** The middle of a cell on the page, from where the sheet's own geometry has it. */
export function findCell(page: Page, column: number, row: number): Promise<PagePoint> {
  return page.evaluate(
    ([column, row]) => {
      const map = mivo.Map.THIS!;
      const { min, max } = map.docLayer!.sheetGeometry!.getCellRect(column!, row!);
      const { left, top } = map.getContainer().getBoundingClientRect();
      const view = map.getPixelBoundsCore().min;
      return {
        x: left + ((min.x + max.x) / 2 - view.x) / app.dpiScale,
        y: top + ((min.y + max.y) / 2 - view.y) / app.dpiScale,
      };
    },
    [column, row],
  );
}

/** What the cell with the cursor holds, or will hold. */
export function readFormula(page: Page): Promise<string | undefined> {
  return page.evaluate(() => mivo.Map.THIS!.docLayer!.sheets!.lastFormula);
}

/** What one drags to fill other cells, as soon as it is at the corner of this one. */
export async function findFillCorner(page: Page, column: number, row: number): Promise<PagePoint> {
  const cell = await findCell(page, column, row);
  const corner = await page.waitForFunction(({ x, y }) => {
    const { myTopLeft, size } = app.sectionContainer!.getSectionWithName('auto fill marker')!;
    const { left, top } = document.getElementById('document-canvas')!.getBoundingClientRect();
    const middle = {
      x: left + (myTopLeft[0] + size[0] / 2) / app.dpiScale,
      y: top + (myTopLeft[1] + size[1] / 2) / app.dpiScale,
    };
    // A finger finds it below the cell's middle.
    const isThere = Math.abs(middle.y - y) < 16 && middle.x > x - 4 && middle.x < x + 80;
    return isThere && middle;
  }, cell);
  return (await corner.jsonValue()) as PagePoint;
}

export async function drag(page: Page, from: PagePoint, to: PagePoint): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 4 });
  await page.mouse.up();
}
