import { redact } from '../base/redact';
import { BridgeTransport } from '../channel/bridge-transport';
import { sendEarlyHandshake } from '../channel/handshake';
import { PollingChannel } from '../channel/polling-channel';
import { isSocket, ReadyState, type Transport } from '../channel/transport';
import { earlySocketAddress, type DocumentSource } from './addresses';
import { askedPermission } from './asked-permission';
import { EarlyTiles } from './early-tiles';

/** Starts loading the document. What arrives before the `Socket` takes over waits in `queueMsg`. */
export function openEarlyTransport(source: DocumentSource): void {
  globalThis.queueMsg = [];
  const transport = ThisIsAMobileApp ? new BridgeTransport() : tryToConnect(source);
  globalThis.socket = transport;
  if (ThisIsAMobileApp) globalThis.TheFakeWebSocket = transport;
  if (!transport || transport.readyState === ReadyState.closed) return;

  const earlyTiles = new EarlyTiles(transport);
  // Slots, not listeners: the `Socket` puts its own handlers in their place.
  Object.assign(transport, {
    binaryType: 'arraybuffer',
    onopen: () => sendEarlyHandshake(transport),
    onerror: () => app.console.log('The early connection has failed.'),
    onclose: (event) => app.console.log(describeClosing(event)),
    onmessage: ({ data }) => receiveEarly(data, earlyTiles),
  } satisfies Partial<Transport>);

  if (ThisIsAMobileApp) {
    postMobileMessage('HULLO');
    // The bridge is open from the start and never says so.
    sendEarlyHandshake(transport);
  }
}

/** Never the event itself: it leads to the transport, whose address carries the user's token. */
function describeClosing({ code, reason }: CloseEvent): string {
  return redact(`The early connection was closed: ${code} ${reason}`);
}

export function createWebSocket(address: string): Transport {
  const url = globalThis.processMivoUrl?.({ url: address, type: 'ws' }) ?? address;
  return socketProxy ? new PollingChannel(url) : new WebSocket(url);
}

/** Without an early transport the page goes on, and the `Socket` opens one and tells the user if it can't. */
function tryToConnect(source: DocumentSource): Transport | undefined {
  try {
    return createWebSocket(earlySocketAddress(source, askedPermission()));
  } catch (error) {
    // Browsers quote the whole address, which carries the user's token.
    app.console.log(redact(String(error)));
    return undefined;
  }
}

function receiveEarly(data: string | ArrayBuffer, earlyTiles: EarlyTiles): void {
  const { socket } = globalThis;
  if (isSocket(socket)) {
    socket.takeEarlyMessages();
    socket.inbox.receive(data);
  } else {
    queueMsg.push(data);
    try {
      earlyTiles.onMessage(data);
    } catch (error) {
      // The application reads it once more, and goes on with the next one.
      app.console.log('Failed to look for tiles: ', error);
    }
  }
}
