import { productName } from '../base/product-name';
import { redact } from '../base/redact';
import { pageLanguage } from '../base/translation';
import type { DocumentMap } from '../map/map';
import { Delivery } from './delivery';
import { EntryMoves } from './entry-moves';
import { handshake, loadRequest } from './handshake';
import type { Inbox } from './inbox';
import { kindOf } from './message-kinds';
import { logProtocol } from './protocol-log';
import { SilenceWatch } from './silence-watch';
import { TokenWarning } from './token-warning';
import { ReadyState, type OutgoingMessage, type Transport } from './transport';
import { Turns } from './turns';
import { tellEntry } from './untold-entry';
import { WidgetNews } from './widget-news';

/** An attempt that neither opens nor fails would keep the user waiting for minutes. */
const longestAttemptMs = 30_000;
/**
 * The same after an outage. While the network is away, the browser asks less and less often, so a new attempt gets through
 * sooner than an old one.
 */
const longestReturnMs = 10_000;

/** The half of the `Socket` that owns the transport: opens it, greets the core, sends, and keeps what can't be sent yet. */
export abstract class Connection {
  transport: Transport | undefined;
  /** Which of the user's actions have arrived. */
  readonly delivery = new Delivery((message) => {
    // Its questions come a moment after what they are about, and the connection may have gone meanwhile.
    if (this.connected()) this.transmit(message);
  });
  /** What the core tells of a widget goes through it. */
  readonly widgetNews = new WidgetNews(this.delivery);
  /** For actions that take a moment. */
  readonly turns = new Turns(
    (message) => this.sendMessage(message),
    () => this.map.fire('turntaken'),
  );
  private readonly entryMoves: EntryMoves;
  abstract readonly inbox: Inbox;
  /** What the page says by itself before there is a connection. What the user does is there only until the document first comes. */
  private readonly queue: OutgoingMessage[] = [];
  private readonly tokenWarning: TokenWarning;
  private readonly silenceWatch = new SilenceWatch(this.delivery, {
    // While the user is away, the core may keep its answers to itself.
    isAnswerDue: () => this.map.connection.active || !this.connected(),
    onSilence: (isSilent) => this.map.fire('linesilent', { isSilent }),
    onDeath: () => this.giveUpTransport(),
  });
  private reconnection: ReturnType<typeof setTimeout> | undefined;
  private connectingSinceMs: number | undefined;
  /** With what this connection asks for the document. */
  private access: unknown;

  constructor(readonly map: DocumentMap) {
    this.tokenWarning = new TokenWarning(map);
    this.entryMoves = new EntryMoves(map, this.turns, this.delivery);
    // It may be another network, in which the connection of the last one is dead.
    window.addEventListener('online', () =>
      this.connected() ? this.silenceWatch.doubt() : map.connection.hurry(),
    );
    // Opening a document closes all dialogs, a warning that came earlier included.
    map.on('docloaded', ({ status }) => {
      if (status) this.tokenWarning.arm();
    });
    map.on('leavepage', () => tellEntry());
  }

  connected(): boolean {
    return this.transport?.readyState === ReadyState.open;
  }

  /** Adopts a transport that is open or opening; otherwise opens a new one, unless one is just opening. */
  connect(early?: Transport): void {
    const { connection: state } = this.map;
    if (state.ended || state.fatal) return;
    const isEarlyUsable = early !== undefined && isOpenOrOpening(early);
    // One attempt at a time: starting over with each click would never get through on a slow line.
    if (!isEarlyUsable && this.transport?.readyState === ReadyState.connecting) return;
    // What the server has said before it hung up may tell why, and comes first. Then we come back by ourselves, if at all.
    if (this.transport && !isOpenOrOpening(this.transport) && !this.inbox.isEmpty) return;

    // Whatever the page's start has asked for was lost with its connection.
    if (!isEarlyUsable) globalThis.earlyRequest = undefined;
    this.access = this.map.options.docParams;
    state.waitsFor = undefined;
    const last = this.transport;
    // What listeners of the closing send must wait, not connect in turn.
    this.transport = undefined;
    if (last) this.close(last);
    const next = isEarlyUsable ? early : this.open(last);
    this.transport = next ?? last;
    if (next) this.attach(next);
  }

  /** Nothing reconnects by itself after this. What the transport still brings is dropped, and what was not handled yet, too. */
  close(transport = this.transport): void {
    this.inbox.clear();
    clearTimeout(this.reconnection);
    // Nobody needs to look whether the user of a document that is away is still there.
    this.map.connection.retryTimer.cancel();
    this.silenceWatch.cancel();
    this.tokenWarning.cancel();
    // The native part of the phone app calls these, so they can't be empty.
    const ignore = (): void => {};
    const handlers: Partial<Transport> = { onmessage: ignore, onerror: ignore, onclose: ignore };
    if (transport) Object.assign(transport, handlers).close();
    this.map.fire('docloaded', { status: false });
  }

  /** The next connections bring it along. This one must hear of it also while the user is away, to be able to save. */
  renewToken(token: string): void {
    const { options, connection: state } = this.map;
    // Nobody says when it ends. Files of the server need none.
    if (options.wopi) options.docParams = { access_token: token, access_token_ttl: '0' };
    this.tokenWarning.end();
    const message = `resetaccesstoken ${token}`;
    if (this.connected()) this.transmit(message);
    else if (this.transport?.readyState === ReadyState.connecting) this.queue.push(message);
    else if (state.waitsFor === 'token') this.map.loadDocument();
  }

  /** The server refuses the token, as after a night. A new one brings the document back, and may have come meanwhile. */
  awaitToken(): void {
    const { connection: state, options } = this.map;
    this.close();
    state.active = false;
    if (this.access !== options.docParams) {
      this.map.loadDocument();
      return;
    }
    state.waitsFor = 'token';
    this.tokenWarning.tell();
  }

  sendMessage(message: OutgoingMessage): void {
    const { connection: state, uiManager } = this.map;
    if (state.ended || state.fatal || uiManager.isUIBlocked()) return;
    if (!this.turns.released && isDeed(message)) tellEntry();
    if (this.isHeldBack(message)) return;
    // What was typed or is not saved yet must not wait for the user to come back, and the page around ours may ask to save any time.
    const isUrgent = this.connected() && ['typing', 'save'].includes(kindOf(message));
    if (!state.active && !isAboutActivity(message) && !isUrgent) return;
    if (this.connected()) {
      this.forward(message);
      return;
    }
    this.queue.push(message);
    if (this.transport && !isOpenOrOpening(this.transport)) this.map.loadDocument();
  }

  private open(last: Transport | undefined): Transport | undefined {
    // The phone app's bridge is always open and never replaced.
    if (ThisIsAMobileApp) return last;
    try {
      return createWebSocket(socketAddress(this.map));
    } catch (error) {
      const problem = _('Oops, there is a problem connecting to %productName: ');
      // Browsers quote the address, which holds the access token.
      const reason = redact(String(error));
      this.map.fire('error', {
        msg: problem.replace('%productName', productName) + reason,
        cmd: 'socket',
        kind: 'failed',
        id: 3,
      });
      return undefined;
    }
  }

  private attach(transport: Transport): void {
    Object.assign(transport, {
      binaryType: 'arraybuffer',
      onopen: () => this.onOpen(),
      onmessage: ({ data }) => {
        this.silenceWatch.hear();
        this.inbox.receive(data);
      },
      onclose: () => this.onClose(),
    } satisfies Partial<Transport>);
    if (transport.readyState === ReadyState.connecting) {
      this.connectingSinceMs = Date.now();
      // The polling channel begins anew by itself.
      const isReturn = this.map.docLayer && !globalThis.socketProxy;
      this.silenceWatch.waitForSign(isReturn ? longestReturnMs : longestAttemptMs);
    } else this.sendQueue();
  }

  private onOpen(): void {
    this.connectingSinceMs = undefined;
    this.silenceWatch.hear();
    const { map } = this;
    const { connection: state, options } = map;
    state.retryTimer.cancel();
    if (map.docLayer) state.attempts ||= 1;
    this.delivery.startAnew();
    this.widgetNews.startAnew();
    this.transmit(handshake());
    this.transmit(
      loadRequest({
        url: options.doc,
        part: map.docLayer && map.getCurrentPartNumber(),
        timestamp: options.timestamp,
        password: map.docPassword,
        lang: encodeURIComponent(pageLanguage()) || undefined,
        renderingOptions: options.renderingOptions,
      }),
    );
    this.sendQueue();
    map.activate();
  }

  private giveUpTransport(): void {
    // The phone app's core is only busy, and its bridge can't be opened anew.
    if (ThisIsAMobileApp) return;
    // A dead one tells only much later that it is closed.
    const transport = this.transport && Object.assign(this.transport, { onclose: () => {} });
    if (transport?.abandon) transport.abandon();
    else transport?.close();
    this.onClose();
  }

  private onClose(): void {
    const { connection: state, docLayer } = this.map;
    this.silenceWatch.cancel();
    state.active = false;
    // What one waited for is lost, too, unless that was the connection itself.
    if (state.attempts + state.reconnectCount === 0) this.map.hideBusy();
    docLayer?.viewList.removeAll();
    this.map.fire('docloaded', { status: false });
    // An attempt that never opened may have hung for long, and the pause began with it.
    this.reconnectSoon(this.connectingSinceMs ?? Date.now());
  }

  /** The last messages before the closing may say why it closed, so they go first. */
  private reconnectSoon(pauseSinceMs: number): void {
    clearTimeout(this.reconnection);
    this.reconnection = setTimeout(() => {
      if (this.inbox.isEmpty) this.map.connection.reconnect(pauseSinceMs);
      else this.reconnectSoon(pauseSinceMs);
    }, 1);
  }

  private sendQueue(): void {
    for (const message of this.queue.splice(0)) if (!this.isHeldBack(message)) this.forward(message);
  }

  private isHeldBack(message: OutgoingMessage): boolean {
    return kindOf(message) !== 'own' && this.map.textInput.holdBack(message);
  }

  private forward(message: OutgoingMessage): void {
    this.silenceWatch.wake();
    this.delivery.note(message);
    this.transmit(this.entryMoves.aim(message));
    this.widgetNews.note(message);
    this.entryMoves.note(message);
  }

  private transmit(message: OutgoingMessage): void {
    if (typeof message === 'string') logProtocol('OUTGOING', message, this.map.docLayer);
    this.transport?.send(message);
    this.silenceWatch.start();
  }
}

function isOpenOrOpening({ readyState }: Transport): boolean {
  return readyState === ReadyState.connecting || readyState === ReadyState.open;
}

/** The user has done it. The page says all else at any time, also while somebody is entering a number. */
function isDeed(message: OutgoingMessage): boolean {
  const kind = kindOf(message);
  return kind === 'own' ? String(message).startsWith('vyn ') : kind !== 'release';
}

function isAboutActivity(message: OutgoingMessage): boolean {
  return typeof message === 'string' && /^user(in)?active/.test(message);
}

function socketAddress({ options }: DocumentMap): string {
  const { docParams, permission } = options;
  const query = Object.entries({ ...docParams, ...(permission && { permission }) })
    .map((pair) => pair.map((text) => encodeURIComponent(text).replaceAll('%20', '+')).join('='))
    .join('&');
  // The address may bring a query of its own, as an early connection's does.
  const joint = options.doc.includes('?') ? '&' : '?';
  return makeWsUrlWopiSrc('/mivo/', options.doc + joint + query);
}
