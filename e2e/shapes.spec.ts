import { expect, test } from './editor';

const info = { id: 's1', isDraggable: true, isResizable: true, isRotatable: true };

test('one selects a shape, drags it, and clicks it still', async ({ editor }) => {
  const { core, page } = editor;
  await editor.open('The lighthouse.txt');
  await core.push('cursorvisible: false');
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
  await expect(frame.locator('rect')).toBeVisible();
  await page.mouse.up();
  await core.receives(/TransformDialog {2}.*"TransformPosX".*"value":3300.*"value":3600/);
  expect(await core.received('mouse ')).toEqual([]);

  await page.mouse.click(x + 80, y + 95);
  await core.receives(/^mouse type=buttonup /);
  await core.push('graphicselection: EMPTY');
  await expect(frame).toHaveCount(0);
});
