/*
 * Checks what the sidebar does with the keyboard and with numbers that are typed into it, by what
 * reaches the core, by where the focus is and by what is saved. Later tests share `openText`,
 * which writes a text and opens it, and `readText`, which reads the saved paragraphs back and so
 * needs a save before it. The fields count in centimetres and the file in twips, so a 1 in a field
 * is 567 in the file.
 */
import { expect, test, type Editor } from './editor';
import { FailingNetwork } from './failing-network';

test.use({ coreOptions: { pageVariables: {} } });

test('Enter in a field of the sidebar takes its number over and leads back to the text', async ({
  editor,
}) => {
  const { page, core } = editor;
  await editor.open('The roof garden.text');
  const indent = page.locator('#sidebar-panel #indent input');
  await indent.fill('1.5');
  await indent.press('Enter');
  await editor.type('Here');
  await core.receives(/^textinput .*e$/);
  await expect(indent).toHaveValue('1.5');
  // The value may go out only once, although both Enter and the loss of focus could send it. The
  // check on `key type=input` then makes sure that the Enter did not reach the text as well.
  const changes = (await core.received('dialogevent')).filter(({ text }) => text.includes('"value"'));
  expect(changes.map(({ text }) => /"data": "([^"]*)"/.exec(text)?.[1])).toEqual(['1.5']);
  expect((await core.received('key type=input')).map(({ text }) => text)).toEqual([]);
});

test('who chooses from a list of the sidebar writes on in the text, and the arrow keys stay in the list', async ({
  editor,
}) => {
  const { page, core } = editor;
  await editor.open('The roof garden.text');
  const style = page.locator('#sidebar-panel #applystyle select');
  // Counts from the start of the test: one choice by the arrow key in the closed list, then one
  // more by Enter in the open one. The arrow key in the open list must not add a third.
  const choices = async () =>
    (await core.received('dialogevent')).filter(({ text }) => text.includes('"selected"'));
  await style.focus();
  await editor.press('ArrowDown');
  await expect.poll(async () => (await choices()).length).toBe(1);
  await expect(style).toBeFocused();

  await style.click();
  await editor.press('ArrowDown');
  await editor.press('Enter');
  await editor.type('Here');
  await core.receives(/^textinput .*e$/);
  expect(await choices()).toHaveLength(2);
});

test('the keyboard writes on in the text after a tool of the sidebar, and stays in what opens there', async ({
  editor,
  page,
  core,
}) => {
  await editor.open('The roof garden.text');
  const tools = page.locator('#sidebar-panel');
  await tools.getByRole('button', { name: 'Bold' }).press('Enter');
  await editor.type(' on');
  await core.receives(/^textinput .*n$/);
  // Exactly one, so the Enter that presses the button is not taken for a second click.
  expect(await core.received('vyn .vyn:Bold')).toHaveLength(1);
  await tools.locator('.vynDefaultBullet .arrowbackground').press('Enter');
  await expect(page.getByRole('button', { name: '•' })).toBeFocused();
  await editor.press('Enter');
  await expect(page.locator('#clipboard-area')).toBeFocused();
});

test('slides have the same button for it, which tells whether it is open', async ({ editor }) => {
  await editor.open('The night train.slides');
  const button = editor.page.getByRole('button', { name: 'Sidebar', exact: true });
  await expect(button).toHaveAttribute('aria-pressed', 'true');
  await button.click();
  await expect(editor.page.locator('#sidebar-panel')).toBeHidden();
  await expect(button).toHaveAttribute('aria-pressed', 'false');
  await button.click();
  await expect(editor.page.locator('#sidebar-panel')).toBeVisible();
  await expect(button).toHaveAttribute('aria-pressed', 'true');
});

test('a menu and the sidebar leave the memory once they are closed', async ({ editor, page }) => {
  await editor.open('The roof garden.text');
  await page.locator('[id$="_item_zoom"]').click();
  const opened = '.popup[role=menu], .sidebar-container > *';
  await expect(page.locator(opened)).toHaveCount(2);
  // The array holds weak references only. A handle on the elements themselves would keep them
  // alive, and the test could not pass.
  const kept = await page.evaluateHandle(
    (opened) => [...document.querySelectorAll(opened)].map((element) => new WeakRef(element)),
    opened,
  );
  // They have been open for a while, and nothing new is built when they close.
  await page.waitForTimeout(1500);
  await editor.press('Escape');
  await editor.click('Sidebar');
  await expect(page.locator(opened)).toHaveCount(0);
  // The collector may need more than one go, so this is repeated. An element that is gone adds
  // nothing to the list, and one that is still there adds its class name, which tells in the
  // failure what was kept.
  await expect(async () => {
    await page.requestGC();
    expect(await kept.evaluate((kept) => kept.flatMap((one) => one.deref()?.className ?? []))).toEqual([]);
  }).toPass();
});

test('who changes a field of the sidebar when the network has fallen silent is told that this is lost', async ({
  editor,
  page,
}, info) => {
  // Comes before the document is opened, so that the page connects through this network.
  const network = await FailingNetwork.under(editor);
  await editor.open('The roof garden.text');
  const indent = page.locator('#sidebar-panel #indent input');
  await expect(indent).toBeVisible();
  // Nothing else may be under way when the network falls silent, so that the number is what gets
  // lost.
  await editor.isAtRest();
  network.fallSilent();
  await indent.fill('1.5');
  await indent.press('Enter');
  network.end();
  await editor.sees('The last steps before the document was away may be missing.');
  await page.screenshot({ path: info.outputPath('told.png') });
});

/**
 * A paragraph as it stands in the file. The distances are in twips, and one that was not set is
 * left out, which `toEqual` treats like undefined.
 */
interface Paragraph {
  text: string;
  style?: string;
  above?: number;
  below?: number;
  indent?: number;
}

/** Opens a text, with the caret in its first line. */
async function openText(editor: Editor, paragraphs: Paragraph[]): Promise<void> {
  await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs }));
  await editor.open('Text.text');
  // The tests go straight to the fields of the sidebar, which may appear later than the text.
  await expect(editor.page.locator('#sidebar-panel #indent input')).toBeVisible();
  await editor.isAtRest();
}

async function readText({ core }: Editor): Promise<Paragraph[]> {
  return JSON.parse(await core.readFile('Text.text')).paragraphs;
}

// With `isSeen`, the user waits until the text has moved and aims at the new place. Without it,
// they click where the line was before the space came in, and that line is still the one that
// counts.
for (const [what, field, answerDelayMs, isSeen] of [
  ['above a title', 'above', 0, false],
  ['above a title, on a slow line,', 'above', 300, false],
  ['below a title, and sees the text move,', 'below', 0, true],
] as const)
  test(`who enters a space ${what} and clicks further down writes where they clicked`, async ({
    editor,
    page,
    core,
  }) => {
    const texts = ['', 'Title', 'one', 'two', 'three', 'four', 'five', 'six'];
    await openText(
      editor,
      texts.map((text) => ({ text })),
    );
    const line = (await page.locator('.blinking-cursor').boundingBox())!;
    // On a slow line, the core tells only later where that has led.
    await core.disturb({ answerDelayMs });
    await editor.press('ArrowDown');
    if (answerDelayMs === 0) await editor.isAtRest();
    // Without Enter, so the number is still only in the field when the mouse sets off.
    await page.locator(`#sidebar-panel #${field} input`).fill('2');
    // The middle of the fifth line, counted from the empty one at the top: that is "three".
    const [x, y] = [line.x + 200, line.y + line.height * 4.5];
    await page.mouse.move(x, y);
    if (isSeen) await core.receives(/^dialogevent .*"value"/);
    if (isSeen) await editor.takesALook();
    // At 96 pixels to the inch, 2 / 2.54 * 96 is 75.6.
    const twoCentimetres = 76;
    await page.mouse.click(x, isSeen ? y + twoCentimetres : y);
    await editor.type('!');
    await core.disturb({ answerDelayMs: 0 });
    await editor.isAtRest();
    await editor.press('Control+s');
    // The mark must be behind "three" and nowhere else, and the space on the title and on no other
    // paragraph. The exact number does not matter here.
    const written = texts.map((text) => ({ text: text === 'three' ? 'three!' : text }));
    await expect
      .poll(() => readText(editor))
      .toEqual(written.with(1, { text: 'Title', [field]: expect.any(Number) }));
  });

test('a number that one has typed in the sidebar counts for whatever one does next', async ({
  editor,
  page,
}) => {
  await openText(editor, [{ text: 'One' }]);
  const indent = page.locator('#sidebar-panel #indent input');
  const indentOf = async (): Promise<number | undefined> => (await readText(editor))[0]!.indent;
  // Enter is not pressed after any of the three numbers. The button, the shortcut and the closing
  // of the sidebar each have to take the number over first: 1, 2 and 3 become 567, 1134 and 1701.
  await indent.fill('1');
  await page.locator('#tb_editbar_item_save').click();
  await expect.poll(indentOf).toBe(567);
  await expect(indent).toBeFocused();
  await indent.fill('2');
  await editor.press('Control+s');
  await expect.poll(indentOf).toBe(1134);
  await indent.fill('3');
  await editor.click('Sidebar');
  // The field is gone before the last save, so its number must have been sent when the sidebar
  // closed.
  await expect(indent).toHaveCount(0);
  await editor.press('Control+s');
  await expect.poll(indentOf).toBe(1701);
});

test('the arrows beside a number are tools: one writes on in the text', async ({ editor, page }) => {
  await openText(editor, [{ text: '' }]);
  const { indent, above } = {
    indent: page.locator('#sidebar-panel #indent'),
    above: page.locator('#sidebar-panel #above'),
  };
  await indent.hover();
  await indent.locator('.spinfieldarrows > :first-child').click();
  await editor.type('one');
  await above.locator('input').fill('1');
  // This click also has to take over the 1 that was left in the other field without Enter.
  await indent.locator('.spinfieldarrows > :first-child').click();
  await editor.type(' two');
  await editor.press('Control+s');
  // Each click on the arrow adds 0.1 cm. Two of them make 0.2 cm, which is 113 twips.
  await expect.poll(() => readText(editor)).toEqual([{ text: 'one two', indent: 113, above: 567 }]);
});

test('each click on an arrow beside a number counts, also while the answer to the one before comes', async ({
  editor,
  page,
  core,
}) => {
  await openText(editor, [{ text: '' }]);
  const arrow = page.locator('#sidebar-panel #indent .spinfieldarrows > :first-child');
  await page.locator('#sidebar-panel #indent').hover();
  await arrow.hover();
  await core.disturb({ answerDelayMs: 100 });
  // The answer to the first click comes after 100 ms, in the middle of the second press, which
  // lasts 250 ms. If that press were lost, the indent would be 113 and not 170, which is three
  // steps of 0.1 cm.
  for (const pressMs of [0, 250, 0]) {
    await page.mouse.down();
    await page.waitForTimeout(pressMs);
    await page.mouse.up();
  }
  await editor.press('Control+s');
  await expect.poll(async () => (await readText(editor))[0]!.indent).toBe(170);
});

test('who chooses a style for the whole text goes on reading, and sees the place that they search for then', async ({
  editor,
  page,
  core,
}) => {
  await openText(
    editor,
    Array.from({ length: 200 }, (_, line) => ({ text: `Line ${line}` })),
  );
  // The upper edge of what is in view, in pixels of the document. It grows as one scrolls down.
  const top = () => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.y);
  const before = await top();
  await editor.press('Control+a');
  await page.locator('#sidebar-panel #applystyle select').selectOption('Title');
  // Waits for the message first, as the editor could also be at rest before the choice has been
  // sent.
  await core.receives(/^dialogevent .*Title/);
  await editor.isAtRest();
  await page.locator('#sidebar-panel #indent input').fill('1');
  await editor.press('Enter');
  await core.receives(/^dialogevent .*"value"/);
  await editor.isAtRest();
  // The selection reaches to the last line, yet neither the style nor the indent may scroll there.
  // The search below then has to scroll, so the view must not stay fixed for good.
  expect(await top()).toBe(before);
  await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:SearchDialog'));
  const dialog = page.getByRole('dialog', { name: 'Find and Replace' });
  await dialog.getByLabel('Find', { exact: true }).fill('Line 150');
  await dialog.getByRole('button', { name: 'Find Next' }).click();
  await expect.poll(top).toBeGreaterThan(before);
});

test('a list of the sidebar stays open on a slow line right after a click, and while somebody else starts a new line', async ({
  editor,
  page,
  core,
}) => {
  await openText(editor, [{ text: 'One' }, { text: 'Two', style: 'Title' }]);
  const guest = await editor.invite();
  await guest.open('Text.text');
  // The guest's page was opened last and is in front.
  await page.bringToFront();
  const line = (await page.locator('.blinking-cursor').boundingBox())!;
  const style = page.locator('#sidebar-panel #applystyle select');
  await core.disturb({ answerDelayMs: 300 });
  await page.mouse.click(line.x, line.y + line.height * 2);
  await style.click();
  // The answer to the click into "Two" arrives only now, with the list already open. It changes
  // what the list shows, and must not close it.
  await editor.isAtRest();
  await core.disturb({ answerDelayMs: 0 });
  await guest.press('Enter');
  await editor.takesALook();
  expect(await style.evaluate((list) => list.matches(':open'))).toBe(true);
  await editor.press('Escape');
  // The late answer was not dropped for the sake of the open list: it shows the style of the
  // second paragraph.
  await expect(style.locator('option:checked')).toHaveText('Title');
});
