/*
 * Loses the line between the page and the core, lets a user try things meanwhile, and checks that
 * the document stays as it was. A table gives the steps for three kinds of document; tryAll opens
 * one, calls lose, runs the steps, compares snapshots taken by look, calls comeBack and reads what
 * the core has received. lose and comeBack both wait for the map's isAway flag, so that no step
 * runs while the page still has another idea of the line. The later tests deal with what was under
 * way when the line went: a moved card, open dialogs, a link, a list.
 */
import { devices, type Page, type TestInfo } from '@playwright/test';
import { kindOf } from '../src/channel/message-kinds';
import { type Editor, expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { drag } from './sheet-cells';
import { drag as dragOnSlide, locate } from './slide-places';

type Steps = Record<string, (page: Page) => Promise<void>>;

/**
 * The card reaches from (3000, 3000) to (6000, 4500), so its middle is (4500, 3750). The places in
 * prepare, moveCard and the step for its size are worked out from these figures and have to change
 * along with them.
 */
const card = { kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' };
const slides = ['One', 'Two', 'Three'].map((name) => ({ name, shapes: [card] }));
const sheets = ['One', 'Two'].map((name) => ({ name, cells: { A1: '1', A2: '2', B1: 'text' } }));

/** Tools at rest can't be clicked, as tests see it, but people try. */
const click = (selector: string) => (page: Page) => page.locator(selector).first().click({ force: true });
const press = (keys: string) => (page: Page) => page.keyboard.press(keys);
/**
 * Drags from the middle of the first match, x pixels to the right and y down; negative values go
 * left or up. The box is read when the step runs, so it fits the layout of that moment.
 */
const pull = (selector: string, x: number, y: number) => async (page: Page) => {
  const box = (await page.locator(selector).first().boundingBox())!;
  const start = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  await drag(page, start, { x: start.x + x, y: start.y + y });
};

/** From the corner of the document's canvas. */
const pullOnCanvas = (x: number, y: number, right: number, down: number) => async (page: Page) => {
  // Measured anew when the step runs, since the notice of an outage takes room from the document.
  // With 0 for both right and down, the drag ends where it began, as for the column below.
  const canvas = (await page.locator('#document-canvas').boundingBox())!;
  const start = { x: canvas.x + x, y: canvas.y + y };
  await drag(page, start, { x: start.x + right, y: start.y + down });
};

/**
 * Compares just the end of the id, so the same name finds a tool whatever stands before that in
 * the bar's own ids; click then takes the first match.
 */
const tool = (id: string) => click(`[id$="_item_${id}"]`);

/**
 * Takes the card by its middle and asks for 3000 to the right and 1500 down.
 */
const moveCard = (page: Page): Promise<void> => dragOnSlide(page, [4500, 3750], [7500, 5250]);

/**
 * The text, if there is one, is written to the core before the document is opened, and prepare
 * runs once after that. The steps run in this order on one open page, and each is compared with
 * the same snapshot, so a step that leaves a menu open or moves the focus would also fail the ones
 * after it.
 */
const documents: Record<string, { text?: string; steps: Steps; prepare?(page: Page): Promise<void> }> = {
  'A path under review.text': {
    steps: {
      'a format': tool('bold'),
      'a comment': tool('insertannotation'),
      'a link': press('Control+k'),
      'a comment by keys': press('Control+Alt+c'),
      'an indent': pull('#qo-fline-marker', 60, 0),
      'the style': click('.styles-select input'),
      'the context menu': press('Shift+F10'),
    },
  },
  'Sheets.sheet': {
    text: JSON.stringify({ sheets }),
    steps: {
      'another sheet': click('#spreadsheet-tab1'),
      'a new sheet': tool('insertsheet'),
      'a sheet’s menu': (page) => page.locator('#spreadsheet-tab1').click({ button: 'right', force: true }),
      'a sheet’s name': (page) => page.locator('#spreadsheet-tab1').dblclick({ force: true }),
      'a sheet’s place': pull('#spreadsheet-tab1', -80, 0),
      'a column': pullOnCanvas(90, 8, 0, 0),
      'a row’s height': pullOnCanvas(20, 39, 0, 30),
      'a cell’s address': click('#addressInput'),
    },
  },
  'Cards.slides': {
    text: JSON.stringify({ slides }),
    // Selects the card by a click in its middle. The eight markers have to be there before the
    // line goes, because the step for the size pulls at the corner (6000, 4500) and the snapshot
    // holds the bounds of the selection.
    prepare: async (page) => {
      await page.mouse.click(...(await locate(page, [4500, 3750])));
      await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
    },
    steps: {
      'a card': moveCard,
      'a card’s size': (page) => dragOnSlide(page, [6000, 4500], [7500, 5250]),
      'another slide': click('#preview-frame-part-1'),
      'a new slide': tool('insertpage'),
      'deleting a slide': tool('deletepage'),
      'a slide’s place': pull('#preview-frame-part-0', 0, 200),
      'the next slide': tool('next'),
      'the show': press('F5'),
    },
  },
};

/** What the page would show at once if it believed that the core does it. */
function look(page: Page) {
  // Runs in the browser and hands back plain values, so that two snapshots can be compared with
  // toEqual. The ids come in document order, which shows a moved tab as well as a new one. The top
  // of the fourth row changes with the height of the three above it. What a kind of document lacks
  // is undefined in both snapshots and so counts as equal.
  return page.evaluate(() => {
    const map = mivo.Map.THIS!;
    const layer = map.docLayer!;
    const bounds = layer.graphicSelection.boundsTwips;
    return {
      part: [layer.selectedPart, layer.partCount],
      names: [...document.querySelectorAll('.spreadsheet-tab, .preview-frame')].map(({ id }) => id),
      card: [bounds.min.x, bounds.min.y, bounds.max.x, bounds.max.y].map(Math.round),
      frame: document.querySelector('.shape-frame')?.getAttribute('d'),
      rows: layer.sheetGeometry?.getCellRect(0, 3).min.y,
      indent: document.querySelector<HTMLElement>('#qo-fline-marker')?.style.cssText,
      open: document.querySelectorAll(
        'dialog:modal, .framed-window, .popup, .mivo-annotation-edit:not([hidden])',
      ).length,
      focus: document.activeElement?.id,
    };
  });
}

/**
 * The expected value goes along as an argument, because a function that runs in the page can't
 * reach the variables of the test.
 */
const isAway = (page: Page, isExpected: boolean) =>
  page.waitForFunction((expected) => mivo.Map.THIS!.isAway === expected, isExpected);

/** The core gets what the page says, but nothing comes from there, or the line is cut. */
async function lose(network: FailingNetwork, page: Page, line: string): Promise<void> {
  // void drops what ask returns, so evaluate can't end up waiting for an answer that is being held
  // back.
  const ask = () => page.evaluate(() => void app.socket!.delivery.ask());
  // One question has to be answered before the answers are held. The second then stays open, and
  // the page finds out by itself that nothing comes back.
  if (line === 'silent') {
    await ask();
    await page.waitForFunction(() => app.socket!.delivery.hasAnswered);
    network.holdAnswers();
    await ask();
  } else network.breakDown();
  // Both ways end here: the caller goes on once the page itself has noticed the outage.
  await isAway(page, true);
}

/**
 * Undoes both kinds of outage, whichever one there was. So callers needn't say how the line went,
 * and a silent line that is cut later comes back the same way.
 */
async function comeBack(network: FailingNetwork, page: Page): Promise<void> {
  network.letAnswersGo();
  network.end();
  await isAway(page, false);
}

/**
 * Picks out the messages that would alter the document. tryAll has the core forget what it
 * received before the line goes, so opening and preparing don't count.
 */
async function changesIn(editor: Editor): Promise<string[]> {
  const messages = await editor.core.received();
  return messages.map(({ text }) => text).filter((text) => ['change', 'format'].includes(kindOf(text)));
}

interface Story {
  name: string;
  steps: Steps;
  line: string;
  info: TestInfo;
}

async function tryAll(editor: Editor, { name, steps, line, info }: Story): Promise<void> {
  const { core, page } = editor;
  const { text, prepare } = documents[name]!;
  const network = await FailingNetwork.under(editor);
  if (text) await core.writeFile(name, text);
  await editor.open(name);
  await prepare?.(page);
  await editor.isAtRest();
  // Comes after prepare and once the editor is at rest; otherwise messages from opening the
  // document could still arrive and be taken for those of a step.
  await core.forgetReceived();
  const before = await look(page);
  await lose(network, page, line);
  await editor.sees('The server has been disconnected.');
  // The counter lives in the page, and the handle keeps hold of it there. The listener raises it,
  // and jsonValue fetches its current state at each call.
  const reminders = await page.evaluateHandle(() => {
    const state = { count: 0 };
    mivo.Map.THIS!.on('outagereminder', () => (state.count += 1));
    return state;
  });
  // The notice takes its room from the document.
  const away = await look(page);
  for (const [what, step] of Object.entries(steps)) {
    // That waits for the line to go on.
    if (line === 'silent' && what === 'a card') continue;
    // Taken before the step, which has to raise it further; reminders for the steps before can't
    // make up for one that is missing.
    const { count } = await reminders.jsonValue();
    await step(page);
    // A soft check notes the failure and goes on, so one run shows which of the steps have an
    // effect.
    expect.soft(await look(page), what).toEqual(away);
    // Of what lies in the document, only the click there counts.
    if (what !== 'a card')
      await expect.poll(async () => (await reminders.jsonValue()).count, what).toBeGreaterThan(count);
  }
  await expect(page.locator('#toolbar-up')).toHaveAttribute('aria-disabled', 'true');
  await page.screenshot({ path: info.outputPath('away.png') });
  await comeBack(network, page);
  await editor.isAtRest();
  await page.screenshot({ path: info.outputPath('back.png') });
  // A slide is in the middle again, to the nearest pixel.
  expect(await look(page)).toEqual({ ...before, frame: before.frame && expect.any(String) });
  await expect(page.locator('#toolbar-up')).not.toHaveAttribute('aria-disabled');
  // Read after the line is back, so it would also find a step that the page had kept and sent
  // late.
  expect(await changesIn(editor)).toEqual([]);
}

// Two kinds of outage times three documents make six tests.
for (const line of ['cut', 'silent'])
  for (const [name, { steps }] of Object.entries(documents))
    test(`${name} takes nothing but typing while the line is ${line}, and the page says so`, ({
      editor,
    }, info) => tryAll(editor, { name, steps, line, info }));

for (const isCut of [false, true])
  test(`a card that one moves on a silent line ${isCut ? 'stays when that is cut' : 'is there once that goes on'}`, async ({
    editor,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    const { text, prepare } = documents['Cards.slides']!;
    await editor.core.writeFile('Cards.slides', text!);
    await editor.open('Cards.slides');
    await prepare!(page);
    await editor.isAtRest();
    const { card: before } = await look(page);
    await lose(network, page, 'silent');
    await moveCard(page);
    // The answers are held, so the page still shows the card at its old place although the drag is
    // over.
    expect((await look(page)).card).toEqual(before);
    // Turns the silent line into a cut one before the answers could come.
    if (isCut) network.breakDown();
    await comeBack(network, page);
    await editor.isAtRest();
    // (9000, 6000) lies outside the old card, which ends at (6000, 4500), so markers after a click
    // there prove the move. After a cut, the click goes to the old middle instead.
    await page.mouse.click(...(await locate(page, isCut ? [4500, 3750] : [9000, 6000])));
    await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
  });

/** What is open when the line fails: how one comes there, its main button, and what that does when the document is back. */
const questions: [
  what: string,
  name: string,
  open: (page: Page) => Promise<void>,
  button: string,
  done: RegExp,
][] = [
  [
    'a new name for a sheet',
    'Sheets.sheet',
    async (page) => {
      await page.locator('#spreadsheet-tab1').dblclick();
      await page.getByLabel('Enter new sheet name').fill('Written');
    },
    'OK',
    /^vyn .vyn:Name .*Written/,
  ],
  [
    'the question whether to delete a slide',
    'Cards.slides',
    (page) => page.locator('[id$="_item_deletepage"]').click(),
    'OK',
    /^vyn .vyn:DeletePage/,
  ],
  [
    'a link',
    'A path under review.text',
    async (page) => {
      await page.keyboard.press('Control+k');
      await page.getByLabel('Text', { exact: true }).fill('Written');
      await page.getByLabel('Link', { exact: true }).fill('example.org');
    },
    'OK',
    /^vyn .vyn:SetHyperlink .*Written/,
  ],
  [
    'a comment',
    'A path under review.text',
    async (page) => {
      await page.locator('[id$="_item_insertannotation"]').click();
      await page.keyboard.type('Written');
    },
    'Save',
    /^vyn .vyn:InsertAnnotation .*Written/,
  ],
];

for (const [what, name, open, button, done] of questions)
  test(`${what} stays open with what was written, and can be answered when the document is back`, async ({
    editor,
    core,
    page,
  }, info) => {
    const network = await FailingNetwork.under(editor);
    const { text } = documents[name]!;
    if (text) await core.writeFile(name, text);
    await editor.open(name);
    await editor.isAtRest();
    await open(page);
    await lose(network, page, 'cut');
    // A locator searches again at each use, so the click after the return needs the dialog to be
    // still open then.
    const main = page
      .locator('dialog, .mivo-annotation')
      .getByRole('button', { name: button, exact: true })
      .first();
    // The first answer comes while the document is away. It is forced, because Playwright would
    // otherwise wait for the button to be enabled.
    await main.click({ force: true });
    await editor.sees('The server has been disconnected.');
    await page.screenshot({ path: info.outputPath('away.png') });
    await comeBack(network, page);
    // The first click must not have been kept for later. The second one is not forced, so the
    // button has to be usable again by then.
    expect((await core.received()).filter((message) => done.test(message.text))).toEqual([]);
    await page.screenshot({ path: info.outputPath('back.png') });
    await main.click();
    await core.receives(done);
  });

/** Nobody notices at first that a line is dead, and the user presses OK. */
for (const [line, core] of [
  ['cut', 'knows'],
  ['cut', 'forgets'],
  ['dead', 'knows'],
] as const)
  test(`a link comes to the words that it was for, though the line is ${line} and the core ${core} who comes back`, async ({
    editor,
    page,
  }, info) => {
    const network = await FailingNetwork.under(editor);
    await editor.core.disturb({ isForgetful: core === 'forgets' });
    await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'one two' }] }));
    await editor.open('Text.text');
    await editor.press('End');
    await editor.isAtRest();
    // The caret's place behind "two", taken before the selection hides where the text ends. A
    // double click 10 pixels to the left of it later hits that word.
    const end = (await page.locator('.blinking-cursor').boundingBox())!;
    await editor.press('Control+Shift+ArrowLeft');
    await editor.isAtRest();
    await editor.press('Control+k');
    const dialog = page.getByRole('dialog', { name: 'Insert hyperlink' });
    await expect(dialog.getByLabel('Text', { exact: true })).toHaveValue('two');
    await dialog.getByLabel('Link', { exact: true }).fill('example.org');
    const ok = dialog.getByRole('button', { name: 'OK' });
    // A cut is noticed while the dialog is still open. On the dead line, OK closes the dialog
    // first, and the check after this waits until it has come back with the notice.
    if (line === 'cut') network.breakDown();
    else {
      network.fallSilent();
      await ok.click();
      await expect(dialog).toBeHidden();
    }
    await expect(dialog).toContainText('The server has been disconnected.');
    await page.screenshot({ path: info.outputPath('away.png') });
    await comeBack(network, page);
    // In these two cases the place for the link is lost: OK asks for it, the double click selects
    // "two" again, and the next OK puts the link there. When a cut line returns to a core that
    // knows the user, the one OK below is enough.
    if (line === 'dead' || core === 'forgets') {
      await ok.click();
      await expect(dialog).toContainText('Click where this belongs');
      await page.screenshot({ path: info.outputPath('back.png') });
      await page.mouse.dblclick(end.x - 10, end.y + 8);
    }
    await ok.click();
    await expect(dialog).toBeHidden();
    const link = { link: 'http://example.org', text: 'two' };
    // Saves again at each try, since the first save may come before the link does. "one " has to
    // stay plain text.
    await expect
      .poll(async () => {
        await editor.press('Control+s');
        return JSON.parse(await editor.core.readFile('Text.text'));
      })
      .toEqual({ paragraphs: [{ text: ['one ', link] }] });
  });

test('a list that is open while the document goes away does nothing, and closes as usual', async ({
  editor,
  core,
  page,
}) => {
  const network = await FailingNetwork.under(editor);
  await editor.open('A path under review.text');
  const tool = page.locator('[id$="_item_inserttable"]');
  await tool.click();
  await lose(network, page, 'cut');
  const cell = page.locator('.inserttable-grid .col').nth(12);
  // The list stays open after this click, and the check at the end shows that no table was sent,
  // not even after the return.
  await cell.click();
  await expect(cell).toBeVisible();
  await tool.click({ force: true });
  await expect(cell).toBeHidden();
  await comeBack(network, page);
  expect((await core.received()).filter(({ text }) => text.includes('InsertTable'))).toEqual([]);
});

test.describe('on a phone', () => {
  // Playwright doesn't let a describe group change the browser type, which would need another
  // worker, so that one entry is taken out of the device.
  const { defaultBrowserType: _browser, ...phone } = devices['iPhone 13']!;
  test.use(phone);
  const tap = (selector: string) => (page: Page) => page.locator(selector).first().tap({ force: true });
  const taps: Record<string, Steps> = {
    'A path under review.text': {
      'a format': tap('[id$="_item_bold"]'),
      'the tools': tap('[id$="_item_mobile_wizard"]'),
      'what one can insert': tap('[id$="_item_insertion_mobile_wizard"]'),
    },
    'Sheets.sheet': {
      'another sheet': tap('#spreadsheet-tab1'),
      'a new sheet': tap('[id$="_item_insertsheet"]'),
    },
    'Cards.slides': {
      'another slide': tap('#preview-frame-part-1'),
      'a new slide': tap('#mobile-slide-button a'),
    },
  };
  // These steps replace those of the table above, but tryAll still looks up text and prepare there
  // by name, so the names have to be the same in both.
  for (const [name, steps] of Object.entries(taps))
    test(`${name} takes nothing but typing while it is away`, ({ editor }, info) =>
      tryAll(editor, { name, steps, line: 'cut', info }));
});
