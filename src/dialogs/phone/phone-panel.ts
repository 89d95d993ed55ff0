import { isKeyboardOnScreen } from '../../base/visible-height';
import type { WidgetCallback } from '../../channel/incoming-message';
import { sidebarRequest } from '../../channel/message-kinds';
import { bars } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import { isInField } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';
import { dialogState } from '../events';
import { isUnseen, type WidgetChange, type WidgetNode } from '../nodes';
import { withoutPrefix } from '../popup-opener';
import { hideSnackbarTree, showSnackbarTree } from '../snackbar-tree';
import { isForUnknownPanel } from '../widget-action';
import { keepBranches } from '../widgets/branches';
import { slideIn } from '../../kit/motion';
import { addStep } from './history-steps';
import { panelButtons, pressOpener } from './opener';
import { PanelFrame } from './panel-frame';
import { PanelPage, type PageOwner } from './panel-page';
import { adaptSidebar, adaptTools } from './sidebar-layout';

const snackbarTimeout = 6000;
/** What the core takes to have the sidebar ready after the command that shows it. */
const sidebarDelayMs = 400;

/**
 * The panel at the bottom of phones. It shows the core's dialogs, pop-ups and sidebar, and the menus and lists that the
 * page itself describes as trees. What opens over something else leaves that as it was.
 */
export class PhonePanel implements PageOwner {
  map!: DocumentMap;
  private frame!: PanelFrame;
  /** The last one is in sight. */
  private readonly pages: PanelPage[] = [];
  /** The tools that have asked for their menus, and where the user was then. */
  private readonly awaitedMenus = new Map<string, string>();
  /** The windows that the user has closed. The core then closes them, too, and means nothing else by that. */
  private readonly left = new Set<string>();
  private refreshTimer: ReturnType<typeof setTimeout> | undefined;
  /** The user was writing when the panel opened, and will go on with that afterwards. */
  private wasWriting = false;
  /** Or they were in this field. */
  private field: HTMLElement | undefined;

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.frame = new PanelFrame(map, { onPullDown: () => this.dismiss() });
    map.on('mobilewizard', ({ data, callback }) => this.onTree(data, callback));
    map.on('closemobilewizard', (event) => this.onClose(event));
    map.on('closepopups', () => this.closeDialogs());
    map.on('showwizardsidebar', ({ noRefresh }) => {
      map.showSidebar = true;
      if (!noRefresh) this.refreshSidebar();
    });
    map.on('resize', () => this.frame.markOrientation());
    map.on('wiredialogupdate', ({ data }) => this.onWiredialogUpdate(data));
    map.on('wiredialogaction', ({ data }) => this.onWiredialogAction(data));
    map.on('docloaded', ({ status }) => this.onConnection(status));
  }

  isOpen(): boolean {
    return this.pages.length > 0;
  }

  /** The next step back is meant for the panel, even if it has closed by itself meanwhile. */
  get isGoingBack(): boolean {
    return this.frame.isGoingBack;
  }

  /** Asks the core for the whole sidebar. */
  refreshSidebar(delayMs = sidebarDelayMs): void {
    clearTimeout(this.refreshTimer);
    this.refreshTimer = setTimeout(() => app.socket?.sendMessage(sidebarRequest), delayMs);
  }

  // ---- Trees ------------------------------------------------------------------------------------------------

  private onTree(data: WidgetNode, callback?: WidgetCallback): void {
    const { map } = this;
    if (data.jsontype === 'autofilter' && isUnseen(data)) return;
    const page = new PanelPage(this, data, callback);
    if (data.action) hideSnackbarTree(data.id);
    if (data.type === 'snackbar' && !data.action) {
      // A snackbar takes neither the panel nor the keyboard from anybody.
      showSnackbarTree(data, page.callback, snackbarTimeout);
      tellNativePart('hideProgressbar');
      return;
    }
    if (data.action === 'close' || data.action === 'fadeout') {
      this.closeWindow(data.id, data.jsontype);
      return;
    }
    if (page.isSidebar && !map.showSidebar) return;
    if (page.isSidebar) adaptSidebar(page.tree, this.docType);
    if (this.isTooLate(page)) this.retire(page, true);
    else this.show(page);
  }

  /** The user has gone on since a tool asked for this menu. */
  private isTooLate({ tree }: PanelPage): boolean {
    const tool = withoutPrefix(tree.clickToClose ?? '');
    const askedAt = this.awaitedMenus.get(tool);
    this.awaitedMenus.delete(tool);
    return askedAt !== undefined && askedAt !== this.userPlace;
  }

  /** A notice to wait does not change it. */
  private get userPlace(): string {
    const page = this.pages.findLast(({ isNotice }) => !isNotice);
    return [page?.key, ...(page?.levels.path ?? []).map(({ id, title }) => id || title)].join('/');
  }

  private show(page: PanelPage): void {
    const { map, pages, frame } = this;
    const wasOpen = this.isOpen();
    if (!wasOpen) {
      this.wasWriting = map.canAcceptKeyboardInput();
      const focused = document.activeElement;
      this.field = isInField(map) && focused instanceof HTMLElement ? focused : undefined;
    }
    const index = pages.findIndex(({ key }) => key === page.key);
    const previous = pages[index];
    const place = previous?.place;
    if (!previous) this.dropMenu();
    const tool = this.toolOf(page);
    const spot = document.createComment('');
    // The old page leaves first, as the new one has the same ids. Nothing is painted in between.
    if (previous) previous.element.replaceWith(spot);
    else (tool?.menuPlace ?? frame.content).append(spot);
    if (previous) pages[index] = page;
    else pages.splice(tool ? pages.indexOf(tool) + 1 : pages.length, 0, page);
    page.build();
    spot.replaceWith(page.element);
    if (previous) keepBranches(previous.element, page.element);
    previous?.overlay?.remove();
    if (page.isPopup && !page.isToolMenu) this.coverDocument(page);
    this.followPages();

    if (!wasOpen) {
      frame.open();
      pushEntry('mobile-wizard-opened');
      tellNativePart('MOBILEWIZARD show');
    }
    if (!previous && !page.isToolMenu) pushEntry('mobile-wizard-level-0', 0);
    if (app.phonePanelShows === 'menu') map.showSidebar = false;
    this.showTop();
    if (place) page.goTo(place);
    else if (!page.isNotice && map.docLayer && page.tree.id !== 'funclist') {
      // Who looks for a function goes on typing its name, and who sees a notice to wait goes on with the document.
      map.blur();
      frame.focus();
    }
    if (!wasOpen && isKeyboardOnScreen() && !map.canAcceptKeyboardInput()) frame.waitForKeyboard();
    if (!wasOpen) map.onResize();
    tellNativePart('hideProgressbar');
  }

  /** The page in which a tool waits for its menu. Others lie above what is open, and a menu in the tool's own level. */
  private toolOf({ isPopup, isCoreDialog }: PanelPage): PanelPage | undefined {
    const current = this.pages.findLast(({ isNotice }) => !isNotice);
    return isPopup && isCoreDialog && current?.menuPlace ? current : undefined;
  }

  /** The menu of a long press goes when anything else opens. */
  private dropMenu(): void {
    const { pages } = this;
    const index = pages.findIndex(({ isContextMenu }) => isContextMenu);
    if (index >= 0) for (const { element } of pages.splice(index, 1)) element.remove();
  }

  /** Nothing else can be touched while a pop-up is open. */
  private coverDocument(page: PanelPage): void {
    const overlay = document.createElement('div');
    overlay.className = 'mobile-wizard wiredialog-overlay';
    if (page.tree.cancellable) overlay.addEventListener('click', () => this.remove(page, true));
    document.body.append(overlay);
    page.overlay = overlay;
  }

  private showTop(): void {
    const page = this.pages.at(-1);
    if (page) this.frame.show(page, this.pages.length === 1);
  }

  private onWiredialogUpdate({ jsontype, id, control }: WidgetChange): void {
    const page = this.pageOf(jsontype, id);
    if (!page || !control) return;
    if (page.isSidebar) adaptTools(control, this.docType);
    if (!page.update(control))
      app.console.warn(`wiredialogupdate: not found control with id: "${control.id}"`);
  }

  private onWiredialogAction({ jsontype, id, data }: WidgetChange): void {
    const page = this.pageOf(jsontype, id);
    if (page && data && !(page.isSidebar && isForUnknownPanel(data))) page.act(data);
  }

  private get docType(): string {
    return this.map.docLayer?.docType ?? '';
  }

  private pageOf(jsontype: string | undefined, id: string | undefined): PanelPage | undefined {
    if (jsontype === 'folibar') return undefined;
    const key = jsontype === 'sidebar' ? 'sidebar' : String(id);
    return this.pages.find((page) => page.key === key);
  }

  // ---- Levels -----------------------------------------------------------------------------------------------

  onLevelDown({ levels: { depth, current } }: PanelPage): void {
    slideIn(current, 'end');
    pushEntry(`mobile-wizard-level-${depth}`, depth);
  }

  awaitMenu(command: string): boolean {
    const tool = withoutPrefix(command);
    const isUnderWay = this.awaitedMenus.has(tool) && !app.socket?.delivery.hasToldAll;
    this.awaitedMenus.set(tool, this.userPlace);
    return !isUnderWay;
  }

  onLevels(page: PanelPage): void {
    this.keepMenu(page);
    this.onTabs();
  }

  onTabs(): void {
    const page = this.pages.at(-1);
    if (page) this.frame.showHead(page);
  }

  /** When the core sends a tool anew, its open menu moves there. When the tool is gone, so is the menu. */
  private keepMenu(page: PanelPage): void {
    const menu = this.menuIn(page);
    if (!menu) return;
    const { menuPlace } = page;
    if (!menuPlace) this.remove(menu, true);
    else if (!menuPlace.contains(menu.element)) menuPlace.append(menu.element);
  }

  private menuIn(page: PanelPage): PanelPage | undefined {
    const next = this.pages[this.pages.indexOf(page) + 1];
    return next?.isToolMenu ? next : undefined;
  }

  /** One step back: out of the level, or out of the page. */
  goLevelUp(): void {
    const page = this.pages.at(-1);
    if (!page) return;
    this.unmarkComments();
    if (page.levels.leave()) slideIn(page.element, 'start');
    else if (this.pages.length > 1) this.remove(page, true);
    else this.dismiss();
  }

  // ---- Closing ----------------------------------------------------------------------------------------------

  /** The user wants to be rid of the panel. Whoever has opened it hears of that. */
  private dismiss(): void {
    pressOpener();
    this.close();
  }

  private onClose(event: MapEvents['closemobilewizard']): void {
    if (event) this.closeWindow(event.windowId, event.jsontype);
    else this.close();
  }

  /** The core, or whoever has shown it, takes away what has this id. A filter and its submenu go together. */
  private closeWindow(id: string | number | undefined, jsontype?: string): void {
    const hasId = ({ tree }: PanelPage): boolean => String(tree.id) === String(id);
    if (this.left.has(String(id)) && !this.pages.some(hasId)) return;
    const isMeant = (page: PanelPage): boolean =>
      jsontype === 'autofilter' ? page.tree.jsontype === jsontype : hasId(page);
    for (const page of this.pages.filter(isMeant).reverse()) this.remove(page, false);
  }

  /** The user has turned to the document. */
  private closeDialogs(): void {
    for (const page of this.coreDialogs) this.remove(page, true);
  }

  /** The last one comes first. */
  private get coreDialogs(): PanelPage[] {
    return this.pages.filter(({ isCoreDialog }) => isCoreDialog).reverse();
  }

  /** With `notify`, the core has yet to hear of it. */
  private remove(page: PanelPage, notify: boolean): void {
    const { pages } = this;
    const menu = this.menuIn(page);
    if (menu) this.remove(menu, notify);
    if (pages.length === 1) {
      this.close(notify);
      return;
    }
    const index = pages.indexOf(page);
    const tool = page.isToolMenu ? pages[index - 1] : undefined;
    pages.splice(index, 1);
    page.element.remove();
    this.followPages();
    this.showTop();
    if (tool) this.leaveTool(tool);
    this.retire(page, notify);
  }

  /** Its level is there for the menu alone. */
  private leaveTool({ menuPlace, levels, element }: PanelPage): void {
    if (!menuPlace) return;
    levels.leave();
    slideIn(element, 'start');
  }

  private close(notify = true): void {
    const { map, frame, pages } = this;
    const closed = pages.splice(0);
    // A notice that goes by itself takes nothing from who has just asked for the sidebar.
    const isAwaited = !notify && map.showSidebar && !closed.some(({ isSidebar }) => isSidebar);
    if (!isAwaited) {
      clearTimeout(this.refreshTimer);
      map.showSidebar = false;
      this.forgetOpener();
    }
    if (closed.length === 0) return;
    this.followPages();
    this.unmarkComments();
    frame.close();
    tellNativePart('MOBILEWIZARD hide');
    map.onResize();
    for (const page of closed.reverse()) this.retire(page, notify);
    if (this.field?.checkVisibility()) this.field.focus({ preventScroll: true });
    else if (!map.hasFocus()) map.focus(this.wasWriting);
  }

  private retire(page: PanelPage, notify: boolean): void {
    page.overlay?.remove();
    // The buttons that open menus count how often they are pressed.
    for (const opener of document.querySelectorAll('#mobile-wizard .menu-opened'))
      opener.classList.remove('menu-opened');
    const { id } = page.tree;
    if (!notify || !page.isCoreDialog || id === undefined) return;
    this.left.add(String(id));
    this.map.coreWindows.closeDialog(id, true);
  }

  private forgetOpener(): void {
    // Its box would go on telling that the menu is open.
    if (app.phonePanelShows === 'menu') pressOpener();
    app.phonePanelShows = undefined;
    bars.get('actionbar')?.uncheck(...Object.keys(panelButtons));
  }

  /** The comment that one reads in the panel is marked in the document. */
  private unmarkComments(): void {
    this.map.comments?.removeHighlights();
  }

  private followPages(): void {
    dialogState.mobileDialogId = this.pages.findLast(({ isCoreDialog }) => isCoreDialog)?.tree.id;
    globalThis.contextMenuWizard = this.pages.some(({ isContextMenu }) => isContextMenu);
  }

  /**
   * A new connection's core knows no dialogs of before, and tells of the sidebar only when asked. It may not have come yet
   * when the connection was lost.
   */
  private onConnection(isThere: boolean): void {
    if (!isThere) {
      for (const page of this.coreDialogs) {
        page.typed.keepInSight(this.map, page.title);
        this.remove(page, false);
      }
      // What a tool has just asked for will not come.
      this.awaitedMenus.clear();
      this.left.clear();
      for (const page of this.pages) this.leaveTool(page);
    }
    const hasSidebar = this.map.showSidebar || this.pages.some(({ isSidebar }) => isSidebar);
    if (isThere && hasSidebar) this.refreshSidebar();
  }
}

/** "Back" leads through them, and the frame passes that on to the panel. */
function pushEntry(title: string, level?: number): void {
  addStep({ context: 'mobile-wizard', level }, title);
}

function tellNativePart(message: string): void {
  if (globalThis.ThisIsTheAndroidApp) postMobileMessage(message);
}
