/*
 * Turns each name into a slide with one title, and acts as the only user of that presentation.
 * Tests send commands to it and compare `names` afterwards. There a space parts slides and a plus
 * parts shapes, so "A B+C" is a slide with A, then one with B and C.
 */
import { noDisturbances } from '../control-client';
import type { DocumentFile } from '../shared/document-file';
import { TestUser } from '../shared/test-user';
import { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { plainTextOf } from './text-content';

/** A presentation with one user, and a slide for each name. */
export class TestSlides extends TestUser<SlideSession, SlideView> {
  constructor(...names: string[]) {
    const slides = names.map((text) => ({
      shapes: [{ kind: 'title', x: 1000, y: 1000, width: 6000, height: 900, text }],
    }));
    const file = { name: 'Test.slides' } as DocumentFile;
    super(new SlideSession(file, JSON.stringify({ slides }), noDisturbances));
  }

  /** The texts on each slide. */
  get names(): string {
    return this.session.slides
      .map(({ shapes }) => shapes.map(({ text }) => plainTextOf(text)).join('+'))
      .join(' ');
  }
}
