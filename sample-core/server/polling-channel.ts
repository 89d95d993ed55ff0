import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Client } from '../client';
import type { Connection } from '../connection';
import type { Core } from '../core';
import type { DocumentAddress } from '../protocol/document-address';
import { readRecords, writeRecord } from '../protocol/polling-records';
import { readBody, sendStatus } from './http';

/** Browsers let hidden pages ask only once a minute. */
const longestSilenceMs = 150_000;

/** The other end of connections that imitate a socket by asking again and again. */
export class PollingChannel {
  private readonly connections = new Map<string, PollingConnection>();

  constructor(private readonly core: Core) {}

  async answer(request: IncomingMessage, response: ServerResponse, address: DocumentAddress): Promise<void> {
    const { session = '', command } = address.polling ?? {};
    const connection = this.connections.get(session);
    if (command === 'open') this.open(response, address);
    else if (!connection) sendStatus(response, 404, 'This session is over.');
    else if (command === 'close') {
      connection.drop();
      sendStatus(response, 200);
    } else connection.exchange(await readBody(request), response);
  }

  private open(response: ServerResponse, address: DocumentAddress): void {
    if (this.core.disturbances.isRefusing) {
      sendStatus(response, 503, 'No new connections.');
      return;
    }
    const session = randomBytes(16).toString('hex');
    const connection = new PollingConnection(() => {
      this.connections.delete(session);
      client.leave();
    });
    const client = new Client(connection, address, this.core);
    connection.onMessage = (message) => client.receive(message);
    this.connections.set(session, connection);
    sendStatus(response, 200, session);
  }
}

class PollingConnection implements Connection {
  onMessage: (message: string) => void = () => {};
  private waiting: Buffer[] = [];
  private lastSerialOut = 0;
  private nextSerialIn = 0;
  /** What came ahead of its turn, since the page does not wait for one request to end before the next. */
  private readonly early = new Map<number, string>();
  private readonly silence: NodeJS.Timeout;

  constructor(private readonly onEnd: () => void) {
    this.silence = setTimeout(onEnd, longestSilenceMs).unref();
  }

  send(frame: string | Buffer): void {
    this.waiting.push(writeRecord(++this.lastSerialOut, frame));
  }

  drop(): void {
    clearTimeout(this.silence);
    this.onEnd();
  }

  exchange(body: Buffer, response: ServerResponse): void {
    this.silence.refresh();
    for (const { serial, text } of readRecords(body)) this.early.set(serial, text);
    for (let text = this.takeNext(); text !== undefined; text = this.takeNext()) this.onMessage(text);

    response.writeHead(200, { 'Content-Type': 'application/octet-stream' });
    response.end(Buffer.concat(this.waiting.splice(0)));
  }

  private takeNext(): string | undefined {
    const text = this.early.get(this.nextSerialIn);
    if (text !== undefined) this.early.delete(this.nextSerialIn++);
    return text;
  }
}
