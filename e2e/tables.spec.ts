/*
 * Changes tables with mouse, keys and fingers, and reads the result from the saved file or from
 * the messages that the core received. Most tests start from openTable, which writes the document,
 * puts the caret into the table and waits for the markers around it, as these exist only while one
 * writes there. The messages also tell how a gesture was understood: a dragged border must not
 * arrive as a mouse click, nor a click above the table as a selection.
 */
import { expect, test, type Editor } from './editor';
import { Fingers, type Place } from './fingers';

const name = 'Team meeting, 12 March.text';

/** With the caret in the table; gives the middles of its markers. */
async function openTable(editor: Editor, linesAbove: string[] = []) {
  const { page, core } = editor;
  // Written before the document is opened. Four cells in two columns make two rows, and the first
  // cell alone begins the table.
  await core.writeFile(
    name,
    JSON.stringify({
      paragraphs: [
        ...linesAbove.map((text) => ({ text })),
        ...['a', 'b', 'c', 'd'].map((text, index) => ({
          columns: 2,
          begins: index === 0 ? 'table' : 'cell',
          text,
        })),
      ],
    }),
  );
  await editor.open(name);
  // With two lines above, two presses lead from the first line into the table. With none, the
  // caret starts in the table already, and one press keeps it there.
  for (let line = 0; line < Math.max(1, linesAbove.length); line += 1) await editor.press('ArrowDown');
  const middleOf = async (kind: string, index: number): Promise<Place> => {
    const marker = page.locator(`.table-${kind}`).nth(index);
    // The box is null for a marker that is not displayed, and taking it apart then throws. Inside
    // toPass, that simply leads to another try.
    const { x, y, width, height } = (await marker.boundingBox())!;
    return [x + width / 2, y + height / 2];
  };
  // One for each of the two columns and two rows.
  await expect(page.locator('.table-select-marker')).toHaveCount(4);
  return { page, core, middleOf };
}

test('a border that is dragged stays where the mouse leaves it, and is saved there', async ({ editor }) => {
  const { page, core, middleOf } = await openTable(editor);
  const [x, y] = await middleOf('column-resize-marker', 1);
  await page.mouse.move(x, y);
  await page.mouse.down();
  // The 5 pixels downwards must not matter, since a border between columns moves sideways.
  await page.mouse.move(x - 100, y + 5);
  await page.mouse.up();
  // The core's answer puts other markers there.
  await expect(async () =>
    expect((await middleOf('column-resize-marker', 1))[0]).toBeCloseTo(x - 100, 0),
  ).toPass();
  // The drag was taken by the marker, so the core heard of no button pressed in the text.
  expect(await core.received('mouse type=button')).toEqual([]);
  await editor.press('Control+s');
  // The two widths add up to 9360. From equal columns of 4680, the 100 pixels have taken 1500 from
  // the one and given them to the other, which is 15 for each pixel.
  await expect.poll(() => core.readFile(name)).toMatch(/"cellWidth":3180.*"cellWidth":6180/s);
});

for (const zoom of [10, 8])
  test(`a click on the lines above a table puts the caret there, at zoom level ${zoom}`, async ({
    editor,
  }) => {
    const { page, core } = await openTable(editor, ['First', 'Above']);
    await page.evaluate((level) => mivo.Map.THIS!.setZoom(level), zoom);
    const markers = page.locator('.table-select-marker');
    // Gives the table's upper left corner in pixels of the page: the first border of columns and
    // rows in document units, turned into a point of the map's container and moved by where the
    // container is. It is computed anew in each round, as typing may have moved the view.
    const findCorner = () =>
      page.evaluate(() => {
        const map = mivo.Map.THIS!;
        const { columns, rows } = map.docLayer!.tableSelection.table!;
        const [x, y] = [columns!, rows!].map(({ offset, positions }) => offset + positions[0]!);
        const { left, top } = map.getContainer().getBoundingClientRect();
        const corner = map.latLngToContainerPoint(map.docLayer!.twipsToLatLng({ x, y } as never));
        return { x: left + corner.x, y: top + corner.y };
      });
    // Three pixels above the table is the line "Above". The line "First" is 34 pixels up at level
    // 10 and 34 / 1.44, about 24, at level 8, as each level is a factor of 1.2.
    for (const [above, end] of [
      [3, ' all'],
      [34 * 1.2 ** (zoom - 10), ' of'],
    ] as const) {
      // The markers are there while one writes in the table.
      await expect(async () => {
        // After the first round the caret is in the line above, so it has to go down into the
        // table again.
        await editor.press('ArrowDown');
        await editor.isAtRest();
        await expect(markers).toHaveCount(4, { timeout: 500 });
      }).toPass();
      const { x, y } = await findCorner();
      await page.mouse.click(x + 5, y - above);
      await editor.isAtRest();
      await editor.press('End');
      await editor.type(end);
      await editor.isAtRest();
    }
    await editor.press('Control+S');
    await expect.poll(() => core.readFile(name)).toMatch(/"First of".*"Above all"/s);
    // A marker that had caught the click would have sent this to select its column or row.
    expect(await core.received('selecttext')).toEqual([]);
  });

test('a table on a slide is written from cell to cell, gets rows from the menu, and goes as a whole', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Talk.slides', JSON.stringify({ slides: [{ shapes: [] }] }));
  await editor.open('Talk.slides');
  await editor.click('Insert table');
  await page.getByRole('gridcell', { name: '2 x 1 table' }).click();
  await page.locator('.blinking-cursor').waitFor();
  for (const key of ['a', 'Tab', 'b']) await editor.press(key);
  const choose = async (...names: string[]): Promise<void> => {
    // Several items can bear the same name, such as an entry of a submenu and a menu of the bar;
    // the last one in the page is taken.
    for (const name of names) await page.getByRole('menuitem', { name, exact: true }).last().click();
  };
  await choose('Table', 'Insert', 'Insert Row Above');
  // No click comes between, so the caret has to be in the new row already. Only then does "c"
  // stand in a cell of its own before "a".
  await editor.press('c');
  await editor.press('Control+s');
  await expect.poll(() => core.readFile('Talk.slides')).toMatch(/"c".*"a".*"b"/s);
  await choose('Table', 'Delete', 'Delete Table');
  await page.locator('.blinking-cursor').waitFor({ state: 'hidden' });
  await editor.press('Control+s');
  await expect.poll(() => core.readFile('Talk.slides')).not.toContain('"a"');
});

test.describe('on a tablet', () => {
  test.use({ viewport: { width: 1000, height: 780 }, isMobile: true, hasTouch: true });

  test('fingers select columns and drag borders', async ({ editor }) => {
    const { page, core, middleOf } = await openTable(editor);
    const fingers = new Fingers(await page.context().newCDPSession(page));
    const [columnX, columnY] = await middleOf('select-marker--column', 1);
    // Right below its line, a finger means the text.
    await fingers.touch([[columnX, columnY + 28]]);
    // No fingers left on the screen means that the finger is lifted.
    await fingers.touch([]);
    await core.receives(/^mouse type=buttonup/);
    // From here on, the list shows what the marker and the border cause, without the tap into the
    // text before.
    await core.forgetReceived();
    // One touches the line, which is right below the table's edge.
    await fingers.touch([[columnX, columnY + 20]]);
    await fingers.touch([]);
    await core.receives(/^selecttext type=end/);

    const [x, y] = await middleOf('row-resize-marker', 0);
    await fingers.touch([[x, y]]);
    // The finger goes in several steps, as a real one does, and ends 60 pixels further down.
    for (const way of [10, 30, 60]) await fingers.move([[x, y + way]]);
    await fingers.touch([]);
    await core.receives(/^vyn \.vyn:TableChangeCurrentBorderPosition .*row-middle/);
    expect(await core.received('mouse type=button')).toEqual([]);
  });
});
