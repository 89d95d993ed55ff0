/*
 * Builds the classic menu bar as a nested list, keeps it in step with the document and the user's
 * permission, and hands phones their menus as a tree of nodes. Map events lead to rebuild, which
 * replaces the whole content of the list; hostEntries and hiddenItems are kept apart from it so
 * that a new build can apply them again. A chosen entry goes through onSelected to a core command,
 * a page action or a message to the host page. onAdd must run before the methods that use the map,
 * and onRemove ends the instance for good.
 */
import type { Menubar as RemovableMenubar } from '../frame/frame-parts';
import type { WidgetNode } from '../dialogs/nodes';
import type { MenuItemNode } from '../dialogs/widgets/menu-item';
import { throttle } from '../base/throttle';
import { MenuBar } from '../kit/menu-bar';
import { runWithoutPopups } from '../kit/popup';
import { ScrollArrows } from '../kit/scroll-arrows';
import { isInField } from '../map/control-focus';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { staysInField, writeOn } from '../frame/bars/write-on';
import { runAction, type ActionItem } from '../frame/page-actions';
import { showDocumentLogo } from './document-logo';
import { showStates } from './entry-states';
import { createMenu, tidySeparators } from './menu-entry';
import { listenForAreaKeys } from './area-keys';
import { listenForMenuKeys } from './menu-keys';
import { allowedReadonlyMenus, initialMenus, menusOf } from './menus';
import type { MenuDefinition } from './menu-definition';
import { phoneInsertMenuOf, phoneMenusOf } from './phone-menus';
import { createNode, createNodes } from './phone-menu-tree';
import { listenForPhoneMenu } from './phone-menu-toggle';
import { fillLanguageMenus, fillPageStyleMenus } from './value-entries';

const stateIntervalMs = 100;

/** The classic menus at the top of the page. They are built anew whenever what the user may do changes. */
export class Menubar implements RemovableMenubar {
  private map!: DocumentMap;
  private list = document.createElement('ul');
  private bar: MenuBar | undefined;
  /** In a narrow window, they lead to the menus that have no room. */
  private arrows: ScrollArrows | undefined;
  /**
   * Its signal ties the listeners to this instance. Once aborted it can't be reset, so a removed
   * menu bar can't be added again; a new one is needed.
   */
  private readonly hooks = new AbortController();

  // What a new build must not lose.
  private readonly hostEntries = new Map<string, string>();
  /** The document is being set up, and the menus are built once it is. */
  private isEarly = false;
  /** The permission when the menus were built. */
  private builtFor: string | undefined;

  /** The ids of entries that the host page hid. They outlast the menu bar. */
  constructor(private readonly hiddenItems = new Set<string>()) {}

  onAdd(map: DocumentMap): void {
    this.map = map;
    // While this is set, rebuild does nothing, even if a permission change arrives before
    // 'doclayerinit' and the layer already has a type.
    this.isEarly = !map.docLayer;
    document.getElementById('main-menu')?.remove();
    const copy = map.mainMenuTemplate?.cloneNode(true);
    // Without a template, the empty list made with the instance is used. The template itself is
    // only cloned, so the next menu bar can use it too.
    if (copy instanceof HTMLUListElement) this.list = copy;
    this.list.id = 'main-menu';
    this.list.ariaLabel = _('Menu');
    const place = document.createElement('div');
    place.className = 'top-tools';
    place.append(this.list);
    document.getElementById('main-menu-state')?.after(place);
    this.arrows = new ScrollArrows(this.list);
    this.bar = new MenuBar(this.list, {
      onBeforeShow: (menu) => this.beforeShow(menu),
      onClick: (anchor) => this.onClicked(anchor),
      onSelect: (anchor) => this.onSelected(anchor),
    });
    // When the layer is already there, nothing is built here: the first menus then come with the
    // next event that calls rebuild, or with a direct call of onDocLayerInit.
    if (this.isEarly) this.build(initialMenus());

    const { signal } = this.hooks;
    this.list.addEventListener('keydown', (event) => this.onKeyDown(event), { signal });
    map.on('doclayerinit', () => this.onDocLayerInit(), signal);
    map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm), signal);
    map.on('wopiprops', () => runWithoutPopups(this.rebuild), signal);
    map.on('addmenu', (entry) => this.addHostEntry(entry), signal);
    // A menu that is opened right after an outage is grey until the core has told what is selected.
    const showNews = throttle(() => this.bar?.update(), stateIntervalMs, signal);
    map.on('commandstatechanged', showNews, signal);
    map.on('documentaway', showNews, signal);
    map.on(
      'commandvalues',
      ({ commandName }) => commandName === '.vyn:LanguageStatus' && runWithoutPopups(this.fillLanguages),
      signal,
    );
    map.on('updatetoolbarcommandvalues', (values) => this.onStyles(values), signal);
    if (!mode.isMobile()) {
      listenForMenuKeys(map, this.bar, signal);
      listenForAreaKeys(map, signal);
    }
  }

  onRemove(): void {
    this.hooks.abort();
    this.bar?.destroy();
    this.arrows?.destroy();
    this.list.parentElement?.remove();
  }

  onDocLayerInit(): void {
    this.isEarly = false;
    this.rebuild();
    // Phones have bars of their own, whose panel shows the menus.
    if (!mode.isMobile()) return;
    this.list.closest<HTMLElement>('.main-nav')?.style.setProperty('height', '0');
    document.getElementById('toolbar-wrapper')?.classList.add('mobile');
    // The name stays in sight, in the one row that phones have.
    document.getElementById('toolbar-logo')?.append(...document.querySelectorAll('#document-titlebar'));
    listenForPhoneMenu(this.map);
  }

  // ---- On phones --------------------------------------------------------------------------------------------

  generateFullMenuStructure(): WidgetNode {
    const docType = this.map.docLayer?.docType;
    const definitions = docType ? phoneMenusOf(docType) : [];
    return {
      type: 'menubar',
      id: 'menubar',
      enabled: true,
      children: [...this.hostNodes, ...createNodes(this.map, definitions, this.treeOptions)],
    };
  }

  generateInsertMenuStructure(): WidgetNode {
    const definition = phoneInsertMenuOf(this.map.docLayer?.docType ?? 'text');
    // The type is given because createNode would otherwise make a 'submenu' of a definition that
    // has a menu. Calling it directly also means that the insert menu itself isn't tested for
    // being offered, only its entries are.
    return createNode(this.map, definition, this.treeOptions, 'mainmenu');
  }

  private get hostNodes(): MenuItemNode[] {
    const { map, hostEntries, hiddenItems } = this;
    // The same rule as in build: while one edits, the host's entries stay out. Ids are compared
    // without the 'menu-' that the list items carry.
    if (map.isPermissionEdit()) return [];
    const shown = [...hostEntries].filter(([id]) => !hiddenItems.has(id));
    return shown.map(([id, text]) => ({
      id,
      type: 'menuitem',
      text,
      executionType: 'callback',
      callback: () => this.tellHost(id),
    }));
  }

  private get treeOptions() {
    return { hidden: this.hiddenItems, pageStyles: this.pageStyles };
  }

  private onUpdatePermission(permission: string): void {
    // With an unchanged permission, nothing in an open menu has become forbidden, so the rebuild
    // goes through runWithoutPopups instead of being forced at once.
    if (permission === this.builtFor) runWithoutPopups(this.rebuild);
    // An open menu may offer what is forbidden now.
    else this.rebuild();
  }

  /**
   * A field with an arrow function, because it is passed on as a bare callback and would lose its
   * 'this' as a method.
   */
  private readonly rebuild = (): void => {
    const { map, hooks } = this;
    const docType = map.docLayer?.docType;
    if (!docType || this.isEarly || hooks.signal.aborted) return;
    this.build(menusOf(docType));
    showDocumentLogo(map, docType);
    map.initializeModificationIndicator();
  };

  private build(definitions: MenuDefinition[]): void {
    const { map, list } = this;
    this.builtFor = map.permission;
    this.bar?.hideAll();
    // Taken before the list is emptied, since removing the focused element drops the focus. For an
    // entry inside a menu this is the entry's own item, not the title's, so the search below finds
    // no title and the focus goes to the map.
    const focused = list.contains(document.activeElement) ? document.activeElement?.closest('li') : null;
    list.replaceChildren(...createMenu(map, definitions, allowedReadonlyMenus));
    // While one edits, the toolbar has these buttons.
    if (!map.isPermissionEdit()) for (const [id, label] of this.hostEntries) this.insertHostEntry(id, label);
    // Comes after the host's entries are put in, so that a hidden one of them is hidden again too.
    for (const id of this.hiddenItems) this.setShown(id, false);
    this.fillLanguages();
    this.fillPageStyles();
    this.bar?.refresh();
    this.arrows?.updateSoon();
    if (!focused) return;
    const title = list.querySelector<HTMLElement>(`:scope > [id="${CSS.escape(focused.id)}"] > a`);
    // Without it, typing would lead nowhere.
    if (title) title.focus();
    else map.focus();
  }

  // ---- Opening and choosing ---------------------------------------------------------------------------------

  private beforeShow(menu: HTMLUListElement): void {
    showStates(this.map, menu);
    tidySeparators(menu);
  }

  private onSelected(anchor: HTMLAnchorElement): void {
    const { map } = this;
    const { type, id, vyn = '' } = anchor.dataset;
    const tool = id ?? vyn.replace('.vyn:', '');
    const isForField = map.clipboard?.commands.isForField(vyn);
    if (type === 'vyncommand') {
      // As with the tools of the bars, a new comment goes out first: the command may move what it is about.
      if (isInField(map)) writeOn(map, tool);
      this.sendCommand(anchor);
    } else if (type === 'action') this.runEntry(anchor);
    if (isForField) return;
    // The user goes on writing in the comment.
    if (!mode.isMobile() && id !== 'insertcomment' && !staysInField(map, tool))
      map.focus(map.canAcceptKeyboardInput());
  }

  private sendCommand(anchor: HTMLAnchorElement): void {
    const { map } = this;
    const { vyn = '' } = anchor.dataset;
    const checked = isChecked(anchor);
    // The argument is appended as it stands, so the entry's command must end where one can begin:
    // a ticked '.vyn:InsertPageHeader?' is sent as '.vyn:InsertPageHeader?On:bool=false', an
    // unticked one with true.
    if (/^\.vyn:InsertPage(Header|Footer)/.test(vyn)) map.sendVynCommand(`${vyn}On:bool=${!checked}`);
    else if (vyn.startsWith('.vyn:SlideMasterPage'))
      map.sendVynCommand(checked ? '.vyn:CloseMasterView' : '.vyn:SlideMasterPage');
    else if (!map.clipboard?.filterExecCopyPaste(vyn)) map.sendVynCommand(vyn);
  }

  private runEntry(anchor: HTMLAnchorElement): void {
    const { id = '', postmessage } = anchor.dataset;
    // A host entry passes through both steps: its id is first run as a page action, then reported
    // to the host page.
    this.runAction({ id, checked: isChecked(anchor) });
    if (postmessage) this.tellHost(id);
  }

  private tellHost(id: string): void {
    this.map.fire('postMessage', { msgId: 'Clicked_Button', args: { Id: id } });
  }

  runAction({ id = '', checked }: Partial<ActionItem>): void {
    runAction(this.map, { id, checked });
  }

  /** Phones show the menus while this box is ticked. */
  private onClicked(anchor: HTMLAnchorElement): void {
    const state = document.querySelector<HTMLInputElement>('#main-menu-state');
    // Only an anchor without a submenu beside it closes the menus. A click, unlike setting
    // checked, fires the 'change' event that the phone's button depends on.
    if (state?.checked && anchor.matches(':only-child')) state.click();
  }

  private onKeyDown({ key, shiftKey, ctrlKey, altKey }: KeyboardEvent): void {
    if (shiftKey || ctrlKey || altKey) return;
    if (key === 'F1') this.map.showHelp('online-help');
  }

  // ---- What the core lists ----------------------------------------------------------------------------------

  private readonly fillLanguages = (): void => {
    const { languages = [] } = this.map.docLayer?.commandValues ?? {};
    if (languages.length > 0) fillLanguageMenus(this.list, languages);
  };

  private onStyles({ commandName }: MapEvents['updatetoolbarcommandvalues']): void {
    if (commandName === '.vyn:StyleApply') runWithoutPopups(this.fillPageStyles);
  }

  private get pageStyles(): string[] {
    const values = this.map.docLayer?.commandValues.toolbar['.vyn:StyleApply'];
    // Anything but an object with a HeaderFooter array gives no styles. Repeated names count once,
    // in the order of their first appearance: 'Left page', 'Left page', 'First' becomes 'Left
    // page', 'First'.
    const styles = typeof values === 'object' && values && 'HeaderFooter' in values && values.HeaderFooter;
    return Array.isArray(styles) ? [...new Set(styles.map(String))] : [];
  }

  private readonly fillPageStyles = (): void => {
    const { pageStyles } = this;
    if (pageStyles.length > 0) fillPageStyleMenus(this.list, pageStyles);
  };

  // ---- What the host page changes ---------------------------------------------------------------------------

  /** For a button of the host page, which users can't see while they may only read. */
  private addHostEntry({ id, label }: MapEvents['addmenu']): void {
    // The id is looked up in the whole page, so an entry can't take the id of a menu that is there
    // already, and an entry still in the bar isn't added twice.
    if (document.getElementById(`menu-${id}`)) return;
    this.hostEntries.set(id, label);
    this.insertHostEntry(id, label);
    this.bar?.refresh();
  }

  private insertHostEntry(id: string, label: string): void {
    const item = document.createElement('li');
    item.id = `menu-${id}`;
    item.classList.toggle('readonly', this.map.isPermissionReadOnly());
    const anchor = document.createElement('a');
    anchor.textContent = label;
    // These data attributes are what onSelected and runEntry read: 'action' leads to runEntry, and
    // postmessage makes it tell the host the bare id.
    Object.assign(anchor.dataset, { id, type: 'action', postmessage: 'true' });
    item.append(anchor);
    // Prepending puts the newest entry first: after A and then B, the bar starts with B, A.
    this.list.prepend(item);
  }

  /** Titles and the entries of their menus; no deeper ones. */
  hasItem(id: string): boolean {
    return this.findItem(id) !== undefined;
  }

  hideItem(id: string): void {
    // An id that the bar doesn't have isn't remembered, so hiding works only once the entry has
    // been built.
    if (!this.hasItem(id)) return;
    this.hiddenItems.add(id);
    this.setShown(id, false);
  }

  showItem(id: string): void {
    this.hiddenItems.delete(id);
    this.setShown(id, true);
  }

  private setShown(id: string, isShown: boolean): void {
    const item = this.findItem(id);
    if (item) item.style.display = isShown ? '' : 'none';
  }

  private findItem(id: string): HTMLElement | undefined {
    const items = this.list.querySelectorAll<HTMLElement>(':scope > li, :scope > li > ul > li');
    return [...items].find((item) => item.id === `menu-${id}`);
  }
}

function isChecked(anchor: HTMLAnchorElement): boolean {
  return anchor.classList.contains('qo-menu-item-checked');
}
