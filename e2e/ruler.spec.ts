/*
 * Drags margins, indents and tab stops on the ruler with mouse and finger, and checks the outcome
 * in the messages the core received, in where the markers stand, or in the saved file. The tests
 * write List.text before opening it, so they know its paragraphs. Positions are measured once and
 * the pointer then goes by bare coordinates, so the ruler must not shift between measuring and
 * pressing.
 */
import { tablet } from './devices';
import { expect, test } from './editor';
import { Fingers } from './fingers';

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

  // Pressed 18 pixels down instead of 10, the left end of the strip yields the indent of the
  // paragraph and not a tab stop.
  await drag(x, 40, 18);
  await core.receives(/ParagraphChangeState {"LeftParaIndent"/);

  // Released far below, over the document.
  await page.mouse.move(x + width + 30, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + width - 20, y + 300, { steps: 3 });
  await page.mouse.up();
  await core.receives(/RulerChangeState {"Margin2"/);
  // Looked at only after the margin change has arrived, so a press that leaked into the document
  // would already be among the messages.
  expect((await core.received()).filter(({ text }) => text.startsWith('mouse type=button'))).toEqual([]);

  await editor.press('Control+s');
  // Saving takes a while after the key, so reading, parsing and comparing are repeated until the
  // file is complete.
  await expect(async () => {
    const { margins, paragraphs } = JSON.parse(await core.readFile('List.text'));
    // 96 pixels to 1440 twips, unless the page is zoomed to fit.
    expect(margins.right).toBeGreaterThan(1440 + 400);
    // One pixel is 15 twips without zoom: the margin, dragged 50 pixels inwards, grows by about
    // 750, and the indent of 40 pixels is about 600. The lower bounds leave room for a zoomed
    // page.
    expect(paragraphs[0].tabs).toHaveLength(1);
    expect(paragraphs[0].indent).toBeGreaterThan(300);
  }).toPass();
});

test('what is dragged while the document is away goes back to its place', async ({ editor }) => {
  const { page, core } = editor;
  await core.writeFile('List.text', '{"paragraphs":[{"text":"Flour"},{"text":"Sugar"}]}');
  await editor.open('List.text');
  await editor.press('Control+End');
  const marker = page.locator('#qo-pstart-marker');
  const { x, y } = (await marker.boundingBox())!;
  await page.mouse.move(x + 7, y + 6);
  await page.mouse.down();
  await page.mouse.move(x + 30, y + 6);
  // The connection breaks in mid-drag, so the last move and the release happen without it.
  await core.dropConnections();
  await page.mouse.move(x + 67, y + 6);
  await page.mouse.up();
  await editor.isReady();
  await expect.poll(async () => (await marker.boundingBox())!.x).toBeCloseTo(x, 0);
  expect(await core.received('vyn .vyn:ParagraphChangeState')).toEqual([]);
});

test('a drag goes on outside the frame that the editor stands in, and in an interface from right to left', async ({
  page,
  core,
}) => {
  await core.writeFile('List.text', '{"paragraphs":[{"text":"Flour\\t500 g"}]}');
  // Loading this address first gives the page written next the same origin as the frame in it.
  await page.goto(core.address);
  await page.setContent(
    `<iframe src="${core.address}open/List.text" style="position: fixed; inset: 100px 100px 0 0; width: 1000px; height: 500px">`,
  );
  const frame = page.frameLocator('iframe');
  const marker = frame.locator('#qo-pend-marker');
  await marker.hover();
  await frame.locator('html').evaluate((html: HTMLElement) => (html.dir = 'rtl'));
  const strip = (await frame.locator('.mivo-ruler-tabstopcontainer').boundingBox())!;
  const { x, y } = (await marker.boundingBox())!;
  expect(x + 7).toBeCloseTo(strip.x + strip.width, 0);
  await page.mouse.move(x + 7, y + 6);
  await page.mouse.down();
  await page.mouse.move(x - 50, y + 20);
  // The frame begins 100 pixels from the top, so a height of 20 is outside it. From x + 7 to x -
  // 93 the pointer goes 100 pixels to the left, and the marker must have followed by as much
  // before the button is released.
  await page.mouse.move(x - 93, 20, { steps: 3 });
  expect((await marker.boundingBox())!.x).toBeCloseTo(x - 100, 0);
  await page.mouse.up();
  await core.receives(/ParagraphChangeState {"RightParaIndent"/);
});

test.describe('on a tablet', () => {
  test.use(tablet);

  test('a finger inserts a tab stop, moves it and deletes it', async ({ editor }) => {
    const { page, core } = editor;
    await core.writeFile('List.text', '{"paragraphs":[{"text":"Flour\\t500 g"}]}');
    await editor.open('List.text');
    const fingers = new Fingers(await page.context().newCDPSession(page));
    const strip = page.locator('.mivo-ruler-tabstopcontainer');
    const markers = strip.locator('.mivo-ruler-tabstop-left');
    const { x, y } = (await strip.boundingBox())!;
    // A long press does both jobs: at 150, where nothing stands, it inserts a tab stop, and at
    // 250, where the drag has left one, it deletes it.
    const press = async (at: number): Promise<void> => {
      await fingers.touch([[x + at, y + 10]]);
      await page.waitForTimeout(700);
      await fingers.touch([]);
    };

    await press(150);
    await expect(markers).toHaveCount(1);
    await fingers.touch([[x + 150, y + 10]]);
    // Fingers do not keep to so narrow a strip.
    await fingers.move([[x + 180, y + 40]]);
    await fingers.move([[x + 250, y + 40]]);
    await fingers.touch([]);
    await core.receives(/ChangeTabStop {"Index":{"type":"int32","value":0}/);
    await press(250);
    await expect(markers).toHaveCount(0);
  });
});
