import type { Dialog } from '../../kit/dialog';
import type { DocumentMap } from '../map';
import { ClipboardAddress } from './clipboard-address';
import { ClipboardCommands } from './clipboard-commands';
import { wrapText } from './clipboard-html';
import { CopyElement } from './copy-element';
import { Copying } from './copying';
import { isFieldInUse } from './field-focus';
import { LargeCopy } from './large-copy';
import { Pasting } from './pasting';
import { askForPaste, showShortcuts } from './shortcut-hints';

/** Connects the system's clipboard with the one that the core keeps for this view. */
export class Clipboard {
  /** What is selected: HTML that we hold, or something too large or too rich, which stays with the core. */
  selectionType: 'text' | 'complex' | null = null;
  selectionContent = '';
  /** What was entered in the selected cell, when we know no more than that. The cell may show something else. */
  cellInput: string | undefined;
  selectionChanges = 0;
  /** Counts the clipboard events that we have handled. */
  eventCount = 0;
  pasteSpecialPopup: Dialog | undefined;

  readonly address: ClipboardAddress;
  readonly copyElement: CopyElement;
  readonly commands: ClipboardCommands;
  readonly copying: Copying;
  readonly pasting: Pasting;
  readonly largeCopy: LargeCopy;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    this.address = new ClipboardAddress(map);
    this.copyElement = new CopyElement(map.getContainer());
    this.commands = new ClipboardCommands(map, this);
    this.copying = new Copying(map, this);
    this.pasting = new Pasting(map, this);
    this.largeCopy = new LargeCopy(map, this);

    document.addEventListener('copy', this.copying.onEvent, { signal });
    document.addEventListener('cut', this.copying.onEvent, { signal });
    document.addEventListener('paste', this.pasting.onEvent, { signal });
    window.addEventListener('blur', this.copying.onLeave, { signal });
    // Some browsers ask first whether there is anything to copy, since the page has nothing selected.
    for (const type of ['beforecopy', 'beforecut', 'beforepaste'])
      document.addEventListener(type, (event) => !this.isFieldInUse() && event.preventDefault(), { signal });
  }

  setKey(key: string): void {
    this.address.setKey(key);
  }

  // ---- What is selected -------------------------------------------------------------------------------------

  setTextSelectionHTML(html: string): void {
    this.select('text', html);
  }

  /** For text that is no markup, such as that of a cell. */
  setTextSelectionText(text: string): void {
    this.select('text', wrapText(this.address.current, text), text);
  }

  onComplexSelection(): void {
    this.select('complex', this.selectionContent);
  }

  clearSelection(): void {
    this.select(null, '');
  }

  private select(type: typeof this.selectionType, content: string, cellInput?: string): void {
    this.selectionType = type;
    this.selectionContent = content;
    this.cellInput = cellInput;
    this.selectionChanges += 1;
    this.largeCopy.closeOfferSoon(15);
  }

  // ---- Copying and pasting ----------------------------------------------------------------------------------

  /** Carries out clipboard commands. On false the command goes to the core. */
  filterExecCopyPaste(command: string): boolean {
    return this.commands.filterExecCopyPaste(command);
  }

  /** The core has copied this text, such as the address of a link. What is selected stays as it is. */
  takeFromCore(text: string): void {
    this.copying.takeFromCore(text);
  }

  /** Pastes what was dropped. Call it while the event is handled: the data can't be read later. */
  drop(transfer: DataTransfer): void {
    this.pasting.drop(transfer);
  }

  send(command: string): void {
    if (this.map.docLayer) app.socket?.sendMessage(`vyn ${command}`);
  }

  isFieldInUse(): boolean {
    return isFieldInUse(this.map, this.pasteSpecialPopup !== undefined);
  }

  // ---- When the browser refuses -----------------------------------------------------------------------------

  /** Afterwards, the keys are for the document, unless they are for the field in which one is. */
  showWarning(isForField = false): void {
    showShortcuts(() => isForField || this.map.focus(true));
  }

  openPasteSpecialPopup(): void {
    this.pasteSpecialPopup?.close();
    this.pasteSpecialPopup = askForPaste(() => {
      this.pasteSpecialPopup = undefined;
      this.map.focus();
    });
  }

  /** Tells whether it was open. */
  closePasteSpecialPopup(): boolean {
    const popup = this.pasteSpecialPopup;
    popup?.close();
    return popup !== undefined;
  }
}
