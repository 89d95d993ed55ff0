import type { Locator } from '@playwright/test';
import type { Place } from '../e2e/fingers';
import { holdClipboard, useClipboard } from './clipboard';
import { expect, glance, longestWaitMs } from './patience';
import type { User } from './user';

/** What one puts on a slide and removes again. */
export const shapeChores = (user: User): (() => Promise<void>)[] =>
  [insertShape, insertPicture, insertTextBox].map((insert) => async () => {
    await insert(user);
    await removeSelected(user);
  });

export async function insertShape(user: User): Promise<void> {
  const name = user.pick(['5-point star', 'Heart', 'Cube', 'Decision']);
  user.note(`inserts a shape, "${name}"`);
  if (user.isAtPhone) await user.choose('Insert', 'Shape');
  else if (user.hasTabs) await user.choose('Insert', 'Shapes');
  else await user.click('Insert shapes');
  await user.use(user.page.getByRole('gridcell', { name, exact: true }));
  await frameIn(user).waitFor();
}

export async function insertPicture(user: User): Promise<void> {
  user.note('inserts a picture');
  await user.insertPicture('picture.png');
  await frameIn(user).waitFor();
}

/** The tabs of texts have another name for it. */
export async function insertTable(user: User, tool = 'Table'): Promise<void> {
  if (user.isAtPhone) return user.choose('Insert', 'Table', 'Insert Table');
  await (user.hasTabs ? user.choose('Insert', tool) : user.click('Insert table'));
  await user.use(user.page.getByRole('gridcell', { name: '2 x 2 table' }));
}

async function insertTextBox(user: User): Promise<void> {
  user.note('inserts a text box and writes into it');
  if (user.isAtPhone || user.hasTabs) await user.choose('Insert', 'Text Box');
  else await user.click('Insert Text Box');
  await user.page.locator('.blinking-cursor').waitFor();
  await user.type('box');
  await user.press('Escape');
}

/** Leaves all as it was. */
export async function copySelected(user: User): Promise<void> {
  user.note('copies that, pastes it, and removes the copy');
  await holdClipboard(async () => {
    await take(user, 'Copy');
    await paste(user);
  });
  await removeSelected(user);
}

/** It comes back where it was. */
export async function cutSelected(user: User): Promise<void> {
  user.note('cuts that out and pastes it again');
  await holdClipboard(async () => {
    await take(user, 'Cut');
    await frameIn(user).waitFor({ state: 'detached' });
    await paste(user);
  });
}

/** What was pasted is selected then. */
export async function paste(user: User): Promise<void> {
  await useClipboard(user, 'Paste');
  await user.settle();
}

async function take(user: User, how: 'Copy' | 'Cut'): Promise<void> {
  await useClipboard(user, how);
  await user.isAtRest();
  // Once, the page explains how a shape gets into other programs.
  const ok = user.page.getByRole('alertdialog').getByRole('button', { name: 'OK' });
  if (await ok.isVisible()) await user.use(ok);
}

export async function moveSelected(user: User, way: Place): Promise<void> {
  await dragFrame(user, 'middle', way);
}

/** By its lower right corner. */
export async function resizeSelected(user: User, way: Place): Promise<void> {
  await dragFrame(user, 'corner', way);
}

/** So many pixels to the right and down. */
async function dragFrame(user: User, from: 'middle' | 'corner', [right, down]: Place): Promise<void> {
  // The frame is made anew when the core has answered.
  await user.settle();
  const frame = frameIn(user);
  const { x, y, width, height } = (await frame.boundingBox())!;
  const part = from === 'corner' ? 1 : 0.5;
  const start: Place = [x + width * part, y + height * part];
  await user.drag(start, [start[0] + right, start[1] + down]);
  const expected =
    from === 'corner' ? [x, y, width + right, height + down] : [x + right, y + down, width, height];
  await expect(async () => {
    const box = (await frame.boundingBox(glance))!;
    const distances = [box.x, box.y, box.width, box.height].map((place, index) => place - expected[index]!);
    expect(Math.max(...distances.map(Math.abs)), `${distances.join()} from its place`).toBeLessThan(3);
  }).toPass({ timeout: longestWaitMs });
}

/** Moves it a little first. */
export async function removeSelected(user: User): Promise<void> {
  const frame = frameIn(user);
  await frame.waitFor();
  await user.press('ArrowLeft');
  await user.press('Delete');
  await frame.waitFor({ state: 'detached' });
}

/** Around the selected shape. Sheets have one for each of their panes. */
export const frameIn = ({ page }: User): Locator => page.locator('.shape-frame').first();
