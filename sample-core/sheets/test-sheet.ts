import { vi } from 'vitest';
import { noDisturbances } from '../control-client';
import { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import { type Place, readPlace, readRange } from './model/places';
import type { Sheet } from './model/sheet';
import { statesOf } from './sheet-commands';
import { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** A spreadsheet with one user, for tests that need neither a file nor a connection. */
export class TestSheet {
  readonly session: SheetSession;
  readonly view: SheetView;
  /** What the page has been told. */
  readonly told: string[] = [];

  constructor(cells: Record<string, unknown> = {}, properties: object = {}) {
    const json = JSON.stringify({ sheets: [{ name: 'Costs', cells, ...properties }] });
    this.session = new SheetSession({ name: 'Test.sheet' } as DocumentFile, json, noDisturbances);
    this.view = this.join(0);
  }

  join(pageStartMs: number): SheetView {
    const connection = { send: (frame: string | Buffer) => void this.told.push(String(frame)), drop() {} };
    return this.session.join(connection, pageStartMs);
  }

  get sheet(): Sheet {
    return this.session.sheetOf(this.view);
  }

  /** Such as "B2" or "A1:B2"; several are selected together. */
  select(...names: string[]): this {
    for (const [index, name] of names.entries())
      this.session.select(this.view, readRange(name)!, undefined, index > 0);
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

  /** The newest message that begins so, as soon as there is one. */
  hear(beginning: string): Promise<string> {
    return vi.waitFor(() => {
      const heard = this.told.findLast((message) => message.startsWith(beginning));
      if (heard === undefined) throw new Error(`Nobody was told "${beginning}"`);
      return heard;
    });
  }

  at(name: string): Place {
    return readPlace(name)!;
  }

  /** What the cells show. */
  texts(...names: string[]): string[] {
    return names.map((name) => this.session.document.textAt(this.sheet, this.at(name)));
  }

  stateOf(command: string): unknown {
    return statesOf(this.session, this.view)[command];
  }
}
