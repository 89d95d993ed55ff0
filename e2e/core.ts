import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { ControlClient } from '../sample-core/control-client';
import { startSampleCore, type SampleCoreOptions } from '../sample-core/main';

/** The other side of a test's story: what the core heard, what it does to the page, and its files. */
export class Core extends ControlClient {
  constructor(
    address: string,
    private readonly documentsFolder: string,
  ) {
    super(address);
  }

  /** Waits until so many messages that fit have come. */
  async receives(pattern: RegExp, count = 1): Promise<void> {
    await expect(async () => {
      const texts = (await this.received()).map(({ text }) => text);
      const fitting = texts.filter((text) => pattern.test(text));
      expect(fitting.length, `${pattern} among\n${texts.join('\n')}`).toBeGreaterThanOrEqual(count);
    }).toPass({ intervals });
  }

  async writeFile(name: string, text: string): Promise<void> {
    await writeFile(join(this.documentsFolder, name), text);
  }

  readFile(name: string): Promise<string> {
    return readFile(join(this.documentsFolder, name), 'utf8');
  }

  /** Waits until the text is on the disk: that text and no other. */
  async hasSaved(name: string, text: string): Promise<void> {
    await expect.poll(() => this.readFile(name), { intervals }).toBe(text);
  }
}

/** With an empty folder for its documents, for as long as `use` takes. */
export async function withCore(
  use: (core: Core) => Promise<void>,
  options: Partial<SampleCoreOptions> = {},
): Promise<void> {
  const documentsFolder = await mkdtemp(join(tmpdir(), 'documents-'));
  const server = await startSampleCore({
    port: 0,
    documentsFolder,
    hasSamples: true,
    isControlled: true,
    pageVariables: { uiDefaults: withoutSidebar },
    ...options,
  });
  try {
    await use(new Core(server.address, documentsFolder));
  } finally {
    await server.close();
    await rm(documentsFolder, { recursive: true });
  }
}

/** It would make the view smaller. Tests that want it ask for it. */
const withoutSidebar = {
  text: { PropertyDeck: false },
  presentation: { PropertyDeck: false },
  spreadsheet: { PropertyDeck: false },
};

const intervals = [20];
