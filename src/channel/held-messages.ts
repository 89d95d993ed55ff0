import { redact } from '../base/redact';
import type { DocumentMap } from '../map/map';
import { isForPicture } from './first-picture';
import type { IncomingMessage } from './incoming-message';

/**
 * Keeps what comes for the document's layer before there is one: most of it tells states that the core does not repeat,
 * such as the caret and the ruler.
 */
export class HeldMessages {
  private messages: IncomingMessage[] = [];
  private isOver = false;

  constructor(private readonly map: DocumentMap) {
    // The next connection tells everything anew.
    map.on('docloaded', ({ status }) => status || this.forget());
  }

  /** Keeps the message if it is too early for it; tells whether it did. */
  hold(message: IncomingMessage): boolean {
    if (this.map.docLayer && isForPicture(message.textMsg)) return false;
    if (!this.isOver) this.messages.push(message);
    return !this.isOver;
  }

  /** There is a layer now, and what shows the document comes first. */
  deliverPicture(): void {
    const { messages } = this;
    this.messages = messages.filter(({ textMsg }) => !isForPicture(textMsg));
    this.pass(messages.filter(({ textMsg }) => isForPicture(textMsg)));
  }

  /** The layer knows its document now, and nothing is early any more. */
  deliver(): void {
    if (this.isOver) return;
    this.isOver = true;
    this.pass(this.messages.splice(0));
  }

  private pass(messages: readonly IncomingMessage[]): void {
    const layer = this.map.docLayer;
    app.sectionContainer?.pauseDrawing();
    for (const { textMsg, image } of messages) {
      try {
        layer?.onMessage(textMsg, image);
      } catch (error) {
        app.console.error('Exception ', error, ' emitting event ', redact(textMsg));
      }
    }
    app.sectionContainer?.resumeDrawing();
  }

  private forget(): void {
    for (const { image } of this.messages.splice(0)) image?.close();
  }
}
