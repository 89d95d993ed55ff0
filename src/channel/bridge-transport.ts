import type { Transport } from './transport';
import { ReadyState } from './transport';

let count = 0;

/**
 * Stands where a socket would in the phone app, whose native part is the document core. It is always open. The
 * native part delivers messages by calling `onmessage`, so the handlers are never empty.
 */
export class BridgeTransport implements Transport {
  binaryType = 'arraybuffer';
  readonly bufferedAmount = 0;
  readonly extensions = '';
  readonly protocol = '';
  readonly readyState = ReadyState.open;
  readonly id = count++;
  sendCounter = 0;

  onopen: Transport['onopen'] = () => {};
  onmessage: Transport['onmessage'] = () => {};
  onerror: Transport['onerror'] = () => {};
  onclose: Transport['onclose'] = () => {};

  send(message: string): void {
    this.sendCounter += 1;
    postMobileMessage(message);
  }

  /** The bridge stays open for the page's life. */
  close(): void {}
}
