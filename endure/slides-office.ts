import type { Locator } from '@playwright/test';
import type { Place } from '../e2e/fingers';
import { locate } from '../e2e/slide-places';
import type { Office } from './desk';
import { expect, longestWaitMs } from './patience';
import { TextDesk } from './text-desk';
import { type Paragraph, textOf } from './text-office';
import { carry, dragWithFinger } from './thumbs';
import type { User } from './user';

/** Slides come, go and move. Their users know them by their colours. */
const colours = ['#fde2e2', '#e2f0fd', '#e6f7e1', '#fdf3d0', '#ece2fd', '#d9f5f2', '#fde5f6', '#e8e8e8'];

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

const page: Box = { x: 600, y: 600, width: 7200, height: 6000 };
/** What one moves around beside the text. */
const card: Box = { x: 9000, y: 1200, width: 3000, height: 1800 };
/** One drops it near a line of this grid. */
const gridTwips = 600;
/** Each user always has one, so that pages which gain boxes of comments have forgotten to give them back. */
const firstComment = { author: 'Ann', dateTime: '2026-03-12T09:30:00', text: 'why', x: 0, y: 0 };

interface File {
  slides: {
    background?: string;
    shapes: (Box & { kind: string; text?: string | Paragraph[] })[];
    comments?: { text: string }[];
  }[];
}

/** Each user has a slide, or a page of a drawing, with a text and a card. */
export const createSlidesOffice = (documentName: string): Office<string> => ({
  documentName,

  createFile: (userCount) =>
    JSON.stringify({
      slides: colours.slice(0, userCount).map((background, place) => ({
        background,
        comments: [{ id: String(place + 1), ...firstComment }],
        shapes: [
          { kind: 'text', ...page, size: 80 },
          { kind: 'rectangle', ...card, fill: '#2b7a4b', color: '#ffffff', text: 'card' },
        ],
      })),
    }),

  createDesk: (user, place) => new Slide(user, place, documentName),

  readFile(file, userCount) {
    const { slides } = JSON.parse(file) as File;
    return colours.slice(0, userCount).map((colour) =>
      slides
        .filter(({ background }) => background === colour)
        .map(({ shapes: [text, ...others], comments = [] }) => {
          const things = [
            ...others.map((shape) => describe(shape.kind, shape, textIn(shape))),
            ...comments.map(({ text }) => `comment "${text}"`),
          ];
          return `${textIn(text!)}${things.map((thing) => `\n${thing}`).join('')}`;
        })
        .join('\n--- and another slide ---\n'),
    );
  },
});

function textIn({ text = '' }: { text?: string | Paragraph[] }): string {
  return typeof text === 'string' ? text : text.map(textOf).join('\n');
}

function describe(kind: string, { x, y, width, height }: Box, text: string): string {
  const [left, top, columns, rows] = [x, y, width, height].map((twips) => Math.round(twips / gridTwips));
  return `${kind} at ${left}/${top}, ${columns} by ${rows}: "${text}"`;
}

class Slide extends TextDesk {
  private readonly card = { ...card, text: 'card' };
  private comment = firstComment.text;

  /** As menus have it. */
  private readonly slideName: string;

  constructor(
    user: User,
    place: number,
    private readonly documentName: string,
  ) {
    super(user, place);
    this.slideName = documentName.endsWith('.slides') ? 'Slide' : 'Page';
    const chores = [
      () => this.moveCard(),
      () => this.resizeCard(),
      () => this.writeOnCard(),
      () => this.insertShape(),
      () => this.insertPicture(),
      () => this.insertTextBox(),
      () => this.copySlide(),
      () => this.insertSlide(),
      () => this.moveSlide(),
      () => this.changeComment(),
    ];
    if (!user.isAtPhone) this.chores.push(() => this.openDialog('Insert', 'Special Character...'));
    if (this.slideName === 'Slide') chores.push(() => this.present());
    for (const chore of chores)
      this.chores.push(async () => {
        await this.stepBack();
        await chore();
        await this.comeBack();
      });
  }

  protected override get below(): string {
    const { card, comment } = this;
    return `\n${describe('rectangle', card, card.text)}\ncomment "${comment}"`;
  }

  override async sitDown(): Promise<void> {
    await this.comeBack();
  }

  protected override async goOnWith(saved: readonly string[]): Promise<void> {
    // What one wrote there may be what the page offers.
    this.card.text = /^rectangle at .*: "(.*)"$/m.exec(saved[this.place]!)![1]!;
    await super.goOnWith(saved);
  }

  protected override async comeBack(): Promise<void> {
    await this.stepBack();
    await this.openText(page);
    await this.user.press('Control+Home');
    await super.comeBack();
  }

  /** On the own slide, with nothing selected. */
  override async stepBack(): Promise<void> {
    await this.showSlide(this.place);
  }

  override async lookAround(contents: readonly string[], see: () => Promise<boolean>): Promise<void> {
    for (const place of contents.keys()) {
      await this.showSlide(place);
      await see();
    }
  }

  private async showSlide(place: number): Promise<void> {
    const { user } = this;
    await user.press('Escape');
    await user.press('Escape');
    // Others may move it right before the click.
    await expect(async () => {
      // With a finger, one opens the properties of the slide that is shown already.
      await user.closePanel();
      const { number, isShown } = await this.findSlide(place);
      if (number === 0) await this.scrollToNextPicture();
      expect(number).toBeGreaterThan(0);
      if (user.isAtMouse || !isShown) await user.use(this.smallSlides.nth(number - 1), { timeout: 10_000 });
      await user.settle();
      expect((await this.findSlide(place)).isShown).toBe(true);
    }).toPass({ timeout: longestWaitMs });
  }

  private get smallSlides(): Locator {
    return this.user.page.locator('.preview-img');
  }

  /** Small slides get their pictures when they come in sight. */
  private async scrollToNextPicture(): Promise<void> {
    const { user } = this;
    const { page } = user;
    const next = page.locator('.preview-img:not([src^="blob:"])').first();
    if ((await next.count()) === 0) return;
    const [from, strip] = await Promise.all(
      [next, page.locator('#slide-sorter')].map((element) => element.boundingBox()),
    );
    const [x, y] = middleOf(strip!);
    const [nextX, nextY] = middleOf(from!);
    if (user.isAtMouse) {
      await page.mouse.move(x, y);
      await page.mouse.wheel(nextX - x, nextY - y);
      return;
    }
    const within = (distance: number, length: number): number =>
      Math.max(-length / 3, Math.min(length / 3, distance));
    await dragWithFinger(
      user,
      [x, y],
      [x - within(nextX - x, strip!.width), y - within(nextY - y, strip!.height)],
    );
  }

  private findSlide(place: number): Promise<{ number: number; isShown: boolean }> {
    return this.user.page.evaluate(findSlide, colours[place]!);
  }

  protected override async takeBack(): Promise<void> {
    await super.takeBack();
    // The first steps may have led away from the text.
    await this.comeBack();
  }

  private async openText(box: Box): Promise<void> {
    await this.click(await this.findFreePlace(box), 2);
    await this.user.page.locator('.blinking-cursor').waitFor();
  }

  /** What the page offers to insert may lie over the middle. */
  private async findFreePlace({ x, y, width, height }: Box): Promise<Place> {
    const { page } = this.user;
    const parts = [0.5, 0.95, 0.05];
    const places = parts.flatMap((down) =>
      parts.map((right): Place => [x + width * right, y + height * down]),
    );
    for (const place of places) {
      const isCovered = await page.evaluate(
        ([x, y]) => Boolean(document.elementFromPoint(x, y)?.closest('.offered-text')),
        await locate(page, place),
      );
      if (!isCovered) return place;
    }
    return places[0]!;
  }

  /** Tells where it is to the pixel: each drag may leave it a little beside its place, and a handle is small. */
  private async selectCard(): Promise<Box> {
    const { page } = this.user;
    await this.click(middleOf(this.card));
    await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
    const [x, y, width, height] = await page.evaluate(() =>
      mivo.Map.THIS!.docLayer!.graphicSelection.boundsTwips.toRectangle(),
    );
    return { x, y, width, height };
  }

  private async click(place: Place, count: 1 | 2 = 1): Promise<void> {
    const { user } = this;
    await user.clickAt(await locate(user.page, place), count);
  }

  private async drag(from: Place, to: Place): Promise<void> {
    const { user } = this;
    await user.drag(await locate(user.page, from), await locate(user.page, to));
  }

  private async moveCard(): Promise<void> {
    const { card, user } = this;
    const to = { ...card, x: 8400 + gridTwips * user.chance(4), y: gridTwips * user.chance(9) };
    // What does not move is no drag.
    if (to.x === card.x && to.y === card.y) to.y += gridTwips;
    user.note(`moves the card to ${to.x}, ${to.y}`);
    const from = await this.selectCard();
    await user.doAnyway(() => this.drag(middleOf(from), middleOf(to)));
    Object.assign(card, to);
  }

  private async resizeCard(): Promise<void> {
    const { card, user } = this;
    const width = user.pick([1800, 2400, 3000, 3600].filter((width) => width !== card.width));
    user.note(`makes the card ${width} wide`);
    const { x, ...from } = await this.selectCard();
    const y = from.y + from.height / 2;
    await user.doAnyway(() => this.drag([x + from.width, y], [x + width, y]));
    card.width = width;
  }

  private async writeOnCard(): Promise<void> {
    const { card, user } = this;
    const text = `card ${user.chance(100)}`;
    user.note(`writes "${text}"`);
    await this.openText(card);
    await user.press('Control+a');
    this.rememberContent();
    for (let length = 1; length <= text.length; length += 1) {
      card.text = text.slice(0, length);
      this.rememberContent();
    }
    await user.doAnyway(() => user.type(text));
  }

  private async insertShape(): Promise<void> {
    const { user } = this;
    const name = user.pick(['5-point star', 'Heart', 'Cube', 'Decision']);
    user.note(`inserts a shape, "${name}", and removes it`);
    if (user.isAtPhone) await user.choose('Insert', 'Shape');
    else await user.click('Insert shapes');
    await user.use(user.page.getByRole('gridcell', { name, exact: true }));
    await this.removeSelected();
  }

  private async insertPicture(): Promise<void> {
    const { user } = this;
    user.note('inserts a picture and removes it');
    await user.insertPicture('picture.png');
    await this.removeSelected();
  }

  private async insertTextBox(): Promise<void> {
    const { user } = this;
    user.note('inserts a text box, writes into it, and removes it');
    if (user.isAtPhone) await user.choose('Insert', 'Text Box');
    else await user.click('Insert Text Box');
    await user.page.locator('.blinking-cursor').waitFor();
    await user.doAnyway(() => user.type('box'));
    await user.press('Escape');
    await this.removeSelected();
  }

  private async removeSelected(): Promise<void> {
    const { user } = this;
    const frame = user.page.locator('.shape-frame');
    await frame.waitFor();
    await user.doAnyway(async () => {
      await user.press('ArrowLeft');
      await user.press('Delete');
    });
    await frame.waitFor({ state: 'detached' });
  }

  private async changeComment(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('removes the comment');
    await user.use(page.locator('.annotation-marker:visible').first());
    await user.use(page.getByRole('button', { name: 'Open menu' }).filter({ visible: true }).first());
    await user.use(page.getByRole('menuitem', { name: 'Remove', exact: true }));
    await user.closePanel();
    this.comment = `why ${user.chance(100)}`;
    user.note(`comments "${this.comment}"`);
    await user.beginComment();
    await user.writeComment(this.documentName, this.comment);
  }

  private async copySlide(): Promise<void> {
    this.user.note('duplicates the slide and removes one of the two');
    await this.chooseForSlide('Duplicate');
    await this.removeSlide();
  }

  private async insertSlide(): Promise<void> {
    this.user.note('inserts a slide and removes it');
    await this.chooseForSlide('New');
    await this.removeSlide();
  }

  private async removeSlide(): Promise<void> {
    const { user } = this;
    await user.settle();
    const isFromBar = await this.chooseForSlide('Delete');
    // The bar of phones does not ask.
    if (!(user.isAtPhone && isFromBar)) await user.click('OK');
    await user.settle();
  }

  /** Returns whether it was in a bar, and not in a menu. */
  private async chooseForSlide(what: keyof typeof slideTools): Promise<boolean> {
    const { user, slideName } = this;
    const isFromBar = user.chance(2) === 0;
    if (isFromBar) await user.use(user.page.locator(`[id$="_item_${slideTools[what]}"]:visible`));
    else await user.choose(...(user.isAtPhone ? ['Menu'] : []), slideName, `${what} ${slideName}`);
    await user.closePanel();
    return isFromBar;
  }

  /** Behind the next one, or in front of the one before. */
  private async moveSlide(): Promise<void> {
    const { user } = this;
    const { page } = user;
    if (user.isAtMouse && user.chance(2) === 0) {
      const key = user.pick(['ArrowUp', 'ArrowDown']);
      user.note(`moves the slide with Control+${key}`);
      await user.press(`Control+${key}`);
      await user.settle();
      return;
    }
    user.note('drags the slide');
    await expect(async () => {
      await user.closePanel();
      const { number } = await this.findSlide(this.place);
      expect(number).toBeGreaterThan(0);
      // The first of these is the place in front of all.
      const sites = page.locator('.preview-frame');
      const siteCount = await sites.count();
      const places = [number - 2, number + 1].filter((place) => place >= 0 && place < siteCount);
      if (places.length === 0) return;
      const site = sites.nth(user.pick(places));
      const slide = this.smallSlides.nth(number - 1);
      if (user.isAtMouse) return dragWithMouse(slide, site);
      // Others may remove one before the finger is there, and it would rest where the last one was.
      if (number === siteCount - 1) return;
      await site.scrollIntoViewIfNeeded();
      const [from, to] = await Promise.all([slide, site].map((element) => element.boundingBox()));
      await carry(user, middleOf(from!), middleOf(to!), page.locator('.dragged-slide'));
    }).toPass({ timeout: longestWaitMs });
    await user.settle();
  }

  private async present(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('presents the slides');
    if (user.isAtMouse) await user.press('F5');
    else await user.choose(user.isAtPhone ? 'Menu' : 'Slide', 'Fullscreen presentation');
    const shown = page.frameLocator('iframe.slideshow-frame').locator('image:not([display])');
    await shown.waitFor();
    const hasKeyboard = (): boolean => document.readyState === 'complete' && document.hasFocus();
    await expect.poll(() => shown.evaluate(hasKeyboard)).toBe(true);
    // The key takes the frame away that it is pressed in, which may then never confirm it.
    user.press('Escape').catch(() => {});
    await page.locator('iframe.slideshow-frame').waitFor({ state: 'detached' });
  }
}

/** In the browser's own way. */
async function dragWithMouse(slide: Locator, site: Locator): Promise<void> {
  const page = slide.page();
  try {
    await slide.dragTo(site, { timeout: 10_000 });
  } finally {
    // When slides move under the mouse, the test runner may miss that a drag has begun, and never end it. No click would
    // reach the page any more.
    const session = await page.context().newCDPSession(page);
    const data = { items: [], dragOperationsMask: 0 };
    await session.send('Input.dispatchDragEvent', { type: 'dragCancel', x: 0, y: 0, data });
    await session.detach();
  }
}

/** What stands in the bars for the entries of the menu. */
const slideTools = { New: 'insertpage', Duplicate: 'duplicatepage', Delete: 'deletepage' };

function middleOf({ x, y, width, height }: Box): Place {
  return [x + width / 2, y + height / 2];
}

/** The small slide with this colour in its corner. Its number counts from 1, and is 0 while there is none. */
function findSlide(colour: string): { number: number; isShown: boolean } {
  const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  const images = [...document.querySelectorAll<HTMLImageElement>('.preview-img')];
  const part = images.findIndex((image) => {
    if (!image.src.startsWith('blob:') || !image.complete) return false;
    context.drawImage(image, 5 - image.naturalWidth, 5 - image.naturalHeight);
    const [red, green, blue] = context.getImageData(0, 0, 1, 1).data;
    return colour === `#${[red, green, blue].map((part) => part!.toString(16).padStart(2, '0')).join('')}`;
  });
  // While others add some, the page knows of it a moment before its small slides show it.
  const isMarked = images[part]?.classList.contains('preview-img-currentpart') ?? false;
  return { number: part + 1, isShown: isMarked || mivo.Map.THIS!.docLayer!.selectedPart === part };
}
