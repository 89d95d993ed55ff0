import { expect, test } from './editor';

test('margins, indents and tab stops are set on the ruler, and the document gets none of the presses', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('List.text', '{"paragraphs":[{"text":"Flour\\t500 g"}]}');
  await editor.open('List.text');
  const strip = page.locator('.mivo-ruler-tabstopcontainer');
  const { x, y, width } = (await strip.boundingBox())!;
  const drag = async (from: number, by: number, height = 10): Promise<void> => {
    await page.mouse.move(from, y + height);
    await page.mouse.down();
    await page.mouse.move(from + by, y + height);
    await page.mouse.up();
  };

  await page.mouse.click(x + 150, y + 12, { button: 'right' });
  await page.getByText('Insert tabstop').click();
  await expect(strip.locator('.mivo-ruler-tabstop-left')).toHaveCount(1);
  await drag(x + 150, 50);
  await core.receives(/ChangeTabStop {"Index":{"type":"int32","value":0}/);

  await drag(x, 40, 18);
  await core.receives(/ParagraphChangeState {"LeftParaIndent"/);

  // Released far below, over the document.
  await page.mouse.move(x + width + 30, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + width - 20, y + 300, { steps: 3 });
  await page.mouse.up();
  await core.receives(/RulerChangeState {"Margin2"/);
  expect((await core.received()).filter(({ text }) => text.startsWith('mouse type=button'))).toEqual([]);

  await editor.press('Control+s');
  await expect(async () => {
    const { margins, paragraphs } = JSON.parse(await core.readFile('List.text'));
    // 96 pixels to 1440 twips, unless the page is zoomed to fit.
    expect(margins.right).toBeGreaterThan(1440 + 400);
    expect(paragraphs[0].tabs).toHaveLength(1);
    expect(paragraphs[0].indent).toBeGreaterThan(300);
  }).toPass({ timeout: 10_000 });
});
