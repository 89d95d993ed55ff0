import { constants } from 'node:fs';
import { access, copyFile, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Disturbances } from './control-client';
import { kindOf, titleOf } from './document-kinds';
import type { SampleCoreOptions } from './main';
import { decodeOrKeep } from './protocol/request';
import { DocumentFile } from './shared/document-file';
import type { DocumentSession } from './shared/document-session';
import { writeNumbers } from './sheets/large-sheet';
import { writeTalk } from './slides/long-talk';
import { writeLog } from './text/long-text';

const samplesFolder = fileURLToPath(new URL('documents/', import.meta.url));

const previewLength = 300;

interface LargeDocument {
  /** With its size in it. */
  name: RegExp;
  offered: string;
  description: string;
  write(size: number): string;
}

/** Documents of any size, which are written when someone opens them by such a name. */
const largeDocuments: LargeDocument[] = [
  {
    name: /^(\d{1,4}) pages\.txt$/,
    offered: '500 pages.txt',
    description: 'A long text, written when you open it for the first time.',
    write: writeLog,
  },
  {
    name: /^(\d{1,6}) rows\.sheet$/,
    offered: '50000 rows.sheet',
    description: 'As large as a spreadsheet can be, written when you open it for the first time.',
    write: writeNumbers,
  },
  {
    name: /^(\d{1,4}) slides\.slides$/,
    offered: '500 slides.slides',
    description: 'A long talk, written when you open it for the first time.',
    write: writeTalk,
  },
];

export interface ListedDocument {
  name: string;
  preview: string;
}

/** The documents of one folder, and those of them that are open. */
export class Library {
  private readonly sessions = new Map<string, Promise<DocumentSession>>();
  /** What documents are called now, by their names before. */
  private readonly newNames = new Map<string, string>();
  private readonly folder: string;
  private readonly largeDocuments: LargeDocument[];

  constructor(
    { documentsFolder, hasSamples }: SampleCoreOptions,
    private readonly disturbances: Disturbances,
  ) {
    this.folder = documentsFolder;
    this.largeDocuments = hasSamples ? largeDocuments : [];
  }

  async addSamples(): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    const present = new Set(await readdir(this.folder));
    for (const name of await readdir(samplesFolder)) {
      if (present.has(name)) continue;
      await copyFile(join(samplesFolder, name), join(this.folder, name), constants.COPYFILE_EXCL);
    }
  }

  async list(): Promise<ListedDocument[]> {
    const names = new Set([
      ...(await readdir(this.folder)).filter(isDocumentName),
      ...this.largeDocuments.map(({ offered }) => offered),
    ]);
    const sorted = [...names].sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
    return Promise.all(sorted.map(async (name) => ({ name, preview: await this.describe(name) })));
  }

  /** The open document, or the one that is opened by this. Fails when there is none of that name. */
  async open(wantedName: string): Promise<DocumentSession> {
    const name = await this.currentNameOf(wantedName);
    if (!isDocumentName(name)) throw new Error(`There is no document "${name}".`);
    let session = this.sessions.get(name);
    if (!session) {
      session = this.load(name);
      this.sessions.set(name, session);
      session.catch(() => this.sessions.delete(name));
    }
    const opened = await session;
    if (opened.presentViews.length === 0 && !opened.isModified && (await opened.file.wasChangedByOthers())) {
      try {
        await opened.reload();
      } catch (error) {
        // The file is damaged now, and what we still have is not what is on the disk.
        this.sessions.delete(name);
        throw error;
      }
    }
    return opened;
  }

  /** The document at an address, if it is open. */
  async openedAt(address: string): Promise<DocumentSession | undefined> {
    return this.sessions.get(documentNameOf(address));
  }

  /** The name comes without its extension. */
  async rename(session: DocumentSession, stem: string): Promise<void> {
    const before = session.file.name;
    if (!isDocumentName(stem + extname(before))) throw new Error(`"${stem}" is no name.`);
    await session.rename(stem);
    const { name } = session.file;
    if (name === before) return;
    this.sessions.delete(before);
    this.sessions.set(name, Promise.resolve(session));
    this.newNames.set(before, name);
    this.newNames.delete(name);
  }

  /** Whoever reloads a page that was opened before a rename still finds the document. */
  private async currentNameOf(name: string): Promise<string> {
    const newName = this.newNames.get(name);
    return newName === undefined || (await this.has(name)) ? name : this.currentNameOf(newName);
  }

  /** Saves them. Whoever comes next has them read anew, except for what could not be saved. */
  async closeAll(): Promise<void> {
    for (const session of await Promise.allSettled(this.sessions.values())) {
      if (session.status === 'rejected') continue;
      await session.value.saveQuietly();
      if (!session.value.isModified) this.sessions.delete(session.value.file.name);
    }
  }

  private async load(name: string): Promise<DocumentSession> {
    await this.writeLargeDocument(name);
    const file = new DocumentFile(join(this.folder, name));
    return kindOf(name)!.open(file, await file.read(), this.disturbances);
  }

  private async writeLargeDocument(name: string): Promise<void> {
    const kind = this.largeDocuments.find((large) => large.name.test(name));
    if (!kind || (await this.has(name))) return;
    await writeFile(join(this.folder, name), kind.write(Number.parseInt(name, 10)), { flag: 'wx' });
  }

  private async describe(name: string): Promise<string> {
    const offered = this.largeDocuments.find((large) => large.offered === name);
    // Nobody waits for the list until all of it is read.
    if (offered) return offered.description;
    try {
      const content = await readFile(join(this.folder, name), 'utf8');
      return kindOf(name)!.describe(content, titleOf(name)).slice(0, previewLength);
    } catch {
      // Whoever opens it learns that it is damaged.
      return '';
    }
  }

  private async has(name: string): Promise<boolean> {
    return access(join(this.folder, name)).then(
      () => true,
      () => false,
    );
  }
}

/** The last piece of an address such as "http://127.0.0.1:9980/documents/Welcome.txt" or "/Welcome.txt". */
export function documentNameOf(address: string): string {
  // Pages pass a mere path on as it stands in their own address.
  const path = address.includes('://') ? address : decodeOrKeep(address);
  return decodeOrKeep(path.split('?')[0]?.split('/').at(-1) ?? '');
}

/** Only a plain file of the folder itself is a document: no path, no hidden file. */
function isDocumentName(name: string): boolean {
  return /^[^./\\\0][^/\\\0]*$/.test(name) && kindOf(name) !== undefined;
}
