import { expect } from '../e2e/editor';
import type { Place } from '../e2e/fingers';
import { paintPicture } from '../e2e/paint-picture';
import { drag, locate } from '../e2e/slide-places';
import type { Office } from './desk';
import { TextDesk } from './text-desk';
import { type Paragraph, textOf } from './text-office';
import { dragWithFinger, tap } from './thumbs';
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
      slides: colours.slice(0, userCount).map((background) => ({
        background,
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

const picture = paintPicture();

class Slide extends TextDesk {
  private readonly card = { ...card, text: 'card' };
  private comment = '';
  /** Shows the whole slide. */
  private fittingZoom: number | undefined;

  constructor(
    user: User,
    place: number,
    private readonly documentName: string,
  ) {
    super(user, place);
    const chores = [
      () => this.moveCard(),
      () => this.resizeCard(),
      () => this.writeOnCard(),
      () => this.insertShape(),
      () => this.insertPicture(),
      () => this.copySlide(),
      () => this.insertSlide(),
    ];
    // With fingers, one does these in other ways.
    if (user.isAtMouse) {
      chores.push(
        () => this.moveSlide(),
        () => this.changeComment(),
      );
      this.chores.push(() => this.openDialog('Insert', 'Special Character...'));
    }
    if (documentName.endsWith('.slides')) chores.push(() => this.present());
    for (const chore of chores)
      this.chores.push(async () => {
        await this.stepBack();
        await chore();
        await this.comeBack();
      });
  }

  protected override get below(): string {
    const { card, comment } = this;
    return `\n${describe('rectangle', card, card.text)}${comment && `\ncomment "${comment}"`}`;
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

  override async lookAt(place: number): Promise<void> {
    await this.showSlide(place);
  }

  private async showSlide(place: number): Promise<void> {
    const { user } = this;
    await user.press('Escape');
    await user.press('Escape');
    const panel = user.page.locator('#mobile-wizard');
    // Others may move it right before the click.
    await expect(async () => {
      // With a finger, one opens the properties of the slide that is shown already.
      if (await panel.isVisible()) await user.page.goBack();
      const { number, isShown } = await this.findSlide(place);
      if (user.isAtMouse || !isShown) {
        // Small slides get their pictures when they come in sight.
        if (number === 0) await user.page.evaluate(showNextPicture);
        expect(number).toBeGreaterThan(0);
        const image = user.page.locator('.preview-img').nth(number - 1);
        await image.click({ timeout: 10_000 });
      }
      await user.settle();
      expect((await this.findSlide(place)).isShown).toBe(true);
    }).toPass({ timeout: 60_000 });
    // Fingers do not pinch it back to the same size.
    this.fittingZoom ??= await user.page.evaluate(() => mivo.Map.THIS!.getZoom());
    await user.page.evaluate((zoom) => mivo.Map.THIS!.setZoom(zoom), this.fittingZoom);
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
    const at = await locate(user.page, place);
    if (user.isAtMouse) await user.page.mouse.click(...at, { clickCount: count });
    else await tap(user, at, count);
  }

  private async drag(from: Place, to: Place): Promise<void> {
    const { user } = this;
    if (user.isAtMouse) await drag(user.page, from, to);
    else await dragWithFinger(user, await locate(user.page, from), await locate(user.page, to));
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
    user.note('inserts a star and removes it');
    await user.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:StarShapes.star5'));
    await this.removeSelected();
  }

  private async insertPicture(): Promise<void> {
    const { user } = this;
    user.note('inserts a picture and removes it');
    await user.page
      .locator('#insertgraphic')
      .setInputFiles({ name: 'picture.png', mimeType: 'image/png', buffer: picture });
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
    if (this.comment) {
      user.note('removes the comment');
      await user.page.locator('.annotation-marker:visible').first().click();
      await user.page.locator('.mivo-annotation:visible').getByRole('button', { name: 'Open menu' }).click();
      await user.page.getByRole('menuitem', { name: 'Remove', exact: true }).click();
      this.comment = '';
      return;
    }
    this.comment = `why ${user.chance(100)}`;
    user.note(`comments "${this.comment}"`);
    await user.press('Control+Alt+c');
    await user.writeComment(this.documentName, this.comment);
  }

  private async copySlide(): Promise<void> {
    this.user.note('duplicates the slide and removes one of the two');
    await this.clickTool('duplicatepage');
    await this.removeSlide();
  }

  private async insertSlide(): Promise<void> {
    this.user.note('inserts a slide and removes it');
    await this.clickTool('insertpage');
    await this.removeSlide();
  }

  private async removeSlide(): Promise<void> {
    await this.user.settle();
    await this.clickTool('deletepage');
    // Phones do not ask.
    if (this.user.equipment.device !== 'phone') await this.user.click('OK');
    await this.user.settle();
  }

  private async moveSlide(): Promise<void> {
    const key = this.user.pick(['ArrowUp', 'ArrowDown']);
    this.user.note(`moves the slide with Control+${key}`);
    await this.user.press(`Control+${key}`);
    await this.user.settle();
  }

  private async clickTool(id: string): Promise<void> {
    await this.user.page.locator(`[id$="_item_${id}"]:visible`).click();
  }

  private async present(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('presents the slides');
    await user.press('F5');
    const shown = page.frameLocator('iframe.slideshow-frame').locator('image:not([display])');
    await shown.waitFor();
    const hasKeyboard = (): boolean => document.readyState === 'complete' && document.hasFocus();
    await expect.poll(() => shown.evaluate(hasKeyboard)).toBe(true);
    // The key takes the frame away that it is pressed in, which may then never confirm it.
    user.press('Escape').catch(() => {});
    await page.locator('iframe.slideshow-frame').waitFor({ state: 'detached' });
  }
}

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

function showNextPicture(): void {
  const images = [...document.querySelectorAll<HTMLImageElement>('.preview-img')];
  images.find(({ src }) => !src.startsWith('blob:'))?.scrollIntoView();
}
