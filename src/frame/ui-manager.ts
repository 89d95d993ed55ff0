import { followVisibleHeight } from '../base/visible-height';
import { AutofilterDropdown } from '../dialogs/autofilter';
import { DialogManager } from '../dialogs/dialog-manager';
import { LanguageDialog } from '../dialogs/language-dialog';
import { CoreWindows } from '../dialogs/painted/core-windows';
import { PhonePanel } from '../dialogs/phone/phone-panel';
import { PanelPopup } from '../dialogs/phone/panel-popup';
import type { DocumentType } from '../document/document-layer';
import { bars } from '../kit/toolbar';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { Ruler } from '../text/ruler/ruler';
import { listenForAlerts } from './alerts';
import { AwayNotice } from './away-notice';
import { followNoticePlace } from './notice-place';
import { BarVisibility } from './bar-visibility';
import { FormulaBar } from './bars/formula-bar';
import { MobileBottomBar } from './bars/mobile-bottom-bar';
import { MobileTopBar } from './bars/mobile-top-bar';
import { PresentationBar } from './bars/presentation-bar';
import { SearchBar } from './bars/search-bar';
import { setupToolbar } from './bars/setup-toolbar';
import { SheetsBar } from './bars/sheets-bar';
import { StatusBar } from './bars/status-bar';
import { listenForBusyStates } from './busy-popup';
import { ContextMenu } from './context-menu';
import type { Folibar, FrameParts } from './frame-parts';
import { HostButtons, type HostButton } from './host-buttons';
import { listenForInfobars } from './info-bar';
import { InterfaceMode } from './interface-mode';
import { listenForLinks } from './links';
import { createPhoneBackButton } from './phone-back-button';
import { PhoneHistory } from './phone-history';
import { anyDocument, readSetting, saveSetting, type ModeName } from './saved-state';
import { showNotice } from './show-tree';
import { Sidebar } from './sidebar';
import { isSidebarExpected } from './sidebar-expected';
import { restoreSidebar } from './sidebar-start';
import { UserList } from './user-list';

/**
 * The interface around the document. It creates the bars and panels for the device, the mode and the kind of document,
 * and others ask it to change them.
 */
export class UIManager {
  /** The tabbed toolbar while it is in use. */
  folibar: Folibar | undefined;
  /** The bottom panel of phones. */
  phonePanel: PhonePanel | undefined;
  userList: UserList | undefined;
  private readonly interfaceMode = new InterfaceMode(this);
  private readonly visibility = new BarVisibility(this);
  private readonly hostButtons = new HostButtons(this);
  private readonly phoneHistory = mode.isMobile() ? new PhoneHistory(this) : undefined;
  private blockedUI = false;

  constructor(
    readonly map: DocumentMap,
    /** `frameParts` of `src/start/frame-parts.ts`. */
    readonly parts: FrameParts,
  ) {
    map.toolbarUpTemplate = copyElement('toolbar-up');
    map.mainMenuTemplate = copyElement('main-menu');
    map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm));
    map.on('blockUI', ({ message }) => this.block(message));
    map.on('unblockUI', () => this.unblock());
    // Only the session that blocked the page would have released it.
    map.on('docloaded', ({ status }) => {
      if (!status && this.blockedUI) this.unblock();
    });
    map.on('unload', () => this.retireTools());
  }

  // ---- Start-up ---------------------------------------------------------------------------------------------

  /** Creates what must be there before the document's first message. */
  initializeBasicUI(): void {
    const { map, parts, interfaceMode } = this;
    const isPhone = mode.isMobile();
    new CoreWindows().onAdd(map);
    if (!mode.isDesktop()) followVisibleHeight();
    if (isPhone) {
      // Phones take their menu from it.
      interfaceMode.addMenubar();
      createPhoneBackButton(map, () => this.enterReadonlyOrClose());
    } else {
      if (interfaceMode.current === 'classic') interfaceMode.addClassicBarsSoon();
      parts.signingBar().onAdd(map);
      new StatusBar().onAdd(map);
      const dialogs = new DialogManager(map);
      dialogs.listen();
      map.dialogs = dialogs;
      map.sidebar = new Sidebar(map, 200);
      new PanelPopup().onAdd(map);
    }
    setupToolbar(map);

    parts.documentNameInput().onAdd(map);
    listenForAlerts(map);
    listenForLinks(map);
    if (isPhone) {
      this.phonePanel = new PhonePanel();
      this.phonePanel.onAdd(map);
    }
    new AutofilterDropdown().onAdd(map);
    new LanguageDialog().onAdd(map);
    new ContextMenu().onAdd(map);
    listenForInfobars(map);
    this.userList = new UserList(map);
    listenForBusyStates(map);
    new AwayNotice(map).listen();
    followNoticePlace();
  }

  /** Creates what the kind of document needs. Called before the document's layer applies the permission. */
  initializeSpecializedUI(docType: DocumentType): void {
    const { map, interfaceMode } = this;
    const isPhone = mode.isMobile();
    interfaceMode.mark(interfaceMode.current);
    if (isPhone) {
      new MobileBottomBar(docType).onAdd(map);
      new MobileTopBar(docType).onAdd(map);
      new SearchBar().onAdd(map);
    } else if (interfaceMode.current === 'folibar') interfaceMode.createFolibar();

    const isSlides = docType === 'presentation' || docType === 'drawing';
    if (docType === 'spreadsheet') {
      new SheetsBar().onAdd(map);
      new FormulaBar().onAdd(map);
    } else document.getElementById('spreadsheet-toolbar')?.remove();
    if (!isSlides) {
      document.getElementById('presentation-controls-wrapper')?.remove();
      document.getElementById('selectbackground')?.remove();
    } else if (!isPhone) new PresentationBar().onAdd(map);
    if (docType === 'text') this.setUpText();
    const { options, wopi } = map;
    if (!app.file.disableSidebar && isSidebarExpected(docType, options.permission, wopi.BaseFileName))
      map.sidebar?.awaitFirst();
    if (!isPhone) map.on('changeuimode', (change) => this.onChangeUIMode(change));
  }

  private setUpText(): void {
    const { map } = this;
    if (!mode.isMobile() && docPermission === 'edit') {
      new Ruler(Boolean(this.getSavedStateOrDefault('ShowRuler'))).onAdd(map);
      map.fire('rulerchanged');
    }
    const showsResolved = this.getSavedStateOrDefault('ShowResolved');
    if (showsResolved === false || showsResolved === 'false')
      map.sendVynCommand('.vyn:ShowResolvedAnnotations');
  }

  /** Called once the document has loaded, and whenever the bars are new. */
  initializeSidebar(): void {
    restoreSidebar(this);
    this.map.sidebar?.limitWait();
  }

  // ---- Permission -------------------------------------------------------------------------------------------

  private onUpdatePermission(permission: string): void {
    const { phoneHistory } = this;
    if (phoneHistory) {
      phoneHistory.addEntry();
      const bottomBar = document.getElementById('toolbar-down');
      if (bottomBar) bottomBar.style.display = permission === 'edit' ? '' : 'none';
    } else {
      if (permission !== 'edit') this.unfoldMenubar();
      this.interfaceMode.adaptFolibar(permission);
    }
    // Some buttons were registered before there was a bar, or while the user could only look.
    this.insertCustomButtons();
    this.map.invalidateSize();
  }

  /** One step back: from editing to reading, and from there out of the document. */
  enterReadonlyOrClose(): void {
    const { map } = this;
    if (!map.isPermissionEdit()) {
      map.leave();
      return;
    }
    map.stopEditing();
    bars.get('actionbar')?.uncheck('closemobile', 'close');
  }

  /** The document is gone for good, and its tools have nothing left to do but to lead out. */
  private retireTools(): void {
    const { map } = this;
    // On phones, the way out begins where one reads.
    if (mode.isMobile() && map.isPermissionEdit()) map.stopEditing();
    const tools = [
      '.main-nav > :not(#closebuttonwrapper)',
      '#toolbar-wrapper tr > :not(#toolbar-mobile-back)',
      '#sidebar-dock-wrapper, #toolbar-down, #mobile-edit-button',
    ];
    for (const element of document.querySelectorAll<HTMLElement>(tools.join())) element.inert = true;
  }

  // ---- Interface mode ---------------------------------------------------------------------------------------

  getCurrentMode(): ModeName {
    return this.interfaceMode.current;
  }

  shouldUseFolibarMode(): boolean {
    return this.interfaceMode.current === 'folibar';
  }

  /** With `force`, the core also hears of the mode in force. */
  onChangeUIMode(change: MapEvents['changeuimode']): void {
    this.interfaceMode.change(change);
  }

  // ---- Settings that outlast the page -----------------------------------------------------------------------

  /** The server may have set anything, so this need not be a boolean. */
  getSavedStateOrDefault(name: string, forcedDefault: boolean | undefined = true): unknown {
    return readSetting(this.keyTypeOf(name), name, name === 'CompactMode' ? undefined : forcedDefault);
  }

  setSavedState(name: string, isOn: boolean): void {
    saveSetting(this.keyTypeOf(name), name, isOn);
  }

  private keyTypeOf(name: string): string {
    return name === 'CompactMode' ? anyDocument : (this.map.docLayer?.docType ?? anyDocument);
  }

  // ---- What can be hidden -----------------------------------------------------------------------------------

  isMenubarHidden(): boolean {
    return this.visibility.isMenubarHidden();
  }

  showMenubar(): void {
    this.visibility.showMenubar(true);
  }

  hideMenubar(): void {
    this.visibility.showMenubar(false);
  }

  toggleMenubar(): void {
    this.visibility.toggleMenubar();
  }

  /** For when the toolbar goes that would bring the menus back. */
  unfoldMenubar(): void {
    this.visibility.unfoldMenubar();
  }

  isRulerVisible(): boolean {
    return this.visibility.isRulerVisible();
  }

  showRuler(): void {
    this.visibility.showRuler(true);
  }

  hideRuler(): void {
    this.visibility.showRuler(false);
  }

  toggleRuler(): void {
    this.visibility.showRuler(!this.isRulerVisible());
  }

  isStatusBarVisible(): boolean {
    return this.visibility.isStatusBarVisible();
  }

  showStatusBar(): void {
    this.visibility.showStatusBar();
  }

  /** The status bar itself hides so at the start, when it was hidden the last time. */
  hideStatusBar(firstStart = false): void {
    this.visibility.hideStatusBar(firstStart);
  }

  toggleStatusBar(): void {
    if (this.isStatusBarVisible()) this.hideStatusBar();
    else this.showStatusBar();
  }

  isFullscreen(): boolean {
    return document.fullscreenElement !== null;
  }

  isFolibarCollapsed(): boolean {
    return this.visibility.isFolibarCollapsed();
  }

  collapseFolibar(): void {
    this.visibility.collapseFolibar(true);
  }

  extendFolibar(): void {
    this.visibility.collapseFolibar(false);
  }

  // ---- Buttons of the host page -----------------------------------------------------------------------------

  insertButton(button: HostButton): void {
    this.hostButtons.register(button);
  }

  insertCustomButtons(): void {
    this.hostButtons.insertAll();
  }

  showButton(buttonId: string, show: boolean): void {
    this.hostButtons.show(buttonId, show);
  }

  // ---- Notices ----------------------------------------------------------------------------------------------

  /** While true, nothing that the user does reaches the core. */
  isUIBlocked(): boolean {
    return this.blockedUI;
  }

  private block(message = ''): void {
    this.blockedUI = true;
    this.map.fire('showbusy', { label: message });
  }

  private unblock(): void {
    this.blockedUI = false;
    this.map.fire('hidebusy');
  }

  /** A short notice that goes by itself; a new one takes its place. */
  showSnackbar(label: string, action?: string, callback?: () => void): void {
    showNotice(label, action, callback);
  }
}

function copyElement(id: string): HTMLElement | undefined {
  const copy = document.getElementById(id)?.cloneNode(true);
  return copy instanceof HTMLElement ? copy : undefined;
}
