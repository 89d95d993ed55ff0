/*
 * Types into texts, sheets, slides and comments while the line or the core fails, and checks that
 * the words are in the saved file once, or are offered when their place is in doubt. The desks
 * describe three kinds of document in one form, so that writeOverOutages can take each through all
 * entries of outages: alone, with a second person, and on a phone. The later tests set up one
 * failure by hand. Waiting text shows as .held-text, and text without a sure place as
 * .offered-text, which one inserts or discards.
 */
import { phone } from './devices';
import { type Editor, expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { locate } from './slide-places';
import { cellsIn } from './typed-cells';

// Gives the tests of this file three times the usual timeout.
test.slow();

const question = 'This was typed while the document was away';

/** Where somebody writes. In a sheet, a tab or a line break leads to the next cell. */
interface Desk {
  documentName: string;
  content: string;
  /**
   * Brings the caret from where it is after opening to where the words go.
   */
  goThere(editor: Editor): Promise<void>;
  /** The first one before all outages. Of each two that follow, one is for an outage, and one for right after it. */
  words: string[];
  /** A second person changes what stands above. */
  changeAbove(other: Editor): Promise<void>;
  /**
   * Turns the saved file into the same form as expected, for toEqual to compare.
   */
  read(file: string): unknown;
  /** With so many changes above. */
  expected(changeCount: number): unknown;
}

/**
 * Thirteen pieces: one before the outages, then two for each of the six. Another outage needs two
 * more here, and two more goods.
 */
const sentences = [
  ...['We water the tomatoes on Monday', ', the figs', ' and the basil. ', 'Nobody cuts', ' the old rose. '],
  ...['The shed needs', ' a new roof, ', 'which Anna', ' will pay for. ', 'Bring gloves', ', a rake and '],
  ...['something', ' to drink.'],
];
const text = sentences.join('');
const goods = 'Tea Bread Figs Salt Rice Milk Beans Eggs Soap Oil Jam Nuts Corn'.split(' ');

const desks: Record<string, Desk> = {
  'a text': {
    documentName: 'Garden.txt',
    content: 'Garden\n\nSee you there',
    // From "Garden" to the empty line under it.
    goThere: (editor) => editor.press('ArrowDown'),
    words: sentences,
    changeAbove: (other) => other.press('Enter'),
    read: (file) => file,
    expected: (changeCount) => `${'\n'.repeat(changeCount)}Garden\n${text}\nSee you there`,
  },
  'a sheet': {
    documentName: 'Garden.sheet',
    content: JSON.stringify({ sheets: [{ name: 'One', cells: { A1: 'Garden', A20: 'Sum' } }] }),
    goThere: async (editor) => {
      for (const key of ['ArrowDown', 'ArrowDown']) await editor.press(key);
      // The address field tells that both steps have arrived. Typing sooner could fill a cell
      // above.
      await expect(editor.page.getByLabel('cell address')).toHaveValue('A3');
    },
    words: goods.map((name, index) => `${name}\t${index}\n`),
    changeAbove: async (other) => {
      // A1 gets the same word each time, and ArrowUp goes back there for the next change. So the
      // sheet looks the same after one change as after six, and the rows below don't shift.
      await write(other, 'Market\n');
      await other.press('ArrowUp');
    },
    read: (file) => cellsIn(file),
    // Index 0 gives "Tea" in A3 and "0" in B3, index 12 gives "Corn" in A15 and "12" in B15.
    expected: (changeCount) => ({
      ...{ A1: changeCount > 0 ? 'Market' : 'Garden', A20: 'Sum' },
      ...Object.fromEntries(
        goods.flatMap((name, index) => [
          [`A${index + 3}`, name],
          [`B${index + 3}`, String(index)],
        ]),
      ),
    }),
  },
  'an open text on a slide': {
    documentName: 'Garden.slides',
    content: JSON.stringify({
      slides: [{ shapes: [{ kind: 'text', x: 600, y: 600, width: 12_000, height: 6000, text: 'Garden\n' }] }],
    }),
    goThere: async (editor) => {
      await openText(editor);
      await editor.press('ArrowDown');
    },
    words: sentences,
    changeAbove: async (other) => {
      // From the second change on, the text is usually open already and needs no double click.
      if (!(await other.page.locator('.blinking-cursor').isVisible())) await openText(other);
      await other.press('Control+Home');
      await other.press('Enter');
    },
    read: (file) => textOnSlide(JSON.parse(file).slides[0]),
    expected: (changeCount) => `${'\n'.repeat(changeCount)}Garden\n${text}`,
  },
};

function textOnSlide({ shapes }: { shapes: [{ text: string }] }): string {
  return shapes[0].text;
}

async function openText({ page }: Editor): Promise<void> {
  // The point is near the top of the text box, which reaches from 600 to 12 600 across in the
  // documents that come here.
  await page.mouse.dblclick(...(await locate(page, [7000, 800])));
  await page.locator('.blinking-cursor').waitFor();
}

async function write(editor: Editor, text: string): Promise<void> {
  // The group in the pattern keeps the separators: "Tea\t0\n" gives "Tea", a tab, "0", a line
  // break and an empty rest.
  for (const part of text.split(/([\n\t])/))
    if (part === '\n') await editor.press('Enter');
    else if (part === '\t') await editor.press('Tab');
    else await editor.type(part);
}

/** The caret stands behind the first line, and the core has told so. */
async function openAtLineEnd(editor: Editor): Promise<FailingNetwork> {
  // Comes before the document is opened, so that its connection already goes over the network that
  // the test controls.
  const network = await FailingNetwork.under(editor);
  await editor.core.writeFile('Text.txt', 'one\ntwo');
  await editor.open('Text.txt');
  await editor.press('End');
  await editor.isAtRest();
  return network;
}

/** The browser tells a moment later. What one types before that is under way, and may be asked about. */
async function loseConnection({ page }: Editor, network: FailingNetwork): Promise<void> {
  network.breakDown();
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
}

/** Who comes back to the page need not wait for the next attempt to connect. */
async function comeBack(editor: Editor, network: FailingNetwork): Promise<void> {
  // The line has to work before the event, as the attempt that the event sets off would fail
  // otherwise.
  network.end();
  await editor.page.evaluate(() => window.dispatchEvent(new Event('focus')));
}

/**
 * Over a silent line, what is typed before anybody notices is lost. Or the core has got it, and the page has not heard so. The
 * core knows who comes back, or forgets, or has closed the document meanwhile and reads it anew.
 */
const outages = [
  ['cut', 'knows'],
  ['silent', 'knows'],
  ['unheard', 'knows'],
  ['cut', 'forgets'],
  ['silent', 'forgets'],
  ['cut', 'reads anew'],
] as const;

/** Writes, saves once in each outage, and finds all that in the file. */
async function writeOverOutages(desk: Desk, editor: Editor, other?: Editor): Promise<void> {
  const { core, page } = editor;
  const network = await FailingNetwork.under(editor);
  const { documentName } = desk;
  const [first, ...words] = desk.words;
  await core.writeFile(documentName, desk.content);
  await editor.open(documentName);
  await other?.open(documentName);
  await page.bringToFront();
  await desk.goThere(editor);
  await write(editor, first!);
  for (const [index, [line, kind]] of outages.entries())
    await test.step(`the line is ${line} and the core ${kind}`, async () => {
      await editor.isAtRest();
      // Set anew in each round, so that a core that forgot last time knows people again.
      await core.disturb({ isForgetful: kind === 'forgets' });
      // Round 0 takes words 0 and 1, round 5 takes words 10 and 11.
      const [meanwhile, afterwards] = words.slice(2 * index);
      // After a cut the page knows that it is away before anything is typed. In the other two
      // cases typing starts while it still believes in the line.
      if (line === 'cut') await loseConnection(editor, network);
      else if (line === 'silent') network.fallSilent();
      else network.holdAnswers();
      await write(editor, meanwhile!);
      // toHaveText evens out white space on both sides, so the tab in "Bread\t1\n" counts as a
      // blank, and the line break at the end is ignored.
      await expect(page.locator('.held-text')).toHaveText(meanwhile!);
      // The core could get the words, but its answers were held, so the page can't tell whether
      // they have arrived.
      if (line === 'unheard') network.breakDown();
      // Pressed during the outage, this save has to reach the core later, and once, which the
      // counts below check.
      await editor.press('Control+s');
      if (other) {
        // In a text and on a slide, this moves the place of the waiting words down by a line while
        // the page can't hear of it.
        await other.page.bringToFront();
        await desk.changeAbove(other);
        await other.isAtRest();
        await page.bringToFront();
      }
      // Comes after the other person's change is at rest; closing sooner could lose that change.
      if (kind === 'reads anew') await core.closeDocuments();
      await comeBack(editor, network);
      // Typed without waiting for the connection, so that it falls into the very return of the
      // document.
      await write(editor, afterwards!);
      await core.receives(/^save /, index + 1);
      // The first word is enough at this point: ", the figs" gives "the", and "Bread\t1\n" gives
      // "Bread". The whole is compared at the end.
      await expect.poll(() => core.readFile(documentName)).toContain(/\w+/.exec(meanwhile!)![0]);
    });
  await editor.isAtRest();
  await editor.press('Control+s');
  await core.receives(/^save /, outages.length + 1);
  await expect
    .poll(async () => desk.read(await core.readFile(documentName)))
    .toEqual(desk.expected(other ? outages.length : 0));
  // Six saves from the outages and the last one make seven. One more would be a repetition.
  expect(await core.received('save ')).toHaveLength(outages.length + 1);
}

for (const [where, desk] of Object.entries(desks)) {
  test(`what one writes in ${where} is there once after each outage`, ({ editor }) =>
    writeOverOutages(desk, editor));

  test(`so it is in ${where} when somebody else changes what stands above`, async ({ editor }) =>
    writeOverOutages(desk, editor, await editor.invite()));

  test.describe('on a phone', () => {
    test.use(phone);

    test(`so it is in ${where}`, ({ editor }) => writeOverOutages(desk, editor));
  });
}

test('what one types after a click has no proven place, and is offered until one has put the caret there', async ({
  editor,
  core,
  page,
}) => {
  const network = await openAtLineEnd(editor);
  network.breakDown();
  // Undo takes back "much" but leaves this line break, so "more" gets a line of its own between
  // "one" and "two".
  await editor.press('Enter');
  await editor.type('much');
  // One can take back what waits, and goes on there.
  await editor.press('Control+z');
  await editor.type('more');
  // While away, the page can't prove which place in the text the click means. So "there" is
  // offered, while "more", whose place is known, is held.
  await page.mouse.click(640, 250);
  await editor.type('there');
  await expect(page.locator('.offered-text q')).toHaveText('there');
  await expect(page.locator('.held-text')).toHaveText('more');
  // This save waits for the offer: the core has none while the offer is open, and one after it is
  // inserted.
  await editor.press('Control+s');
  await comeBack(editor, network);
  await editor.isReady();
  // Who has had the time to read it goes to the place.
  await page.waitForTimeout(1100);
  expect(await core.received('save ')).toEqual([]);
  // A format can't be offered, and what tells so leaves the offer in sight.
  await editor.press('Control+b');
  const notice = page.locator('.snackbar', { hasText: 'Click where this belongs' });
  const { y, height } = (await notice.boundingBox())!;
  expect(y + height).toBeLessThan((await page.locator('.offered-text').boundingBox())!.y);
  // This gives the offer its place, behind "two", hence "twothere" in the file.
  await editor.press('Control+End');
  // It stays in sight meanwhile.
  await page.mouse.move(800, 600);
  await page.mouse.wheel(0, 500);
  // Makes sure that the view has really moved, as the offer's staying in sight would prove nothing
  // otherwise.
  await page.waitForFunction(() => mivo.Map.THIS!.scrollOffset().y > 200);
  await editor.click('Insert here');
  await core.hasSaved('Text.txt', 'one\nmore\ntwothere');
  expect(await core.received('save ')).toHaveLength(1);
});

test('the title of a slide that could not be added comes into no other', async ({ editor, core, page }) => {
  const network = await FailingNetwork.under(editor);
  const { documentName, content } = desks['an open text on a slide']!;
  await core.writeFile(documentName, content);
  await editor.open(documentName);
  await openText(editor);
  await editor.isAtRest();
  network.breakDown();
  // Belongs to the open text and comes back there, unlike the title, which is typed for a slide
  // that the core has not added.
  await editor.type('kept');
  await page.locator('[id$="_item_insertpage"]').click({ force: true });
  await editor.type('Title');
  await comeBack(editor, network);
  await editor.isReady();
  await expect(page.locator('.offered-text q')).toHaveText('Title');
  // Where no text is open, nothing takes it.
  await page.mouse.click(...(await locate(page, [14_000, 8000])));
  await expect(page.getByRole('button', { name: 'Insert here' })).toBeDisabled();
  await editor.click('Discard');
  await editor.press('Control+s');
  // The letters around "kept" are left open, because the double click decides where in "Garden"
  // the caret goes.
  await expect.poll(() => core.readFile(documentName)).toMatch(/"text":\s*"\w*kept\w*\\n"/);
});

test('what one adds to the text of a cell while the connection goes comes back behind that text', async ({
  editor,
  core,
  page,
}) => {
  const cells = { A1: 'Figs' };
  await core.writeFile('Goods.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Goods.sheet');
  await editor.isAtRest();
  await editor.press('F2');
  await editor.type(' and');
  // By now the core has " and", so the outage catches " dates" alone.
  await editor.isAtRest();
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await page.waitForFunction(() => !app.socket!.connected());
  await editor.type(' dates');
  await core.disturb({ isRefusing: false });
  await expect(page.locator('.offered-text q')).toHaveText(' dates');
  // Gives the offer a caret in A1. The cell still holds " and", although no Enter had finished it
  // before the outage.
  await page.mouse.click(...(await locate(page, [300, 100])));
  await editor.click('Insert here');
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Goods.sheet')))
    .toEqual({ A1: 'Figs and dates' });
});

test('a line that goes on by itself after some seconds brings all that one has typed', async ({
  editor,
  core,
  page,
}) => {
  const network = await openAtLineEnd(editor);
  network.fallSilent();
  // Goes out before the page notices the silence, while the next words are typed after that. The
  // file has to show them all in order, after a single save.
  await editor.type(' more');
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.type(' and more');
  await editor.press('Control+s');
  network.endUnnoticed();
  await editor.type('.');
  await core.hasSaved('Text.txt', 'one more and more.\ntwo');
  expect(await core.received('save ')).toHaveLength(1);
});

test('nothing is typed twice when a core that knows nobody has got the last letters', async ({
  editor,
  core,
  page,
}) => {
  const network = await openAtLineEnd(editor);
  await core.disturb({ isForgetful: true });
  network.holdAnswers();
  await editor.type(' more');
  // The last letter of " more" has reached the core, but the answer is held and the page can't
  // know. So it offers the doubtful word together with the "!" instead of typing it again. The
  // file has "more" even after the offer is discarded.
  await core.receives(/^textinput .*text=e/);
  network.breakDown();
  await editor.type('!');
  await comeBack(editor, network);
  await editor.sees(question);
  await expect(page.locator('.offered-text q')).toHaveText('more!');
  await editor.click('Discard');
  await editor.saves('one more\ntwo');
});

test('what waits and what is on offer is offered again when the page is loaded anew, until one inserts it', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Text.txt', 'one\ntwo');
  await editor.open('Text.txt');
  await editor.press('End');
  await editor.isAtRest();
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await editor.type(' more');
  await expect(page.locator('.held-text')).toHaveText(' more');
  // Once there is a listener, a dialog that nobody answers would hold up the reload.
  page.on('dialog', (question) => void question.accept());
  const offer = page.locator('.offered-text q');
  await page.reload();
  await core.disturb({ isRefusing: false });
  await expect(offer).toHaveText(' more');
  await editor.sees('Part of it may already be in the document.');
  await editor.sees('Unsaved changes');
  // Typed while an offer is open, this joins the offer, and both parts outlast the next reload.
  await editor.type(' words');
  await page.reload();
  await expect(offer).toHaveText(' more words');
  await editor.isReady();
  await page.mouse.click(600, 193);
  await editor.click('Insert here');
  await editor.saves('one more words\ntwo');
  await editor.sees('All changes saved');
  await page.reload();
  await editor.isReady();
  // Once the inserted words are saved, nothing is kept for this tab, and the last load has nothing
  // to offer.
  expect(await page.evaluate(() => sessionStorage.length)).toBe(0);
  await expect(offer).toHaveCount(0);
});

for (const [who, isClosed] of [
  ['somebody else', false],
  ['who has closed the document without it', true],
] as const)
  test(`what waits is not offered to ${who}`, async ({ editor, core, page }) => {
    await core.writeFile('Text.txt', 'one');
    await editor.open('Text.txt', { closebutton: '1' });
    await editor.isAtRest();
    await core.disturb({ isRefusing: true });
    await core.dropConnections();
    await editor.type('secret');
    const kept = (): Promise<string> => page.evaluate(() => JSON.stringify(sessionStorage));
    // Makes sure that there is something to forget, as the empty storage at the end would prove
    // little otherwise.
    await expect.poll(kept).toContain('secret');
    if (isClosed) {
      await editor.click('Close document');
      await page.getByRole('alertdialog').getByRole('button', { name: 'Close document' }).click();
      // "{}" is what an empty storage gives.
      await expect.poll(kept).toBe('{}');
    }
    page.on('dialog', (question) => void question.accept());
    // Session storage outlives a visit to another page in the same tab, so the kept text could
    // still be found on return.
    await page.goto('about:blank');
    await core.disturb({ isRefusing: false });
    // The core takes whoever comes second for somebody else.
    if (!isClosed) await (await editor.invite()).open('Text.txt');
    await editor.open('Text.txt');
    await expect.poll(kept).toBe('{}');
    await expect(page.locator('.offered-text')).toHaveCount(0);
  });

for (const [where, device] of Object.entries({ 'beside the text': {}, 'on a phone': phone }))
  test.describe(where, () => {
    test.use(device);

    test('a comment that one is writing is on offer when the page is loaded anew', async ({
      editor,
      core,
      page,
    }) => {
      await core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'one' }] }));
      await editor.open('Text.text');
      await editor.press('Control+Alt+c');
      await editor.type('Why');
      await core.disturb({ isRefusing: true });
      await core.dropConnections();
      await page.waitForFunction(() => mivo.Map.THIS!.isAway);
      // "Why" was typed before the outage and " this?" during it; the offer has to hold both.
      await editor.type(' this?');
      page.on('dialog', (question) => void question.accept());
      await page.reload();
      await core.disturb({ isRefusing: false });
      await expect(page.locator('.offered-text q')).toHaveText('Why this?');
    });
  });

for (const [what, change, answer, cells] of [
  [
    'a row above',
    "sendVynCommand('.vyn:InsertRowsBefore')",
    undefined,
    { A2: 'one', A3: 'two', A4: 'three', A5: 'four' },
  ],
  [
    'no row above any more',
    "sendVynCommand('.vyn:DeleteRows')",
    undefined,
    { A1: 'two', A2: 'three', A3: 'four' },
  ],
  ['no such sheet any more', 'deletePage(0)', 'Discard', {}],
  ['a sheet before it', 'insertPage(0)', undefined, { A1: 'one', A2: 'two', A3: 'three', A4: 'four' }],
] as const)
  test(`what one types in a cell comes into no other when there is ${what}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    // The second sheet is empty. It is what remains when "One" is deleted, hence no cells are
    // expected in that case.
    const sheets = ['One', 'Two'].map((name) => ({ name, cells: name === 'One' ? { A1: 'one' } : {} }));
    await core.writeFile('Rows.sheet', JSON.stringify({ sheets }));
    await editor.open('Rows.sheet');
    const other = await editor.invite();
    await other.open('Rows.sheet');
    await page.bringToFront();
    await editor.press('ArrowDown');
    await editor.isAtRest();
    await write(editor, 'two\n');
    await expect(page.getByLabel('cell address')).toHaveValue('A3');
    // "two" is in A2 and known to the core. "three" and "four" are typed for A3 and A4 while the
    // page is away.
    await editor.isAtRest();
    await loseConnection(editor, network);
    await write(editor, 'three\nfour\n');
    // A row inserted at the top makes A4 of A3, and a deleted one makes A2 of it. The waiting
    // words have to follow.
    await other.page.evaluate(`mivo.Map.THIS.${change}`);
    await other.isAtRest();
    await comeBack(editor, network);
    // With the sheet gone, the words have no place, and one is asked. The other changes just move
    // them.
    if (answer) {
      await editor.sees(question);
      await editor.click(answer);
    }
    await editor.isReady();
    await editor.press('Control+s');
    await core.receives(/^save /);
    // A new sheet in front makes "One" the second, which has index 1.
    await expect
      .poll(async () => cellsIn(await core.readFile('Rows.sheet'), what === 'a sheet before it' ? 1 : 0))
      .toEqual(cells);
  });

for (const [documentName, content] of [
  ['Text.txt', ''],
  ['Cells.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: {} }] })],
] as const)
  test(`a laptop that was closed over night in the middle of a sentence goes on in the morning (${documentName})`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    // Comes before the document opens, so that the page's timers follow the clock that jumps nine
    // hours below.
    await page.clock.install();
    await core.writeFile(documentName, content);
    await editor.open(documentName);
    await editor.type('one');
    await editor.isAtRest();
    network.fallSilent({ isForAll: true });
    await editor.type(' two');
    await page.clock.fastForward('09:00:00');
    // The first word is on screen where it was written.
    await expect(page.locator('.held-text')).toHaveText('two');
    network.end();
    await page.evaluate(() => window.dispatchEvent(new Event('online')));
    await editor.type(' three');
    await page.waitForFunction(() => mivo.Map.THIS!.isSettled);
    // In a sheet this finishes the cell, so that its text can get into the file.
    await editor.press('Enter');
    // Saves again on each attempt, as an early save may miss the last word.
    await expect(async () => {
      await editor.press('Control+s');
      expect(await core.readFile(documentName)).toContain('one two three');
    }).toPass();
  });

test('what one types on a slide while the core closes the document comes onto that slide', async ({
  editor,
  core,
  page,
}) => {
  const shapes = [{ kind: 'text', x: 600, y: 600, width: 12_000, height: 6000, text: 'Garden' }];
  // Three slides with the same text, so that words put on a wrong one show up.
  await core.writeFile('Garden.slides', JSON.stringify({ slides: [{ shapes }, { shapes }, { shapes }] }));
  await editor.open('Garden.slides');
  await editor.press('PageDown');
  await editor.press('PageDown');
  await editor.isAtRest();
  await openText(editor);
  await editor.press('End');
  await editor.isAtRest();
  // Keeps the page away until " tools" is typed, although it may not have noticed the closing when
  // the typing starts.
  await core.disturb({ isRefusing: true });
  await core.closeDocuments();
  await editor.type(' tools');
  await page.waitForFunction(() => !app.socket!.connected());
  await core.disturb({ isRefusing: false });
  await editor.isReady();
  await editor.press('Control+s');
  await expect
    .poll(async () => JSON.parse(await core.readFile('Garden.slides')).slides.map(textOnSlide))
    .toEqual(['Garden', 'Garden', 'Garden tools']);
});

test('a format that was under way is not repeated, and one is told', async ({ editor, core }) => {
  const network = await openAtLineEnd(editor);
  await editor.type(' more');
  // The core has " more" for certain now. The format and " words" fall into the silence.
  await editor.isAtRest();
  network.fallSilent();
  await editor.press('Control+b');
  await editor.type(' words');
  await comeBack(editor, network);
  await editor.sees('The last steps before the document was away may be missing.');
  await editor.saves('one more words\ntwo');
  // The page can't tell whether the format had arrived, and a second Bold could switch it off
  // again. So the words come back and the format does not.
  expect(await core.received('vyn .vyn:Bold')).toEqual([]);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('the keyboard stays while the document comes back to somebody who writes on a slide', async ({
    editor,
    core,
  }) => {
    const { page } = editor;
    const text = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000, text: '' };
    await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [text] }] }));
    await editor.open('One.slides');
    await page.mouse.dblclick(...(await locate(page, [3000, 3000])));
    await page.locator('.blinking-cursor').waitFor();
    await editor.isAtRest();
    // A phone keeps its keyboard open while a field has the focus. The object lives in the page
    // and counts how often the field that is active now loses it.
    const field = await page.evaluateHandle(() => {
      const state = { losses: 0 };
      document.activeElement!.addEventListener('blur', () => (state.losses += 1));
      return state;
    });
    await core.dropConnections();
    // The cursor's going and coming marks one whole outage. Nothing refuses the page, so it
    // connects again by itself.
    await page.locator('.blinking-cursor').waitFor({ state: 'detached' });
    await page.locator('.blinking-cursor').waitFor();
    expect(await field.evaluate(({ losses }) => losses)).toBe(0);
  });

  test('one can tap into the text of a slide to insert there what is on offer', async ({ editor, core }) => {
    const { page } = editor;
    const network = await FailingNetwork.under(editor);
    const text = { kind: 'text', x: 4200, y: 600, width: 3600, height: 6000, text: '' };
    await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [text] }] }));
    await editor.open('One.slides');
    await editor.isAtRest();
    await loseConnection(editor, network);
    await editor.type('lost');
    await comeBack(editor, network);
    await editor.sees(question);
    const { x, width } = (await page.locator('.offered-text').boundingBox())!;
    expect(x + width).toBeLessThanOrEqual(page.viewportSize()!.width);
    // Still inside the box, which covers 4200 to 7800 across and 600 to 6600 down, but far below
    // its first line.
    await page.mouse.dblclick(...(await locate(page, [7000, 6300])));
    await page.locator('.blinking-cursor').waitFor();
    await editor.click('Insert here');
    await editor.press('Control+s');
    await expect.poll(() => core.readFile('One.slides')).toMatch(/"text":\s*"lost"/);
  });
});

test('what one types on a new slide while the line is silent comes there once, and is not on offer', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [] }] }));
  const network = await FailingNetwork.under(editor);
  await editor.open('One.slides');
  const other = await editor.invite();
  await other.open('One.slides');
  await page.bringToFront();
  network.fallSilent();
  // Sent into the silence before the page notices it, so the core may not have the slide that
  // "Mine" is typed for.
  await editor.press('Control+M');
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.type('Mine');
  network.endUnnoticed();
  await editor.isReady();
  await editor.isAtRest();
  await expect(async () => {
    await editor.press('Control+S');
    expect(await core.readFile('One.slides')).toContain('Mine');
  }).toPass();
  // The new slide gives the words a sure place, so no offer may be left.
  await editor.seesNo('Insert here');
});
