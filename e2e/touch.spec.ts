/*
 * Touches the editor as fingers on a phone or tablet do, and compares the mouse messages that
 * reach the core with the movement of the view. Most of the phone tests start from openOnPhone,
 * which brings the document to a known zoom and position and gives helpers to tap, to read the
 * view and to compare messages. The messages pile up until they are forgotten, so a test clears
 * them before the gesture it is about. Time counts as much as place: how long a finger rests and
 * how soon it returns decide between tap, double tap, long press and throw. Later tests go back
 * and forth between reading and editing and put the tablet's keyboard away.
 */
import { findChromium } from '../scripts/find-programs.mjs';
import { phone, tablet } from './devices';
import { expect, test, type Editor } from './editor';
import { Fingers, type Place } from './fingers';
import { locate } from './slide-places';

// As on phones, a swipe that nothing else takes leads back.
const launchOptions = { executablePath: findChromium(), args: ['--overscroll-history-navigation=1'] };
// Holds for the whole file, except where a group below sets its own device.
test.use({ ...phone, launchOptions });

/** A phone with an open document, and what the core hears of its fingers. */
async function openOnPhone(editor: Editor, documentName = 'The lighthouse.txt') {
  const { page, core } = editor;
  await editor.open(documentName);
  // The document opens as wide as the screen until one edits. Here it is larger, so that it can move in all directions.
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit() || mivo.Map.THIS!.getZoom() < 10);
  await page.evaluate(() => {
    const map = mivo.Map.THIS!;
    map.setZoom(10);
    // With both at 0, the view's later position is also the distance it has moved.
    map.scrollTop(0);
    map.scrollLeft(0);
  });
  const fingers = new Fingers(await page.context().newCDPSession(page));
  // The time is what has passed since the finger was last there. The usual 100 continues a row of
  // taps, while callers pass 400 to begin a new one.
  const tap = async (place: Place, afterMs = 100): Promise<void> => {
    await fingers.touch([place], afterMs);
    await fingers.touch([], 40);
  };
  /** Waits for these messages and no others, each as "type count/buttons/modifier". */
  const hears = async (...expected: string[]): Promise<void> => {
    // A message such as "mouse type=buttondown … count=2 buttons=1 modifier=0" becomes "buttondown
    // 2/1/0". One of another form stays as it is and so makes the comparison fail.
    const read = async (): Promise<string[]> =>
      (await core.received('mouse ')).map(({ text }) =>
        text.replace(/^mouse type=(\w+) .* count=(\d) buttons=(\d) modifier=(\d+)$/, '$1 $2/$3/$4'),
      );
    // The whole list has to match, in its order. Without arguments, the first empty reading is
    // enough, so that call belongs after something that shows the gesture has been dealt with.
    await expect.poll(read).toEqual(expected);
  };
  /** Where the view is, in pixels of the document. */
  const view = (): Promise<{ x: number; y: number; zoom: number }> =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      return { ...map.getPixelBounds().min, zoom: map.getZoom() };
    });
  return { fingers, tap, hears, view };
}

/**
 * Pressing and letting go, as two messages: click('2/1/0') is the second click in a row with the
 * main button and no modifier.
 */
const click = (kind: string): string[] => [`buttondown ${kind}`, `buttonup ${kind}`];

test('one tap places the caret for typing, the second selects the word, and the third is a Ctrl click', async ({
  editor,
}) => {
  const { tap, hears } = await openOnPhone(editor);
  await tap([150, 300]);
  await hears(...click('1/1/0'));
  await editor.type('x');
  await editor.core.receives(/^textinput id=0 text=x/);

  // The first tap and the typing are done with; what follows compares the list from its start.
  await editor.core.forgetReceived();
  await tap([150, 300], 400);
  // Ten pixels to the side, the tap still counts as the second of the same row.
  await tap([160, 300]);
  await tap([150, 300]);
  await hears(...click('1/1/0'), ...click('2/1/0'), ...click('1/1/8192'));
});

test('a long press selects the word and asks for its menu, and on the selection for the menu alone', async ({
  editor,
}) => {
  const { fingers, hears } = await openOnPhone(editor);
  const press = async (): Promise<void> => {
    await fingers.touch([[200, 400]]);
    // The finger really has to rest this long, as the editor acts while it is still down.
    await editor.page.waitForTimeout(550);
    await fingers.touch([], 550);
  };
  await press();
  // One click puts the caret there, the second selects the word, and the one with button 4 asks
  // for the menu.
  await hears(...click('1/1/0'), ...click('2/1/0'), ...click('1/4/0'));
  // The second press must find the selection in place, or it would count as a press beside it and
  // select the word again.
  await editor.page.waitForFunction(() => !mivo.Map.THIS!.docLayer!.textSelections.text.empty());
  await editor.core.forgetReceived();
  await press();
  await hears(...click('1/4/0'));
});

test('a long press selects the word under the finger, also when somebody else writes above it meanwhile', async ({
  editor,
}) => {
  const { fingers, tap } = await openOnPhone(editor);
  const { page } = editor;
  await tap([150, 300], 400);
  const other = await editor.invite();
  await other.open('The lighthouse.txt');
  await page.bringToFront();
  await editor.takesALook();
  await fingers.touch([[200, 400]]);
  // The other person's caret is at the start of the text, so the new line moves everything under
  // the resting finger.
  await other.press('Enter');
  await page.locator('#mobile-wizard').waitFor();
  await fingers.touch([], 1000);
  // The menu has taken a step in the browser's history, so going back closes it and uncovers the
  // text.
  await page.goBack();
  await expect(page.locator('.text-selection-handle-start')).toBeVisible();
});

test('a tap at the edge shows the scroll bar, which a finger then drags however long it rests', async ({
  editor,
}) => {
  const { fingers, tap, hears, view } = await openOnPhone(editor);
  const { width } = editor.page.viewportSize()!;
  // Eight pixels from the right edge. While the bar is not shown yet, the tap goes to the document
  // like any other.
  await tap([width - 8, 300], 400);
  await hears(...click('1/1/0'));
  await editor.core.forgetReceived();
  // The view is at the start, and so is the bar.
  const { y } = (await editor.page.locator('#map').boundingBox())!;
  await fingers.touch([[width - 8, y + 30]], 400);
  await editor.page.waitForTimeout(550);
  // By now the finger has rested longer than a long press takes. Its 40 pixels on the bar move the
  // document by more than 50.
  await fingers.move([[width - 8, y + 70]]);
  expect((await view()).y).toBeGreaterThan(50);
  await fingers.touch([]);
  await tap([150, 300], 400);
  // Nothing but this last tap is in the list, so neither the rest nor the drag on the bar has
  // reached the core.
  await hears(...click('1/1/0'));
});

test('a long press at the caret asks for its menu, and not when the finger drags its handle then', async ({
  editor,
}) => {
  const { fingers, tap, hears } = await openOnPhone(editor);
  await tap([150, 300], 400);
  await hears(...click('1/1/0'));
  await editor.core.forgetReceived();
  const handle = editor.page.locator('.caret-handle');
  // It comes with the caret, from the start of the text.
  await expect.poll(async () => (await handle.boundingBox())?.y).toBeGreaterThan(300);
  const { x, y } = (await handle.boundingBox())!;
  // Ten pixels into the handle from its corner, so that the finger meets the handle and not the
  // text beside it.
  await fingers.touch([[x + 10, y + 10]]);
  await editor.page.waitForTimeout(550);
  await fingers.touch([], 550);
  // The caret is there already, so no click goes ahead of the one for the menu.
  await hears(...click('1/4/0'));
  await editor.page.goBack();
  await expect(editor.page.locator('#mobile-wizard')).toBeHidden();

  await editor.core.forgetReceived();
  await fingers.touch([[x + 10, y + 10]]);
  await editor.page.waitForTimeout(550);
  // Five steps of 10 pixels, 16 ms apart, after a rest that is long enough for a long press.
  for (let pixels = 10; pixels <= 50; pixels += 10) await fingers.move([[x + 10, y + 10 + pixels]], 16);
  await fingers.touch([]);
  await expect.poll(async () => (await handle.boundingBox())?.y).toBeGreaterThan(y + 30);
  // Other mouse messages are allowed, as the caret may need them to move; just the button that
  // asks for the menu must not appear.
  expect((await editor.core.received('mouse ')).filter(({ text }) => text.includes('buttons=4'))).toEqual([]);
});

test('a finger takes its time to drag the end of a selection, and the document stays where it is', async ({
  editor,
}) => {
  const { fingers, hears, view } = await openOnPhone(editor);
  // A long press selects a word, which brings the handles at both its ends.
  await fingers.touch([[200, 250]]);
  await editor.page.waitForTimeout(550);
  await fingers.touch([], 550);
  const handle = editor.page.locator('.text-selection-handle-end');
  await expect(handle).toBeVisible();
  // What one can do with the selection comes up below it.
  await expect(editor.page.locator('#mobile-wizard')).toBeVisible();
  await editor.core.forgetReceived();
  const before = await view();
  const { x, y } = (await handle.boundingBox())!;
  await fingers.touch([[x + 10, y + 10]]);
  await editor.page.waitForTimeout(550);
  // Moves 70 pixels down in all. The handle then sits at a line of text and not right at the
  // finger, so the check below asks for 50.
  for (let pixels = 10; pixels <= 70; pixels += 10) await fingers.move([[x + 10, y + 10 + pixels]], 16);
  await fingers.touch([]);
  await editor.core.receives(/^selecttext type=end /);
  // Three lines further down.
  await expect.poll(async () => (await handle.boundingBox())?.y).toBeGreaterThan(y + 50);
  expect(await view()).toEqual(before);
  // The end of the selection moves by its own message, so no mouse message may have been sent.
  await hears();
});

test('who may only read taps, but neither selects words nor gets a menu', async ({ editor }) => {
  const { fingers, tap, hears } = await openOnPhone(editor, 'Read only.txt');
  await fingers.touch([[200, 250]]);
  await editor.page.waitForTimeout(550);
  await fingers.touch([], 550);
  await tap([150, 300]);
  await tap([150, 300]);
  // From one long press and two quick taps, a single click is expected. The press sends nothing,
  // and the second tap, which would select a word for somebody who edits, is left out.
  await hears(...click('1/1/0'));
});

test('the document follows the finger and stays where it is left', async ({ editor }) => {
  const { fingers, hears, view } = await openOnPhone(editor);
  await fingers.touch([[300, 600]]);
  // From here on it is clear what the finger wants, and every pixel counts.
  await fingers.move([[300, 590]]);
  await fingers.move([[300, 400]]);
  await fingers.move([[250, 400]]);
  // The finger rests for 300 ms before it is lifted, so the document is put down and not thrown.
  await fingers.touch([], 300);
  // The first 10 pixels decide what the finger wants and do not count. After them it goes from 590
  // to 400, which is 190, and from 300 to 250, which is 50.
  expect(await view()).toEqual({ x: 50, y: 190, zoom: 10 });
  await hears();
});

test('a thrown document glides on without a jump, and a touch stops it', async ({ editor }) => {
  const { page } = editor;
  const { fingers, tap, view } = await openOnPhone(editor);
  // The handle keeps the object in the page, where the listeners go on filling it; its content is
  // fetched at the end.
  const seen = await page.evaluateHandle(() => {
    const map = mivo.Map.THIS!;
    const seen = { steps: [] as number[], ends: 0 };
    // The view starts at the top, so the first step is measured from 0.
    let last = 0;
    map.on('move', () => {
      const { y } = map.getPixelBounds().min;
      seen.steps.push(y - last);
      last = y;
    });
    map.on('dragend', () => (seen.ends += 1));
    return seen;
  });
  await fingers.touch([[200, 600]]);
  // Ten quick steps of 10 pixels, with the finger lifted in full motion.
  for (let y = 590; y >= 500; y -= 10) await fingers.move([[200, y]]);
  await fingers.touch([]);
  await page.waitForTimeout(500);
  // The glide is still under way after half a second, and this touch ends it. Two readings 200 ms
  // apart then have to agree.
  await tap([200, 300]);
  const stopped = await view();
  await page.waitForTimeout(200);
  expect(await view()).toEqual(stopped);

  const { steps, ends } = await seen.jsonValue();
  // The finger itself went 100 pixels, so the rest of the way is the glide.
  expect(stopped.y).toBeGreaterThan(300);
  // A negative step would be a jump backwards.
  expect(Math.min(...steps)).toBeGreaterThanOrEqual(0);
  // One for the finger, one for the glide.
  expect(ends).toBe(2);
});

test('two fingers zoom the document, and what is between them stays there', async ({ editor }) => {
  const { fingers, hears, view } = await openOnPhone(editor);
  // Two fingers on one upright line, equally far above and below 300, so the point between them
  // stays where it is.
  const spread = (pixels: number): Place[] => [
    [150, 300 - pixels],
    [150, 300 + pixels],
  ];
  // The first finger comes alone and stays, as spread(50) begins with the same place at 250.
  await fingers.touch([[150, 250]]);
  await fingers.touch(spread(50));
  for (let pixels = 55; pixels <= 95; pixels += 5) await fingers.move(spread(pixels));
  await fingers.touch([]);
  // From 55 to 95 pixels the distance grows 1.73 times, and three levels of 1.2 make 1.728, so
  // level 10 becomes 13.
  await expect.poll(async () => (await view()).zoom).toBe(13);
  const { x, y } = await view();
  const scale = 1.2 ** 3;
  const top = (await editor.page.locator('#map').boundingBox())!.y;
  // What was 150 pixels from the document's left edge is now at 150 × 1.728, about 259, and should
  // still be 150 from the edge of the screen. That makes x about 109.
  expect(Math.abs(x + 150 - 150 * scale)).toBeLessThan(5);
  // The same downwards, counted from the top of the map, as the fingers' places are counted from
  // the top of the page.
  expect(Math.abs(y + 300 - top - (300 - top) * scale)).toBeLessThan(5);
  await editor.core.receives(/^clientzoom .* tiletwipwidth=2222 /);
  await hears();
});

test('a tap on the address over a link asks before one goes there, and leaves the caret', async ({
  editor,
}) => {
  const { tap, hears } = await openOnPhone(editor);
  const hyperlink = { text: 'here', link: 'https://example.org/a' };
  // Sent as if the core had told of a caret on a link, so the document itself needs none.
  await editor.core.push(
    `invalidatecursor: ${JSON.stringify({ viewId: '0', rectangle: '3000, 3000, 15, 300', hyperlink })}`,
  );
  const { x, y } = (await editor.page.getByText(hyperlink.link).boundingBox())!;
  await tap([x + 10, y + 5]);
  await editor.page.getByRole('button', { name: 'Open link' }).waitFor();
  // No mouse message has gone out, so the caret is where it was.
  await hears();
});

test('a swipe does not end the slideshow', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  // Starts the show directly, without the menus of the phone.
  await page.evaluate(() => mivo.Map.THIS!.fire('fullscreen'));
  const slides = page.frameLocator('iframe.slideshow-frame').locator('image');
  await expect(slides).toHaveCount(4);
  await page.waitForFunction(() => document.fullscreenElement);
  const fingers = new Fingers(await page.context().newCDPSession(page));
  // Begins near the left edge and goes to the right as far as 360, the swipe with which the
  // browser goes back.
  await fingers.touch([[30, 300]]);
  for (let x = 40; x < 380; x += 20) await fingers.move([[x, 300]], 16);
  await fingers.touch([], 16);
  // The browser takes its step once its arrow has come to an end.
  await page.waitForTimeout(1000);
  await expect(slides).toHaveCount(4);
});

test('who has read on before they edit writes where they tap, and not where the caret was', async ({
  editor,
}) => {
  const { page } = editor;
  // Opened for reading, without going on to edit as the other tests do.
  await editor.visit('The roof garden.text');
  await editor.isReady();
  const hasKeyboard = () => page.evaluate(() => mivo.Map.THIS!.hasFocus());
  // Takes the view away from the caret, which stays at the start of the text.
  await page.evaluate(() => mivo.Map.THIS!.scrollTop(900));
  await page.locator('#mobile-edit-button').tap();
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  await editor.isAtRest();
  // Typing now would go to a place out of sight, so the document does not take the keyboard until
  // the tap.
  expect(await hasKeyboard()).toBe(false);
  await page.touchscreen.tap(150, 300);
  await expect.poll(hasKeyboard).toBe(true);
});

test('after a correction, one sees it at the size at which one was reading, or as wide as a phone that was turned', async ({
  editor,
}) => {
  const { page } = editor;
  const zoom = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getZoom());
  // Goes from reading to editing, where the zoom is 10, does the work and returns. The Edit button
  // is back when reading has begun again, so the caller can then look at the zoom.
  const edit = async (work: () => Promise<unknown>): Promise<void> => {
    await page.getByRole('button', { name: 'Edit' }).tap();
    await expect.poll(zoom).toBe(10);
    await work();
    await page.getByRole('button', { name: 'Done' }).tap();
    await expect(page.getByRole('button', { name: 'Edit' })).toBeVisible();
  };
  await editor.visit('The roof garden.text');
  await editor.isReady();
  expect(await zoom()).toBe(5);
  await edit(async () => {
    // The letter is typed far down, so the return to level 5 also has to bring that place into
    // view.
    await page.evaluate(() => mivo.Map.THIS!.scrollTop(900));
    await page.touchscreen.tap(150, 300);
    await editor.type('a');
    await editor.isAtRest();
  });
  expect(await zoom()).toBe(5);
  const isCaretInSight = await page.evaluate(() => {
    const map = mivo.Map.THIS!;
    return map.getBounds().contains(map.docLayer!.ownCaret.bounds!);
  });
  expect(isCaretInSight).toBe(true);

  await edit(() => page.setViewportSize({ width: 780, height: 390 }));
  // The phone was turned while editing, so the width it had before no longer counts: the document
  // fits the 780 pixels at level 9 and does not go back to 5.
  expect(await zoom()).toBe(9);
  // A size chosen by the reader and not given by the width, which has to return as well.
  await page.evaluate(() => mivo.Map.THIS!.setZoom(7));
  await edit(() => editor.isAtRest());
  expect(await zoom()).toBe(7);
  await edit(() => page.evaluate(() => mivo.Map.THIS!.setZoom(12)));
  // A size chosen while editing stays, and the 7 from before does not come back.
  expect(await zoom()).toBe(12);
});

test.describe('on a tablet', () => {
  test.use(tablet);

  test('a keyboard that was put away comes back with a tap into the text, and real keys go on', async ({
    editor,
  }) => {
    const { page, core } = editor;
    await editor.open('The roof garden.text');
    const field = page.locator('#clipboard-area');
    const acceptsKeys = () => page.evaluate(() => mivo.Map.THIS!.canAcceptKeyboardInput());
    const putKeyboardAway = async (): Promise<void> => {
      // A low window stands for the keyboard on the screen. The menu bar hides when the page has
      // noticed, and without waiting for that, the two changes of size could pass as none.
      await page.setViewportSize({ width: 1080, height: 400 });
      await expect(page.locator('#main-menu')).toBeHidden();
      await page.setViewportSize({ width: 1080, height: 810 });
      await expect.poll(acceptsKeys).toBe(false);
    };
    await page.touchscreen.tap(450, 335);
    await expect(field).toBeFocused();
    await putKeyboardAway();
    // It moves the caret.
    await page.getByRole('button', { name: 'Toggle Bulleted List' }).tap();
    await core.receives(/^vyn \.vyn:DefaultBullet/);
    await editor.isAtRest();
    // The button has changed the text and moved the caret, yet the keyboard stays away until one
    // taps into the text.
    await expect(field).not.toBeFocused();

    await page.touchscreen.tap(450, 335);
    await expect(field).toBeFocused();
    await putKeyboardAway();
    // Keys typed while the screen's keyboard is away stand for a real one, so the field keeps the
    // focus when a button is tapped after that.
    await editor.type('a');
    await page.getByRole('button', { name: 'Bold', exact: true }).tap();
    await core.receives(/^vyn \.vyn:Bold/);
    await editor.isAtRest();
    await expect(field).toBeFocused();
  });

  test('after a list or a dialog, the keyboard is back for who was writing, and the next words are as chosen', async ({
    editor,
  }) => {
    const { page, core } = editor;
    await editor.open('The roof garden.text');
    const field = page.locator('#clipboard-area');
    const size = page.getByRole('combobox', { name: 'Font Size' });
    const chooseSize = async (text: string): Promise<void> => {
      await size.tap();
      // The keyboard goes while the list is open, which makes the window high again. The choice is
      // made after the page has noticed.
      await page.setViewportSize({ width: 1080, height: 810 });
      await expect(page.locator('#main-menu')).toBeVisible();
      await page.getByRole('option', { name: text, exact: true }).tap();
      await editor.isAtRest();
    };
    await page.touchscreen.tap(450, 335);
    await expect(field).toBeFocused();
    await page.setViewportSize({ width: 1080, height: 400 });
    await chooseSize('24');
    await expect(field).toBeFocused();
    await editor.type('a');
    await core.receives(/^textinput /);
    // The letter typed after the choice has the new size, so the choice was not lost when the
    // focus went back to the text.
    await expect(size).toHaveValue('24');

    await page.setViewportSize({ width: 1080, height: 400 });
    await page.evaluate(() => mivo.Map.THIS!.showQOAboutDialog());
    await page.setViewportSize({ width: 1080, height: 810 });
    await expect(page.locator('#main-menu')).toBeVisible();
    await page.getByRole('button', { name: 'Close', exact: true }).tap();
    await expect(field).toBeFocused();

    // Who had none gets none.
    await page.evaluate(() => mivo.Map.THIS!.focus(false));
    await chooseSize('12');
    await expect(field).not.toBeFocused();
  });
});

test('a shape is selected only as long as one sees that, whichever way one goes between reading and editing', async ({
  editor,
  core,
  page,
}) => {
  const box = { kind: 'rectangle', x: 2000, y: 2000, width: 5000, height: 4000, text: '' };
  await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.visit('One.slides');
  await editor.isReady();
  const frame = page.locator('.shape-frame');
  // Waits for the selection itself and not for its frame, which stays hidden while one reads.
  const tapShape = async (): Promise<void> => {
    await page.touchscreen.tap(...(await locate(page, [4000, 4000])));
    await page.waitForFunction(() => mivo.Map.THIS!.docLayer!.graphicSelection.isAny);
  };
  await tapShape();
  await expect(frame).toBeHidden();
  // The shape tapped while reading is still selected, and its frame appears as soon as one can
  // edit.
  await page.getByRole('button', { name: 'Edit' }).tap();
  await expect(frame).toBeVisible();
  await page.getByRole('button', { name: 'Done' }).tap();
  await page.getByRole('button', { name: 'Edit' }).tap();
  // Going to reading and back has dropped the selection, so this key must find nothing to delete.
  // The tap below then shows that the shape is still there.
  await editor.press('Delete');
  await editor.isAtRest();
  await tapShape();
  await expect(frame).toBeVisible();
});
