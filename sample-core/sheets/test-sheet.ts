/*
 * Runs a spreadsheet session for tests, which can then name cells as "B2" and check texts or
 * states. The constructor writes the JSON of a document with one sheet and hands a new session to
 * `TestUser`; the helpers work on the sheet that the user's view is on.
 */
import { noDisturbances } from '../control-client';
import type { DocumentFile } from '../shared/document-file';
import { TestUser } from '../shared/test-user';
import { type Place, readPlace, readRange } from './model/places';
import type { Sheet } from './model/sheet';
import { statesOf } from './sheet-commands';
import { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** A spreadsheet with one user. */
export class TestSheet extends TestUser<SheetSession, SheetView> {
  constructor(cells: Record<string, unknown> = {}, properties: object = {}) {
    // `properties` is spread last, so it can also replace the name or the cells.
    const json = JSON.stringify({ sheets: [{ name: 'Costs', cells, ...properties }] });
    super(new SheetSession({ name: 'Test.sheet' } as DocumentFile, json, noDisturbances));
  }

  get sheet(): Sheet {
    return this.session.sheetOf(this.view);
  }

  /** Such as "B2" or "A1:B2"; several are selected together. */
  select(...names: string[]): this {
    // Only the ranges after the first are flagged to join those before them.
    for (const [index, name] of names.entries())
      this.session.select(this.view, readRange(name)!, undefined, index > 0);
    return this;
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
