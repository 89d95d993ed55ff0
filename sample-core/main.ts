import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { PageVariables } from '../page/fill-page';
import { Core } from './core';
import { createRoutes } from './server/routes';
import { acceptSockets } from './server/sockets';

export interface SampleCoreOptions {
  /** 0 picks a free one. */
  port: number;
  /** The folder whose documents are served and saved. */
  documentsFolder: string;
  /** Puts the samples into that folder, as far as they are missing there, and offers long documents. */
  hasSamples?: boolean;
  /** Opens the control road for tests. */
  isControlled?: boolean;
  /** When set, pages get it, and connections must carry it. */
  accessToken?: string;
  /** Page variables that differ from the usual ones. */
  pageVariables?: Partial<PageVariables>;
}

export interface SampleCore {
  /** Of the start page, such as "http://127.0.0.1:9980/". */
  address: string;
  /** Ends all connections. What is not saved yet is saved first. */
  close(): Promise<void>;
}

export async function startSampleCore(options: SampleCoreOptions): Promise<SampleCore> {
  const core = new Core(options);
  if (options.hasSamples) await core.library.addSamples();

  // A connection at rest is the other side's to close: its next request may be under way already.
  const server = createServer({ keepAliveTimeout: 0 }, createRoutes(core));
  acceptSockets(server, core);
  server.listen(options.port, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    async close() {
      const closed = once(server, 'close');
      server.close();
      await core.close();
      server.closeAllConnections();
      await closed;
    },
  };
}
