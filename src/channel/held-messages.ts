import type { Map } from '../map/map';
import { retrySoon } from './retry-soon';

/** These tell a state that the core does not repeat, so they wait for the document's layer. */
const heldKinds = [
  'window:',
  'celladdress:',
  'cellviewcursor:',
  'statechanged:',
  'invalidatecursor:',
  'viewinfo:',
];

/** Keeps early messages until the page can show the document. Messages of other kinds overtake them. */
export class HeldMessages {
  private texts: string[] = [];
  private isRetryDue = false;
  private isDelivering = false;
  /** Once the document's layer has all that was held, nothing is early any more. */
  private isOver = false;

  constructor(
    private readonly map: Map,
    private readonly isPageReady: () => boolean,
  ) {}

  /** Keeps the message if it is too early for it; tells whether it did. */
  hold(text: string): boolean {
    if (this.isOver) return false;
    if (this.canDeliver() && this.texts.length === 0) {
      this.isOver = true;
      return false;
    }
    if (!heldKinds.some((kind) => text.startsWith(kind))) return false;
    this.texts.push(text);
    if (!this.isRetryDue) this.deliver();
    return true;
  }

  private canDeliver(): boolean {
    return !this.isDelivering && this.map._docLayer !== undefined && this.isPageReady();
  }

  private deliver(): void {
    this.isRetryDue = false;
    if (this.map.connection.ended) return;
    if (!this.canDeliver()) {
      this.isRetryDue = true;
      retrySoon(() => this.deliver());
      return;
    }
    const texts = this.texts;
    this.texts = [];
    this.isDelivering = true;
    for (const text of texts) {
      try {
        this.map._docLayer?._onMessage(text);
      } catch (error) {
        app.console.error('Exception ', error, ' emitting event ', text);
      }
    }
    this.isDelivering = false;
  }
}
