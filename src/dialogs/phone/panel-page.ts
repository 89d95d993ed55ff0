import type { WidgetCallback } from '../../channel/incoming-message';
import type { DocumentMap } from '../../map/map';
import type { BuilderHost } from '../builder';
import { createDefaultButton } from '../default-button';
import { findById } from '../element-index';
import { findNode, type WidgetAction, type WidgetNode } from '../nodes';
import { rememberFocus, replaceControl } from '../replace-control';
import { cleanLabel } from '../labels';
import { findOpener, nameOfOpener, type PopupNode } from '../popup-opener';
import { TypedFields } from '../typed-fields';
import { Levels, type OpenLevel } from './levels';
import { countVisiblePanels, PhoneBuilder } from './phone-builder';

/** Where the user is in a page. */
export interface PlaceInPage {
  tab: string | undefined;
  path: OpenLevel[];
  scrollTop: number;
  restoreFocus(newPage: HTMLElement): void;
}

/** The panel, for its pages. */
export interface PageOwner {
  readonly map: DocumentMap;
  onLevelDown(page: PanelPage): void;
  goLevelUp(): void;
  /** Another level is in sight, or the same one built anew. */
  onLevels(page: PanelPage): void;
  onTabs(): void;
  refreshSidebar(delayMs?: number): void;
  awaitMenu(command: string): boolean;
}

export interface PageTree extends PopupNode {
  title?: string;
  /** Shown in place of the title. */
  customTitle?: unknown;
  /** A tap beside the pop-up closes it. */
  cancellable?: boolean;
}

/** One tree of widgets in the phone's panel. */
export class PanelPage implements BuilderHost {
  /** Scrolls. */
  readonly element = document.createElement('div');
  /** For Enter in its fields. It never submits. */
  private readonly form = document.createElement('form');
  readonly levels = new Levels(this.element, () => this.owner.onLevels(this));
  readonly typed = new TypedFields(this.element);
  readonly tree: PageTree;
  readonly isSidebar: boolean;
  readonly isPopup: boolean;
  /** What it was opened from. */
  private readonly openerName: string;
  /** Trees with the same key take each other's place. */
  readonly key: string;
  tabs: HTMLElement | undefined;
  /** Lies over the rest of the screen. */
  overlay: HTMLElement | undefined;
  private readonly builder: PhoneBuilder;
  private tab: string | undefined;

  constructor(
    private readonly owner: PageOwner,
    tree: PageTree,
    callback?: WidgetCallback,
  ) {
    const { id = '', type, children } = tree;
    const { element, form } = this;
    element.className = 'mobile-wizard-page';
    form.noValidate = true;
    form.addEventListener('submit', (event) => event.preventDefault());
    form.append(createDefaultButton(tree, element));
    element.append(form);
    // Building changes the nodes, and some trees are shown again and again.
    this.tree = copyTree(tree);
    this.isSidebar = children?.some((child) => child.type === 'deck') ?? false;
    this.isPopup = type === 'modalpopup';
    this.openerName = this.isPopup ? nameOfOpener(findOpener(tree)) : '';
    this.key = this.isSidebar ? 'sidebar' : String(id);
    this.builder = new PhoneBuilder({ map: owner.map, windowId: id, host: this, callback });
  }

  /** The core waits for an answer to it. */
  get isCoreDialog(): boolean {
    return !this.isSidebar && isWindowId(this.tree.id);
  }

  get title(): string {
    const { text, title } = this.tree;
    if (this.levels.title !== undefined) return this.levels.title;
    if (this.isToolMenu) return this.element.closest<HTMLElement>('.ui-content')!.title;
    const name = text || title;
    if (name) return name;
    if (this.isSidebar) return this.onlyPanel || _('Properties');
    return this.isContextMenu ? _('Edit') : this.openerName;
  }

  /** The name of the sidebar's panel, when there is just one. Its content stands here without a row of its own. */
  private get onlyPanel(): string {
    const holder = findNode(this.tree, (node) => countVisiblePanels(node) === 1);
    const panel = holder?.children?.find(({ hidden }) => !hidden);
    return cleanLabel(panel?.text);
  }

  /** Tells what the user waits for, and goes by itself. */
  get isNotice(): boolean {
    return this.tree.id === 'busypopup';
  }

  /** What can be done with whatever a finger rested on. */
  get isContextMenu(): boolean {
    const { type, id, text } = this.tree;
    return type === 'mainmenu' && !id && !text;
  }

  /** The open level is that of a tool, and there for the menu that the core sends. */
  get menuPlace(): HTMLElement | undefined {
    return this.levels.current.querySelector<HTMLElement>(':scope > .mobile-popup-container') ?? undefined;
  }

  /** It lies in the level of a tool. */
  get isToolMenu(): boolean {
    return this.element.parentElement?.matches('.mobile-popup-container') ?? false;
  }

  /** The core's own callback, or that of whoever has made the tree. */
  get callback(): WidgetCallback {
    return this.builder.callback;
  }

  build(): void {
    this.builder.buildTree(this.form, [this.tree]);
  }

  // ---- For the widgets --------------------------------------------------------------------------------------

  goLevelDown(entry: HTMLElement): void {
    this.levels.enter(entry);
    this.owner.onLevelDown(this);
  }

  goLevelUp(): void {
    this.owner.goLevelUp();
  }

  setTabs(strip: HTMLElement): void {
    this.tabs = strip;
    this.owner.onTabs();
  }

  selectedTab(name: string): void {
    if (name !== this.tab) this.element.scrollTop = 0;
    this.tab = name;
    this.levels.leaveAll();
  }

  refreshSidebar(delayMs?: number): void {
    this.owner.refreshSidebar(delayMs);
  }

  awaitMenu(command: string): boolean {
    return this.owner.awaitMenu(command);
  }

  // ---- Built anew -------------------------------------------------------------------------------------------

  get place(): PlaceInPage {
    const { tab, levels, element } = this;
    return {
      tab,
      path: levels.path,
      scrollTop: element.scrollTop,
      restoreFocus: rememberFocus(element),
    };
  }

  /** Called once the page is shown. */
  goTo({ tab, path, scrollTop, restoreFocus }: PlaceInPage): void {
    // A core dialog tells its tab itself, and would come anew with each click on one.
    if (tab && !this.isCoreDialog) {
      const headers = [...(this.tabs?.children ?? [])];
      headers.find(({ id }): boolean => id === tab)?.dispatchEvent(new MouseEvent('click'));
    }
    const isBack = this.levels.goTo(path);
    this.element.scrollTop = isBack ? scrollTop : 0;
    restoreFocus(this.element);
  }

  /** False when there is no such widget. */
  update(control: WidgetNode): boolean {
    const { levels, element, builder } = this;
    const old = findById(element, control.id ?? '');
    const { path } = levels;
    const { scrollTop } = element;
    // What the core has hidden stays so until it says that it is to be seen.
    const isTold = control.visible !== undefined || control.hidden !== undefined;
    if (!isTold && old?.classList.contains('hidden')) control.visible = 'false';
    builder.depth = depthOf(old);
    const isReplaced = replaceControl(element, control, builder, this.tree.responses);
    builder.depth = 0;
    if (!levels.current.isConnected) levels.goTo(path);
    element.scrollTop = scrollTop;
    return isReplaced;
  }

  act(action: WidgetAction): void {
    this.builder.executeAction(this.element, action);
  }
}

/** The core counts its windows. Trees of our own have names, if anything. */
export function isWindowId(id: unknown): boolean {
  return /^\d+$/.test(String(id));
}

function depthOf(element: HTMLElement | undefined): number {
  const [, depth] = /(?:^| )level-(\d+)/.exec(element?.closest('[class*="level-"]')?.className ?? '') ?? [];
  return Number(depth ?? 0);
}

/** Functions and elements stay the same. */
function copyTree(node: WidgetNode): WidgetNode {
  const children = node.children?.map((child) => copyTree(child));
  return { ...node, parent: undefined, children };
}
