import { Gestures } from '../../kit/gestures';
import { isControlFocused } from '../../map/control-focus';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { Part } from '../../pages/way-to-part';
import { onRest } from '../headers/resting-finger';
import { moveSheetBefore } from './move-sheet';
import { allowDrops, makeDraggable } from './tab-dragging';
import { TabMenu } from './tab-menu';

const tabId = 'spreadsheet-tab';

/** The names of the sheets below them. A click shows a sheet, and a menu says what else one can do with it. */
export class Tabs {
  private readonly container = document.createElement('div');
  private initialized = false;
  /** By the ids of their elements, which end in the sheet's number among all sheets, hidden ones included. */
  private readonly tabs = new Map<string, HTMLButtonElement>();
  private readonly menu: TabMenu;
  private strip: HTMLElement | undefined;
  /** What the tabs were built from. */
  private builtFrom = '';
  /** The last tab that was brought into sight. After that, the user may scroll it away. */
  private shownTab = '';
  /** The user has added a sheet behind all others, and its tab is yet to come. */
  private scrollsToEnd = false;
  private hooks = new AbortController();
  private dragged: Part | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly signal: AbortSignal,
  ) {
    this.menu = new TabMenu(map);
  }

  onAdd(): void {
    this.map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm), this.signal);
  }

  private onUpdatePermission(permission: string): void {
    if (!this.initialized) this.initialize();
    for (const tab of this.tabs.values()) tab.draggable = permission === 'edit';
  }

  private initialize(): void {
    const place = document.getElementById('tb_spreadsheet-toolbar_right');
    if (!place) return;
    this.initialized = true;
    this.container.className = 'spreadsheet-tabs-container';
    place.replaceChildren(this.container);
    // The bar keeps the focus in the document, and with it the browser from dragging.
    this.container.addEventListener('mousedown', (event) => event.stopPropagation());
    this.map.options.documentContainer?.classList.add('spreadsheet-document');
    this.map.on('updateparts', (event) => this.onUpdateParts(event), this.signal);
    this.map.on('lastsheetwanted', () => (this.scrollsToEnd = true), this.signal);
    this.signal.addEventListener('abort', () => {
      this.hooks.abort();
      this.container.remove();
    });
  }

  private onUpdateParts({ partNames, hiddenParts = [], selectedPart }: MapEvents['updateparts']): void {
    // The core tells the list with each change of the document.
    const source = JSON.stringify([partNames, hiddenParts]);
    const isNew = partNames !== undefined && source !== this.builtFrom;
    if (isNew) {
      this.builtFrom = source;
      this.rebuild(partNames, hiddenParts);
    }
    this.markSelected(`${tabId}${selectedPart}`);
    if (!isNew || !this.scrollsToEnd) return;
    this.scrollsToEnd = false;
    this.strip?.scrollTo({ left: this.strip.scrollWidth * this.forward });
  }

  private rebuild(names: string[], hiddenParts: number[]): void {
    const scrollLeft = this.strip?.scrollLeft ?? 0;
    const { activeElement } = document;
    // Who has dragged a tab is back at the cells.
    const isAtTabs = this.container.contains(activeElement) && isControlFocused(this.map);
    this.hooks.abort();
    this.hooks = new AbortController();
    this.tabs.clear();

    const strip = document.createElement('div');
    strip.className = strip.id = 'spreadsheet-tab-scroll';
    strip.role = 'tablist';
    strip.ariaLabel = _('Sheets');
    strip.addEventListener('keydown', this.onKeyDown);
    strip.addEventListener('wheel', this.onWheel, { passive: true });
    const firstPlace = document.createElement('div');
    firstPlace.id = 'first-tab-drop-site';
    firstPlace.role = 'none';
    allowDrops(firstPlace, () => this.drop(-1));
    strip.append(firstPlace);
    for (const [part, name] of names.entries())
      if (!hiddenParts.includes(part)) strip.append(this.createTab(part, name));

    this.strip = strip;
    this.container.replaceChildren(strip);
    // To set it lays out the page, and a new row is at its start already.
    if (scrollLeft) strip.scrollLeft = scrollLeft;
    if (isAtTabs) this.tabs.get(activeElement!.id)?.focus({ preventScroll: true });
  }

  private createTab(part: number, name: string): HTMLButtonElement {
    const { map } = this;
    const tab = document.createElement('button');
    tab.type = 'button';
    tab.className = tabId;
    tab.id = `${tabId}${part}`;
    tab.role = 'tab';
    tab.tabIndex = -1;
    tab.textContent = name;
    tab.dir = 'auto';
    tab.draggable = map.isPermissionEdit();
    makeDraggable(tab, () => {
      this.showSheet(part);
      this.dragged = map.docLayer?.sheets?.way.partAt(part);
    });
    allowDrops(tab, () => this.drop(part));
    tab.addEventListener('click', (event) => {
      event.stopPropagation();
      this.goTo(part);
    });
    if (mode.isMobile()) this.openMenuWithFinger(tab, part);
    else {
      const openMenu = (): void => {
        const isByKeyboard = tab.matches(':focus-visible');
        this.goTo(part);
        // That has taken the focus to the sheet, but the keyboard begins and ends here.
        if (isByKeyboard) tab.focus({ preventScroll: true });
        this.menu.open(tab);
      };
      tab.addEventListener('dblclick', () => this.menu.rename());
      tab.addEventListener('contextmenu', (event) => {
        event.preventDefault();
        openMenu();
      });
      tab.addEventListener('touchstart', (event) => onRest(event, openMenu), { passive: true });
    }
    this.tabs.set(tab.id, tab);
    return tab;
  }

  private openMenuWithFinger(tab: HTMLElement, part: number): void {
    const gestures = new Gestures(tab, this.hooks.signal);
    // The row goes on scrolling.
    tab.style.touchAction = 'pan-x';
    gestures.on('press', () => {
      this.goTo(part);
      this.menu.open(tab);
    });
  }

  /** The dragged sheet goes behind this one. */
  private drop(part: number): void {
    const { map, dragged } = this;
    map.docLayer?.sheets?.way.ifStillAt(dragged, () => moveSheetBefore(map, part + 2));
  }

  private goTo(part: number): void {
    this.showSheet(part);
    this.map.focus(this.map.canAcceptKeyboardInput());
  }

  /** A second click does not take away what is selected on the sheet. */
  private showSheet(part: number): void {
    if (part === this.map.getCurrentPartNumber()) return;
    this.map.docLayer?.sheets?.cells.references.clear();
    this.map.setPart(part);
  }

  private markSelected(id: string): void {
    for (const tab of this.tabs.values()) {
      const isSelected = tab.id === id;
      tab.classList.toggle('spreadsheet-tab-selected', isSelected);
      tab.ariaSelected = String(isSelected);
      tab.tabIndex = isSelected ? 0 : -1;
    }
    const selected = this.tabs.get(id);
    if (!selected || id === this.shownTab) return;
    this.shownTab = id;
    selected.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  /** 1 where text runs from left to right. */
  private get forward(): 1 | -1 {
    return getComputedStyle(this.container).direction === 'rtl' ? -1 : 1;
  }

  /** Goes through the names; Enter then shows the sheet, so that one does not wait for all on the way. */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const tabs = [...this.tabs.values()];
    const index = tabs.findIndex((tab) => tab === event.target);
    const step = { ArrowRight: this.forward, ArrowLeft: -this.forward }[event.key];
    const next = step ? (index + step) % tabs.length : { Home: 0, End: -1 }[event.key];
    if (next === undefined || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    tabs.at(next)?.focus();
  };

  private readonly onWheel = ({ deltaX, deltaY }: WheelEvent): void => {
    this.strip?.scrollBy({ left: deltaX || deltaY * this.forward });
  };
}
