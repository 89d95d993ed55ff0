import type { DocumentMap } from './map';

/**
 * The spreadsheet formula bar is painted by the core, which must know how large it is. `deckOffset` is the room that
 * something beside the bar takes, in pixels. Returns whether the core was told now.
 */
export function tellFormulaBarSize({ coreWindows }: DocumentMap, deckOffset?: number): boolean {
  const bar = coreWindows.formulaInputBar;
  const container = document.getElementById('tabulo-inputbar')?.firstElementChild;
  if (!bar || !container) return false;

  const width = container.clientWidth - (deckOffset ?? sidebarWidth());
  const height = container.clientHeight;
  const canvas = container.firstElementChild;
  const isPaintedSo = canvas?.clientWidth === width && canvas.clientHeight === height;
  const isToldSo = coreWindows.inputBarWidth === width && coreWindows.inputBarHeight === height;
  if (width <= 0 || height <= 0 || isPaintedSo || isToldSo) return false;

  app.socket?.sendMessage(`resizewindow ${bar.id} size=${width},${height}`);
  coreWindows.inputBarWidth = width;
  coreWindows.inputBarHeight = height;
  return true;
}

/** The sidebar stands below the bar, not beside it, but the bar ends where the sheet does. */
function sidebarWidth(): number {
  return document.getElementById('sidebar-dock-wrapper')?.clientWidth ?? 0;
}
