import { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import type { Shape } from './presentation';
import { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';

const disturbances = {
  isRefusing: false,
  isSavingBroken: false,
  imageDelayMs: 0,
  answerDelayMs: 0,
  isForgetful: false,
};

/** A slide with some shapes, for tests that need neither a file nor a connection. */
export class TestShapes {
  readonly session: SlideSession;

  constructor(...shapes: Shape[]) {
    const file = { name: 'Test.slides' } as DocumentFile;
    this.session = new SlideSession(file, JSON.stringify({ slides: [{ shapes }] }), disturbances);
  }

  get shapes(): readonly Shape[] {
    return this.session.slides[0]!.shapes;
  }

  join(): ShapesUser {
    return new ShapesUser(this.session);
  }
}

/** Somebody with a page of his own. */
class ShapesUser {
  readonly view: SlideView;
  /** What the page has been told. */
  readonly told: string[] = [];

  constructor(private readonly session: SlideSession) {
    const connection = { send: (frame: string | Buffer) => void this.told.push(String(frame)), drop() {} };
    this.view = session.join(connection, Math.random());
  }

  /** Messages as from the page; those that begin with "." are office commands. */
  send(...messages: string[]): this {
    for (const message of messages) {
      const request = new Request(message.startsWith('.') ? `vyn ${message}` : message);
      void this.session.answer(this.view, request, Buffer.alloc(0));
    }
    return this;
  }

  click(x: number, y: number, count = 1): this {
    const place = `x=${x} y=${y} count=${count} buttons=1 modifier=0`;
    return this.send(`mouse type=buttondown ${place}`, `mouse type=buttonup ${place}`);
  }

  type(text: string): this {
    for (const letter of text) this.send(`textinput id=0 text=${encodeURIComponent(letter)}`);
    return this;
  }

  /** After all that has happened. */
  async hears(): Promise<string[]> {
    this.told.length = 0;
    this.session.update();
    await new Promise((resolve) => setImmediate(resolve));
    return this.told;
  }
}
