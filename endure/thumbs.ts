import { setTimeout } from 'node:timers/promises';
import type { Locator } from '@playwright/test';
import { Fingers, type Place } from '../e2e/fingers';
import { expect, longestWaitMs } from './patience';
import type { User } from './user';

const stepCount = 8;
/** Of the document, from one level of zoom to the next. */
const levelScale = 1.2;
/** On a phone with a panel. */
const longestSwipe = 200;
/** Sooner, a tap belongs to the ones before. */
const tapPauseMs = 450;

/** What one does with fingers in any document, and all of it leaves the caret where it is. */
export const fingerChores = (user: User): (() => Promise<void>)[] => [
  () => swipeBackAndForth(user),
  () => pinch(user),
  ...(user.isAtPhone ? [() => openPanel(user)] : []),
];

/** Rests a finger there, and leaves the menu that comes. */
export async function pressLong(user: User, place: Place): Promise<void> {
  await user.leave(await openContextMenu(user, place));
}

/** Rests a finger there, or presses the other button of the mouse. */
export async function openContextMenu(user: User, place: Place): Promise<Locator> {
  const { page } = user;
  const menu = user.isAtPhone ? page.locator('#mobile-wizard') : page.getByRole('menu').first();
  if (user.isAtMouse) {
    user.note(`presses the right button at ${place.join()}`);
    await page.mouse.click(...place, { button: 'right' });
    await menu.waitFor();
    return menu;
  }
  user.note(`rests a finger at ${place.join()}`);
  const session = await page.context().newCDPSession(page);
  const fingers = new Fingers(session);
  await fingers.touch([place]);
  await menu.waitFor();
  await fingers.touch([], 1000);
  await session.detach();
  return menu;
}

/** Taps there, or taps twice. */
export async function tap({ page }: User, place: Place, count: 1 | 2 = 1): Promise<void> {
  await setTimeout(tapPauseMs);
  const session = await page.context().newCDPSession(page);
  const fingers = new Fingers(session);
  const steps: Promise<void>[] = [];
  // On a busy machine, a finger that waits for its next step would have rested.
  for (let taps = 0; taps < count; taps += 1) steps.push(fingers.touch([place], 100), fingers.touch([], 40));
  await Promise.all(steps);
  await session.detach();
}

/** Takes what is at `from` to another place. */
export async function dragWithFinger(user: User, [x, y]: Place, [endX, endY]: Place): Promise<void> {
  await slide(user, (part) => [[x + (endX - x) * part, y + (endY - y) * part]]);
}

/** Rests a finger at `from` until it has picked something up, and takes that to another place. */
export async function carry(user: User, from: Place, [x, y]: Place, pickedUp: Locator): Promise<void> {
  const session = await user.page.context().newCDPSession(user.page);
  const fingers = new Fingers(session);
  await fingers.touch([from]);
  try {
    // What moves under the finger is not picked up, and one tries again.
    await pickedUp.waitFor({ timeout: 10_000 });
    await fingers.move([[x - 1, y]], 100);
    await fingers.move([[x, y]], 100);
  } finally {
    await fingers.touch([], 100);
    await session.detach();
  }
  await pickedUp.waitFor({ state: 'detached' });
}

async function swipeBackAndForth(user: User): Promise<void> {
  user.note('swipes up and down');
  for (const way of [-150, 150]) await swipe(user, way);
}

/** The document follows the finger down, or up with less than 0, as far as there is room for that. */
export async function swipe(user: User, pixels: number): Promise<void> {
  const [x, y] = await middleOfView(user);
  const way = Math.max(-longestSwipe, Math.min(longestSwipe, pixels));
  await slide(user, (part) => [[x, y + way * (part - 0.5)]]);
}

async function pinch(user: User): Promise<void> {
  user.note('pinches the document larger and smaller');
  const before = await findZoom(user);
  await zoomWithFingers(user, 5);
  // The page hears of fewer places on a busy machine, and may miss the old size a little.
  await expect(async () => {
    await zoomWithFingers(user, before - (await findZoom(user)));
    expect(await findZoom(user)).toBe(before);
  }).toPass({ timeout: longestWaitMs });
}

async function zoomWithFingers(user: User, levels: number): Promise<void> {
  if (levels === 0) return;
  const [x, y] = await middleOfView(user);
  await slide(user, (part) => {
    const pixels = 60 * levelScale ** (levels * (part - 0.5));
    return [
      [x, y - pixels],
      [x, y + pixels],
    ];
  });
}

/** Until the document has come to rest, nothing is where it seems to be. */
async function findZoom({ page }: User): Promise<number> {
  await page.waitForFunction(() => mivo.Map.THIS!.painter?.zoomTarget === undefined);
  return page.evaluate(() => mivo.Map.THIS!.getZoom());
}

async function openPanel(user: User): Promise<void> {
  const name = user.pick(['Menu', 'Insert']);
  user.note(`opens the panel "${name}"`);
  const panel = user.page.locator('#mobile-wizard');
  await user.click(name);
  await panel.waitFor();
  await user.leave(panel);
}

/** `findPlaces` tells where the fingers are, from 0 at the start to 1 at the end. */
async function slide(user: User, findPlaces: (part: number) => Place[]): Promise<void> {
  const session = await user.page.context().newCDPSession(user.page);
  const fingers = new Fingers(session);
  // On a busy machine, a finger that waits for its next step would have rested.
  const steps = [fingers.touch(findPlaces(0))];
  for (let step = 1; step <= stepCount; step += 1) steps.push(fingers.move(findPlaces(step / stepCount), 16));
  // Rested fingers throw nothing.
  await Promise.all([...steps, fingers.touch([], 300)]);
  await session.detach();
}

async function middleOfView({ page }: User): Promise<Place> {
  const { x, y, width, height } = (await page.locator('#map').boundingBox())!;
  const middle = x + width / 2;
  // The handle below the caret would go with the finger.
  const hasHandle = await page.evaluate((place) => {
    const { left = 0, right = 0 } = document.querySelector('.caret-handle')?.getBoundingClientRect() ?? {};
    return left - 20 < place && place < right + 20;
  }, middle);
  return [hasHandle ? middle + 80 : middle, y + height / 2];
}
