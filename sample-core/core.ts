import { randomBytes } from 'node:crypto';
import type { Client } from './client';
import {
  type Disturbances,
  noDisturbances,
  type ReceivedMessage,
  type ServerIdentity,
} from './control-client';
import { Library } from './library';
import type { SampleCoreOptions } from './main';
import { isSamePage } from './same-page';

/** What all connections share. */
export class Core {
  readonly clients = new Set<Client>();
  readonly library: Library;
  readonly received: ReceivedMessage[] = [];
  readonly disturbances: Disturbances = { ...noDisturbances };
  readonly identity: ServerIdentity = {
    Id: randomBytes(4).toString('hex'),
    Version: '1.0',
    Hash: '',
    Protocol: '0.1',
  };
  private readonly loads: { document: string; pageStartMs: number }[] = [];

  constructor(readonly options: SampleCoreOptions) {
    this.library = new Library(options, this.disturbances);
  }

  /** Only tests ask for it, and it would hold all that people type. */
  record(message: ReceivedMessage): void {
    if (this.options.isControlled) this.received.push(message);
  }

  /** Parts from all pages, and from nothing that is not saved. */
  async close(): Promise<void> {
    await Promise.all(
      [...this.clients].map(async (client) => {
        client.connection.drop();
        client.leave();
        await client.finish();
      }),
    );
    await this.library.closeAll();
  }

  /** Notes that a page loads a document, and tells how often it did before. */
  countLoad(document: string, pageStartMs: number): number {
    const isSame = (load: { document: string; pageStartMs: number }): boolean =>
      load.document === document && isSamePage(load.pageStartMs, pageStartMs);
    const earlier = this.loads.filter(isSame).length;
    this.loads.push({ document, pageStartMs });
    if (this.loads.length > 1000) this.loads.shift();
    return earlier;
  }
}
