/*
 * Makes presentations and drawings as one or two people would, and compares the saved file with
 * what was done. The save helper presses the button, waits for the message and reduces the file to
 * one line of text per slide, so that the order of slides and of their texts can be compared at
 * once. Where two editors share a document, the second is invited and changes it while the first
 * goes on working. Positions are given in units of the document and turned into places on the
 * screen.
 */
import { type Editor, expect, test } from './editor';
import type { Rectangle } from '../sample-core/shared/rectangle';
import { drag, locate } from './slide-places';

/**
 * The part of the file that is read here. A text is either one string or a list of lines, and a
 * shape may have none.
 */
interface Saved {
  slides: { shapes: { kind: string; text?: string | { text: string }[] }[] }[];
}

/** Saves, and gives the texts of each slide in the file. */
async function save({ core, page }: Editor, name: string): Promise<string[]> {
  await page.locator('#tb_editbar_item_save').click();
  await expect(page.getByText('All changes saved')).toBeVisible();
  const { slides } = JSON.parse(await core.readFile(name)) as Saved;
  // Lines are joined by a slash and shapes by a bar, as in "What for? | Sun/Rain". A shape without
  // a text is given by its kind.
  return slides.map(({ shapes }) =>
    shapes
      .map(({ kind, text }) =>
        Array.isArray(text) ? text.map((line) => line.text).join('/') : (text ?? kind),
      )
      .join(' | '),
  );
}

async function insertShape({ page }: Editor, name: string): Promise<void> {
  await page.locator('#tb_editbar_item_insertshapes').click();
  await page.getByRole('gridcell', { name, exact: true }).first().click();
  // Eight handles mean that the new shape is selected, so what is typed or dragged next concerns
  // it.
  await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
}

test('a talk is made from nothing, put in order, saved and shown', async ({ editor }) => {
  const { core, page } = editor;
  const name = 'Talk.slides';
  await core.writeFile(name, '');
  await editor.open(name);
  // Keys alone lead from text to text and from slide to slide.
  await editor.type('Food from the roof');
  // Here this leads from the title to the second text. Pressed again after the last text of the
  // slide, it adds a new slide.
  await editor.press('Control+Enter');
  await editor.type('For our neighbours');
  await editor.press('Control+Enter');
  await editor.sees('Slide 2 of 2');
  await editor.type('Why roofs?');
  await editor.press('Control+Enter');
  await editor.type('Sun');
  await editor.press('Enter');
  await editor.type('Rain');

  await page.locator('#tb_presentation-toolbar_item_duplicatepage').click();
  await editor.sees('Slide 3 of 3');
  // The double click puts the caret into the title, so that Control+A takes the title's text and
  // not the shapes of the slide.
  await page.mouse.dblclick(...(await locate(page, [2500, 1000])));
  await editor.press('Control+A');
  await editor.type('What for?');

  await page.locator('#tb_presentation-toolbar_item_insertpage').click();
  await editor.sees('Slide 4 of 4');
  await page.locator('#tb_editbar_item_styles').click();
  await page.getByRole('option', { name: 'Title Only' }).click();
  await editor.type('Thanks');
  await editor.press('Escape');
  await editor.press('Escape');
  await insertShape(editor, 'Heart');
  await editor.type('you');
  await editor.press('Escape');

  const thumbnails = page.locator('.preview-img');
  await thumbnails.nth(2).click();
  await editor.sees('Slide 3 of 4');
  // Dropped on the first slide, the third one comes to stand behind it and so becomes the second.
  await thumbnails.nth(2).dragTo(thumbnails.nth(0));
  await editor.sees('Slide 2 of 4');
  const texts = [
    'Food from the roof | For our neighbours',
    'What for? | Sun/Rain',
    'Why roofs? | Sun/Rain',
    'Thanks | you',
  ];
  // The message may still be there from an earlier save, so saving and reading are repeated until
  // the file has the new order.
  await expect.poll(() => save(editor, name)).toEqual(texts);
  await editor.press('Control+Z');
  await editor.sees('Slide 3 of 4');
  // Undoing has swapped the second and third slide back.
  await expect.poll(() => save(editor, name)).toEqual([texts[0], texts[2], texts[1], texts[3]]);

  await page.reload();
  await editor.isReady();
  await editor.press('F5');
  await expect(page.frameLocator('iframe.slideshow-frame').locator('image')).toHaveCount(4);
});

test('in a drawing, lines go with what they connect, whoever moves it', async ({ editor }) => {
  const { core, page } = editor;
  const name = 'Plan.drawing';
  await core.writeFile(name, '');
  await editor.open(name);
  await insertShape(editor, 'Rectangle');
  await editor.type('Rain');
  await editor.press('Escape');
  // Until the core has left the text, a drag selects letters.
  await expect(page.locator('.blinking-cursor')).toBeHidden();
  // Makes room, as the next shape is inserted at the same place and is dragged away from there
  // too.
  await drag(page, [7200, 3500], [2800, 2000]);
  await insertShape(editor, 'Ellipse');
  await drag(page, [7200, 3500], [11_200, 6000]);
  await page.locator('#tb_editbar_item_insertline').click();
  await expect(page.locator('.drag-transform-marker')).toHaveCount(2);
  // Counted before the drag, so that the wait below asks for one more than there were.
  const selections = await core.received('rendershapeselection');
  await drag(page, [4950, 2700], [4000, 2500]);
  // Until then, the handles are those from before.
  await core.receives(/^rendershapeselection/, selections.length + 1);
  // The other end of the line goes to the ellipse, which was dropped around this place.
  await drag(page, [9450, 5400], [10_500, 6500]);
  await core.receives(/MoveShapeHandle/, 2);

  const other = await editor.invite();
  await other.open(name);
  // Moves the box by 600 to the right and 200 up, in the other person's editor.
  await drag(other.page, [2800, 2000], [3400, 1800]);
  await page.bringToFront();
  await expect(async () => {
    // Saved anew in each try, as the other person's change may not have arrived at the first one.
    await save(editor, name);
    const { slides } = JSON.parse(await core.readFile(name)) as { slides: { shapes: Rectangle[] }[] };
    const [box, , line] = slides[0]!.shapes as [Rectangle, Rectangle, Rectangle];
    // It was dropped at 550.
    expect(box.x).toBeGreaterThan(900);
    // The line still begins at the middle of the box's right side, wherever the box is now.
    expect(line).toMatchObject({ x: box.x + box.width, y: box.y + box.height / 2 });
  }).toPass();
});

test('what one types onto a slide that somebody else deletes is offered, and can go onto another one', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  const name = 'Shared.slides';
  const slide = {
    layout: 1,
    shapes: [{ kind: 'title', x: 900, y: 600, width: 9000, height: 900, placeholder: 'title' }],
  };
  await core.writeFile(name, JSON.stringify({ slides: [slide, slide] }));
  await editor.open(name);
  const other = await editor.invite();
  await other.open(name);
  await page.bringToFront();
  await editor.type('some wor');
  // The last letter typed has reached the core, so the text was on its way into the slide that is
  // about to go.
  await core.receives(/^textinput .*r$/);
  await editor.sees('Unsaved changes');
  await other.page.evaluate(() => mivo.Map.THIS!.deletePage());
  await editor.sees('The place where you typed this has moved or is gone:');
  // These letters have no place in the document any more and are added to the text on offer: "some
  // wor" becomes "some words".
  await editor.type('ds');
  await expect(page.locator('.offered-text q')).toHaveText('some words');
  // Inside the title of the slide that is left, which reaches from 900 to 9900 across and from 600
  // to 1500 down.
  await page.mouse.click(...(await locate(page, [1200, 1000])));
  await expect(page.locator('.blinking-cursor')).toBeVisible();
  await editor.click('Insert here');
  await expect.poll(() => save(editor, name)).toEqual(['some words']);
});
