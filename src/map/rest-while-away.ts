import { longestMomentMs, remindOfOutage } from '../channel/notices';
import { writesText } from './browser-keys';
import { isAtSmallSlides } from './control-focus';
import { closeAllPopups } from '../kit/popup';
import type { DocumentMap } from './map';

/** Tools and entries that leave the document as it is, by their ids in menus, bars and the phone's panel. */
const lookingTools = [
  ...['zoomin', 'zoomout', 'zoomreset', 'zoom', 'fullscreen'],
  ...['online-help', 'keyboard-shortcuts', 'forum', 'report-an-issue', 'latestupdates', 'feedback', 'about'],
  ...['close', 'closemobile', 'closedocument'],
  // It waits for the document, as typed text does.
  ...['save', 'savecomments'],
  // It takes back what waits.
  'undo',
].flatMap((id) => [
  `[data-id="${id}"]`,
  `[id$="_item_${id}"]`,
  `.vynspan-${id}`,
  `.ui-header:has(.menu-entry-icon.${id})`,
]);

/** Everything else that one only looks at, opens or closes. */
const looking = [
  // Typing goes on, and a click in the text tells that what follows belongs elsewhere.
  ...['#map', '#canvas-container', '#tabulo-inputbar'],
  ...['.mivo-annotation', 'dialog', '.snackbar', '.progress-overlay'],
  ...['.ui-dialog-titlebar', '#mobile-wizard-head', '#toolbar-hamburger'],
  ...['[id$=_item_comment_wizard]', '.folibar-tabs-container', '.scroll-arrow'],
  ...['.has-submenu', '.ui-header:has(.sub-menu-arrow)', '[data-id^=zoom]'],
  ...['[data-vyn=".vyn:Copy"]', '[data-vyn=".vyn:Undo"]', '.vynCopy'],
  ...['#closebutton', '#toolbar-mobile-back.editmode-off'],
  ...lookingTools,
].join();

/** These stand in such places and change the document all the same. */
const changing = [
  ...['.mivo-annotation-menubar', '.annotation-button.button-primary'],
  ...['.drag-transform-marker', '.path-transform-handler'],
  '.changes-document button:not([value=cancel], [value=close], .close-button)',
].join();

/** These look as if they were at rest, and screen readers hear that they can't be used. */
const restingPlaces = [
  ...['#toolbar-up', '#spreadsheet-toolbar', '#presentation-controls-wrapper', '#sidebar-dock-wrapper'],
  // Between them, one goes on writing.
  ...['#tb_formulabar_item_address', '#tb_formulabar_item_functiondialog'],
  // Below a document on a desktop, one reads and zooms.
  ...['.mivo-ruler', '.mobile ~ #toolbar-down', '#mobile-slide-button'],
  '.changes-document .primary',
].join();

const types = [
  ...['pointerdown', 'mousedown', 'touchstart', 'click', 'dblclick', 'contextmenu', 'dragstart', 'drop'],
  ...['keydown', 'beforeinput', 'change'],
] as const;

/** With these, a finger may begin to scroll, and each press is told once more as that of a mouse. */
const isFirstTouch = ({ type }: Event): boolean => type === 'pointerdown' || type === 'touchstart';

/** Keys that lead through the page. In a menu, all do, since a choice there counts as a click. */
function isLeadingKey({ key }: KeyboardEvent, target: Element): boolean {
  if (/^(Tab|Escape|Shift|Control|Alt|AltGraph|Meta|F\d+)$/.test(key)) return true;
  if (target.closest('.menu, .menu-bar')) return true;
  return /^(Arrow|Home|End)/.test(key) && target.matches('.bar button, .folibar button');
}

/** Of the keys in the document, the others type, or are asked about in `shortcuts.ts`. */
const opensSomething = ({ key, shiftKey }: KeyboardEvent): boolean =>
  key === 'F5' || key === 'ContextMenu' || (key === 'F10' && shiftKey);

/**
 * While the document is away, whatever would change it does nothing, and the page says why. This is the one place that
 * decides so for all that is done with mouse, fingers and keyboard beside the text.
 */
export function restWhileAway(map: DocumentMap): void {
  const onInput = (event: Event): void => {
    // Bars that show the core's news tell of a change, too.
    if (!event.isTrusted || !map.isAway || isLook(event)) return;
    event.stopImmediatePropagation();
    // Whoever presses beside a list is done with it.
    if (event.type === 'pointerdown' && !(event.target as Element).closest('.popup')) closeAllPopups();
    if (isFirstTouch(event)) return;
    // The focus stays in the document.
    event.preventDefault();
    // Else, nobody would hear of the same file again.
    if (event.target instanceof HTMLInputElement && event.target.type === 'file') event.target.value = '';
    remindOfOutage(map);
  };
  for (const type of types) window.addEventListener(type, onInput, { capture: true, passive: false });

  let moment: ReturnType<typeof setTimeout> | undefined;
  map.on('documentaway', ({ isAway }) => {
    clearTimeout(moment);
    // What lies over the text lets clicks through to it.
    document.body.classList.toggle('is-document-away', isAway);
    if (isAway) moment = setTimeout(() => showRest(true), longestMomentMs);
    else showRest(false);
  });
}

function showRest(isAtRest: boolean): void {
  for (const place of document.querySelectorAll(restingPlaces)) place.ariaDisabled = isAtRest ? 'true' : null;
}

/** Whether it leaves the document as it is. */
function isLook(event: Event): boolean {
  const { target, type } = event;
  if (!(target instanceof Element)) return true;
  const isInDocument = target.closest('#map, #canvas-container') !== null;
  if (event instanceof KeyboardEvent && isForDocument(event, target)) return !opensSomething(event);
  if (event instanceof KeyboardEvent && isLeadingKey(event, target)) return true;
  if (!isLooking(target)) return false;
  if (isInDocument && type === 'drop') return false;
  return !(isInDocument && isPointerEvent(event) && app.sectionContainer?.isToolAt(event));
}

/** On phones and tablets, keys that nobody takes belong to it, too. Who writes at the small slides means the large one. */
function isForDocument(event: KeyboardEvent, target: Element): boolean {
  if (target.closest('#map, #canvas-container') || target === document.body) return true;
  return isAtSmallSlides() && writesText(event);
}

/** For tools and entries, and for places on the page. */
export function isLooking(element: Element): boolean {
  return element.closest(looking) !== null && element.closest(changing) === null;
}

function isPointerEvent(event: Event): event is MouseEvent | TouchEvent {
  return event instanceof MouseEvent || 'touches' in event;
}
