/*
 * Opens documents under all sorts of conditions, from refusals, passwords and tokens to a first
 * picture that is painted before the scripts arrive and must not move afterwards. The tests of
 * early painting hold back bundle.js by a route, wait for what is already on the page or at the
 * core, and then let it through. For several of them keepsItsPlace does this and hands back the
 * early canvas, which countOtherPixels compares with the final one. notePlacesOfText runs inside
 * the page and reports through a global set.
 */
import { devices, type BrowserContextOptions, type ElementHandle, type Page } from '@playwright/test';
import { expect, test } from './editor';

for (const [documentName, text] of [
  ['Refused.txt', 'Failed to load the document. Please ensure the file type is supported'],
  ['Too slow.txt', 'This document is either malformed or is taking more resources than allowed.'],
  ['Storage away.txt', /Failed to read document from storage.*\(127\.0\.0\.1:\d+\)/],
  ['Unknown host.txt', 'Unauthorized WOPI host.'],
  ['Disk full.txt', 'No disk space left on server'],
  ['Too many users.txt', 'This service is limited to 10 documents, and 20 connections total by the admin.'],
  ['Out of service.txt', 'Service is unavailable.'],
] as const)
  test(`"${documentName}" does not open, and the page says why and stops trying`, async ({ editor }) => {
    await editor.visit(documentName);
    await editor.sees(text);
    await editor.click('OK');
    await editor.sees('Not connected');
    await editor.seesNo(/ing\.\.\.$/);
  });

// %E0%A4%A breaks off inside an escape, and %% is no escape at all, so decoding either as a URI
// component throws.
for (const [parameters, text] of [
  ['', 'Wrong or missing WOPISrc parameter'],
  ['WOPISrc=%E0%A4%A&lang=%%', 'Failed to load the document.'],
] as const)
  test(`an address with the parameters "${parameters}" gets an answer`, async ({ editor, core }) => {
    await editor.page.goto(`${core.address}browser/any/app.html?${parameters}`);
    await editor.sees(text);
    await expect(editor.page.locator('dialog')).toHaveCount(1);
  });

test('what an address asks for stays in its own field of the request', async ({ editor, core }) => {
  await editor.open('Welcome.txt', { timestamp: '1 password=x', lang: 'no-such language=<b>' });
  // The blank in the timestamp arrives as %20, so "password=x" stays part of that value. As \S+
  // matches no blank, the pattern also fails if a raw one gets through before the next field.
  await core.receives(/^load url=\S+ timestamp=1%20password\S+ lang=no-such%20language\S+ device\S+$/);
});

test('a password is asked for until it is right', async ({ editor }) => {
  await editor.visit('Password to view.txt');
  await editor.sees('Document requires password to view.');
  await editor.type('guess');
  await editor.press('Enter');
  await editor.sees('Wrong password provided. Please try again.');
  await editor.type('secret');
  await editor.press('Enter');
  await editor.isReady();
  await editor.sees('All changes saved');
});

test('without the password for changes one can still read', async ({ editor }) => {
  await editor.visit('Password to edit.txt');
  await editor.sees('Hit Cancel to open in view-only mode.');
  await editor.click('Cancel');
  await editor.sees('Read-only');
});

test('a document whose last session is still being closed opens by itself', async ({ editor }) => {
  await editor.visit('Still closing.txt');
  await editor.sees('Cleaning up the document from the last session.');
  await editor.isReady();
  await editor.seesNo('Cleaning up');
});

test('a document that never gets free is given up', async ({ editor }) => {
  // The clock has to be replaced before the page loads, or its timers would run in real time.
  await editor.page.clock.install();
  await editor.visit('Always closing.txt');
  // Each round moves the page's clock on by 50 seconds, looks for the message for 50 ms, and tries
  // again 20 ms later.
  await expect(async () => {
    await editor.page.clock.fastForward(50_000);
    await expect(editor.page.getByText('please try again later')).toBeVisible({ timeout: 50 });
  }).toPass({ intervals: [20] });
});

test.describe('with a core that checks tokens', () => {
  test.use({ coreOptions: { accessToken: 'valid' } });

  test('a page with another token is turned away', async ({ editor }) => {
    await editor.visit('Welcome.txt', { pageVariables: '{"accessToken":"outdated"}' });
    await editor.sees('Unauthorized WOPI host.');
  });

  test('a user whose token runs out soon is told so', async ({ editor }) => {
    const accessTokenTTL = String(Date.now() + 5 * 60_000);
    await editor.open('Welcome.txt', { pageVariables: JSON.stringify({ accessTokenTTL }) });
    await editor.sees('Your session will expire in');
  });

  test('a token that ends during an outage keeps nobody out who gets a new one, with all that was typed', async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Text.txt', 'one');
    const accessTokenTTL = String(Date.now() + 5 * 60_000);
    await editor.open('Text.txt', { pageVariables: JSON.stringify({ accessTokenTTL }) });
    await editor.sees('Your session will expire in');
    const renew = (token: string): Promise<void> =>
      page.evaluate((newToken) => app.socket!.renewToken(newToken), token);
    // The core is set up for the token 'valid', so this one does no harm to the open connection
    // but is turned down when the page connects again.
    await renew('ends overnight');
    await editor.seesNo('Your session will expire in');
    await editor.press('End');
    await editor.isAtRest();
    // While the core refuses, the page announces an outage that ends by itself. Once the core
    // answers again it rejects the token, and the message changes to an expired session.
    await core.disturb({ isRefusing: true });
    await core.dropConnections();
    await editor.sees('It comes back by itself.');
    await core.disturb({ isRefusing: false });
    await editor.sees('Your session has been expired');
    await editor.seesNo('It comes back by itself.');
    await editor.click('OK');
    // Typed without a valid session. It has to be kept until the next token comes, and then follow
    // "one".
    await editor.type(' more');
    await editor.sees('Not connected');
    await renew('valid');
    await editor.isReady();
    await editor.saves('one more');
  });
});

for (const [device, options] of [
  ['a desktop', {}],
  ['a phone', devices['Pixel 7']!],
  ['a tablet', devices['iPad (gen 7) landscape']!],
] as const)
  test.describe(`on ${device}`, () => {
    // These five are picked out because a device also names its default browser, which Playwright
    // does not let a describe block set. On the desktop all five are undefined.
    const { viewport, isMobile, hasTouch, deviceScaleFactor, userAgent }: BrowserContextOptions = options;
    test.use({ viewport, isMobile, hasTouch, deviceScaleFactor, userAgent });

    for (const documentName of [
      'The roof garden.text',
      'A year at home.sheet',
      'A garden on the roof.slides',
    ])
      test(`"${documentName}" is being painted while the page still loads its scripts`, async ({
        editor,
        core,
      }) => {
        // A promise runs its function at once, so release is the real resolver before anything can
        // call it.
        let release = (): void => {};
        const isPainted = new Promise<void>((resolve) => (release = resolve));
        await editor.page.route('**/bundle.js', async (route) => {
          await isPainted;
          await route.continue();
        });
        const opening = editor.visit(documentName);
        // The core gets this request while bundle.js is still held, so it can't come from that
        // script.
        await core.receives(/^tilecombine/);
        release();
        await opening;
        await core.receives(/^tileprocessed/, 6);
        await editor.page.waitForTimeout(500);
        expect(await core.received('tilecombine')).toHaveLength(1);
        expect(await core.received('canceltiles')).toEqual([]);
      });
  });

for (const [documentName, parameters] of [
  ['The roof garden.text', {}],
  ['The roof garden.text', { lang: 'he', userinterfacemode: 'folibar' }],
  ['The lighthouse.txt', { permission: 'view' }],
  ['Read only.txt', {}],
  ['A flat for two.drawing', {}],
  ['The trees of the town.sheet', {}],
  ['The trees of the town.sheet', { permission: 'readonly' }],
] as [string, Record<string, string>][])
  test(`one sees "${documentName}" ${JSON.stringify(parameters)} before the scripts are there, and it keeps its place`, async ({
    editor,
  }) => {
    // The early canvas is gone from the page by now, but the handle keeps it and its pixels
    // readable.
    const early = await keepsItsPlace(editor.page, () => editor.visit(documentName, parameters));
    // A sheet gets its headers and its grid only then.
    if (!documentName.endsWith('.sheet')) expect(await early.evaluate(countOtherPixels)).toBe(0);
  });

test('a click and what one types before the scripts are there reach the document', async ({
  editor,
  core,
}) => {
  await core.writeFile('Early.txt', 'One\nTwo');
  await keepsItsPlace(
    editor.page,
    () => editor.visit('Early.txt'),
    async (place) => {
      // The click lands 50 pixels above the lower edge, under the two short lines, and puts the
      // caret behind "Two".
      await editor.page.mouse.click(place.x + place.width / 2, place.y + place.height - 50);
      await editor.type(' moree');
      await editor.press('Backspace');
      await editor.press('Home');
      await editor.type('Not ');
      await editor.press('Control+End');
      await editor.type('!');
      // What is typed after Delete is not taken over: the expected text goes from "!" straight to
      // the "." that is typed once the page is ready.
      await editor.press('Delete');
      await editor.type('not here');
    },
  );
  await editor.type('.');
  await editor.saves('One\nNot Two more!.');
});

/** Holds up the longest script until one sees the document, and returns what one saw of it. */
async function keepsItsPlace(
  page: Page,
  open: () => Promise<unknown>,
  actEarly?: (place: { x: number; y: number; width: number; height: number }) => Promise<void>,
): Promise<ElementHandle> {
  let release = (): void => {};
  const isSeen = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/bundle.js', async (route) => {
    await isSeen;
    await route.continue();
  });
  // Not awaited yet, as opening may need the script that is held until release is called.
  const opening = open();
  const early = await page.waitForSelector('canvas#early-picture');
  const place = (await early.boundingBox())!;
  await actEarly?.(place);
  release();
  await opening;
  await expect(page.locator('#early-picture')).toHaveCount(0);
  // The real canvas has to take the very same box, or the text would jump.
  expect(await page.locator('#document-canvas').boundingBox()).toEqual(place);
  return early;
}

test.describe('with a sidebar that comes a moment after the text', () => {
  test.use({ coreOptions: { pageVariables: {} } });

  for (const extension of ['txt', 'TXT'])
    test(`a plain text keeps its place when only its host knows that it ends in ".${extension}"`, async ({
      editor: { page },
      core,
    }) => {
      // Has to be set before the page opens its socket. Messages from the page still reach the
      // server by themselves, because a handler is set for the other direction alone.
      await page.routeWebSocket(/./, (socket) => {
        const server = socket.connectToServer();
        server.onMessage((message) =>
          socket.send(
            String(message).startsWith('wopi: ') ? String(message).replace('.TXT', `.${extension}`) : message,
          ),
        );
      });
      // The query keeps the address from ending in ".txt"; the extension under test comes with the
      // "wopi: " message instead.
      const source = encodeURIComponent(`${core.address}documents/The lighthouse.txt?id=7`);
      await keepsItsPlace(page, () => page.goto(`${core.address}browser/any/app.html?WOPISrc=${source}`));
    });

  test('the tiles in sight are asked for once', async ({ editor, core }) => {
    await core.disturb({ imageDelayMs: 300 });
    await editor.open('The roof garden.text');
    await expect(editor.page.locator('#sidebar-panel input').first()).toBeVisible();
    await core.receives(/^tileprocessed/, 12);
    expect(await core.received('tilecombine')).toHaveLength(1);
  });

  for (const [documentName, hasSidebar] of [
    ['The roof garden.text', true],
    ['The lighthouse.txt', false],
  ] as const)
    test(`the text of "${documentName}" keeps its place once one can read it`, async ({ editor, core }) => {
      // The sidebar's messages are held for 1.5 seconds, so that later ones overtake them. The
      // pause of two seconds further down is longer than that, and the sidebar has had its effect
      // when the places are counted.
      await editor.page.routeWebSocket(/./, (page) => {
        const server = page.connectToServer();
        server.onMessage((message) => {
          const isSidebar = typeof message === 'string' && message.startsWith('wiredialog:');
          // By then, a busy machine has painted the text, too.
          setTimeout(() => page.send(message), isSidebar ? 1500 : 0);
        });
      });
      await editor.page.addInitScript(notePlacesOfText);
      await editor.open(documentName);
      await core.receives(/^vyn \.vyn:SidebarShow/);
      await editor.page.waitForTimeout(2000);
      const fields = editor.page.locator('#sidebar-panel input');
      expect(await fields.count()).toBe(hasSidebar ? 3 : 0);
      expect(await editor.page.evaluate(() => globalThis.placesOfText.size)).toBe(1);
    });
});

declare global {
  /** Where the document's left edge was, in CSS pixels of the window, in all display frames that showed text. */
  var placesOfText: Set<number>;
}

/**
 * Runs in the page before its own scripts. It is passed there as source, so it can use nothing
 * from this module.
 */
function notePlacesOfText(): void {
  globalThis.placesOfText = new Set();
  let isTextThere = false;
  const look = (): void => {
    // Asks for the next frame first, so that the early return below does not end the watch.
    requestAnimationFrame(look);
    const map = globalThis.mivo?.Map.THIS;
    const canvas = document.querySelector<HTMLCanvasElement>('#document-canvas');
    if (!map?.docLayer || !canvas) return;
    const pixels = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, 300).data;
    // Looks at the red byte of a pixel and at its alpha, three bytes on. Opaque black (0, 0, 0,
    // 255) counts as text, an untouched transparent pixel (0, 0, 0, 0) does not. Once text has
    // been seen, later frames count even if they show none.
    isTextThere ||= pixels.some((value, index) => index % 4 === 0 && value < 90 && pixels[index + 3] === 255);
    const { x } = map.latLngToContainerPoint({ lat: 0, lng: 0 });
    // The set keeps equal places once, so a text that stays put leaves a single entry.
    if (isTextThere) placesOfText.add(Math.round(x + canvas.getBoundingClientRect().left));
  };
  look();
}

/** How much the layer has drawn otherwise, apart from the scroll bar. */
function countOtherPixels(early: Node): number {
  const canvases = [early, document.getElementById('document-canvas')] as HTMLCanvasElement[];
  const [one, other] = canvases.map((canvas) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width - 30, canvas.height);
    // Views the four bytes of a pixel as one number, so that a pixel counts once however many
    // channels differ.
    return new Uint32Array(data.buffer);
  });
  // Pixels beyond the end of a shorter second canvas are undefined and count as different.
  return one!.reduce((count, pixel, index) => count + Number(pixel !== other![index]), 0);
}
