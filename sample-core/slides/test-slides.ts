import { vi } from 'vitest';
import { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import { SlideSession } from './slide-session';
import { plainTextOf } from './text-content';
import type { SlideView } from './slide-view';

const disturbances = {
  isRefusing: false,
  isSavingBroken: false,
  imageDelayMs: 0,
  answerDelayMs: 0,
  isForgetful: false,
};

/** A presentation with a slide for each name, for tests that need neither a file nor a connection. */
export class TestSlides {
  readonly session: SlideSession;
  readonly view: SlideView;
  /** What the page of the first user has been told. */
  readonly told: string[] = [];

  constructor(...names: string[]) {
    const slides = names.map((text) => ({
      shapes: [{ kind: 'title', x: 1000, y: 1000, width: 6000, height: 900, text }],
    }));
    const file = { name: 'Test.slides' } as DocumentFile;
    this.session = new SlideSession(file, JSON.stringify({ slides }), disturbances);
    this.view = this.join(this.told);
  }

  join(told: string[] = []): SlideView {
    const connection = { send: (frame: string | Buffer) => void told.push(String(frame)), drop() {} };
    return this.session.join(connection, this.session.presentViews.length * 10_000);
  }

  /** Messages as from a page; those that begin with "." are office commands. */
  send(...messages: string[]): this {
    return this.sendFrom(this.view, ...messages);
  }

  sendFrom(view: SlideView, ...messages: string[]): this {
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

  /** The texts on each slide. */
  get names(): string {
    return this.session.slides
      .map(({ shapes }) => shapes.map(({ text }) => plainTextOf(text)).join('+'))
      .join(' ');
  }
}
