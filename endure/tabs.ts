import { expect, longestWaitMs } from './patience';
import type { User } from './user';

/** What each tab has of that which one chooses here. All else is in "Insert". */
const tabs: Record<string, string[]> = {
  Home: [
    ...['Undo', 'Cut', 'Copy', 'Paste', 'Bold', 'Italic', 'Percent', 'Clear Direct Formatting'],
    ...['Align Left', 'Align Center', 'Line Spacing', 'Increase Indent', 'Find & Replace'],
    ...['Rows Above', 'Columns Before', 'Delete Rows', 'Delete Columns'],
  ],
  Layout: ['Row Height'],
  Data: ['Sort'],
  Review: ['Word Count', 'Record Changes', 'Accept All', 'Reject All'],
  Format: ['Format Cells', 'Character', 'Paragraph'],
  Table: ['Insert Row Below', 'Delete Row', 'Delete Table'],
  View: ['Presentation'],
};
/** Tools with another name than the entry of the menu. */
const toolOf: Record<string, string> = {
  Centered: 'Align Center',
  General: 'Clear Direct Formatting',
  Cells: 'Format Cells',
  Height: 'Row Height',
  'Line Spacing: 1.5': 'Line Spacing',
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
  const isSelected = (await tab.getAttribute('aria-selected')) === 'true';
  // A click on the one that is open would fold the tools, and brings them back once that has happened.
  if (!isSelected || !(await user.page.getByRole('tabpanel').first().isVisible())) await user.use(tab);
}

/** What a menu calls `entry`. */
export async function chooseInTabs(user: User, entry: string): Promise<void> {
  const words = entry.replace(/\.\.\.$| Ctrl .*/, '');
  const name = toolOf[words] ?? words;
  const tab = Object.keys(tabs).find((tab) => tabs[tab]!.includes(name)) ?? 'Insert';
  const tool = user.page.getByRole('tabpanel').getByRole('button', { name, exact: true });
  await expect(async () => {
    await openTab(user, tab);
    // Another tab comes by itself when one has just selected something.
    await user.use(tool, { timeout: 2000, trial: true });
    // Who gives up on a busy machine may have clicked already, and would open a dialog twice.
    await user.use(tool, { timeout: 20_000 });
  }).toPass({ timeout: longestWaitMs });
  // There are several ways to do these.
  if (['Paste', 'Row Height', 'Line Spacing'].includes(name)) await user.chooseEntry(entry);
}
