/*
 * Checks the strip of small slides: its order, selection, keyboard, dragging and pictures, with a
 * mouse, on a tablet and on a phone. Slides are mostly told apart by the colour of their pictures,
 * which `readColours` takes once at the start and later calls of `coloursOf` are compared with.
 * Where several users or a slow line are involved, the tests look into the saved file instead, to
 * see which slide a text or a deletion has really reached.
 */
import type { Page } from '@playwright/test';
import { phone } from './devices';
import { expect, test } from './editor';
import { Fingers, type Place } from './fingers';
import { FailingNetwork } from './failing-network';
import { locate } from './slide-places';

/** The mean colour of each small slide, which tells them apart; "" where there is no picture yet. */
function coloursOf(page: Page): Promise<string[]> {
  // The browser shrinks each picture to a single pixel, whose four values make a string such as
  // "12,34,56,255". The strings come in the order of the strip.
  return page.$$eval('.preview-img', (images) =>
    images.map((image) => {
      // An image without a source counts as complete, too, so that alone does not tell whether
      // there is a picture.
      if (!(image instanceof HTMLImageElement) || !image.src.startsWith('blob:') || !image.complete)
        return '';
      const context = new OffscreenCanvas(1, 1).getContext('2d')!;
      context.drawImage(image, 0, 0, 1, 1);
      return [...context.getImageData(0, 0, 1, 1).data].join();
    }),
  );
}

/**
 * Tries again until there are `count` small slides and none is without its picture, then returns
 * the colours of that last try. Tests call it before they change anything, to give each slide a
 * name.
 */
async function readColours(page: Page, count: number): Promise<string[]> {
  let colours: string[] = [];
  await expect(async () => {
    colours = await coloursOf(page);
    expect(colours).toHaveLength(count);
    expect(colours).not.toContain('');
  }).toPass();
  return colours;
}

test('small slides keep their pictures while one user moves and deletes slides and another watches', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const other = await editor.invite();
  await other.open('The night train.slides');
  await page.bringToFront();
  const [train, sleep, times, end] = await readColours(page, 4);
  const thumbnails = page.locator('.preview-img');
  // Looks at both users in turn, so a change must also reach the one who only watches.
  const expectOrder = async (...colours: (string | undefined)[]): Promise<void> => {
    for (const user of [page, other.page]) await expect.poll(() => coloursOf(user)).toEqual(colours);
  };

  await thumbnails.nth(3).click();
  await thumbnails.nth(3).dragTo(page.locator('#first-drop-site'));
  await expectOrder(end, train, sleep, times);

  // The strip now begins with the slide that was moved, so these two are `end` and `train`.
  await thumbnails.nth(0).click();
  await thumbnails.nth(1).click({ modifiers: ['Shift'] });
  await page.locator('#tb_presentation-toolbar_item_deletepage').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expectOrder(sleep, times);
  // After the deletion, the slide that has moved up to the first place is the current one.
  await expect(thumbnails.nth(0)).toHaveClass(/preview-img-currentpart/);
});

test('what one writes goes to the slide that one has clicked, also when others insert one before it', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  const text = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000, text: '' };
  await core.writeFile('Three.slides', JSON.stringify({ slides: [1, 2, 3].map(() => ({ shapes: [text] })) }));
  const network = await FailingNetwork.under(editor);
  await editor.open('Three.slides');
  const other = await editor.invite();
  await other.open('Three.slides');
  const thumbnails = page.locator('.preview-img');
  // The second time, it is shown already.
  for (const count of [3, 4]) {
    // The page must not hear of the new slide before it has sent its click. It then clicks on
    // slide 3 of 3, while the core already has 4 slides and that one is the fourth.
    network.holdAnswers();
    // Otherwise the second round would find the InsertPage of the first and not wait for its own.
    await core.forgetReceived();
    await other.page.evaluate(() => mivo.Map.THIS!.insertPage());
    await core.receives(/^vyn .vyn:InsertPage/);
    await thumbnails.last().dispatchEvent('click');
    // The strip still has its old length, which proves that the click came before the news.
    expect(await thumbnails.count()).toBe(count);
    network.letAnswersGo();
    await expect(thumbnails).toHaveCount(count + 1);
  }
  await page.bringToFront();
  await page.mouse.dblclick(...(await locate(page, [3000, 3000])));
  await page.locator('.blinking-cursor').waitFor();
  await editor.type('mine');
  await editor.press('Escape');
  await expect(async () => {
    await editor.press('Control+s');
    const { slides } = JSON.parse(await core.readFile('Three.slides')) as { slides: unknown[] };
    // Two slides were put in before the last of three, so the clicked one is now the fifth, at
    // index 4. It is searched for as a string, wherever in the slide the text is kept.
    expect(slides.findIndex((slide) => JSON.stringify(slide).includes('mine'))).toBe(4);
  }).toPass();
});

test('the title that one writes at once comes onto the new slide, also when others insert one before it', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  const slides = ['a', 'b'].map((text) => ({
    shapes: [{ kind: 'text', x: 600, y: 600, width: 7200, height: 900, text }],
  }));
  await core.writeFile('Two.slides', JSON.stringify({ slides }));
  await editor.open('Two.slides');
  const other = await editor.invite();
  await other.open('Two.slides');
  await page.bringToFront();
  // For half a second, the page knows neither of the other user's slide nor of its own. The click,
  // the new slide and the writing all fall into that time.
  await core.disturb({ answerDelayMs: 500 });
  await other.page.evaluate(() => mivo.Map.THIS!.insertPage());
  await core.receives(/^vyn .vyn:InsertPage/);
  await page.locator('.preview-img').last().dispatchEvent('click');
  await page.evaluate(() => mivo.Map.THIS!.insertPage());
  // The middle of the title's height: 600 + 900 / 2 is 1050.
  await page.mouse.dblclick(...(await locate(page, [3000, 1050])));
  await editor.type('mine');
  await expect(async () => {
    await editor.press('Control+s');
    const saved = JSON.parse(await core.readFile('Two.slides')) as {
      slides: { shapes: { text?: unknown }[] }[];
    };
    // The other user's slide comes after "a" and has no text. The new one comes after "b", which
    // was clicked, and gets what was written although it was not there yet.
    expect(saved.slides.map(({ shapes }) => shapes[0]!.text ?? '')).toEqual(['a', '', 'b', 'mine']);
  }).toPass();
});

test('who selects a slide while a new one is on its way deletes that one, and no other', async ({
  editor,
  core,
  page,
}) => {
  const slides = ['a', 'b', 'c'].map((text) => ({ shapes: [{ kind: 'text', x: 0, y: 0, text }] }));
  await core.writeFile('Three.slides', JSON.stringify({ slides }));
  await editor.open('Three.slides');
  await core.disturb({ answerDelayMs: 500 });
  // The copy of "a" is still on its way when the last slide is clicked. The strip has "c" at index
  // 2, where the core will soon have "b".
  await page.evaluate(() => mivo.Map.THIS!.duplicatePage());
  await page.locator('.preview-img').last().click();
  await page.evaluate(() => mivo.Map.THIS!.deletePage());
  await expect(async () => {
    await editor.press('Control+s');
    // Takes the first letter of each text in the file. If the deletion went by the old index, "b"
    // would be gone and this would be "aac".
    expect((await core.readFile('Three.slides')).match(/(?<="text": ")\w/g)?.join('')).toBe('aab');
  }).toPass();
});

test('the keyboard goes from slide to slide in the strip, and moves them', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const [train, sleep, times, end] = await readColours(page, 4);
  await page.keyboard.press('Control+Shift+F6');
  await expect(page.getByRole('option').first()).toBeFocused();
  await page.keyboard.press('ArrowDown');
  // Looked up anew at each use, so it means whichever slide is selected then.
  const second = page.getByRole('option', { selected: true });
  await expect(second).toHaveAccessibleName('Slide 2');
  await page.keyboard.press('Shift+F10');
  const [menu, slide] = [await page.getByRole('menu').last().boundingBox(), await second.boundingBox()];
  // The menu opens at the slide: its left edge is within the slide's width and its top below the
  // slide's upper edge.
  expect([menu!.x < slide!.width, menu!.y > slide!.y]).toEqual([true, true]);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+ArrowDown');
  await expect.poll(() => coloursOf(page)).toEqual([train, times, sleep, end]);
  // The focus has to go along with the slide, or the next key would not reach the strip. This is
  // checked again after each step that changes the order.
  await expect(page.getByRole('option', { selected: true })).toBeFocused();
  await page.keyboard.press('Control+ArrowUp');
  await expect.poll(() => coloursOf(page)).toEqual([train, sleep, times, end]);
  await expect(page.getByRole('option', { selected: true })).toBeFocused();
  await page.keyboard.press('Delete');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => coloursOf(page)).toEqual([train, times, end]);
  await expect(page.getByRole('option', { selected: true })).toBeFocused();
  await page.keyboard.press('Control+z');
  await expect.poll(() => coloursOf(page)).toEqual([train, sleep, times, end]);
});

test('what one deletes is what the small slides show as selected, or the one that one has pointed at', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const [train, sleep, , end] = await readColours(page, 4);
  const images = page.locator('.preview-img');
  // Leaves it to the caller to select a slide first, and to wait until the strip has changed.
  const deleteSlide = async (): Promise<void> => {
    await page.keyboard.press('Delete');
    await page.getByRole('button', { name: 'OK' }).click();
  };
  // The first slide is selected from the start. This click adds the third, and the next one takes
  // the first away, which leaves only the third.
  await images.nth(2).click({ modifiers: ['Control'] });
  await images.nth(0).click({ modifiers: ['Control'] });
  await expect(page.getByRole('option', { selected: true })).toHaveAccessibleName('Slide 3');
  await deleteSlide();
  await expect.poll(() => coloursOf(page)).toEqual([train, sleep, end]);
  // A right click is enough to make the first slide the one that Delete is about.
  await images.nth(0).click({ button: 'right' });
  await deleteSlide();
  await expect.poll(() => coloursOf(page)).toEqual([sleep, end]);
});

test('the keyboard belongs to the small slides after a click there, and what one writes to the large one', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const thumbnails = page.locator('.preview-img');
  // The numbers are what is left after each round: the second slide is deleted twice, from 4 down
  // to 2.
  for (const left of [3, 2]) {
    await thumbnails.nth(1).click();
    await editor.press('Delete');
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(thumbnails).toHaveCount(left);
  }
  await thumbnails.nth(0).click();
  await editor.press('ArrowDown');
  await editor.sees('Slide 2 of 2');
  // Refusing comes before the cut, as the page could otherwise connect again at once and not be
  // away.
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.press('Delete');
  // Without a connection, Delete does not even ask. What is typed is not lost, though: it is
  // offered once the page is back.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await editor.type('kept');
  await core.disturb({ isRefusing: false });
  await expect(page.locator('.offered-text q')).toHaveText('kept');
  await editor.isReady();
  await editor.click('Discard');
  await thumbnails.nth(1).click();
  // Enter goes from the strip to the large slide, and Tab selects a shape there. From here on,
  // Delete is about the shape.
  await editor.press('Enter');
  await editor.press('Tab');
  // Waits for a selected shape before the key, since Delete would otherwise be about the slide,
  // and for its end afterwards, so that the next step does not start too early.
  const deleteShape = async (): Promise<void> => {
    await page.waitForFunction(() => mivo.Map.THIS!.docLayer!.graphicSelection.isAny);
    await editor.press('Delete');
    await page.waitForFunction(() => !mivo.Map.THIS!.docLayer!.graphicSelection.isAny);
  };
  await deleteShape();
  await thumbnails.nth(1).click();
  await editor.isAtRest();
  // What comes onto the slide is selected, and has the keyboard.
  await editor.press('Control+Z');
  await deleteShape();
  // A question would mean that one of the keys had been taken for the deletion of the slide. Both
  // slides are still there.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(thumbnails).toHaveCount(2);

  await thumbnails.nth(1).click();
  await editor.press('Control+M');
  await editor.sees('Slide 3 of 3');
  // The new slide takes what is written at once, without a click into it.
  await editor.type('Mine');
  await editor.press('Control+S');
  await expect.poll(() => core.readFile('The night train.slides')).toContain('Mine');
});

test('a slide is dropped where one lets go of it, also while the strip scrolls by itself', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  await editor.open('12 slides.slides');
  const list = page.locator('#slide-sorter');
  const { x, y, width, height } = (await list.boundingBox())!;
  await page.locator('.preview-img').first().hover();
  await page.mouse.down();
  await page.mouse.move(x + width / 2, y + height / 2, { steps: 3 });
  // Only 8 pixels from the lower edge, where the strip scrolls while the mouse stands still.
  await page.mouse.move(x + width / 2, y + height - 8, { steps: 3 });
  await page.waitForFunction(() => document.getElementById('slide-sorter')!.scrollTop > 200);
  // The mouse has not moved since the scrolling began, so the drop has to work without a last move
  // that tells which slide is under it.
  await page.mouse.up();
  await core.receives(/^moveselectedclientparts position=/);
});

test('several slides are copied and pasted, and all have their pictures', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const [train, sleep, times, end] = await readColours(page, 4);
  const thumbnails = page.locator('.preview-img');
  await thumbnails.nth(2).click();
  await thumbnails.nth(0).click({ modifiers: ['Control'] });
  await editor.press('Control+C');
  await editor.press('Control+V');
  // Selected from the third to the first, they are still pasted in the order of the strip, and
  // behind the last of them.
  await expect.poll(() => coloursOf(page)).toEqual([train, sleep, times, train, times, end]);
  // Both copies go with a single step back.
  await editor.press('Control+Z');
  await expect.poll(() => coloursOf(page)).toEqual([train, sleep, times, end]);
});

test.describe('on a tablet', () => {
  test.use({ viewport: { width: 1180, height: 820 }, isMobile: true, hasTouch: true });

  test('real keys have their shortcuts also after a tap on a small slide', async ({ editor }) => {
    const { page } = editor;
    await editor.open('The night train.slides');
    await page.locator('.preview-img').nth(1).tap();
    await editor.sees('Slide 2 of 4');
    await editor.press('F5');
    // The slide show has an image for each of the four slides.
    await expect(page.frameLocator('iframe.slideshow-frame').locator('image')).toHaveCount(4);
  });
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a finger that rests on a small slide moves it, also beyond what is in sight, and else scrolls', async ({
    editor,
  }) => {
    const { page, core } = editor;
    await editor.open('12 slides.slides');
    const list = page.locator('#slide-sorter');
    const scrolled = (): Promise<number> => list.evaluate(({ scrollLeft }) => scrollLeft);
    const fingers = new Fingers(await page.context().newCDPSession(page));
    const { x, y, width, height } = (await page.locator('.preview-img').first().boundingBox())!;
    const start: Place = [x + width / 2, y + height / 2];
    // Near the right edge of the strip: the swipe starts here, and the dragged slide later waits
    // here for the strip to scroll.
    const edge: Place = [380, start[1]];

    await fingers.touch([edge]);
    // The finger sets off at once and goes 160 pixels to the left, from 380 to 220, so it scrolls
    // and picks up no slide.
    for (let left = 360; left > 200; left -= 20) await fingers.move([[left, start[1]]]);
    await fingers.touch([]);
    await expect.poll(scrolled).toBeGreaterThan(50);
    // `start` was measured before the swipe and fits the first slide only when the strip is back
    // at its beginning.
    await list.evaluate((element) => (element.scrollLeft = 0));

    await fingers.touch([start]);
    // The finger must rest until the slide has been picked up, as an earlier move would scroll.
    await expect(page.locator('.dragged-slide')).toBeVisible();
    await fingers.move([[200, start[1]]]);
    await fingers.move([edge]);
    // Parts count from zero, so this is the twelfth slide. It becomes the target only after the
    // strip has scrolled by itself under the resting finger.
    const last = page.locator('#preview-frame-part-11');
    await expect(last).toHaveClass(/preview-img-dropsite/);
    await fingers.touch([]);
    await core.receives(/^moveselectedclientparts position=11$/);
    // Letting go moves the slide once, and the picture under the finger goes away.
    expect(await core.received('moveselectedclientparts')).toHaveLength(1);
    await expect(page.locator('.dragged-slide')).toHaveCount(0);
  });

  test('the button that adds a slide leaves the room above a keyboard to the slide, and is back after it', async ({
    editor,
    page,
  }) => {
    const { width, height } = phone.viewport;
    await editor.open('The night train.slides');
    const button = page.locator('#mobile-slide-button');
    await expect(button).toBeVisible();
    await page.evaluate(() => mivo.Map.THIS!.focus(true));
    // The lower window stands in for a keyboard that takes up room on the screen, while the text
    // has the focus.
    await page.setViewportSize({ width, height: 440 });
    await expect(button).toBeHidden();
    await page.setViewportSize({ width, height });
    await expect(button).toBeVisible();
  });
});
