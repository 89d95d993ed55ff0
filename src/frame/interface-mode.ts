import type { MapEvents } from '../map/events';
import { renewToolbarPlace } from './bars/toolbar-place';
import { TopToolbar } from './bars/top-toolbar';
import { anyDocument, chosenMode, type ModeName } from './saved-state';
import type { UIManager } from './ui-manager';

/** A core that takes longer to load its document leaves the page time to build the bars. */
const longestWaitMs = 200;

/** Which bars there are: menus with one toolbar below them, or the tabbed toolbar in place of both. */
export class InterfaceMode {
  /** Each new menu bar leaves out what the host page has hidden. */
  private readonly hiddenMenuItems = new Set<string>();

  constructor(private readonly manager: UIManager) {}

  get current(): ModeName {
    return chosenMode();
  }

  /**
   * With `force`, the core also hears of the mode in force, since it has forgotten all after a lost connection. The bars
   * stay, since somebody may be at work in them, and nothing is saved that nobody has chosen.
   */
  change({ mode: wanted, force }: MapEvents['changeuimode']): void {
    const { manager } = this;
    if (mode.isMobile() || (wanted === this.current && !force)) return;
    if (wanted !== 'classic' && wanted !== 'folibar') return;
    const { map } = manager;
    map.fire('postMessage', { msgId: 'Action_ChangeUIMode_Resp', args: { Mode: wanted } });
    if (wanted !== this.current) {
      this.mark(wanted);
      globalThis.userInterfaceMode = wanted;
      manager.setSavedState('CompactMode', wanted === 'classic');
      // Where the browser keeps nothing, the server's default would still hold.
      delete globalThis.uiDefaults?.[anyDocument]?.CompactMode;
      this.renewBars();
    }
    this.refreshDocument();
    manager.initializeSidebar();
  }

  private renewBars(): void {
    this.removeBars();
    if (this.current === 'classic') this.addClassicBars();
    else this.addFolibar();
    this.completeBars();
  }

  private completeBars(): void {
    const { manager } = this;
    manager.insertCustomButtons();
    // Their items in the new bars have yet to show how things are.
    manager.map.fire('rulerchanged');
    manager.map.fire('statusbarchanged');
  }

  /** For the style sheets. */
  mark(name: ModeName): void {
    document.body.setAttribute('data-userInterfaceMode', name);
  }

  createFolibar(): void {
    const { manager } = this;
    const docType = manager.map.docLayer?.docType;
    manager.folibar = docType && manager.parts.folibar(docType);
    manager.folibar?.onAdd(manager.map);
  }

  /** Readers get menus in place of the tabs. */
  adaptFolibar(permission: string): void {
    const { manager } = this;
    const { map } = manager;
    if (this.current !== 'folibar') return;
    if (permission === 'edit') {
      this.removeMenubar();
      map.getContainer().classList.add('folibar-opened');
      // The tabs went while the user could only read.
      if (!manager.folibar) {
        this.showFolibar();
        this.completeBars();
      }
    } else if (permission === 'readonly') {
      if (!map.menubar) this.addMenubar();
      // With the button, the user may be about to edit.
      if (document.getElementById('mobile-edit-button')?.hidden) this.removeFolibar();
    } else app.socket?.sendMessage('vyn .vyn:SidebarHide');
  }

  addMenubar(): void {
    const { map, parts } = this.manager;
    map.menubar = parts.menubar(this.hiddenMenuItems);
    map.menubar.onAdd(map);
    if (map.docLayer) map.menubar.onDocLayerInit();
  }

  /** The document comes first: until one sees it, the bars only have their place. */
  addClassicBarsSoon(): void {
    const { map } = this.manager;
    const emptyBar = document.createElement('div');
    emptyBar.className = 'bar';
    renewToolbarPlace(map).append(emptyBar);
    const hooks = new AbortController();
    const add = (): void => {
      hooks.abort();
      // The host page may have chosen another mode meanwhile.
      if (this.current !== 'classic' || map.topToolbar) return;
      this.addClassicBars();
      this.manager.insertCustomButtons();
    };
    setTimeout(() => map.docLayer || add(), longestWaitMs);
    map.on('doclayerinit', add, hooks.signal);
  }

  private addClassicBars(): void {
    const { map } = this.manager;
    this.addMenubar();
    const toolbar = new TopToolbar();
    map.topToolbar = toolbar;
    toolbar.onAdd(map);
    // The bar has missed what its listeners would have heard.
    toolbar.onWopiProps(map.wopi);
    if (map.docLayer) toolbar.onDocLayerInit();
    toolbar.onUpdatePermission({ perm: map.permission ?? 'view' });
    toolbar.updateControlsState();
  }

  private addFolibar(): void {
    this.showFolibar();
    this.adaptFolibar(this.manager.map.permission ?? 'view');
  }

  /** For one that comes after the document, which has not heard of it. */
  private showFolibar(): void {
    this.createFolibar();
    this.manager.folibar?.onUpdatePermission(this.manager.map.permission ?? 'view');
  }

  private refreshDocument(): void {
    const { map } = this.manager;
    map.sendInitVYNCommands();
    map.docLayer?.toldView.forget();
    map.docLayer?.requestNewTiles();
  }

  private removeBars(): void {
    const { map } = this.manager;
    this.manager.unfoldMenubar();
    this.removeMenubar();
    map.topToolbar?.onRemove();
    map.topToolbar = undefined;
    this.removeFolibar();
    map.getContainer().classList.remove('folibar-opened');
  }

  private removeMenubar(): void {
    const { map } = this.manager;
    map.menubar?.onRemove();
    map.menubar = undefined;
  }

  private removeFolibar(): void {
    this.manager.folibar?.onRemove();
    this.manager.folibar = undefined;
  }
}
