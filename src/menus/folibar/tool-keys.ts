import { findNext, makeTabStop } from '../../dialogs/widgets/arrow-keys';
import { goToStop, isCaretAtEdge, tabStopsIn } from '../../kit/tab-stops';
import type { DocumentMap } from '../../map/map';
import { listenForAreaKeys } from '../area-keys';
import { listenForMenuKeys } from '../menu-keys';

const tools = '.vynface, .arrowbackground';
/** What one goes through to the side. */
const stops = `${tools}, input:enabled, .ui-iconview-entry`;

/**
 * The keys that lead to the menus lead to the tabs, and an arrow from there to the tools. The Tab key stops once at all
 * tools and fields.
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
    const { key, target } = event;
    if (key !== 'ArrowDown') return;
    event.preventDefault();
    const tab = target instanceof Element ? target.closest<HTMLElement>('.ui-tab:not(.selected)') : null;
    tab?.click();
    openTools();
    // Where one was before, so that another tool beside that is near.
    const tools = toolsIn(container).filter((tool) => tool.checkVisibility());
    (tools.find(({ tabIndex }) => tabIndex === 0) ?? tools[0])?.focus();
  });
  container.addEventListener('keydown', (event) => {
    const { target, key } = event;
    if (!(target instanceof HTMLElement)) return;
    const isStyleChosen = event.defaultPrevented && (key === 'Enter' || key === ' ');
    if (isStyleChosen && target.matches('.ui-iconview-entry')) map.focus();
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
    if (key === 'Tab') {
      // From there, the browser goes on to what comes after all tools, or before them.
      const end = tabStopsIn(container).at(event.shiftKey ? 0 : -1);
      end?.focus({ preventScroll: true });
      return;
    }
    const isToSide = key === 'ArrowLeft' || key === 'ArrowRight';
    const page = target.closest('[role=tabpanel]');
    if (!page || !(isToSide ? leadsOn(target, key) : target.matches(tools))) return;
    const all = page.querySelectorAll<HTMLElement>(isToSide ? stops : tools);
    const next = findNext(
      event,
      [...all].filter((stop) => stop.checkVisibility()),
      target,
    );
    if (next) goToStop(next);
    else if (key === 'ArrowUp') focusTab();
    else return;
    event.preventDefault();
  });
  container.addEventListener('focusin', ({ target }) => {
    const page = pageOf(target);
    if (page && target instanceof HTMLElement) makeTabStop(toolsIn(page), target);
  });
}

/** In a field, the arrow keys move the caret until it can't go further. */
function leadsOn(stop: HTMLElement, key: string): boolean {
  const isForward = (key === 'ArrowRight') === (getComputedStyle(stop).direction === 'ltr');
  return stop.matches(`${tools}, .ui-iconview-entry`) || isCaretAtEdge(stop, isForward ? 1 : -1);
}

/** The tab's page around a tool; nothing for fields. */
function pageOf(tool: EventTarget | null): Element | null {
  return tool instanceof Element && tool.matches(tools) ? tool.closest('[role=tabpanel]') : null;
}

function toolsIn(page: Element): HTMLElement[] {
  return [...page.querySelectorAll<HTMLElement>(tools)];
}
