import type { WOPI } from '../host/wopi';
import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentType } from '../document/document-layer';
import type { Map as DocumentMap } from '../map/map';
import type { HostButton } from './host-buttons';

/** Something that stands beside the document or above it. */
export interface Control {
  /** Called once. It creates what is seen, and listens to the map. */
  onAdd(map: DocumentMap): void;
}

/** Goes, and comes back as another instance, when the interface is built anew. */
export interface RemovableControl extends Control {
  /** Takes everything off the page and stops listening. */
  onRemove(): void;
}

export interface Menubar extends RemovableControl {
  /** Builds the menus for the kind of document. Also called for a bar that comes after the document. */
  _onDocLayerInit(): void;
  hasItem(id: string): boolean;
  showItem(id: string): void;
  hideItem(id: string): void;
  /** What phones offer to insert, for their panel. */
  generateInsertMenuStructure(): WidgetNode;
  generateFullMenuStructure(): WidgetNode;
}

/** Those of its listeners that a bar which comes after the document has missed are called when it is added. */
export interface TopToolbar extends RemovableControl {
  onWopiProps(properties: WOPI): void;
  onDocLayerInit(): void;
  onUpdatePermission(event: { perm: string }): void;
  /** Shows the states that the core has told so far. */
  updateControlsState(): void;
}

/** The tabbed toolbar, which takes the place of menu bar and toolbar. */
export interface Folibar extends RemovableControl {
  _showFolibar: boolean;
  showTabs(): void;
  insertButtonToShortcuts(button: HostButton): void;
  showShortcutsButton(id: string, isShown: boolean): void;
}

/** The panel at the bottom of phones. It takes over the name that others know it by. */
export interface PhonePanel extends Control {
  isOpen(): boolean;
  goLevelUp(isFromHistory?: boolean): void;
}

/**
 * What the frame is made of besides what stands in this folder itself. The start-up hands the list in, since some of it
 * lives further down in the table of folders. Nothing is shown for what is missing.
 */
export interface FrameParts {
  // ---- Before there is a document ---------------------------------------------------------------------------
  /** What all bars have in common: their events, and the button that closes the document. */
  setupToolbar?(map: DocumentMap): void;
  /** Leaves out what the host page has hidden. */
  menubar?(hiddenItems: Set<string>): Menubar;
  /** On tablets and desktops. */
  topToolbar?(): TopToolbar;
  signingBar?(): Control;
  statusBar?(): Control;
  mobileWizardPopup?(): Control;
  /** On all devices. */
  documentNameInput?(): Control;
  mobileWizard?(): PhonePanel;
  autofilterDropdown?(): Control;
  languageDialog?(): Control;
  /** Sets itself as the map's `dialog`. */
  qokDialog?(): Control;
  contextMenu?(): Control;

  // ---- Once the kind of document is known -------------------------------------------------------------------
  /** On phones. */
  mobileBottomBar?(docType: DocumentType): Control;
  mobileTopBar?(docType: DocumentType): Control;
  searchBar?(): Control;
  /** On tablets and desktops. Without it, the interface is always the classic one. */
  folibar?(docType: DocumentType): Folibar;
  presentationBar?(): Control;
  ruler?(options: { position: 'topleft' | 'topright'; interactive: boolean; showruler: boolean }): Control;
  /** For spreadsheets. */
  sheetsBar?(options: { shownavigation: boolean }): Control;
  formulaBar?(): Control;
}

declare module '../map/map' {
  interface Map {
    menubar?: Menubar;
    topToolbar?: TopToolbar;
    /** The page's elements as they were before any bar was built into them. Bars start from a copy. */
    toolbarUpTemplate?: HTMLElement;
    mainMenuTemplate?: HTMLElement;
  }
}
