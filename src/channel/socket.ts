import type { Map } from '../map/map';
import type { IncomingMessage } from './incoming-message';
import type { ServerCommand } from './server-command';
import type { AsyncTrace, CompleteTrace, TraceArguments } from './trace-events';
import type { OutgoingMessage, Transport } from './transport';

/** What the server said about itself: its instance, version, source revision and protocol version. */
export interface ServerIdentity {
  Id?: string;
  Version?: string;
  Hash?: string;
  Protocol?: string;
}

/** The one channel between the page and the document core. */
export class Socket {
  /** Survives reconnections, so that we notice when another server answers. */
  VUDServer: ServerIdentity = {};
  /** How many images of core-painted windows we keep by hash. */
  TunnelledDialogImageCacheSize = 0;
  /** The about dialog flips this. */
  threadLocalLoggingLevelToggle = false;
  enableTraceEventLogging = false;

  constructor(readonly _map: Map) {}

  /** The transport in use. */
  declare socket: Transport | undefined;

  /** Views on `_map.connection`. */
  declare _reconnecting: boolean;
  declare ReconnectCount: number;

  /** Adopts a transport that is open or opening; otherwise opens a new one. */
  declare connect: (transport?: Transport) => void;
  /** Nothing reconnects by itself after this. */
  declare close: () => void;
  declare connected: () => boolean;
  declare setUnloading: () => void;
  declare sendMessage: (message: OutgoingMessage) => void;
  /**
   * The core still unloads the document from its last session: tries again after a growing pause, and tells the
   * user. False when the tries are used up. The handler of the "docunloading" error calls this after `close`.
   */
  declare retryWhileUnloading: () => boolean;

  /** Takes a frame of the transport, or one that the early queue kept. */
  declare _slurpMessage: (event: { data: unknown }) => void;
  /** Takes over what arrived before this object existed. */
  declare _emptyQueue: () => void;
  /** Handles one message at once. */
  declare _onMessage: (message: IncomingMessage) => void;
  /** The end of the dispatcher's road: holds back what is too early, gives the rest to the document layer. */
  declare deliverToLayer: (message: IncomingMessage) => void;
  /** Whether the page and the map can show a document. */
  declare _isReady: () => boolean;
  /** The protocol log. The dispatcher calls it for each incoming message; it costs nothing while it is off. */
  declare _logSocket: (direction: 'INCOMING' | 'OUTGOING', message: string) => void;

  declare parseServerCmd: (text: string) => ServerCommand;
  /** The text after the first "=" of a token. */
  declare getParameterValue: (token: string) => string | undefined;

  /** Trace events are being recorded and sent. */
  declare readonly traceEventRecordingToggle: boolean;
  declare setTraceEventLogging: (isOn: boolean) => void;
  declare emitInstantTraceEvent: (name: string, args?: TraceArguments) => void;
  /** The create operations return nothing while recording is off. */
  declare createAsyncTraceEvent: (name: string, args?: TraceArguments) => AsyncTrace | undefined;
  declare createCompleteTraceEvent: (name: string, args?: TraceArguments) => CompleteTrace | undefined;
  declare createCompleteTraceEventFromEvent: (text?: string) => CompleteTrace | undefined;
}
