/*
 * Writes a text of numbered day entries that fills about as many pages as asked for. One entry is
 * laid out first, and its line count tells how many are needed.
 */
import { StyledText } from '../shared/styled-text';
import { textBottom, textTop } from './layout/page-size';
import { TextLayout } from './layout/text-layout';

const report =
  'Low clouds, a fresh breeze from the north-west. Cleaned the lens from noon until four, and counted ninety-four steps, ' +
  'as every day. The boat brought flour, lamp oil, and a letter for a keeper who left nine years ago. The clock in the ' +
  'kitchen stopped. The one on the stairs goes on and is wrong.';

const writeEntry = (day: number): string => `Day ${day}\n${report}\n`;

/** The log of a lighthouse, to see how the page copes with a long text. */
export function writeLog(pageCount: number): string {
  const layout = TextLayout.of(StyledText.of(`\n${writeEntry(1)}`));
  const linesPerPage = Math.floor((textBottom(0) - textTop(0)) / layout.caretAt(0).height);
  // With 40 lines on a page and 8 in an entry, 10 pages take 50 entries.
  const length = Math.floor((pageCount * linesPerPage) / layout.lineCount);
  return Array.from({ length }, (_entry, index) => writeEntry(index + 1)).join('\n');
}
