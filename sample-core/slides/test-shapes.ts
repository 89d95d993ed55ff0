/*
 * Puts shapes on the single slide of a new session, so that tests can work on them as users do.
 * Each `join` adds a user to that same session, which is how several people come to write in one
 * shape. A test sends input through the user and then looks at `shapes` for the result, or at
 * `hears` for what the user was told.
 */
import { noDisturbances } from '../control-client';
import type { DocumentFile } from '../shared/document-file';
import { TestUser } from '../shared/test-user';
import type { Shape } from './presentation';
import { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';

/** A slide with some shapes. */
export class TestShapes {
  readonly session: SlideSession;

  constructor(...shapes: Shape[]) {
    const file = { name: 'Test.slides' } as DocumentFile;
    this.session = new SlideSession(file, JSON.stringify({ slides: [{ shapes }] }), noDisturbances);
  }

  get shapes(): readonly Shape[] {
    return this.session.slides[0]!.shapes;
  }

  join(): ShapesUser {
    return new ShapesUser(this.session);
  }
}

/** Somebody with a page of his own. */
class ShapesUser extends TestUser<SlideSession, SlideView> {
  click(x: number, y: number, count = 1): this {
    const place = `x=${x} y=${y} count=${count} buttons=1 modifier=0`;
    return this.send(`mouse type=buttondown ${place}`, `mouse type=buttonup ${place}`);
  }

  type(text: string): this {
    // One message for each letter, as from a keyboard. Encoding keeps a space from ending the
    // field.
    for (const letter of text) this.send(`textinput id=0 text=${encodeURIComponent(letter)}`);
    return this;
  }

  /** After all that has happened. */
  async hears(): Promise<string[]> {
    // Emptied in place, so a result kept from an earlier call is emptied as well.
    this.told.length = 0;
    this.session.update();
    await new Promise((resolve) => setImmediate(resolve));
    return this.told;
  }
}
