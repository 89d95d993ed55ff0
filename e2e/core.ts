import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { ControlClient } from '../sample-core/control-client';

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

const intervals = [20];
