import { escapeMarkup } from '../protocol/html';
import { entryOf } from '../shared/entry-of';
import type { LetterFormat, LetterPicture } from '../shared/format';
import { addressOfPicture } from '../shared/pictures';
import { twipsPerPixel } from '../shared/rectangle';
import type { StyledText } from '../shared/styled-text';
import { paragraphLookOf } from './layout/looks';

/** The elements for the styles, with a class where there is none for them alone. */
const elements: Record<string, [tag: string, className?: string]> = {
  Title: ['h1', 'title'],
  Subtitle: ['p', 'subtitle'],
  'Heading 1': ['h1'],
  'Heading 2': ['h2'],
  'Heading 3': ['h3'],
  'Heading 4': ['h4'],
  Quotations: ['blockquote'],
  'Preformatted Text': ['pre'],
  Caption: ['p', 'caption'],
};

/** The style for an element that somebody else wrote, if it has a meaning of its own. */
export function styleForElement(tag: string, className: string): string | undefined {
  return Object.keys(elements).find((style) => {
    const [wantedTag, wantedClass = className] = elements[style]!;
    return tag === wantedTag && className === wantedClass;
  });
}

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
    const { list, level, bullet, style, align } = paragraphLookOf(format);
    const path = format.columns ? ['table', 'tr', 'td'] : [];
    if (format.begins === 'table') goTo([]);
    if (format.begins) {
      const beginsRow = format.begins === 'table' || cellCount === format.columns;
      goTo(open.slice(0, beginsRow ? 1 : 2));
      cellCount = beginsRow ? 1 : cellCount + 1;
    }
    const lists = list === 'none' ? [] : Array<string>(level + 1).fill(list === 'number' ? 'ol' : 'ul');
    goTo([...path, ...lists]);
    const [tag, className] = list === 'none' ? (entryOf(elements, style) ?? ['p']) : ['li'];
    const content = paragraph.slice(1);
    const rules = [
      align !== 'left' && `text-align: ${align}`,
      // Without a mark, and not counted either.
      list !== 'none' && bullet === '' && 'display: block',
      style !== 'Preformatted Text' && /^\s|\s$|\s\s|\t/.test(content.text) && 'white-space: pre-wrap',
    ].filter(Boolean);
    const look = rules.length > 0 ? ` style="${rules.join('; ')}"` : '';
    const kind = className ? ` class="${className}"` : '';
    lines.push(`<${tag}${kind}${look}>${writeLetters(content) || '<br/>'}</${tag}>`);
  }
  goTo([]);
  return lines.join('\n');
}

function writeLetters(content: StyledText): string {
  return content.runs
    .map(({ text, format }) =>
      elementsOf(format).reduce(
        (inner, [element, attributes = '']) => `<${element}${attributes}>${inner}</${element}>`,
        format.picture ? writePictures(text, format.picture) : escapeMarkup(text),
      ),
    )
    .join('');
}

function writePictures(text: string, { name, width, height }: LetterPicture): string {
  const size = `width="${Math.round(width / twipsPerPixel)}" height="${Math.round(height / twipsPerPixel)}"`;
  return `<img src="${addressOfPicture(name)}" ${size} alt=""/>`.repeat(text.length);
}

/** From the inside out. */
function elementsOf(format: LetterFormat): [element: string, attributes?: string][] {
  const { bold, italic, underline = 'none', strikeout, script, link = '' } = format;
  const style = styleSheetOf(format);
  const elements: [isThere: boolean | undefined, element: string, attributes?: string][] = [
    [bold, 'b'],
    [italic, 'i'],
    [underline !== 'none', 'u'],
    [strikeout, 's'],
    [script === 'super', 'sup'],
    [script === 'sub', 'sub'],
    [style !== '', 'span', ` style="${escapeMarkup(style)}"`],
    [/^(https?|mailto):/i.test(link), 'a', ` href="${escapeMarkup(link)}"`],
  ];
  return elements.filter(([isThere]) => isThere).map(([, ...element]) => element);
}

/** What has no element of its own. */
function styleSheetOf({ font, size, color, highlight }: LetterFormat): string {
  return [
    font && `font-family: '${font.replaceAll(/['\\\n]/g, '')}', ${kindOfFont(font)}`,
    size && `font-size: ${size}pt`,
    color && `color: ${color}`,
    highlight && highlight !== 'none' && `background-color: ${highlight}`,
  ]
    .filter(Boolean)
    .join('; ');
}

/** For computers that don't have the font. */
function kindOfFont(font: string): string {
  if (font.includes('Mono')) return 'monospace';
  return font.includes('Serif') ? 'serif' : 'sans-serif';
}
