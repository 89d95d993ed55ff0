import type { LetterFormat, ParagraphFormat } from '../shared/format';
import type { StyledText } from '../shared/styled-text';
import { View } from '../shared/view';
import type { Caret } from './caret';

/** One user's place in a text. */
export class TextView extends View {
  caret: Caret = { offset: 0 };
  /** What is on the clipboard, with its formats. It begins with the line feed of its first paragraph. */
  copied: StyledText | undefined;
  /** Comments that are done with, too. */
  showsResolved = false;
  /** The look that goes onto what is selected next. */
  brush: { letters: LetterFormat; paragraph?: ParagraphFormat } | undefined;

  /** A text has only one part. */
  protected override topOf(part: number): number | undefined {
    return part === 0 ? 0 : undefined;
  }
}
