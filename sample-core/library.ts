import { constants } from 'node:fs';
import { copyFile, mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Disturbances } from './control-client';
import { DocumentFile } from './document-file';
import { DocumentSession } from './document-session';
import { decodeOrKeep } from './protocol/request';

const samplesFolder = fileURLToPath(new URL('documents/', import.meta.url));

const previewLength = 300;

export interface ListedDocument {
  name: string;
  /** The beginning of its text, without a title. */
  preview: string;
}

/** The documents of one folder, and those of them that are open. */
export class Library {
  private readonly sessions = new Map<string, Promise<DocumentSession>>();

  constructor(
    private readonly folder: string,
    private readonly disturbances: Disturbances,
  ) {}

  /** Puts the samples into the folder, as far as they are missing there. */
  async addSamples(): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    const present = new Set(await readdir(this.folder));
    for (const name of await readdir(samplesFolder)) {
      if (present.has(name)) continue;
      await copyFile(join(samplesFolder, name), join(this.folder, name), constants.COPYFILE_EXCL);
    }
  }

  async list(): Promise<ListedDocument[]> {
    const names = (await readdir(this.folder)).filter(isDocumentName).sort((a, b) => a.localeCompare(b));
    return Promise.all(
      names.map(async (name) => {
        const text = await readFile(join(this.folder, name), 'utf8').catch(() => '');
        // Most texts begin with their title, which the name tells already.
        const body = text.startsWith(`${titleOf(name)}\n`) ? text.slice(titleOf(name).length) : text;
        return { name, preview: body.trim().slice(0, previewLength) };
      }),
    );
  }

  /** The open document, or the one that is opened by this. Fails when there is none of that name. */
  async open(name: string): Promise<DocumentSession> {
    if (!isDocumentName(name)) throw new Error(`There is no document "${name}".`);
    let session = this.sessions.get(name);
    if (!session) {
      session = this.load(name);
      this.sessions.set(name, session);
      session.catch(() => this.sessions.delete(name));
    }
    const opened = await session;
    if (opened.presentViews.length === 0 && !opened.isModified && (await opened.file.wasChangedByOthers()))
      await opened.reload();
    return opened;
  }

  /** The document at an address, if it is open. */
  async openedAt(address: string): Promise<DocumentSession | undefined> {
    return this.sessions.get(documentNameOf(address));
  }

  async saveAll(): Promise<void> {
    for (const session of await Promise.allSettled(this.sessions.values())) {
      if (session.status === 'fulfilled') await session.value.saveQuietly();
    }
  }

  private async load(name: string): Promise<DocumentSession> {
    const file = new DocumentFile(join(this.folder, name));
    return new DocumentSession(file, await file.read(), this.disturbances);
  }
}

export function titleOf(documentName: string): string {
  return documentName.replace(/\.txt$/i, '');
}

/** The last piece of an address such as "http://127.0.0.1:9980/documents/Welcome.txt" or "/Welcome.txt". */
export function documentNameOf(address: string): string {
  const name = address.split('?')[0]?.split('/').at(-1) ?? '';
  return address.includes('://') ? decodeOrKeep(name) : name;
}

/** Only a plain file of the folder itself is a document: no path, no hidden file. */
function isDocumentName(name: string): boolean {
  return /^[^./\\\0][^/\\\0]*\.txt$/i.test(name);
}
