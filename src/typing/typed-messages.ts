import { VYNKey, VYNModifier } from '../channel/key-codes';
import type { DocumentMap } from '../map/map';
import { releasedKeys } from './typed-keys';
import { traceStep } from './typing-trace';

/** Tells the core what was typed. Every message is for the window that has the keyboard at that moment. */
export class TypedMessages {
  constructor(private readonly map: DocumentMap) {}

  /** Text without line breaks. */
  text(text: string): void {
    traceStep(this.map, 'send text', { text });
    const releasedKey = mode.isDesktop() ? releasedKeys.get(text) : undefined;
    if (releasedKey === undefined) {
      this.send(`textinput id=${this.map.getWinId()} text=${encodeURIComponent(replaceHalves(text))}`);
      return;
    }
    this.key(text.charCodeAt(0), 0);
    this.key(0, releasedKey, 'up');
  }

  /** The keyboard handler tells of the key's release. */
  lineBreak(withShift: boolean): void {
    this.key(13, VYNKey.RETURN | (withShift ? VYNModifier.SHIFT : 0));
  }

  /** So many characters before and behind the caret. */
  deletion(before: number, after: number): void {
    this.send(`removetextcontext id=${this.map.getWinId()} before=${before} after=${after}`);
  }

  key(charCode: number, keyCode: number, type: 'input' | 'up' = 'input'): void {
    const target = this.map.editorHasFocus() ? 'key' : `windowkey id=${this.map.getWinId()}`;
    this.send(`${target} type=${type} char=${charCode} key=${keyCode}\n`);
  }

  private send(message: string): void {
    // Text may come without a key, as from dictation, and belongs where the last click was.
    this.map.mouse?.sendHeld();
    app.socket?.sendMessage(message);
  }
}

/** Half a character can't be encoded, and would take the rest of the text with it. */
function replaceHalves(text: string): string {
  return text.replace(/\p{Surrogate}/gu, '\ufffd');
}
