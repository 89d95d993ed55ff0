import { vi } from 'vitest';
import { Request } from '../protocol/request';
import type { DocumentSession } from './document-session';
import type { View } from './view';

/** Somebody who has a document open, for tests that need neither a file nor a connection. */
export class TestUser<Session extends DocumentSession<KindOfView>, KindOfView extends View> {
  /** What his page has been told. */
  readonly told: string[] = [];
  readonly view: KindOfView;

  constructor(readonly session: Session) {
    this.view = this.join((message) => this.told.push(message));
  }

  /** Somebody else opens it, too. */
  join(tell: (message: string) => void = () => {}): KindOfView {
    const connection = { send: (frame: string | Buffer) => tell(String(frame)), drop() {} };
    return this.session.join(connection, this.session.presentViews.length * 10_000);
  }

  /** Messages as from the page; those that begin with "." are office commands. */
  send(...messages: string[]): this {
    return this.sendFrom(this.view, ...messages);
  }

  sendFrom(view: KindOfView, ...messages: string[]): this {
    for (const message of messages) {
      const request = new Request(message.startsWith('.') ? `vyn ${message}` : message);
      void this.session.answer(view, request, Buffer.alloc(0));
    }
    return this;
  }

  /** The newest message that begins so, as soon as there is one. */
  hear(beginning: string): Promise<string> {
    return vi.waitFor(() => {
      const heard = this.told.findLast((message) => message.startsWith(beginning));
      if (heard === undefined) throw new Error(`Nobody was told "${beginning}"`);
      return heard;
    });
  }

  /** The latest window that was opened or changed. */
  get lastWindow(): Record<string, unknown> & { id: string } {
    return JSON.parse(this.told.findLast((message) => message.startsWith('wiredialog: '))!.slice(12));
  }

  /** What the user does with a widget of the latest window. */
  use(id: string, cmd: string, data: string, type: string): this {
    return this.send(`dialogevent ${this.lastWindow.id} ${JSON.stringify({ id, cmd, data, type })}`);
  }
}
