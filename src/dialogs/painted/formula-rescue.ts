import { isAnswered } from '../../channel/answers';
import { VYNKey } from '../../channel/key-codes';
import type { Map as DocumentMap } from '../../map/map';
import { messagesToWrite, messageToPress } from '../../typing/lost-connection/cell-text';

/**
 * A formula that is being written is not in the document yet, and a core may forget it with the connection. Whoever writes
 * in the line above the sheet goes on in a field of the page. What comes of it is sent like all that the user does, and
 * waits in its turn until the document is back in the same cell.
 */
export class FormulaRescue {
  private text = '';
  private isWriting = false;
  /** There from the loss until the user or the document takes the text out of it. */
  private field: HTMLTextAreaElement | undefined;

  constructor(private readonly map: DocumentMap) {
    map.on('cellformula', ({ formula }) => (this.text = formula));
    map.on('commandstatechanged', ({ commandName, state }) => {
      if (commandName === '.vyn:InsertMode') this.isWriting = state.trim() !== '' && state !== 'disabled';
    });
    map.on('docloaded', ({ status }) => status && void this.bringBack());
  }

  /** Called while it is still known which window has the keyboard. */
  onLoss(isInBar: boolean): void {
    const { before, behind } = this.map.textInput.writtenFormula;
    if (isInBar && !this.field && (this.isWriting || before + behind !== this.text))
      this.showField(before, behind);
    this.isWriting = false;
  }

  /** With the caret between the two. */
  private showField(before: string, behind: string): void {
    const field = document.createElement('textarea');
    field.className = 'formula-field';
    field.ariaLabel = _('Formula bar');
    field.value = before + behind;
    field.spellcheck = false;
    field.addEventListener('keydown', (event) => {
      event.stopPropagation();
      if (event.isComposing || event.shiftKey || !/^(Enter|Tab|Escape)$/.test(event.key)) return;
      event.preventDefault();
      this.takeField();
      if (event.key !== 'Escape') this.write(field.value, event.key === 'Tab' ? VYNKey.TAB : VYNKey.RETURN);
      this.map.focus(true);
    });
    // Who goes to another cell is done with this one.
    field.addEventListener('blur', () => {
      if (!document.hasFocus() || !this.field) return;
      this.takeField();
      this.write(field.value, VYNKey.RETURN);
    });
    document.getElementById('tabulo-inputbar-wrapper')?.append(field);
    field.focus();
    field.setSelectionRange(before.length, before.length);
    this.field = field;
  }

  private async bringBack(): Promise<void> {
    const { map, field } = this;
    if (!field) return;
    // By then the core has told what the user may do.
    await isAnswered();
    // Who may only read now can still copy it.
    if (this.field !== field || !map.docLoaded || !map.isPermissionEdit()) return;
    this.takeField();
    this.write(field.value);
    map.focus(true);
  }

  private takeField(): void {
    const { field } = this;
    this.field = undefined;
    field?.remove();
  }

  /** In place of all that was written in the cell before. */
  private write(text: string, lastKey?: number): void {
    pressKey(VYNKey.ESCAPE);
    for (const message of messagesToWrite(text)) app.socket!.sendMessage(message);
    if (lastKey === VYNKey.RETURN) app.socket!.sendMessage(`key type=input char=13 key=${lastKey}\n`);
    else if (lastKey) pressKey(lastKey);
  }
}

function pressKey(key: number): void {
  app.socket!.sendMessage(messageToPress(key));
}
