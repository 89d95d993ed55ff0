import type { MapEvents } from '../map/events';
import { Connection } from './connection';
import { dispatch } from './dispatcher';
import { Inbox } from './inbox';
import type { IncomingMessage } from './incoming-message';
import { parseServerCommand, type ServerCommand } from './server-command';
import { TraceEvents } from './trace-events';
import type { Transport } from './transport';

/** The one channel between the page and the document core. This half has what comes in, and `Connection` what goes out. */
export class Socket extends Connection {
  /** What the server has said of itself. Survives reconnections, so that we notice when another one answers. */
  serverIdentity: Partial<MapEvents['serverversion']> = {};
  /** How many images of core-painted windows we keep by hash. */
  paintedImageCacheSize = 0;

  readonly traces = new TraceEvents((message) => this.sendMessage(message));
  readonly inbox = new Inbox(this);

  override connect(transport?: Transport): void {
    super.connect(transport);
    this.takeEarlyMessages();
  }

  // ---- Messages from the core -------------------------------------------------------------------------------

  /** Takes over what arrived before this object existed. */
  takeEarlyMessages(): void {
    for (const data of queueMsg.splice(0)) this.inbox.receive(data);
    // A timer would come only when the browser has painted the page, which could ask for the document's picture before that.
    if (globalThis.fullyLoadedAndReady === false)
      window.addEventListener('load', () => this.inbox.handleBatch(), { once: true });
  }

  /** Handles one message at once. */
  handle(message: IncomingMessage): void {
    if (dispatch(this, message) === 'on') this.map.docLayer?.onMessage(message.textMsg, message.image);
  }

  /** Whether the page and the map can show a document. */
  isPageReady(): boolean {
    if (globalThis.bundlejsLoaded === false || globalThis.fullyLoadedAndReady === false) return false;
    const { tileWidthTwips, tileHeightTwips } = this.map.options;
    const { lat, lng } = this.map.getCenter();
    return ![tileWidthTwips, tileHeightTwips, lat, lng, this.map.getZoom()].some(Number.isNaN);
  }

  parseServerCmd(text: string): ServerCommand {
    const { docLayer: layer, options } = this.map;
    return parseServerCommand(
      text,
      layer && { zoom: options.zoom, tileWidthTwips: layer.options.tileWidthTwips },
    );
  }
}
