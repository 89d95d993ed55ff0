/*
 * Pulls at the handles of a selected shape, by mouse and by finger, and checks where the shape
 * stands afterwards. selectShape writes a slide with one rectangle, opens it and selects it by the
 * click or touch that its caller hands over. The places in the tests are in the document's units;
 * locate turns them into pixels of the page, and standsAt reads the area back from the page's own
 * selection.
 */
import type { Page } from '@playwright/test';
import { phone } from './devices';
import { expect, test, type Editor } from './editor';
import { Fingers, type Place } from './fingers';
import { drag, locate } from './slide-places';

const box = { kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' };

/** Opens a slide with one shape, and selects it. */
async function selectShape(editor: Editor, click: (place: Place) => Promise<void>): Promise<void> {
  const { core, page } = editor;
  await core.writeFile('Shape.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.open('Shape.slides');
  // The middle of the box: 3000 + 3000 / 2 and 3000 + 1500 / 2.
  await click(await locate(page, [4500, 3750]));
  await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
}

/** Waits until the handles are around this area, in twips. On a phone, a pixel is some of them. */
async function standsAt(page: Page, expected: number[], tolerance = 1): Promise<void> {
  const read = (): Promise<number[]> =>
    page.evaluate(() => {
      const layer = mivo.Map.THIS!.docLayer!;
      const start = layer.latLngToTwips(layer.graphicSelection.bounds.getNorthWest());
      const end = layer.latLngToTwips(layer.graphicSelection.bounds.getSouthEast());
      return [start.x, start.y, end.x - start.x, end.y - start.y];
    });
  await expect(async () => {
    const area = await read();
    const misses = area.map((value, index) => Math.abs(value - expected[index]!));
    // The worst of the four numbers decides, and it has to be below the tolerance: with 1, being
    // half a unit off passes and a whole unit does not.
    expect(Math.max(...misses), String(area)).toBeLessThan(tolerance);
  }).toPass();
}

test.describe('with a mouse', () => {
  test.beforeEach(({ editor }) => selectShape(editor, (place) => editor.page.mouse.click(...place)));

  test('a corner resizes the shape, with Shift it keeps the proportions, and outside the window it is let go', async ({
    editor: { page, core },
  }) => {
    await drag(page, [6000, 4500], [6900, 4950]);
    await standsAt(page, [3000, 3000, 3900, 1950]);
    await page.keyboard.down('Shift');
    await drag(page, [6900, 4950], [10_800, 6900]);
    await page.keyboard.up('Shift');
    await standsAt(page, [3000, 3000, 7800, 3900]);
    // The upper handle is in the middle, at 3000 + 7800 / 2 = 6900, and is let go far above the
    // window. This is the third drag, so a third message is due, and coming back with the pointer
    // must not add a fourth.
    await drag(page, [6900, 3000], [6900, 0], [6900, -9000]);
    await core.receives(/MoveShapeHandle/, 3);
    await page.mouse.move(...(await locate(page, [6900, 3000])));
    expect(await core.received('vyn .vyn:MoveShapeHandle')).toHaveLength(3);
  });

  test('the handle above the shape turns it', async ({ editor: { page, core } }) => {
    await drag(page, [4500, 2700], [5550, 2700], [5550, 3750]);
    await core.receives(/TransformDialog {2}.*"TransformRotationDeltaAngle":{"type":"long","value":27000}/);
    // A quarter turn around the middle at 4500, 3750 swaps width and height: the left is 4500 -
    // 750 = 3750 and the top 3750 - 1500 = 2250.
    await standsAt(page, [3750, 2250, 1500, 3000]);
  });

  test('a drag ends when the selection changes under it, and one goes on clicking', async ({
    editor: { page, core },
  }) => {
    await page.mouse.move(...(await locate(page, [6000, 4500])));
    await page.mouse.down();
    await page.mouse.move(...(await locate(page, [7500, 5250])));
    await core.push('graphicselection: EMPTY');
    await expect(page.locator('.drag-transform-marker')).toHaveCount(0);
    await page.mouse.move(...(await locate(page, [7500, 6000])));
    await page.mouse.up();
    // From here on only the click counts: it has to come as a plain mouse message, without a
    // command left over from the drag.
    await core.forgetReceived();
    await page.mouse.click(...(await locate(page, [4500, 3750])));
    await core.receives(/^mouse type=buttonup /);
    expect(await core.received('vyn ')).toEqual([]);
  });
});

for (const [device, options] of [
  ['a phone', phone],
  ['the touch screen of a laptop', { hasTouch: true }],
] as const)
  test.describe(`on ${device}`, () => {
    test.use(options);

    test('a finger need not hit a handle exactly, and neither the handle nor the shape jumps', async ({
      editor,
    }) => {
      const { page } = editor;
      const fingers = new Fingers(await page.context().newCDPSession(page));
      await selectShape(editor, async (place) => {
        await fingers.touch([place], 100);
        await fingers.touch([], 40);
      });
      const [x, y] = await locate(page, [6000, 4500]);
      const [endX, endY] = await locate(page, [9000, 6000]);
      const drag = async ([x, y]: Place, [endX, endY]: Place): Promise<void> => {
        await fingers.touch([[x, y]]);
        for (let step = 1; step <= 10; step += 1)
          await fingers.move([[x + ((endX - x) * step) / 10, y + ((endY - y) * step) / 10]], 16);
        await fingers.touch([]);
      };
      // Finger and target are both nine pixels off, so the corner itself goes to 9000, 6000 and
      // the shape is 6000 by 3000. If the handle jumped to the finger, the nine pixels would be
      // added.
      await drag([x + 9, y + 9], [endX + 9, endY + 9]);
      await standsAt(page, [3000, 3000, 6000, 3000], 60);
      // This takes the shape by its middle, 3000 + 6000 / 2 and 3000 + 3000 / 2, and moves it down
      // by 1500.
      await drag(await locate(page, [6000, 4500]), await locate(page, [6000, 6000]));
      await standsAt(page, [3000, 4500, 6000, 3000], 60);
    });
  });
