import { findNext, makeTabStop } from '../../dialogs/widgets/arrow-keys';
import type { DocumentMap } from '../../map/map';
import { listenForAreaKeys } from '../area-keys';
import { listenForMenuKeys } from '../menu-keys';

const tools = '.vynface, .arrowbackground';

/**
 * The keys that lead to the menus lead to the tabs, and an arrow from there to the tools. The Tab key stops once at all
 * tools, and at each field.
 */
export function listenForToolKeys(
  map: DocumentMap,
  strip: HTMLElement,
  container: HTMLElement,
  openTools: () => void,
  signal: AbortSignal,
): void {
  const focusTab = (): void => strip.querySelector<HTMLElement>('.ui-tab.selected')?.focus();
  if (mode.isDesktop()) {
    listenForAreaKeys(map, signal);
    listenForMenuKeys(map, { element: strip, focus: focusTab }, signal);
  }
  for (const page of container.querySelectorAll('[role=tabpanel]')) {
    const all = toolsIn(page);
    makeTabStop(all, all[0]);
  }

  strip.addEventListener('keydown', (event) => {
    if (event.key !== 'ArrowDown') return;
    event.preventDefault();
    openTools();
    toolsIn(container)
      .find((tool) => tool.checkVisibility())
      ?.focus();
  });
  container.addEventListener('keydown', (event) => {
    const { target } = event;
    const page = pageOf(target);
    if (!page || !(target instanceof HTMLElement) || event.altKey || event.ctrlKey || event.metaKey) return;
    const next = findNext(
      event,
      toolsIn(page).filter((tool) => tool.checkVisibility()),
      target,
    );
    if (next) next.focus();
    else if (event.key === 'ArrowUp') focusTab();
    else return;
    event.preventDefault();
  });
  container.addEventListener('focusin', ({ target }) => {
    const page = pageOf(target);
    if (page && target instanceof HTMLElement) makeTabStop(toolsIn(page), target);
  });
}

/** The tab's page around a tool; nothing for fields. */
function pageOf(tool: EventTarget | null): Element | null {
  return tool instanceof Element && tool.matches(tools) ? tool.closest('[role=tabpanel]') : null;
}

function toolsIn(page: Element): HTMLElement[] {
  return [...page.querySelectorAll<HTMLElement>(tools)];
}
