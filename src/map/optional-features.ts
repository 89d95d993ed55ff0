// What other folders add to the map one day. Until then, callers find nothing here and leave the key or the command to
// the browser or the core.
import type { Feedback } from '../host/notices/feedback';
import type { Welcome } from '../host/notices/welcome';
import type { WidgetNode } from './events';

declare module './map' {
  interface Map {
    /** The dialogs that the core describes as trees. */
    wiredialog?: { hasDialogOpened(): boolean; handleKeyEvent(event: KeyboardEvent): boolean };
    /** Leaves the editor. */
    onClose?(): void;
    slideShow?: { fullscreen: boolean };
    printHandler?: object;
    welcome?: Welcome;
    feedback?: Feedback;
    infobar?: object;
    fileInserter?: object;
    /** The window of the host page that waits for the result of a script. */
    CallPythonScriptSource?: { window: Window; origin: string };
    /** All functions of a spreadsheet, for the phone's bottom panel. */
    _functionWizardData?: WidgetNode;
    /** Shows where the link under the caret leads. */
    hyperlinkPopup?: { close(): void };
    /** Somebody searches and has no answer yet: the search field then keeps the keyboard. */
    _searchRequested?: boolean;
    /** The link that the caret stands in. */
    hyperlinkUnderCursor?: { text?: string; link?: string };
    /** Set while developers debug the tiles. */
    _debugSidebar?: boolean;
    /** The caret has come to a cell, or has left the formula bar. */
    onFormulaBarFocus?(): void;
    onFormulaBarBlur?(): void;
  }
}

/** The windows that the core paints as pictures. */
export interface PaintedWindows {
  /** The formula bar of spreadsheets. */
  _tabuloInputBar?: { id: number | string; isPainting?: boolean };
  /** What the core was last told of its size. */
  _tabuloInputbarContainerWidth?: number;
  _tabuloInputbarContainerHeight?: number;
  _updateTextSelection?(winId: number | string): void;
  /** The formula bar does not count. */
  hasOpenedDialog?(): boolean;
  blinkOpenDialog?(): void;
  /** Closes the core's window with this id. With `notify`, the core has yet to hear of it. */
  _onDialogClose?(id: number | string, notify: boolean): void;
}

export interface Sidebar {
  isVisible(): boolean;
  awaitFirst(): void;
  limitWait(): void;
  /** The command of the deck that it is to show, if any. */
  getTargetDeck(): string | undefined;
  setupTargetDeck(command: string): void;
}
