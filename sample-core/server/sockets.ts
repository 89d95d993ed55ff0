import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { Client } from '../client';
import type { Core } from '../core';
import { parseDocumentAddress } from '../protocol/document-address';
import { isFromOwnPage, isLocalRequest } from './http';

const longestDoubtMs = 500;

export function acceptSockets(server: Server, core: Core): void {
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    const address = parseDocumentAddress(request.url ?? '');
    const refusal = refusalOf(request, core) ?? (address ? undefined : '404 Not Found');
    if (refusal || !address) {
      // Nobody else listens to this connection any more, and whoever breaks it off now would end us all.
      stream.on('error', () => {});
      stream.end(`HTTP/1.1 ${refusal}\r\nConnection: close\r\n\r\n`);
      return;
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      const connection = {
        send: socket.send.bind(socket),
        drop: () => socket.terminate(),
        doubt: () => doubt(socket),
      };
      listen(socket, new Client(connection, address, core));
    });
  });
}

function refusalOf(request: IncomingMessage, core: Core): string | undefined {
  // Browsers let every page open a socket to every server; only the server can tell whose page it is.
  if (!isLocalRequest(request) || !isFromOwnPage(request)) return '403 Forbidden';
  return core.disturbances.isRefusing ? '503 Service Unavailable' : undefined;
}

function doubt(socket: WebSocket): void {
  const end = setTimeout(() => socket.terminate(), longestDoubtMs).unref();
  socket.once('pong', () => clearTimeout(end));
  socket.ping();
}

function listen(socket: WebSocket, client: Client): void {
  socket.on('message', (data: Buffer, isBinary) => client.receive(isBinary ? data : data.toString()));
  socket.on('close', () => client.leave());
  // A broken connection is closed right after this.
  socket.on('error', () => {});
}
