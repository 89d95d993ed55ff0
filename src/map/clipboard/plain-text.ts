// Between cells and rows until the text is trimmed: empty cells at its ends count. No text uses these characters.
const cellEnd = '\u{F0000}';
const rowEnd = '\u{F0001}';

/** The text of HTML from anywhere. The document in which we read it loads nothing and runs nothing. */
export function stripHTML(html: string): string {
  const content = document.implementation.createHTMLDocument('').createElement('div');
  // Browsers report each look that the page's policy refuses, and we want none of them.
  content.innerHTML = html.replaceAll(/<[^<>]*>/g, (tag) => tag.replaceAll(/\sstyle=/gi, ' data-style='));
  for (const style of content.querySelectorAll('style')) style.remove();
  for (const lineBreak of content.querySelectorAll('br')) {
    const next = lineBreak.nextSibling;
    // At the end of a paragraph it shows nothing, and the source may have a new line of its own there.
    if (next && !next.textContent?.startsWith('\n')) lineBreak.replaceWith('\n');
  }
  // The source has new lines of its own around the entries, too.
  for (const list of content.querySelectorAll('ul, ol'))
    for (const edge of [list.firstChild, list.lastChild])
      if (edge instanceof Text && !edge.data.trim()) edge.remove();
  // From the inside out.
  for (const table of [...content.querySelectorAll('table')].reverse())
    if (table.querySelectorAll('td, th').length > 1) table.replaceWith(writeTable(table));
  trimSource(content);
  return content.textContent.replaceAll(cellEnd, '\t').replaceAll(rowEnd, '\n');
}

/** The source has lines of its own around the text. The blanks at the ends of the text were copied. */
function trimSource(content: Element): void {
  const texts: Text[] = [];
  const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts) {
    text.data = text.data.replace(/^\s*\n\s*/, '');
    if (text.data.trim()) break;
  }
  for (const text of texts.reverse()) {
    text.data = text.data.replace(/\n\s*$/, '');
    if (text.data.trim()) break;
  }
}

/** As spreadsheets and tables of other programs take it. */
function writeTable({ rows }: HTMLTableElement): string {
  const lines = Array.from(rows, (): string[] => []);
  for (const [index, { cells }] of [...rows].entries()) {
    let column = 0;
    for (const { textContent, colSpan, rowSpan } of cells) {
      while (lines[index]![column] !== undefined) column += 1;
      // Those that it covers are empty.
      for (const line of lines.slice(index, index + rowSpan))
        for (let covered = 0; covered < colSpan; covered += 1) line[column + covered] = '';
      lines[index]![column] = textContent.trim().replaceAll(/[\t\r\n\u{F0000}\u{F0001}]+/gu, ' ');
    }
  }
  return lines.map((line) => line.join(cellEnd)).join(rowEnd);
}
