import { Handler } from '../map/handler';

declare module '../map/map' {
  interface Map {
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

/**
 * Puts pictures into the document, or behind it. The core takes a file only once it lies on the server, under an id
 * that the core gives out for one upload, and for which the files wait. With the connection, all of that is lost: later,
 * they would come to another place.
 */
export class FileInserter extends Handler {
  childId: string | undefined;
  /** By their keys, under which they are uploaded, in the order in which they were chosen. */
  private readonly waiting = {
    graphic: new Map<string, InsertedFile>(),
    selectbackground: new Map<string, InsertedFile>(),
  };
  private readonly waitingAddresses = new Map<string, string>();
  /** Those under way. */
  private readonly uploads = new Set<AbortController>();
  private lastKey = 0;

  protected override addHooks(signal: AbortSignal): void {
    const map = this.map;
    map.on('insertfile', ({ file }) => this.onInsertFile(file), signal);
    map.on('inserturl', ({ url }) => this.onInsertURL(url), signal);
    map.on('selectbackground', ({ file }) => this.onSelectBackground(file), signal);
    map.on('childid', ({ id }) => this.onChildId(id), signal);
    map.on('docloaded', ({ status }) => status || this.onDocumentGone(), signal);
    // Nobody needs to read that a picture did not get into a document that was closed.
    signal.addEventListener('abort', () => this.onDocumentGone());
  }

  onInsertFile(file: InsertedFile): void {
    this.take('graphic', file);
  }

  onSelectBackground(file: InsertedFile): void {
    this.take('selectbackground', file);
  }

  onInsertURL(url: string): void {
    if (this.childId !== undefined) {
      this.sendURL(url);
      return;
    }
    this.waitingAddresses.set(this.createKey(), url);
    this.askForId();
  }

  onChildId(id: string | undefined): void {
    if (!id) return;
    this.childId = id;
    const { graphic, selectbackground } = this.waiting;
    this.sendAll(graphic, (key, file) => this.sendFile(key, file, 'graphic', id));
    this.sendAll(this.waitingAddresses, (_key, url) => this.sendURL(url));
    this.sendAll(selectbackground, (key, file) => this.sendFile(key, file, 'selectbackground', id));
  }

  getWopiUrl(): string {
    const { options } = this.map;
    const url = makeHttpUrlWopiSrc(`/${options.urlPrefix}/`, options.doc, '/insertfile');
    return globalThis.processMivoUrl?.({ url, type: 'insertfile' }) ?? url;
  }

  sendFile(key: string, file: InsertedFile, use: FileUse, childId: string): void {
    const objection = objectionTo(file);
    if (objection) this.tellFailure(objection);
    else if (ThisIsAMobileApp) sendToNativePart(file, use);
    else {
      // The server refuses a second upload under the same id, and any after it has been restarted.
      this.childId = undefined;
      void this.upload(key, file, use, childId);
    }
  }

  sendURL(url: string): void {
    app.socket?.sendMessage(`insertfile name=${encodeURIComponent(url)} type=graphicurl`);
  }

  private take(use: FileUse, file: InsertedFile): void {
    const key = this.createKey();
    if (this.childId !== undefined) {
      this.sendFile(key, file, use, this.childId);
      return;
    }
    this.waiting[use].set(key, file);
    this.askForId();
  }

  /** The time in milliseconds. Files that are chosen together get one each. */
  private createKey(): string {
    this.lastKey = Math.max(Date.now(), this.lastKey + 1);
    return String(this.lastKey);
  }

  private askForId(): void {
    app.socket?.sendMessage('getchildid');
  }

  private sendAll<Item>(queue: Map<string, Item>, send: (key: string, item: Item) => void): void {
    const items = [...queue];
    queue.clear();
    for (const [key, item] of items) send(key, item);
  }

  private async upload(key: string, file: InsertedFile, use: FileUse, childId: string): Promise<void> {
    const { map, uploads } = this;
    const upload = new AbortController();
    const { signal } = upload;
    uploads.add(upload);
    map.showBusy(_('Uploading...'));
    const status = await post(this.getWopiUrl(), formFor(key, childId, file), signal);
    if (signal.aborted) return;
    map.hideBusy();
    if (status === 0) await new Promise((resolve) => setTimeout(resolve, outageShowsMs));
    if (signal.aborted) return;
    uploads.delete(upload);
    if (status === 200) app.socket?.sendMessage(`insertfile name=${key} type=${use}`);
    else this.tellFailure(describeFailure(status));
  }

  private tellFailure(msg: string): void {
    // With the command, everybody knows that the document itself is well.
    this.map.fire('error', { msg, cmd: 'insertfile' });
  }

  private onDocumentGone(): void {
    const { graphic, selectbackground } = this.waiting;
    this.childId = undefined;
    for (const files of [graphic, selectbackground, this.waitingAddresses]) files.clear();
    if (this.uploads.size === 0) return;
    for (const upload of this.uploads) upload.abort();
    this.uploads.clear();
    this.map.hideBusy();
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

function formFor(key: string, childId: string, file: InsertedFile): FormData {
  const form = new FormData();
  form.set('name', key);
  form.set('childid', childId);
  if (isRemote(file)) {
    form.set('url', file.url);
    form.set('filename', file.filename);
  } else form.set('file', file);
  return form;
}

/** Gives the status of the answer, or 0 when there was none. */
async function post(url: string, body: FormData, signal: AbortSignal): Promise<number> {
  try {
    const { status } = await fetch(url, { method: 'POST', body, signal });
    return status;
  } catch (error) {
    app.console.warn('The upload has failed:', error);
    return 0;
  }
}

function describeFailure(status: number): string {
  const { notfound, toolarge } = errorMessages.uploadfile;
  if (status === 404) return notfound;
  if (status === 413) return toolarge;
  return _('Uploading file to server failed with status: %0').replace('%0', String(status));
}

/** In the phone app, the bytes travel in the message itself. */
function sendToNativePart(file: InsertedFile, use: FileUse): void {
  if (isRemote(file)) {
    app.console.warn(`The phone app can't fetch ${file.filename} by its address.`);
    return;
  }
  const { name } = file;
  const reader = new FileReader();
  reader.addEventListener('load', () => {
    const [, data = ''] = String(reader.result).split(',');
    postMobileMessage(`insertfile name=${name} type=${use} data=${data}`);
  });
  reader.addEventListener('progress', ({ loaded, total }) =>
    postMobileDebug(`FileReader progress: ${Math.round((loaded / total) * 100)}%`),
  );
  reader.addEventListener('error', () => postMobileError(`Error when reading file: ${String(reader.error)}`));
  reader.readAsDataURL(file);
}
