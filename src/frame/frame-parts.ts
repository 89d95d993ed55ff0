import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentType } from '../document/document-layer';
import type { DocumentMap } from '../map/map';
import type { TopToolbar } from './bars/top-toolbar';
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
  onDocLayerInit(): void;
  hasItem(id: string): boolean;
  showItem(id: string): void;
  hideItem(id: string): void;
  /** What phones offer to insert, for their panel. */
  generateInsertMenuStructure(): WidgetNode;
  generateFullMenuStructure(): WidgetNode;
  /** Does what the page does itself, for whatever has the id of such an entry. */
  runAction(item: { id?: string; checked?: boolean }): void;
}

/** The tabbed toolbar, which takes the place of menu bar and toolbar. */
export interface Folibar extends RemovableControl {
  /** Shows the tabs to who may edit. Also called for one that comes after the document. */
  onUpdatePermission(permission: string): void;
  insertButtonToShortcuts(button: HostButton): void;
  showShortcutsButton(id: string, isShown: boolean): void;
}

/** Those parts of the frame that live further down in the table of folders, so that the start-up hands them in. */
export interface FrameParts {
  /** Leaves out what the host page has hidden. */
  menubar(hiddenItems: Set<string>): Menubar;
  /** On tablets and desktops. */
  folibar(docType: DocumentType): Folibar;
  signingBar(): Control;
  documentNameInput(): Control;
}

declare module '../map/map' {
  interface DocumentMap {
    menubar: Menubar | undefined;
    topToolbar: TopToolbar | undefined;
    /** The page's elements as they were before any bar was built into them. Bars start from a copy. */
    toolbarUpTemplate: HTMLElement | undefined;
    mainMenuTemplate: HTMLElement | undefined;
  }
}
