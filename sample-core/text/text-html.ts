import { escapeMarkup } from '../protocol/html';
import type { LetterFormat } from '../shared/format';
import type { StyledText } from '../shared/styled-text';
import { paragraphLookOf } from './looks';

const tags = new Map([
  ['Title', 'h1'],
  ['Heading 1', 'h1'],
  ['Heading 2', 'h2'],
  ['Heading 3', 'h3'],
  ['Heading 4', 'h4'],
  ['Quotations', 'blockquote'],
  ['Preformatted Text', 'pre'],
]);

/** The body of a page that holds a text, which begins with the line feed of its first paragraph. */
export function writeBody(whole: StyledText): string {
  const lines: string[] = [];
  /** The lists and tables that are not closed yet, each with its elements from the outside in. */
  let open: string[] = [];
  /** Of a table's row that is not complete. */
  let cellCount = 0;
  const goTo = (path: string[]): void => {
    const shared = path.findIndex((element, index) => element !== open[index]);
    const depth = shared < 0 ? path.length : shared;
    for (const element of open.slice(depth).reverse()) lines.push(`</${element}>`);
    for (const element of path.slice(depth)) lines.push(`<${element}>`);
    open = path;
  };
  for (const paragraph of whole.paragraphs) {
    const format = paragraph.formatAt(0);
    const { list, level, style, align } = paragraphLookOf(format);
    const path = format.columns ? ['table', 'tr', 'td'] : [];
    if (format.begins === 'table') goTo([]);
    if (format.begins) {
      const beginsRow = format.begins === 'table' || cellCount === format.columns;
      goTo(open.slice(0, beginsRow ? 1 : 2));
      cellCount = beginsRow ? 1 : cellCount + 1;
    }
    const lists = list === 'none' ? [] : Array<string>(level + 1).fill(list === 'number' ? 'ol' : 'ul');
    goTo([...path, ...lists]);
    const tag = list === 'none' ? (tags.get(style) ?? 'p') : 'li';
    const look = align === 'left' ? '' : ` style="text-align: ${align}"`;
    lines.push(`<${tag}${look}>${writeLetters(paragraph.slice(1)) || '<br/>'}</${tag}>`);
  }
  goTo([]);
  return lines.join('\n');
}

function writeLetters(content: StyledText): string {
  return content.runs
    .map(({ text, format }) =>
      elementsOf(format).reduce(
        (inner, [element, attributes = '']) => `<${element}${attributes}>${inner}</${element}>`,
        escapeMarkup(text),
      ),
    )
    .join('');
}

/** From the inside out. */
function elementsOf(format: LetterFormat): [element: string, attributes?: string][] {
  const { bold, italic, underline = 'none', strikeout, script = 'none', link } = format;
  const style = styleSheetOf(format);
  return [
    ...(bold ? [['b'] as [string]] : []),
    ...(italic ? [['i'] as [string]] : []),
    ...(underline === 'none' ? [] : [['u'] as [string]]),
    ...(strikeout ? [['s'] as [string]] : []),
    ...(script === 'none' ? [] : [[script === 'super' ? 'sup' : 'sub'] as [string]]),
    ...(style ? [['span', ` style="${escapeMarkup(style)}"`] as [string, string]] : []),
    ...(link ? [['a', ` href="${escapeMarkup(link)}"`] as [string, string]] : []),
  ];
}

/** What has no element of its own. */
export function styleSheetOf({ font, size, color, highlight }: LetterFormat): string {
  return [
    font && `font-family: '${font.replaceAll(/['\\\n]/g, '')}'`,
    size && `font-size: ${size}pt`,
    color && `color: ${color}`,
    highlight && highlight !== 'none' && `background-color: ${highlight}`,
  ]
    .filter(Boolean)
    .join('; ');
}
