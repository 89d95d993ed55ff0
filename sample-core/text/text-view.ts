import { View } from '../shared/view';
import type { Caret } from './caret';

/** One user's place in a text. */
export class TextView extends View {
  caret: Caret = { offset: 0 };

  /** A text has only one part. */
  protected override topOf(part: number): number | undefined {
    return part === 0 ? 0 : undefined;
  }
}
