import { noDisturbances } from '../control-client';
import type { DocumentFile } from '../shared/document-file';
import { TestUser } from '../shared/test-user';
import { formattedFile } from './text-file';
import { TextSession } from './text-session';
import type { TextView } from './text-view';

/** A text with one user. */
export class TestText extends TestUser<TextSession, TextView> {
  constructor(...paragraphs: object[]) {
    const file = { name: 'Test.text' } as DocumentFile;
    super(new TextSession(file, JSON.stringify({ paragraphs }), noDisturbances, formattedFile));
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
}
