import { goToStop, tabStopsIn } from '../kit/tab-stops';
import type { DocumentMap } from '../map/map';

/** In the order of the page, beginning with the document and the dialog that may be open beside it. */
const areas = [
  '#map',
  '#comment-area',
  '.wiredialog-container:not(.modalpopup) .qokdialog',
  '#sidebar-dock-wrapper',
  '#document-notes',
  '.in-corner',
  '#spreadsheet-toolbar',
  '#toolbar-down',
  '#main-menu:not(:empty), .folibar-tabs-container',
  '#toolbar-up',
  '#formulabar',
  '#slide-sorter',
];

/**
 * Ctrl+F6 goes on to the next area of the page, and back with Shift. The document types a Tab, so that key does not lead
 * out of it.
 */
export function listenForAreaKeys(map: DocumentMap, signal: AbortSignal): void {
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key !== 'F6' || !event.ctrlKey || event.altKey || event.metaKey) return;
    // Menus and tabs may both be there, for those who only read.
    if (event.defaultPrevented) return;
    if (map.uiManager.isUIBlocked() || document.querySelector('dialog:modal')) return;
    event.preventDefault();
    event.stopPropagation();
    const elements = areas.map((selector) => document.querySelector<HTMLElement>(selector));
    const current = Math.max(
      elements.findIndex((element) => element?.contains(document.activeElement)),
      0,
    );
    const others = [...elements.slice(current + 1), ...elements.slice(0, current)];
    for (const element of event.shiftKey ? others.reverse() : others) {
      if (element === elements[0]) return map.focus();
      if (element?.id === 'comment-area') map.comments?.onKeyboard();
      const stop = element && findStop(element);
      if (stop) return goToStop(stop);
    }
  };
  window.addEventListener('keydown', onKeyDown, { signal, capture: true });
}

/** Where the Tab key would go: of those in sight, if there are any, to the selected comment or change, else to the first. */
function findStop(area: HTMLElement): HTMLElement | undefined {
  const stops = tabStopsIn(area);
  const inSight = stops.filter(isInSight);
  return inSight.find((stop) => stop.closest('.annotation-active')) ?? inSight[0] ?? stops[0];
}

function isInSight(element: HTMLElement): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return top >= 0 && bottom <= window.innerHeight;
}
