/*
 * Sets up documents of slides or drawings in which each user works on a page of their own, and
 * reads back what was saved there. A page is known by its background colour, as its number changes
 * when slides come, go and move. The desk remembers what its card, its comment and the things left
 * behind should be like, and words them just as the reading of the file does, so that the two can
 * be compared as text. Most chores start with nothing selected and end with the caret back in the
 * text. Places are in twips of the document, and become places on the screen only right before a
 * click or a drag.
 */
import type { Place } from '../e2e/fingers';
import { locate } from '../e2e/slide-places';
import type { Office } from './desk';
import { expect, longestWaitMs } from './patience';
import { type Paragraph, textOf } from './saved-text';
import { copySelected, cutSelected, insertPicture, insertShape, insertTable, shapeChores } from './shapes';
import { colours, SlideStrip } from './slide-strip';
import { TextDesk } from './text-desk';
import type { User } from './user';

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Reaches to 7800 on the right, while the card starts at 9000 and is moved to 8400 or beyond, so
 * the two do not overlap.
 */
const page: Box = { x: 600, y: 600, width: 7200, height: 6000 };
/** What one moves around beside the text. */
const card: Box = { x: 9000, y: 1200, width: 3000, height: 1800 };
/** One drops it near a line of this grid. */
const gridTwips = 600;
/** Each user always has one, so that pages which gain boxes of comments have forgotten to give them back. */
const firstComment = { author: 'Ann', dateTime: '2026-03-12T09:30:00', text: 'why', x: 0, y: 0 };

/**
 * The text is a plain string or a list of paragraphs, and textIn takes both.
 */
interface Shape extends Box {
  kind: string;
  text?: string | Paragraph[];
}

interface File {
  slides: {
    background?: string;
    shapes: Shape[];
    comments?: { text: string }[];
  }[];
}

/** Each user has a slide, or a page of a drawing, with a text and a card. */
export const createSlidesOffice = (documentName: string): Office<string> => ({
  documentName,

  // The order of the shapes matters: readFile takes the first one for the text, and leaveThings
  // counts whatever follows the first two as left behind.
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
    // A colour that is gone gives an empty string, and one that is there twice gives both slides
    // with a line between them, so a lost slide or a forgotten copy shows up as a difference.
    return colours.slice(0, userCount).map((colour) =>
      slides
        .filter(({ background }) => background === colour)
        .map(({ shapes: [text, ...others], comments = [] }) => {
          // First the shapes in the order of the file, then the comments. The getter `below` has
          // to keep to the same order and wording.
          const things = [...others.map(describe), ...comments.map(({ text }) => `comment "${text}"`)];
          return `${textIn(text!)}${things.map((thing) => `\n${thing}`).join('')}`;
        })
        .join('\n--- and another slide ---\n'),
    );
  },
});

function textIn({ text = '' }: { text?: string | Paragraph[] }): string {
  return typeof text === 'string' ? textOf({ text }) : text.map(textOf).join('\n');
}

function describe(shape: Shape): string {
  const { kind, x, y, width, height } = shape;
  // Rounding forgives a drag that ends less than half a grid step, 300 twips, beside its line:
  // 8990 / 600 is 14.98 and counts as 15. The card starts out as "rectangle at 15/2, 5 by 3".
  const [left, top, columns, rows] = [x, y, width, height].map((twips) => Math.round(twips / gridTwips));
  return `${kind} at ${left}/${top}, ${columns} by ${rows}: "${textIn(shape)}"`;
}

class Slide extends TextDesk {
  /**
   * A copy, which changes with each chore, while the constant of the same name stays as the file
   * was created.
   */
  private readonly card = { kind: 'rectangle', ...card, text: 'card' };
  /** What stays on the slide at the end of the day, as the file has it. */
  private left: Shape[] = [];
  private comment = firstComment.text;
  private readonly strip: SlideStrip;

  constructor(
    user: User,
    place: number,
    private readonly documentName: string,
  ) {
    super(user, place);
    const hasSlides = documentName.endsWith('.slides');
    this.strip = new SlideStrip(user, hasSlides ? 'Slide' : 'Page');
    const chores = [
      () => this.moveCard(),
      () => this.resizeCard(),
      () => this.writeOnCard(),
      () => this.useSelectedCard(copySelected),
      () => this.useSelectedCard(cutSelected),
      () => this.changeComment(),
      ...shapeChores(user),
      ...this.strip.choresFor(colours[place]!),
    ];
    // This one goes in without the steps below, as it needs the caret where it is in the text.
    if (!user.isAtPhone) this.chores.push(() => this.openDialog('Insert', 'Special Character...'));
    if (hasSlides) chores.push(() => this.present());
    // Each of these chores may select something or show another slide, so it is framed: stepBack
    // gives it the own slide with nothing selected, and comeBack opens the text again for whatever
    // chore is next.
    for (const chore of chores)
      this.chores.push(async () => {
        await this.stepBack();
        await chore();
        await this.comeBack();
      });
  }

  protected override get below(): string {
    const things = [this.card, ...this.left].map(describe);
    return `\n${things.join('\n')}\ncomment "${this.comment}"`;
  }

  override async sitDown(): Promise<void> {
    await this.openTools();
    await this.comeBack();
  }

  protected override async comeBack(): Promise<void> {
    await this.stepBack();
    // A double click leaves the caret wherever it hit, so Control+Home then brings it to a known
    // place before the inherited part goes on.
    await this.openText(page);
    await this.user.press('Control+Home');
    await super.comeBack();
  }

  /** On the own slide, with nothing selected. */
  override async stepBack(): Promise<void> {
    await this.strip.show(colours[this.place]!);
  }

  override async lookAround(contents: readonly string[], see: () => Promise<boolean>): Promise<void> {
    // Each slide is shown just once, so it does not matter here whether `see` has found anything
    // new.
    for (const colour of colours.slice(0, contents.length)) {
      await this.strip.show(colour);
      await see();
    }
  }

  override async leaveThings(): Promise<void> {
    const { user } = this;
    const text = `left by ${user.name}`;
    user.note('leaves a shape, a picture and a table');
    // The table has to be the last: its insertion leaves the caret in a cell, where the text is
    // typed, and the check below looks for that text in the last shape.
    const insertAll = [insertShape, insertPicture, insertTable];
    for (const insert of insertAll) {
      await this.stepBack();
      await insert(user);
    }
    await user.page.locator('.blinking-cursor').waitFor();
    await user.type(text);
    await this.stepBack();
    // Each look at the file sets `left` anew, so in the end it holds the shapes just as they were
    // saved. The text need only be the beginning, because the other cells of the table follow it.
    await user.saveUntil(this.documentName, (file) => {
      const { slides } = JSON.parse(file) as File;
      const { shapes } = slides.find(({ background }) => background === colours[this.place])!;
      this.left = shapes.slice(2);
      return this.left.length === insertAll.length && textIn(this.left.at(-1)!).startsWith(text);
    });
  }

  protected override async takeBack(): Promise<void> {
    await super.takeBack();
    // The first steps may have led away from the text.
    await this.comeBack();
  }

  private async openText(box: Box): Promise<void> {
    const caret = this.user.page.locator('.blinking-cursor');
    // What the page offers to insert may come to lie there right before the click.
    await expect(async () => {
      // The place is looked for again on each try, since what lies in the way may have come or
      // gone meanwhile.
      await this.click(await this.findFreePlace(box), 2);
      await caret.waitFor({ timeout: 10_000 });
    }).toPass({ timeout: longestWaitMs });
  }

  /** Something may lie over the middle, such as what the page offers to insert. */
  private async findFreePlace({ x, y, width, height }: Box): Promise<Place> {
    const { page } = this.user;
    // The middle comes first, then places near the edges, nine in all. For the text these begin
    // with 4200, 3600, then 7440, 3600 and 960, 3600.
    const parts = [0.5, 0.95, 0.05];
    const places = parts.flatMap((down) =>
      parts.map((right): Place => [x + width * right, y + height * down]),
    );
    for (const place of places) {
      if (this.left.some((shape) => isWithin(shape, place))) continue;
      if (!(await page.evaluate(isNearOffer, await locate(page, place)))) return place;
    }
    // With all nine taken, the middle has to do, and openText tries again if no caret appears.
    return places[0]!;
  }

  /** Tells where it is to the pixel: each drag may leave it a little beside its place, and a handle is small. */
  private async selectCard(): Promise<Box> {
    const { page } = this.user;
    // Clicks where the card is remembered to be, so every chore that changes the card has to
    // record it. The eight handles then show that it is selected.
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
    // The drag starts from where the card really is and ends at the middle of its new place on the
    // grid, so small errors of earlier drags do not add up.
    const from = await this.selectCard();
    await this.drag(middleOf(from), middleOf(to));
    Object.assign(card, to);
  }

  private async resizeCard(): Promise<void> {
    const { card, user } = this;
    // The present width is left out, as a drag to the same place would be none.
    const width = user.pick([1800, 2400, 3000, 3600].filter((width) => width !== card.width));
    user.note(`makes the card ${width} wide`);
    const { x, ...from } = await this.selectCard();
    const y = from.y + from.height / 2;
    // Pulls the handle in the middle of the right edge, while the left edge stays. From 3000 to
    // 1800 wide with x at 9000, it goes from 12000 to 10800.
    await this.drag([x + from.width, y], [x + width, y]);
    card.width = width;
  }

  /**
   * The remembered card is not touched here, so `work` has to leave the card on the slide as it
   * was.
   */
  private async useSelectedCard(work: (user: User) => Promise<void>): Promise<void> {
    await this.selectCard();
    await work(this.user);
  }

  private async writeOnCard(): Promise<void> {
    const { card, user } = this;
    const text = `card ${user.chance(100)}`;
    user.note(`writes "${text}"`);
    await this.openText(card);
    // Selects the old text, so that typing replaces it.
    await user.press('Control+a');
    await user.type(text);
    card.text = text;
  }

  private async changeComment(): Promise<void> {
    const { user } = this;
    const { page } = user;
    // Either way the slide ends up with one comment, which the next call needs in order to find a
    // marker.
    const isNew = user.chance(2) === 0;
    user.note(isNew ? 'removes the comment' : 'writes the comment anew');
    await user.use(page.locator('.annotation-marker:visible').first());
    await user.use(page.getByRole('button', { name: 'Open menu' }).filter({ visible: true }).first());
    await user.use(page.getByRole('menuitem', { name: isNew ? 'Remove' : 'Modify', exact: true }));
    this.comment = `why ${user.chance(100)}`;
    user.note(`comments "${this.comment}"`);
    if (isNew) {
      await user.closePanel();
      await user.beginComment();
    }
    await user.writeComment(this.documentName, this.comment, { canFail: true });
  }

  private async present(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('presents the slides');
    if (user.isAtMouse) await user.press('F5');
    else await user.choose(user.isAtPhone ? 'Menu' : 'Slide', 'Fullscreen presentation');
    const shown = page.frameLocator('iframe.slideshow-frame').locator('image:not([display])');
    await shown.waitFor();
    // Runs inside the frame, whose own document must have the focus, or Escape would go to the
    // page around it.
    const hasKeyboard = (): boolean => document.readyState === 'complete' && document.hasFocus();
    await expect.poll(() => shown.evaluate(hasKeyboard)).toBe(true);
    // The key takes the frame away that it is pressed in, which may then never confirm it.
    user.press('Escape').catch(() => {});
    await page.locator('iframe.slideshow-frame').waitFor({ state: 'detached' });
  }
}

/** Near enough for a finger to touch it. */
function isNearOffer([x, y]: Place): boolean {
  const offer = document.querySelector('.offered-text')?.getBoundingClientRect();
  if (!offer) return false;
  // Each distance is negative on the inner side of its edge, so the largest tells how far outside
  // the point is. With an offer from 100 to 200 across and 50 to 80 down, the point 220, 60 gives
  // -120, 20, -10 and -20: it is 20 pixels away, and too near.
  const distances = [offer.left - x, x - offer.right, offer.top - y, y - offer.bottom];
  return Math.max(...distances) < 30;
}

function isWithin({ x, y, width, height }: Box, [right, down]: Place): boolean {
  // The edges count as within.
  return right >= x && right <= x + width && down >= y && down <= y + height;
}

function middleOf({ x, y, width, height }: Box): Place {
  return [x + width / 2, y + height / 2];
}
