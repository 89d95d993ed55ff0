import { VYNKey, VYNModifier } from '../../map/key-codes';
import type { Map as DocumentMap } from '../../map/map';
import { untilAnswered } from '../../overlay/nearby-text';

/** Not every core answers. */
const longestWaitMs = 5000;

/** What was being written in a cell when the connection was lost. */
interface LostFormula {
  text: string;
  address: string;
  part: number;
  /** The user goes on in it while the document is away. */
  field: HTMLTextAreaElement | undefined;
  /** The user is done: Enter or Escape. */
  lastKey: number | undefined;
}

/**
 * A formula that is being written is not in the document yet, and a core may forget it with the connection. Whoever writes
 * in the line above the sheet goes on in a field of the page. When the document is back, the text is in its cell again.
 */
export class FormulaRescue {
  private text = '';
  private address = '';
  private isWriting = false;
  private lost: LostFormula | undefined;

  constructor(private readonly map: DocumentMap) {
    map.on('cellformula', ({ formula }) => (this.text = formula));
    map.on('celladdress', ({ address }) => (this.address = address));
    map.on('commandstatechanged', ({ commandName, state }) => {
      if (commandName === '.vyn:InsertMode') this.isWriting = state.trim() !== '' && state !== 'disabled';
    });
    map.on('docloaded', ({ status }) => status && void this.bringBack());
  }

  /** Called while it is still known which window has the keyboard. */
  onLoss(isInBar: boolean): void {
    const { text, address, map, isWriting } = this;
    this.isWriting = false;
    if (!isWriting || this.lost) return;
    this.lost = { text, address, part: map.getCurrentPartNumber(), field: undefined, lastKey: undefined };
    if (isInBar) this.showField(this.lost);
  }

  private showField(lost: LostFormula): void {
    const field = document.createElement('textarea');
    field.className = 'formula-field';
    field.ariaLabel = _('Formula bar');
    field.value = lost.text;
    field.spellcheck = false;
    field.addEventListener('keydown', (event) => {
      const key = { Enter: VYNKey.RETURN, Escape: VYNKey.ESCAPE }[event.key];
      event.stopPropagation();
      if (!key || event.isComposing || event.shiftKey) return;
      event.preventDefault();
      lost.lastKey = key;
      field.readOnly = true;
    });
    document.getElementById('tabulo-inputbar-wrapper')?.append(field);
    field.focus();
    lost.field = field;
  }

  private async bringBack(): Promise<void> {
    const { map, lost } = this;
    if (!lost) return;
    // By then the core has told whether it still knows.
    await Promise.race([untilAnswered(), new Promise((resolve) => setTimeout(resolve, longestWaitMs))]);
    if (this.lost !== lost || !map._docLoaded) return;
    // Who may only read now can still copy it.
    if (!map.isPermissionEdit() && lost.field) return;
    this.lost = undefined;
    if (!map.isPermissionEdit()) return;
    const text = lost.field?.value ?? lost.text;
    const isThere = this.isWriting && this.address === lost.address;
    const isComplete = isThere && (!lost.field || this.text === text);
    if (!isComplete && lost.lastKey !== VYNKey.ESCAPE) this.write(text, lost);
    if (lost.lastKey) pressKey(lost.lastKey);
    if (!lost.field) return;
    const hadFocus = document.activeElement === lost.field;
    lost.field.remove();
    if (hadFocus) map.focus(true);
  }

  private write(text: string, { address, part }: LostFormula): void {
    const { map } = this;
    if (this.isWriting) pressKey(VYNKey.ESCAPE);
    if (part !== map.getCurrentPartNumber()) map.setPart(part);
    send(`vyn .vyn:GoToCell ${JSON.stringify({ ToPoint: { type: 'string', value: address } })}`);
    for (const [index, line] of text.split('\n').entries()) {
      if (index > 0) pressKey(VYNKey.RETURN | VYNModifier.CTRL);
      if (line) send(`textinput id=0 text=${encodeURIComponent(line)}`);
    }
  }
}

/** What the page does by itself is no action of the user, and waits for none. */
function send(message: string): void {
  app.socket!.delivery.send(message);
}

function pressKey(key: number): void {
  send(`key type=input char=0 key=${key}\n`);
}
