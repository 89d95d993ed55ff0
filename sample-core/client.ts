import { type } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import type { Connection } from './connection';
import type { Core } from './core';
import { documentNameOf } from './library';
import type { DocumentAddress } from './protocol/document-address';
import { Request } from './protocol/request';
import { isSamePage } from './same-page';
import { SlowConnection } from './server/slow-connection';
import type { DocumentSession } from './shared/document-session';
import { hostPropertiesOf } from './shared/host-properties';
import { readLanguage } from './shared/dialogs/translation';
import { addressBeside } from './shared/save-as';
import type { Permission, View } from './shared/view';
import { admit, troubles } from './troubles';

const longestTurnMs = 1000;

/** One connection from a page, from the handshake to its end. */
export class Client {
  readonly connection: SlowConnection;
  /** Known once the document is open. */
  view: View | undefined;
  private session: DocumentSession | undefined;
  private pageStartMs = 0;
  private hasLeft = false;
  private onGone: () => void = () => {};
  /** Resolves when all that the page did over this connection is done and its view is free. */
  readonly gone = new Promise<void>((resolve) => (this.onGone = resolve));
  /** Opening a document takes time, and what the page sends meanwhile waits for it. */
  private work: Promise<void> = Promise.resolve();

  constructor(
    connection: Connection,
    private readonly address: DocumentAddress,
    private readonly core: Core,
  ) {
    this.connection = new SlowConnection(connection, core.disturbances);
    core.clients.add(this);
  }

  get documentName(): string {
    return this.session?.file.name ?? documentNameOf(this.address.document);
  }

  receive(message: string | Buffer): void {
    const text = typeof message === 'string' ? message : firstLine(message);
    this.core.record({
      text,
      receivedAtMs: Date.now(),
      document: this.documentName,
      viewId: this.view?.id ?? -1,
    });
    const attachment =
      typeof message === 'string' ? Buffer.alloc(0) : message.subarray(Buffer.byteLength(text) + 1);
    this.work = this.work
      .then(() => this.handle(new Request(text), attachment))
      .catch((error: unknown) => console.error('A message from the page could not be handled:', error));
  }

  leave(): void {
    if (this.hasLeft) return;
    this.hasLeft = true;
    this.work = this.work.then(async () => {
      this.core.clients.delete(this);
      if (this.view) await this.session?.leave(this.view);
      this.onGone();
    });
  }

  /** Resolves when all that the page sent is done, and after `leave` when its work is saved. */
  async finish(): Promise<void> {
    await this.work;
  }

  private async handle(request: Request, attachment: Buffer): Promise<void> {
    this.connection.note(request.text);
    if (this.session && request.name === 'renamefile') {
      await this.rename(this.session, request.decodedTextOf('filename'));
    } else if (this.session && this.view) {
      await this.session.answer(this.view, request, attachment);
    } else if (request.name === 'mivoclient') {
      const [, wallClockMs = 0, pageClockMs = 0] = request.rest.split(' ').map(Number);
      this.pageStartMs = wallClockMs - pageClockMs;
      this.connection.send(`mivoserver ${JSON.stringify(this.core.identity)}`);
    } else if (request.name === 'load') {
      await this.load(request);
    }
  }

  private async load(request: Request): Promise<void> {
    const { connection, core, documentName } = this;
    if (core.options.accessToken && this.address.accessToken !== core.options.accessToken) {
      connection.send('error: cmd=internal kind=unauthorized');
      return;
    }
    const earlierLoads = core.countLoad(documentName, this.pageStartMs);
    const admission = admit(documentName, request.decodedTextOf('password'), earlierLoads);
    if (admission.error !== undefined) {
      this.refuse(admission.error);
      return;
    }
    connection.send(`qokitversion ${JSON.stringify(version)}`);
    connection.send(`osinfo ${type()}`);
    connection.send('statusindicator: connect');
    try {
      await this.takeTurn();
      const session = await core.library.open(documentName);
      if (!this.hasLeft) this.show(session, admission.permission, request);
    } catch (error) {
      console.error(`"${documentName}" could not be opened: ${String(error)}`);
      this.refuse('error: cmd=load kind=faileddocloading');
    }
  }

  private refuse(error: string): void {
    // The error is for the user, and this for a page around the editor.
    if (/ kind=(faileddocloading|loadfailed)$/.test(error)) this.connection.send('loadstorage: failed');
    this.connection.send(error);
  }

  /**
   * A page can be back before we know that its last connection is gone, and finds its place when that has left it. What it had said
   * there must not arrive later, since it has said it again.
   */
  private async takeTurn(): Promise<void> {
    const isLast = (other: Client): boolean =>
      other !== this &&
      other.view !== undefined &&
      other.documentName === this.documentName &&
      isSamePage(other.pageStartMs, this.pageStartMs);
    const last = [...this.core.clients].filter(isLast);
    // Some networks take minutes to tell.
    for (const { connection } of last) connection.doubt?.();
    // It may be another page after all, opened at the same moment.
    const gone = Promise.all(last.map(({ gone }) => gone));
    await Promise.race([gone, wait(longestTurnMs, undefined, { ref: false })]);
  }

  private show(session: DocumentSession, permission: Permission, load: Request): void {
    const view = session.join(this.connection, this.pageStartMs, load.numberOf('part'));
    this.session = session;
    this.view = view;
    view.permission = narrower(permission, this.address.permission);
    view.isAdministrator = troubles.get(this.documentName)?.isOutdated ?? false;
    view.language = readLanguage(load.decodedTextOf('lang'));
    const device = load.textOf('deviceFormFactor');
    view.isPhone = device === 'mobile';
    view.isTouched = view.isPhone || device === 'tablet';
    this.setAddress(view, load.decodedTextOf('url'));
    const isReadOnly = view.permission === 'readonly';
    view.send('statusindicator: ready');
    view.send(`perm: ${view.permission}`);
    view.send(`filemode:${JSON.stringify({ readOnly: isReadOnly, editComment: false })}`);
    view.send(`wopi: ${JSON.stringify(hostPropertiesOf(session, view))}`);
    const restrictions = {
      IsRestrictedUser: session.absentItems.length > 0,
      RestrictedCommandList: session.absentItems,
    };
    view.send(`restrictedCommands: ${JSON.stringify(restrictions)}`);
    view.send('statusindicatorstart: Loading');
    view.send('statusindicatorsetvalue: 50');
    view.send('statusindicatorfinish:');
    view.send(`clipboardkey: ${view.clipboardKeys[0]}`);
    view.send(session.modificationTime);
    session.tellStatus(view, 'status');
    view.send(`cursorvisible: ${session.beginsWithCaret}`);
    session.update();
  }

  /** All who have the document open go along. */
  private async rename(session: DocumentSession, name: string): Promise<void> {
    if (this.view?.permission !== 'edit') return;
    try {
      await this.core.library.rename(session, name);
    } catch (error) {
      console.error(`"${session.file.name}" could not be renamed: ${String(error)}`);
      this.connection.send('error: cmd=storage kind=renamefailed');
      return;
    }
    for (const client of this.core.clients) if (client.session === session) client.tellNewName();
  }

  tellNewName(): void {
    const { session, view } = this;
    if (!session || !view) return;
    const { name } = session.file;
    this.setAddress(view, addressBeside(view.documentAddress, name));
    view.send(`renamefile: url=${view.documentAddress} filename=${encodeURIComponent(name)}`);
    view.send(`wopi: ${JSON.stringify(hostPropertiesOf(session, view))}`);
  }

  private setAddress(view: View, documentUrl: string): void {
    view.documentAddress = documentUrl;
    // To the letter as pages write it, since they compare it with their own.
    const server = URL.canParse(documentUrl) ? new URL(documentUrl).origin : '';
    view.clipboardAddress =
      `${server}/mivo/clipboard?WOPISrc=${encodeURIComponent(documentUrl)}` +
      `&ServerId=${this.core.identity.Id}&ViewId=${view.id}&Tag=${view.clipboardKeys[0]}`;
  }
}

const version = {
  ProductName: 'Sample core',
  ProductVersion: '1.0',
  ProductExtension: '',
  BuildId: '',
  tunnelled_dialog_image_cache_size: 100,
};

/** A page that comes back says what it was allowed before, and gets no more than that. */
function narrower(permission: Permission, asked: string): Permission {
  return permission === 'edit' && (asked === 'view' || asked === 'readonly') ? asked : permission;
}

function firstLine(message: Buffer): string {
  const end = message.indexOf('\n');
  return message.toString('utf8', 0, end < 0 ? message.length : end);
}
