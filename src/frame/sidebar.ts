import { WidgetBuilder, type BuilderHost } from '../dialogs/builder';
import { cleanLabel } from '../dialogs/labels';
import { isUnseen, type WidgetChange, type WidgetNode } from '../dialogs/nodes';
import { rememberFocus, replaceControl } from '../dialogs/replace-control';
import { isForUnknownPanel } from '../dialogs/widget-action';
import { keepBranches } from '../dialogs/widgets/branches';
import { fadeIn } from '../kit/motion';
import type { DocumentMap } from '../map/map';
import { writeOnAfterFields, writeOnAfterTools } from './bars/write-on';
import { hasRoomForSidebar, savedDecks } from './sidebar-expected';

/** What a core that has no sidebar for this document gets to say so, or to bring it. */
const longestWaitMs = 5000;

/** The core's tools for what is selected, in the dock beside the document. Phones show them in their bottom panel. */
export class Sidebar implements BuilderHost {
  private readonly panel = document.getElementById('sidebar-panel');
  private readonly dock = document.getElementById('sidebar-dock-wrapper');
  private readonly builder: WidgetBuilder;
  private container = createContainer();
  private targetDeckCommand: string | undefined;
  /** It was open when the user stopped writing, and comes back when they go on. */
  private isWaiting = false;
  /** It has left its room to the document, and comes back with the room. */
  private isMakingRoom = false;
  private hadRoom = hasRoomForSidebar();
  /** Its place is free and still empty. */
  private isAwaited = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly animSpeed = 1000,
  ) {
    this.builder = new WidgetBuilder({ map, host: this, cssClass: 'wiredialog sidebar' });
    this.panel?.append(this.container);
    if (this.dock) this.dock.ariaLabel = cleanLabel(_VYN('.vyn:Sidebar'));
    if (this.panel) {
      writeOnAfterTools(map, this.panel);
      writeOnAfterFields(map, this.panel);
    }
    map.on('sidebar', ({ data }) => this.onSidebar(data));
    map.on('updatepermission', () => this.followPermission());
    if (mode.isDesktop()) map.on('resize', () => this.followRoom());
    map.on('wiredialogupdate', ({ data }) => this.onUpdate(data));
    map.on('wiredialogaction', ({ data }) => this.onAction(data));
    map.on('commandstatechanged', ({ commandName, state }) => {
      if (commandName === '.vyn:Sidebar' && state === 'disabled') this.giveUpWaiting();
    });
  }

  /** Keeps its place free from the start, as the text would move under the eyes of who reads it already. */
  awaitFirst(): void {
    if (!this.dock || this.isVisible()) return;
    this.setAwaited(true);
    this.dock.style.display = '';
    this.map.onResize();
  }

  /** Call this once the core is asked for it. A page that is slow to start says nothing about the core. */
  limitWait(): void {
    setTimeout(() => this.giveUpWaiting(), longestWaitMs);
  }

  isVisible(): boolean {
    return this.dock !== null && this.dock.style.display !== 'none' && !this.isAwaited;
  }

  /** The deck that the user asked for last, which the core may yet have to switch to. */
  getTargetDeck(): string | undefined {
    return this.targetDeckCommand;
  }

  setupTargetDeck(command: string | undefined): void {
    this.targetDeckCommand = command;
  }

  changeDeck(command: string): void {
    app.socket?.sendMessage(`vyn ${command}`);
    this.setupTargetDeck(command);
  }

  closeSidebar(): void {
    this.hide();
    this.map.uiManager.setSavedState('ShowSidebar', false);
  }

  // The sidebar has its titles in its panels.
  setTabs(): void {}
  selectedTab(): void {}

  private onSidebar(data: WidgetNode): void {
    const { id = null, action, children } = data;
    this.builder.windowId = id;
    const decks = (children ?? []).filter((node) => node.type === 'deck' && !isUnseen(node));
    const mayShow = this.mayShow();
    const container = createContainer();
    // It comes anew with each change of the selection, also while somebody types into one of its fields.
    const restoreFocus = this.panel && rememberFocus(this.panel);
    // The new widgets can then have the same ids. Nothing is painted in between.
    const old = createContainer();
    old.append(...this.container.childNodes);
    if (action !== 'close' && decks.length > 0) {
      if (mayShow && this.map.docLayer?.docType === 'presentation') this.followDeck(decks[0]!.id);
      this.builder.buildTree(container, [{ ...data, children: decks }]);
      keepBranches(old, container);
    }
    this.container.replaceWith(container);
    this.container = container;
    restoreFocus?.();

    // The user did not choose that, and it says nothing about the next document.
    if (!mayShow || (action === 'close' && this.isMakingRoom)) this.hide();
    else if (action === 'close' || (children && decks.length === 0)) this.closeSidebar();
    else if (children) this.show();
  }

  private mayShow(): boolean {
    return !app.file.disableSidebar && this.map.isPermissionEdit();
  }

  private followPermission(): void {
    if (!this.mayShow()) {
      this.isWaiting ||= this.isVisible();
      this.hide();
    } else if (this.isWaiting) {
      this.isWaiting = false;
      if (this.container.hasChildNodes()) this.show();
    }
  }

  /** Zooming the page in for larger print makes its window narrower, too. */
  private followRoom(): void {
    const hadRoom = this.hadRoom;
    this.hadRoom = hasRoomForSidebar();
    if (this.hadRoom === hadRoom) return;
    if (hadRoom && this.isVisible()) {
      this.isMakingRoom = true;
      app.socket?.sendMessage('vyn .vyn:SidebarHide');
    } else if (!hadRoom && this.isMakingRoom) app.socket?.sendMessage('vyn .vyn:SidebarShow');
  }

  private show(): void {
    this.isMakingRoom = false;
    if (this.dock && !this.isVisible()) {
      this.setAwaited(false);
      fadeIn(this.dock, this.animSpeed);
      this.map.onResize();
    }
    this.map.uiManager.setSavedState('ShowSidebar', true);
  }

  private setAwaited(isAwaited: boolean): void {
    this.isAwaited = isAwaited;
    this.dock?.classList.toggle('is-awaited', isAwaited);
  }

  private giveUpWaiting(): void {
    if (!this.dock || !this.isAwaited) return;
    this.setAwaited(false);
    this.dock.style.display = 'none';
    this.map.onResize();
  }

  private hide(): void {
    this.giveUpWaiting();
    if (!this.dock || !this.isVisible()) return;
    const hadFocus = this.dock.contains(document.activeElement) || document.activeElement === document.body;
    this.dock.style.display = 'none';
    this.map.onResize();
    if (this.map.editorHasFocus() && !hadFocus) return;
    this.map.fire('editorgotfocus');
    this.map.focus();
  }

  /** Remembers the deck for the next time, and asks for another if the user wants that. */
  private followDeck(shownId: string | undefined): void {
    const { uiManager, stateChangeHandler } = this.map;
    for (const [id] of savedDecks) uiManager.setSavedState(id, false);
    if (!shownId) return;
    uiManager.setSavedState(shownId, true);
    const target = this.targetDeckCommand;
    const shownCommand = savedDecks.find(([id]) => id === shownId)?.[1];
    if (!target || target === shownCommand) return;
    const state = stateChangeHandler.getItemValue(target);
    if (!state || state === 'false') this.changeDeck(target);
  }

  private onUpdate({ jsontype, control }: WidgetChange): void {
    if (jsontype !== 'sidebar' || !control) return;
    if (!replaceControl(this.container, control, this.builder))
      app.console.warn(`wiredialogupdate: not found control with id: "${control.id}"`);
  }

  private onAction({ jsontype, data }: WidgetChange): void {
    if (jsontype === 'sidebar' && data && !isForUnknownPanel(data))
      this.builder.executeAction(this.container, data);
  }
}

function createContainer(): HTMLElement {
  const container = document.createElement('div');
  container.className = 'sidebar-container';
  return container;
}
