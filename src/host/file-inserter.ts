import { remindOfOutage } from '../channel/notices';
import type { Turns } from '../channel/turns';
import { Handler } from '../map/handler';

declare module '../map/map' {
  interface DocumentMap {
    fileInserter: FileInserter;
  }
}

/** A file that the server fetches by itself from where the host page has it. */
export interface RemoteFile {
  filename: string;
  url: string;
}

export type InsertedFile = File | RemoteFile;

/** What becomes of a file, as the core calls it. */
type FileUse = 'graphic' | 'selectbackground';

/** A broken network ends an upload at once, and the connection only a moment later. */
const outageShowsMs = 1000;
/** Without an id, there is nothing to wait for, and others wait for us. */
const longestIdMs = 10_000;
/** The same for an upload that stands still. Slow ones go on, and the server may have to fetch the file first. */
const longestSilenceMs = 60_000;

/**
 * Puts pictures into the document, or behind it, one after the other. The core takes a file only once it lies on the server,
 * under an id that the core gives out for one upload. What the user does meanwhile comes after that.
 */
export class FileInserter extends Handler {
  /** Asked for, and not used yet. */
  private childId: string | undefined;
  private onId = (): void => {};

  protected override addHooks(signal: AbortSignal): void {
    const { map } = this;
    map.on('insertfile', ({ file }) => this.insertFile(file, 'graphic'), signal);
    map.on('selectbackground', ({ file }) => this.insertFile(file, 'selectbackground'), signal);
    map.on('inserturl', ({ url }) => this.insertUrl(url), signal);
    map.on('childid', ({ id }) => this.takeId(id), signal);
    map.on('docloaded', ({ status }) => status || (this.childId = undefined), signal);
  }

  private insertFile(file: InsertedFile, use: FileUse): void {
    const objection = objectionTo(file);
    if (objection) this.tellFailure(objection);
    else
      void this.takeTurn(async (signal) => {
        const childId = await this.untilIdIsHere();
        return ThisIsAMobileApp ? readForNativePart(file, use) : this.upload(file, use, childId, signal);
      });
  }

  private insertUrl(url: string): void {
    void this.takeTurn(async () => {
      await this.untilIdIsHere();
      return () => app.socket?.sendMessage(`insertfile name=${encodeURIComponent(url)} type=graphicurl`);
    });
  }

  private async takeTurn(prepare: Parameters<Turns['take']>[0]): Promise<void> {
    const { map } = this;
    if (map.isAway) remindOfOutage(map);
    const isInserted = !map.isAway && (await app.socket?.turns.take(prepare));
    // Nobody needs to read that a picture did not get into a document that was closed.
    if (!isInserted && this.enabled()) map.uiManager.showSnackbar(_('The image was not inserted.'));
  }

  private async untilIdIsHere(): Promise<string> {
    if (this.childId === undefined)
      await new Promise<void>((resolve, reject) => {
        this.onId = resolve;
        setTimeout(() => reject(new Error('The core gives no id for an upload.')), longestIdMs);
        app.socket?.sendMessage('getchildid');
      });
    return this.childId!;
  }

  private takeId(id: string | undefined): void {
    if (!id) return;
    this.childId = id;
    this.onId();
  }

  private async upload(
    file: InsertedFile,
    use: FileUse,
    childId: string,
    signal: AbortSignal,
  ): Promise<(() => void) | undefined> {
    const { map } = this;
    // The server refuses a second upload under the same id.
    this.childId = undefined;
    // The server knows the file by this name until it is inserted.
    const key = Date.now();
    map.showBusy(_('Uploading...'));
    const status = await post(this.uploadAddress, formFor(key, childId, file), signal);
    map.hideBusy();
    if (status === 200) return () => app.socket?.sendMessage(`insertfile name=${key} type=${use}`);
    if (status === 0) await new Promise((resolve) => setTimeout(resolve, outageShowsMs));
    signal.throwIfAborted();
    this.tellFailure(describeFailure(status));
    return undefined;
  }

  private get uploadAddress(): string {
    const { options } = this.map;
    const url = makeHttpUrlWopiSrc(`/${options.urlPrefix}/`, options.doc, '/insertfile');
    return globalThis.processMivoUrl?.({ url, type: 'insertfile' }) ?? url;
  }

  private tellFailure(msg: string): void {
    // With the command, everybody knows that the document itself is well.
    this.map.fire('error', { msg, cmd: 'insertfile' });
  }
}

function isRemote(file: InsertedFile): file is RemoteFile {
  return 'url' in file && Boolean(file.url && file.filename);
}

/** Why a file can't be sent, in words for the user. */
function objectionTo(file: InsertedFile): string | undefined {
  if (isRemote(file)) return undefined;
  const { name, size, type } = file;
  const text =
    size === 0
      ? _('The file of type: %0 cannot be uploaded to server since the file is empty')
      : name
        ? undefined
        : _('The file of type: %0 cannot be uploaded to server since the file has no name');
  return text?.replace('%0', () => type);
}

function formFor(key: number, childId: string, file: InsertedFile): FormData {
  const form = new FormData();
  form.set('name', String(key));
  form.set('childid', childId);
  if (isRemote(file)) {
    form.set('url', file.url);
    form.set('filename', file.filename);
  } else form.set('file', file);
  return form;
}

/** Gives the status of the answer, or 0 when there was none. Only `XMLHttpRequest` tells whether an upload still moves. */
function post(url: string, body: FormData, signal: AbortSignal): Promise<number> {
  return new Promise((resolve) => {
    const request = new XMLHttpRequest();
    const giveUp = (): void => request.abort();
    let silence: ReturnType<typeof setTimeout> | undefined;
    const waitOn = (): void => {
      clearTimeout(silence);
      silence = setTimeout(giveUp, longestSilenceMs);
    };
    request.upload.addEventListener('progress', waitOn);
    request.addEventListener('loadend', () => {
      clearTimeout(silence);
      resolve(request.status);
    });
    signal.addEventListener('abort', giveUp);
    request.open('POST', url);
    request.send(body);
    waitOn();
  });
}

function describeFailure(status: number): string {
  const { notfound, toolarge } = errorMessages.uploadfile;
  if (status === 404) return notfound;
  if (status === 413) return toolarge;
  return _('Uploading file to server failed with status: %0').replace('%0', String(status));
}

/** In the phone app, the bytes travel in the message itself. Gives what sends them, if they can be read. */
async function readForNativePart(file: InsertedFile, use: FileUse): Promise<(() => void) | undefined> {
  if (isRemote(file)) {
    app.console.warn(`The phone app can't fetch ${file.filename} by its address.`);
    return undefined;
  }
  const reader = new FileReader();
  reader.addEventListener('progress', ({ loaded, total }) =>
    postMobileDebug(`FileReader progress: ${Math.round((loaded / total) * 100)}%`),
  );
  const end = new Promise((resolve) => reader.addEventListener('loadend', resolve));
  reader.readAsDataURL(file);
  await end;
  if (reader.error) {
    postMobileError(`Error when reading file: ${String(reader.error)}`);
    return undefined;
  }
  const [, data = ''] = String(reader.result).split(',');
  return () => postMobileMessage(`insertfile name=${file.name} type=${use} data=${data}`);
}
