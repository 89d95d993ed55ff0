import { whenIdle } from '../../base/when-idle';
import type { BuilderHost } from '../../dialogs/builder';
import type { WidgetNode } from '../../dialogs/nodes';
import { showTabOnClick, type CreateTabClick } from '../../dialogs/widgets/tabs';
import { drawToolIcons } from '../../dialogs/widgets/tool-button';
import type { DocumentType } from '../../document/document-layer';
import { writeOnAfterTools } from '../../frame/bars/write-on';
import { renewToolbarPlace } from '../../frame/bars/toolbar-place';
import type { Folibar as RemovableFolibar } from '../../frame/frame-parts';
import type { HostButton } from '../../frame/host-buttons';
import { closeAllPopups } from '../../kit/popup';
import { ScrollArrows } from '../../kit/scroll-arrows';
import { enableTooltip } from '../../kit/tooltip';
import { isInField } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';
import { showDocumentLogo } from '../document-logo';
import { ContextTabs } from './context-tabs';
import { CoreFolibar } from './core-folibar';
import { FolibarBuilder, tabHint } from './folibar-builder';
import { ShortcutsBar } from './shortcuts-bar';
import { homeTabId, isShown, type Tab } from './tabs/nodes';
import { optionsOf, tabsOf } from './tabs/tabs';
import { arrange } from './arrange';
import { listenForToolKeys } from './tool-keys';

const arrowStepPixels = 300;

/**
 * The toolbar in tabs, which takes the place of menus and tools on tablets and desktops. The tabs stand in the top bar,
 * their tools below it. All of them are built at once.
 */
export class Folibar implements RemovableFolibar, BuilderHost {
  private mayShow = false;
  private map!: DocumentMap;
  private tabs: Tab[] = [];
  private builder!: FolibarBuilder;
  private shortcuts!: ShortcutsBar;
  /** Over the tools and over the tabs. */
  private arrows: ScrollArrows[] = [];
  private strip: HTMLElement | undefined;
  private readonly container = document.createElement('div');
  private readonly options = document.createElement('div');
  private readonly hooks = new AbortController();
  /** As in the style sheet for desktops. Tablets have a keyboard on the screen. */
  private readonly lowWindow = matchMedia('(max-height: 300px)');

  /** By the user, in a window that has room for them. */
  private areToolsFolded = false;

  constructor(private readonly docType: DocumentType) {}

  onAdd(map: DocumentMap): void {
    this.map = map;
    const { signal } = this.hooks;
    this.tabs = tabsOf(map, this.docType);
    this.builder = new FolibarBuilder({
      map,
      host: this,
      signal,
      createTabClick: this.createTabClick,
    });
    this.shortcuts = new ShortcutsBar(map, this.builder);
    this.build();
    this.mark(true);
    showDocumentLogo(map, this.docType);
    map.initializeModificationIndicator();

    const core = new CoreFolibar(map, this.builder, this.container, () => this.updateArrows());
    core.follow(this.docType, signal);
    new ContextTabs(map, this.tabs).follow(signal);
    map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm), signal);
    this.lowWindow.addEventListener('change', () => map.isPermissionEdit() && this.fitTools(), { signal });
    map.on('statusbarchanged', () => this.markShown('showstatusbar', 'isStatusBarVisible'), signal);
    map.on('rulerchanged', () => this.markShown('showruler', 'isRulerVisible'), signal);
  }

  onRemove(): void {
    this.hooks.abort();
    closeAllPopups();
    this.map.sendVynCommand('.vyn:ToolbarMode?Mode:string=Default');
    for (const arrows of this.arrows) arrows.destroy();
    this.map.uiManager.extendFolibar();
    this.mark(false);
    this.strip?.parentElement?.remove();
    this.shortcuts.element.remove();
    this.options.remove();
    document.getElementById('toolbar-up')?.remove();
  }

  // ---- Building ---------------------------------------------------------------------------------------------

  private build(): void {
    const { map, container, options } = this;
    const { signal } = this.hooks;
    container.className = 'folibar-scroll-wrapper';
    // What is built is no part of the page before all of it is there.
    this.builder.buildTree(container, [this.describe()]);
    arrange(container);
    if (this.strip) listenForToolKeys(map, this.strip, container, () => this.fold(false), signal);
    const place = renewToolbarPlace(map);
    place.append(container);
    this.arrows = [new ScrollArrows(container, arrowStepPixels)];
    if (this.strip) this.arrows.push(new ScrollArrows(this.strip, arrowStepPixels));
    this.drawIconsOfOtherTabs(signal);

    options.className = 'folibar-options-section';
    options.id = 'optionscontainer';
    const toolbox = document.createElement('div');
    toolbox.id = 'optionstoolboxdown';
    options.replaceChildren(toolbox);
    new FolibarBuilder({ map, host: this, signal }).build(toolbox, optionsOf(this.docType));
    document.getElementById('closebuttonwrapper')?.before(options);
    this.setShown(false);
    for (const tools of [container.querySelector('[role=tabpanel]:not(.hidden)'), options])
      if (tools) drawToolIcons(tools);
    for (const tools of [container, options, this.shortcuts.element]) {
      enableTooltip(tools);
      writeOnAfterTools(map, tools);
    }
  }

  private describe(): WidgetNode {
    return {
      type: 'tabcontrol',
      selected: homeTabId,
      tabs: this.tabs,
      children: this.tabs.map(({ name, page = name, items }) => ({
        type: 'tabpage',
        children: [{ type: 'container', id: `${page} Tab`, children: items.filter(isShown) }],
      })),
    };
  }

  /** Waits for the document, which loads at the same time and would be held up. */
  private drawIconsOfOtherTabs(signal: AbortSignal): void {
    const load = (): void => {
      if (signal.aborted) return;
      drawToolIcons(this.container);
    };
    this.map.on('docloaded', ({ status }) => void (status && whenIdle(load)), signal);
  }

  /** The builder has made the tabs. */
  setTabs(strip: HTMLElement): void {
    this.strip = strip;
    strip.id = 'ContextContainer';
    strip.ariaLabel = _('Tools');
    strip.classList.add('folibar');
    enableTooltip(strip);
    const holder = document.createElement('div');
    holder.className = 'top-tools folibar-tabs-container';
    holder.append(strip);
    const title = document.getElementById('document-titlebar');
    title?.before(holder);
    document.getElementById('main-menu-state')?.after(this.shortcuts.element);
  }

  private readonly createTabClick: CreateTabClick = (builder, index, tabs) => {
    const { headers, pages } = tabs;
    const select = showTabOnClick(builder, index, tabs);
    return (event) => {
      const { uiManager } = this.map;
      const header = headers[index]!;
      const isCollapsed = uiManager.isFolibarCollapsed();
      // The tab for what is selected comes by itself, and leaves the tools as they are: the document would move under the pointer.
      const isChosen = event instanceof MouseEvent;
      if (isChosen && (isCollapsed || header.classList.contains('selected'))) this.fold(!isCollapsed);
      drawToolIcons(pages[index]!);
      const loses = this.container.contains(document.activeElement);
      select(event);
      for (const other of headers) other.title = '';
      header.title = tabHint(uiManager.isFolibarCollapsed());
      this.container.scrollLeft = 0;
      this.updateArrows();
      requestAnimationFrame(() => header.scrollIntoView({ block: 'nearest', inline: 'nearest' }));
      // The keyboard can walk through the tabs, and a change of context moves no focus.
      // Only a tool that is hidden now can't keep it. Who looks for a tool from within a field is still there.
      const isClicked = event instanceof MouseEvent && event.detail > 0;
      if (loses || (isClicked && !isInField(this.map))) this.map.focus();
    };
  };

  // ---- Showing and hiding -----------------------------------------------------------------------------------

  private showTabs(): void {
    this.setShown(true);
    this.fitTools();
  }

  /** Those that were folded away, or have no room, come with a click on their tab. */
  private fitTools(): void {
    this.setCollapsed(this.areToolsFolded || this.lowWindow.matches);
  }

  private hideTabs(): void {
    this.mayShow = false;
    this.setShown(false);
    // The tools would do nothing.
    this.map.uiManager.collapseFolibar();
  }

  private setShown(isShown: boolean): void {
    for (const element of [this.strip?.parentElement, this.shortcuts.element])
      if (element) element.hidden = !isShown;
    topBar()?.classList.toggle('readonly', !isShown);
  }

  /** For the user. What one does in a low window tells nothing about a higher one. */
  private fold(isFolded: boolean): void {
    if (!this.lowWindow.matches) this.areToolsFolded = isFolded;
    this.setCollapsed(isFolded);
  }

  private setCollapsed(isCollapsed: boolean): void {
    if (!this.mayShow) return;
    if (isCollapsed) this.map.uiManager.collapseFolibar();
    else this.map.uiManager.extendFolibar();
    this.updateArrows();
  }

  private updateArrows(): void {
    for (const arrows of this.arrows) arrows.updateSoon();
  }

  onUpdatePermission(permission: string): void {
    if (permission !== 'edit') return this.hideTabs();
    this.mayShow = true;
    this.showTabs();
  }

  /** For the style sheets. */
  private mark(isHere: boolean): void {
    document.getElementById('toolbar-wrapper')?.classList.toggle('hasfolibar', isHere);
    topBar()?.classList.toggle('hasfolibar', isHere);
    document.getElementById('document-container')?.classList.toggle('folibar-active', isHere);
  }

  private markShown(id: string, isVisible: 'isStatusBarVisible' | 'isRulerVisible'): void {
    const isShown = this.map.uiManager[isVisible]();
    const button = this.container.querySelector(`#${id}`);
    button?.classList.toggle('selected', isShown);
    const face = button?.querySelector('button');
    if (face) face.ariaPressed = String(isShown);
  }

  // ---- What the host page adds ------------------------------------------------------------------------------

  insertButtonToShortcuts(button: HostButton): void {
    this.shortcuts.insert(button);
  }

  showShortcutsButton(id: string, isShown: boolean): void {
    this.shortcuts.show(id, isShown);
  }
}

const topBar = (): HTMLElement | null => document.querySelector<HTMLElement>('.main-nav');
