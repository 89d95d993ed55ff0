import type { Bar, BarItem } from '../../kit/toolbar';

/**
 * Shows and hides the items that are for some devices only, or for some kinds of selection. Without a context, the core
 * has not told yet what is selected.
 */
export function showFittingItems(bar: Bar | undefined, context?: string): void {
  if (!bar) return;
  const toHide: string[] = [];
  const toShow: string[] = [];
  for (const item of bar.items) {
    if (item.id === undefined) continue;
    const byDevice = visibilityOnDevice(item);
    if (byDevice !== undefined) (byDevice ? toShow : toHide).push(item.id);
    if (item.context) (item.context.includes(context || 'default') ? toShow : toHide).push(item.id);
  }
  app.console.log(`explicitly hiding: ${toHide.join()}`);
  app.console.log(`explicitly showing: ${toShow.join()}`);
  // What is on both lists shows.
  bar.hide(...toHide.filter((id) => !toShow.includes(id)));
  bar.show(...toShow);
}

/** Nothing when the item stays as it is. */
function visibilityOnDevice(item: Readonly<BarItem>): boolean | undefined {
  if (item.iosapptablet === false && globalThis.ThisIsTheiOSApp && mode.isTablet()) return false;
  const flag = mode.isMobile() ? item.mobile : mode.isTablet() ? item.tablet : item.desktop;
  const { mobilebrowser } = item;
  if (item.hidden) return flag || (mobilebrowser && ThisIsAMobileApp) ? true : undefined;
  return flag === false || (mobilebrowser === false && !ThisIsAMobileApp) ? false : undefined;
}
