import { expect, longestWaitMs } from './patience';
import type { User } from './user';

/** The tabs of what is not in "Insert". */
const tabOf: Record<string, string> = {
  Cut: 'Home',
  Copy: 'Home',
  Paste: 'Home',
  Presentation: 'View',
  'Insert Row Below': 'Table',
  'Delete Row': 'Table',
  'Delete Table': 'Table',
};
/** Tools with another name than the entry of the menu. */
const toolOf: Record<string, string> = {
  'Local Image': 'Image',
  'Fullscreen presentation': 'Presentation',
};

/** From now on, this user has the toolbar in tabs in place of the menus, also when the page is opened anew. */
export async function workWithTabs(user: User): Promise<void> {
  if (!user.hasTabs) await user.choose('View', 'Use Tabbed view');
  user.hasTabs = true;
  await openTab(user, 'Home');
}

export async function openTab(user: User, name: string): Promise<void> {
  const tab = user.page.getByRole('tab', { name, exact: true });
  // A click on the one that is open would fold the tools.
  if ((await tab.getAttribute('aria-selected')) !== 'true') await user.use(tab);
}

/** What a menu calls `entry`. */
export async function chooseInTabs(user: User, entry: string): Promise<void> {
  const words = entry.replace(/\.\.\.$| Ctrl .*/, '');
  const name = toolOf[words] ?? words;
  const tool = user.page.getByRole('tabpanel').getByRole('button', { name, exact: true });
  await expect(async () => {
    await openTab(user, tabOf[name] ?? 'Insert');
    // Another tab comes by itself when one has just selected something.
    await user.use(tool, { timeout: 2000 });
  }).toPass({ timeout: longestWaitMs });
  // There are several ways to do that.
  if (name === 'Paste') await user.chooseEntry(entry);
}
