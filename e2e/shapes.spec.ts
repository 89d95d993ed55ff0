/*
 * Drags shapes and checks which commands reach the core and where the frame ends up. In the first
 * test the core pushes the selection and its picture as messages; the other two open slides with
 * shapes in them. The second lets two users pull at the same shape, and the third goes from shape
 * to shape by keyboard.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './editor';

const info = { id: 's1', isDraggable: true, isResizable: true, isRotatable: true };

test('one selects a shape, drags it, and clicks it still', async ({ editor }) => {
  const { core, page } = editor;
  await editor.open('The lighthouse.txt');
  await core.push('cursorvisible: false');
  // The size of 3000 by 1500 shows as 200 by 100 pixels below, so 15 units make a pixel.
  await core.push(`graphicselection: 3000, 3000, 3000, 1500, 0, ${JSON.stringify(info)}`);
  const frame = page.locator('.shape-frame');
  await expect(frame).toBeVisible();
  await core.receives(/^rendershapeselection /);
  const square = '<rect width="200" height="100" fill="#2b7a4b"/>';
  await core.push(
    `shapeselectioncontent: <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100">${square}</svg>`,
  );

  const { x, y, width, height } = (await frame.boundingBox())!;
  expect([width, height]).toEqual([200, 100]);
  await page.mouse.move(x + 50, y + 50);
  await page.mouse.down();
  await page.mouse.move(x + 70, y + 90);
  await expect(page.locator('.control-buttons-disabled > svg:not([visibility]) rect')).toBeVisible();
  await page.mouse.up();
  // The pointer went 20 pixels right and 40 down: 3000 + 20 * 15 = 3300 and 3000 + 40 * 15 = 3600.
  await core.receives(/TransformDialog {2}.*"TransformPosX".*"value":3300.*"value":3600/);
  // A pointer that rests may have told where it was; the press was the shape's.
  expect(await core.received('mouse type=button')).toEqual([]);

  // The point is in the frame at its old place and also when that is 20 by 40 pixels further on. A
  // press without a move goes to the core as a mouse message, unlike the drag.
  await page.mouse.click(x + 80, y + 95);
  await core.receives(/^mouse type=buttonup /);
  await core.push('graphicselection: EMPTY');
  await expect(frame).toHaveCount(0);
});

test('a drag that leaves the window ends, and one that another user is faster than moves nothing', async ({
  editor,
}) => {
  const { core, page } = editor;
  const slide = {
    shapes: [{ kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' }],
  };
  await core.writeFile('Shape.slides', JSON.stringify({ slides: [slide] }));
  await editor.open('Shape.slides');
  const other = await editor.invite();
  await other.open('Shape.slides');
  /** Selects the shape and tells where the pointer is now. */
  const select = async (user: Page): Promise<{ x: number; y: number }> => {
    // The middle of the shape is at 4500, 3750, which is 300, 250 in pixels of 15 units. The
    // corner of the map is added to get from the map to the page.
    const place = await user.evaluate(() => {
      const map = mivo.Map.THIS!;
      const { x, y } = map.latLngToContainerPoint(map.unproject([300, 250]));
      const corner = map.getContainer().getBoundingClientRect();
      return { x: corner.x + x, y: corner.y + y };
    });
    await user.mouse.click(place.x, place.y);
    await expect(user.locator('.shape-frame')).toHaveCount(1);
    return place;
  };

  const { x, y } = await select(page);
  await page.mouse.move(x, y);
  await page.mouse.down();
  // The button stays down while the other user moves the shape.
  await page.mouse.move(x + 30, y + 30);
  // What comes right after one's own click may come of that.
  await page.waitForFunction(() => mivo.Map.THIS!.isNewsOfOthers);
  const there = await select(other.page);
  await other.page.mouse.down();
  await other.page.mouse.move(there.x + 100, there.y);
  await other.page.mouse.up();
  const moves = /TransformDialog/;
  await core.receives(moves);
  // The frame is 200 pixels wide with x in its middle, so a move by 100 to the right brings its
  // left edge to x.
  const frame = page.locator('.shape-frame');
  // It is now where the other user has put it.
  await expect.poll(async () => (await frame.boundingBox())?.x).toBe(x);
  await page.bringToFront();
  await editor.sees('What you clicked has moved, so nothing has changed.');
  await page.mouse.move(x + 60, y + 60);
  await page.mouse.up();

  await page.mouse.move(x + 150, y);
  await page.mouse.down();
  await page.mouse.move(x + 150, y - 10);
  await page.mouse.move(x + 150, -20);
  await page.mouse.up();
  await core.receives(moves, 2);
  // One command is the other user's, the other comes from the drag that left the window. The
  // overtaken drag would have made a third.
  expect((await core.received('vyn .vyn:TransformDialog')).length).toBe(2);
});

test('a shape that one selects by keyboard comes into sight', async ({ core, editor, page }) => {
  const shapes = [500, 11_000].map((x) => ({ kind: 'rectangle', x, y: x / 2, width: 2000, height: 1000 }));
  await core.writeFile('Far apart.slides', JSON.stringify({ slides: [{ shapes }] }));
  await editor.open('Far apart.slides');
  const scrolled = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.x);
  await page.evaluate(() => void mivo.Map.THIS!.setZoom(16));
  await page.evaluate(() => mivo.Map.THIS!.fire('scrollto', { x: 0, y: 0 }));
  // The view has to start at the left edge, so that it is the Tab key that brings it past 1000.
  await expect.poll(scrolled).toBe(0);
  await editor.press('Tab');
  await expect(page.locator('.shape-frame')).toHaveCount(1);
  await editor.press('Tab');
  await expect.poll(scrolled).toBeGreaterThan(1000);
});
