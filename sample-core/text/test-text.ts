import { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import { formattedFile } from './text-file';
import { TextSession } from './text-session';
import type { TextView } from './text-view';

const disturbances = {
  isRefusing: false,
  isSavingBroken: false,
  imageDelayMs: 0,
  answerDelayMs: 0,
  isForgetful: false,
};

/** A text with one user, for tests that need neither a file nor a connection. */
export class TestText {
  readonly session: TextSession;
  readonly view: TextView;
  /** What the page has been told. */
  readonly told: string[] = [];

  constructor(...paragraphs: object[]) {
    const file = { name: 'Test.text' } as DocumentFile;
    this.session = new TextSession(file, JSON.stringify({ paragraphs }), disturbances, formattedFile);
    const connection = { send: (frame: string | Buffer) => void this.told.push(String(frame)), drop() {} };
    this.view = this.session.join(connection, 0);
  }

  get paragraphs(): Record<string, unknown>[] {
    return JSON.parse(formattedFile.write(this.session.document.whole)).paragraphs;
  }

  /** Selects the first place of a text, or puts the caret behind it with "|" at its end. */
  select(text: string): this {
    const wanted = text.replace('|', '');
    const start = this.session.text.indexOf(wanted);
    const end = start + wanted.length;
    this.session.moveCaret(this.view, text.endsWith('|') ? { offset: end } : { anchor: start, offset: end });
    return this;
  }

  /** Messages as from the page; those that begin with "." are office commands. */
  send(...messages: string[]): this {
    for (const message of messages) {
      const request = new Request(message.startsWith('.') ? `vyn ${message}` : message);
      void this.session.answer(this.view, request, Buffer.alloc(0));
    }
    return this;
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
