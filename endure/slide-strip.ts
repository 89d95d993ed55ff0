import type { Locator } from '@playwright/test';
import type { Place } from '../e2e/fingers';
import { holdClipboard, useClipboard } from './clipboard';
import { expect, glance, longestWaitMs } from './patience';
import { paste } from './shapes';
import { carry, dragWithFinger } from './thumbs';
import type { User } from './user';

/** Slides come, go and move. Their users know them by their colours. */
export const colours = [
  '#fde2e2',
  '#e2f0fd',
  '#e6f7e1',
  '#fdf3d0',
  '#ece2fd',
  '#d9f5f2',
  '#fde5f6',
  '#e8e8e8',
];

/** What stands in the bars for the entries of the menu. */
const slideTools = { New: 'insertpage', Duplicate: 'duplicatepage', Delete: 'deletepage' };

/** The small slides beside the large one, and what one does with whole slides. */
export class SlideStrip {
  constructor(
    private readonly user: User,
    /** As menus have it. */
    private readonly slideName: 'Slide' | 'Page',
  ) {}

  /** What one does with the slide of this colour while it is shown. */
  choresFor(colour: string): (() => Promise<void>)[] {
    return [
      () => this.duplicateSlide(),
      () => this.pasteSlide(),
      () => this.insertSlide(),
      () => this.moveSlide(colour),
    ];
  }

  /** Goes to the slide of this colour, with nothing selected. */
  async show(colour: string): Promise<void> {
    const { user } = this;
    await user.press('Escape');
    await user.press('Escape');
    // Others may move it right before the click.
    await expect(async () => {
      // With a finger, one opens the properties of the slide that is shown already.
      await user.closePanel();
      const { number, isShown } = await this.find(colour);
      if (number === 0) await this.scrollToNextPicture();
      expect(number).toBeGreaterThan(0);
      if (user.isAtMouse || !isShown) await user.use(this.smallSlides.nth(number - 1), { timeout: 10_000 });
      await user.settle();
      expect((await this.find(colour)).isShown).toBe(true);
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
    const strip = page.locator('#slide-sorter');
    const { width, height } = (await strip.boundingBox(glance))!;
    const [[x, y], [nextX, nextY]] = [await middleOf(strip), await middleOf(next)];
    if (user.isAtMouse) {
      await page.mouse.move(x, y);
      await page.mouse.wheel(nextX - x, nextY - y);
      return;
    }
    const within = (distance: number, length: number): number =>
      Math.max(-length / 3, Math.min(length / 3, distance));
    await dragWithFinger(user, [x, y], [x - within(nextX - x, width), y - within(nextY - y, height)]);
  }

  private find(colour: string): Promise<{ number: number; isShown: boolean }> {
    return this.user.page.evaluate(findSlide, colour);
  }

  private async duplicateSlide(): Promise<void> {
    this.user.note('duplicates the slide and removes one of the two');
    await this.choose('Duplicate');
    await this.removeSlide();
  }

  private async pasteSlide(): Promise<void> {
    const { user } = this;
    user.note('copies the slide, pastes it, and removes the copy');
    await holdClipboard(async () => {
      await useClipboard(user, 'Copy');
      await paste(user);
    });
    await this.removeSlide();
  }

  private async insertSlide(): Promise<void> {
    const { user } = this;
    user.note('inserts a slide and removes it');
    const findSlide = (): Promise<string | undefined> =>
      user.page.evaluate(() => {
        const { slides, selectedPart } = mivo.Map.THIS!.docLayer!;
        return slides!.slideIds[selectedPart];
      });
    const before = await findSlide();
    await this.choose('New');
    await expect.poll(findSlide).not.toBe(before);
    await this.removeSlide();
  }

  private async removeSlide(): Promise<void> {
    const { user } = this;
    await user.settle();
    const isFromBar = await this.choose('Delete');
    // The bar of phones does not ask, and neither do the tabs.
    const isAsked = isFromBar ? !user.isAtPhone : !user.hasTabs;
    if (isAsked) await user.click('OK');
    await user.settle();
  }

  /** Returns whether it was in a bar, and not in a menu. */
  private async choose(what: keyof typeof slideTools): Promise<boolean> {
    const { user, slideName } = this;
    const isFromBar = user.chance(2) === 0;
    if (isFromBar) await user.use(user.page.locator(`[id$="_item_${slideTools[what]}"]:visible`));
    else await user.choose(...(user.isAtPhone ? ['Menu'] : []), slideName, `${what} ${slideName}`);
    await user.closePanel();
    return isFromBar;
  }

  /** Behind the next one, or in front of the one before. */
  private async moveSlide(colour: string): Promise<void> {
    const { user } = this;
    if (user.isAtMouse && user.chance(2) === 0) {
      const key = user.pick(['ArrowUp', 'ArrowDown']);
      user.note(`moves the slide with Control+${key}`);
      await user.press(`Control+${key}`);
    } else {
      user.note('drags the slide');
      await expect(() => this.dragSlide(colour)).toPass({ timeout: longestWaitMs });
    }
    await user.settle();
  }

  private async dragSlide(colour: string): Promise<void> {
    const { user } = this;
    const { page } = user;
    await user.closePanel();
    const { number } = await this.find(colour);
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
    await carry(user, await middleOf(slide), await middleOf(site), page.locator('.dragged-slide'));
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

async function middleOf(element: Locator): Promise<Place> {
  const { x, y, width, height } = (await element.boundingBox(glance))!;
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
