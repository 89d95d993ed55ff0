import type { OutgoingMessage, Transport } from './transport';
import { ReadyState } from './transport';

/** Carries the protocol over plain web requests, where no socket gets through to the server. */
export class ProxySocket implements Transport {
  binaryType = 'arraybuffer';
  readyState: number = ReadyState.connecting;

  onopen: Transport['onopen'] = () => {};
  onmessage: Transport['onmessage'] = () => {};
  onerror: Transport['onerror'] = () => {};
  onclose: Transport['onclose'] = () => {};

  constructor(readonly uri: string) {}

  declare send: (message: OutgoingMessage) => void;
  declare close: () => void;
  /** The page is going away: `close` then leaves its last request to the browser. */
  declare setUnloading: () => void;
}
