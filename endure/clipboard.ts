import type { User } from './user';

const keys = { Cut: 'x', Copy: 'c', Paste: 'v' };

/** Ends when the clipboard is free. */
let lastTurn: Promise<unknown> = Promise.resolve();

/** All users of a browser share one clipboard. Nobody else uses it until `work` has pasted what it has copied. */
export async function holdClipboard(work: () => Promise<void>): Promise<void> {
  const turn = lastTurn.then(work);
  lastTurn = turn.catch(() => {});
  await turn;
}

/** With the key, or from the menu. Only for who holds the clipboard. */
export async function useClipboard(user: User, what: keyof typeof keys): Promise<void> {
  const { page } = user;
  const letter = keys[what];
  const usesKey = user.isAtMouse && user.chance(3) > 0;
  user.note(`${what} ${usesKey ? 'by key' : 'from the menu'}`);
  const countUses = (): number => mivo.Map.THIS!.clipboard!.eventCount;
  const before = await page.evaluate(countUses);
  if (usesKey) await user.press(`Control+${letter}`);
  else if (user.isAtPhone) await user.choose('Menu', 'Edit', what);
  else await user.choose('Edit', `${what} Ctrl + ${letter.toUpperCase()}`);
  if (user.isAtPhone) await user.closePanel();
  // The browser takes a moment to hand over what a menu asks for.
  await page.waitForFunction((before) => mivo.Map.THIS!.clipboard!.eventCount > before, before);
}
