import { ReadyState, SocketStandIn, type Transport } from './transport';

/**
 * Stands where a socket would in the phone app, whose native part is the document core. It is always open. The
 * native part delivers messages by calling `onmessage`, so the handlers are never empty.
 */
export class BridgeTransport extends SocketStandIn implements Transport {
  readonly readyState = ReadyState.open;
  sendCounter = 0;

  send(message: string): void {
    this.sendCounter += 1;
    postMobileMessage(message);
  }

  /** The bridge stays open for the page's life. */
  close(): void {}
}
