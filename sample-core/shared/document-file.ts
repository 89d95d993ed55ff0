import { randomUUID } from 'node:crypto';
import { link, open, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';

/** Someone else wrote the file since we read it. */
export class FileConflict extends Error {}

/** A UTF-8 text file. Its line ends and its byte order mark survive a save. */
export class DocumentFile {
  modifiedAt = new Date(0);
  private lineEnd = '\n';

  constructor(private path: string) {}

  get name(): string {
    return basename(this.path);
  }

  /** Fails for a file that is not UTF-8: saving it would destroy it. */
  async read(): Promise<string> {
    this.modifiedAt = (await stat(this.path)).mtime;
    const text = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(await readFile(this.path));
    this.lineEnd = text.includes('\r\n') ? '\r\n' : '\n';
    return text.replaceAll('\r\n', '\n');
  }

  /** Whoever reads the file meanwhile, or after a power cut, finds all of the old text or all of the new. */
  async write(text: string, overwritesOthers: boolean): Promise<void> {
    if (!overwritesOthers && (await this.wasChangedByOthers())) throw new FileConflict(this.name);
    const temporary = join(dirname(this.path), `.${randomUUID()}.tmp`);
    try {
      const file = await open(temporary, 'wx');
      try {
        await file.writeFile(this.withLineEnds(text));
        await file.sync();
      } finally {
        await file.close();
      }
      await rename(temporary, this.path);
    } catch (error) {
      await rm(temporary, { force: true });
      throw error;
    }
    this.modifiedAt = (await stat(this.path)).mtime;
  }

  /** Writes a new file of the same format into the same folder, and gives its name. */
  async writeBeside(stem: string, text: string): Promise<string> {
    return basename(
      await this.createBeside(stem, (path) => writeFile(path, this.withLineEnds(text), { flag: 'wx' })),
    );
  }

  /** Keeps its extension. */
  async rename(stem: string): Promise<void> {
    this.path = await this.createBeside(stem, async (path) => {
      if (path === this.path) return;
      // Unlike a plain rename, this never takes the place of a file.
      await link(this.path, path);
      await rm(this.path);
    });
  }

  /** Gives the path of the new file, which has a number when another one has that name. */
  private async createBeside(stem: string, create: (path: string) => Promise<void>): Promise<string> {
    for (let number = 1; ; number += 1) {
      const path = join(dirname(this.path), `${stem}${number > 1 ? ` ${number}` : ''}${extname(this.path)}`);
      try {
        await create(path);
        return path;
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      }
    }
  }

  private withLineEnds(text: string): string {
    return text.replaceAll('\n', this.lineEnd);
  }

  async wasChangedByOthers(): Promise<boolean> {
    const now = await stat(this.path).catch(() => undefined);
    return now !== undefined && now.mtime.getTime() !== this.modifiedAt.getTime();
  }
}
