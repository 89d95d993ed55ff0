import type { Map } from '../map/map';
import type { OutgoingMessage } from './transport';

/** The one channel between the page and the document core. */
export class Socket {
  constructor(readonly _map: Map) {}

  declare sendMessage: (message: OutgoingMessage) => void;
}
