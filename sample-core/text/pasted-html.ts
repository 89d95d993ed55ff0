import { createCanvas } from '@napi-rs/canvas';
import { type DefaultTreeAdapterTypes, parse } from 'parse5';
import { fontNames } from '../shared/fonts';
import { type LetterFormat, type ParagraphFormat, pictureLetter } from '../shared/format';
import { keepPictureAt } from '../shared/pictures';
import { withoutGaps } from '../shared/records';
import { twipsPerPixel } from '../shared/rectangle';
import { StyledText } from '../shared/styled-text';
import { deepestLevel } from './text-file';
import { styleForElement } from './text-html';

type Element = DefaultTreeAdapterTypes.Element;
type Node = DefaultTreeAdapterTypes.ChildNode;

interface PastedText {
  /** With the line feed of its first paragraph. */
  whole: StyledText;
  /** A piece of a line, and no paragraph of its own. */
  isPiece: boolean;
}

/** What a page shows, as far as a text here can hold it. Nothing of the page runs or is fetched. */
export function readPastedHtml(html: string, takesPictures = false): PastedText {
  const reader = new PageReader(takesPictures);
  // The line feeds around the end of a page would make a blank behind its last picture or word.
  const page = parse(html.replace(/\s*<\/body>\s*<\/html>\s*$/i, ''));
  reader.readAll(page.childNodes, { paragraph: {}, letters: {}, depth: 0 });
  const { paragraphs, hasBlocks } = reader;
  // One can always write below a table.
  if (paragraphs.at(-1)?.format.columns) paragraphs.push({ format: {}, text: StyledText.of('') });
  const isPiece = !hasBlocks && paragraphs.length < 2;
  const pieces = paragraphs.flatMap(({ format, text, isExact }) => [
    StyledText.of('\n', format),
    isPiece || isExact ? text : text.slice(0, text.text.replace(/ $/, '').length),
  ]);
  return { whole: StyledText.join(pieces), isPiece };
}

/** Where in the page we are, and what that means for the text there. */
interface Place {
  paragraph: ParagraphFormat;
  letters: LetterFormat;
  /** Blanks and line feeds count. */
  isExact?: boolean;
  /** How many lists are around. */
  depth: number;
  /** The item of a list. Only its first paragraph has a mark. */
  item?: { isMarked: boolean };
}

interface PastedParagraph {
  format: ParagraphFormat;
  text: StyledText;
  isExact?: boolean;
}

class PageReader {
  readonly paragraphs: PastedParagraph[] = [];
  hasBlocks = false;
  private open: PastedParagraph | undefined;

  constructor(private readonly takesPictures: boolean) {}

  readAll(nodes: Node[], place: Place): void {
    for (const node of nodes) this.read(node, place);
  }

  private read(node: Node, place: Place): void {
    if ('value' in node) this.readText(node.value, place);
    if (!('tagName' in node) || hidden.has(node.tagName)) return;
    const styles = readStyles(node);
    if (styles.get('display') === 'none') return;
    if (node.tagName === 'img') this.readPicture(node, place);
    // The last one of a page only tells that the end of the line was selected, too.
    if (node.tagName === 'br' && attributeOf(node, 'class') !== 'Apple-interchange-newline')
      this.endLine(place);
    const isBlock = blocks.has(node.tagName);
    if (isBlock) this.endParagraph();
    const inner = enter(node, styles, place, isBlock);
    if (node.tagName === 'table') this.readTable(node, inner);
    else this.readAll(node.childNodes, inner);
    if (isBlock) this.endParagraph();
  }

  private readText(text: string, place: Place): void {
    if (place.isExact) {
      for (const [index, line] of text.split('\n').entries()) {
        if (index > 0) this.endLine(place);
        if (line) this.write(line, place);
      }
      return;
    }
    const words = text.replace(/[ \t\r\n\f]+/g, ' ');
    const isBehindBlank = this.open?.text.text.endsWith(' ') ?? true;
    const shown = isBehindBlank ? words.replace(/^ /, '') : words;
    if (shown) this.write(shown.replaceAll('\u00a0', ' '), place);
  }

  private write(text: string, place: Place, letters: object = place.letters): void {
    const paragraph = this.begin(place);
    paragraph.text = paragraph.text.plus(StyledText.of(text, letters));
  }

  /** Only those that the page brings along. */
  private readPicture(image: Element, place: Place): void {
    const name = this.takesPictures && keepPictureAt(attributeOf(image, 'src'));
    const [width = 0, height = 0] = ['width', 'height'].map(
      (side) => Number(attributeOf(image, side)) * twipsPerPixel,
    );
    if (name && width > 0 && height > 0)
      this.write(pictureLetter, place, { ...place.letters, picture: { name, width, height } });
  }

  private readTable(table: Element, place: Place): void {
    const rows = childrenOf(table, ['thead', 'tbody', 'tfoot'])
      .flatMap((part) => childrenOf(part, ['tr']))
      .map((row) => childrenOf(row, ['td', 'th']));
    const cellCount = rows.flat().length;
    // Mails stand in a table of one cell, and there are no tables within tables.
    if (place.paragraph.columns || cellCount < 2) return this.readAll(rows.flat(), place);
    const columns = rows.reduce((most, row) => Math.max(most, row.length), 0);
    // The same above it.
    if (!this.paragraphs.length || this.paragraphs.at(-1)!.format.columns) this.endLine(place);
    for (const [index, row] of rows.entries())
      for (let column = 0; column < columns; column += 1) {
        const inCell = { ...place, paragraph: { ...place.paragraph, columns }, item: undefined, depth: 0 };
        const count = this.paragraphs.length;
        if (row[column]) this.read(row[column]!, inCell);
        if (this.paragraphs.length === count) this.endLine(inCell);
        this.paragraphs[count]!.format.begins = index + column === 0 ? 'table' : 'cell';
      }
  }

  private begin({ paragraph, item, isExact }: Place): PastedParagraph {
    if (this.open) return this.open;
    const format = { ...paragraph, ...(item?.isMarked && { bullet: '' }) };
    if (item) item.isMarked = true;
    this.open = { format, text: StyledText.of(''), isExact };
    this.paragraphs.push(this.open);
    return this.open;
  }

  /** There is one, even if nothing is in it. */
  private endLine(place: Place): void {
    this.begin(place);
    this.open = undefined;
  }

  private endParagraph(): void {
    this.hasBlocks = true;
    this.open = undefined;
  }
}

function enter(element: Element, styles: Styles, place: Place, isBlock: boolean): Place {
  const { tagName: tag } = element;
  const inner = { ...place, letters: { ...place.letters, ...elementLooks[tag], ...lettersOf(styles) } };
  const address = tag === 'a' ? attributeOf(element, 'href') : '';
  if (/^(https?|mailto):/i.test(address)) inner.letters = { link: address };
  if (tag === 'pre' || styles.get('white-space') === 'pre-wrap') inner.isExact = true;
  if (!isBlock) return inner;

  const { paragraph } = place;
  const isPlain = !paragraph.style && !paragraph.columns && (tag === 'p' || tag === 'li');
  const style =
    styleForElement(tag, attributeOf(element, 'class')) ?? (isPlain ? 'Text body' : paragraph.style);
  const [align] = /^(center|right|justify)/.exec(styles.get('text-align') ?? '') ?? [];
  inner.paragraph = { ...paragraph, style, align: (align as ParagraphFormat['align']) ?? paragraph.align };
  if (tag === 'ul' || tag === 'ol') {
    inner.paragraph.list = tag === 'ol' ? 'number' : 'bullet';
    inner.paragraph.level = Math.min(place.depth, deepestLevel) || undefined;
    inner.depth += 1;
  }
  if (tag === 'li') inner.item = { isMarked: styles.get('display') === 'block' };
  return inner;
}

const hidden = new Set(['head', 'script', 'style', 'template', 'title']);
const blocks = new Set(
  'blockquote caption div figcaption h1 h2 h3 h4 h5 h6 li ol p pre section table td th ul'.split(' '),
);

const elementLooks: Record<string, LetterFormat> = {
  ...{ b: { bold: true }, strong: { bold: true }, th: { bold: true } },
  ...{ i: { italic: true }, em: { italic: true }, u: { underline: 'single' } },
  ...{ s: { strikeout: true }, del: { strikeout: true } },
  ...{ sup: { script: 'super' }, sub: { script: 'sub' }, code: { font: 'DejaVu Sans Mono' } },
};

type Styles = ReadonlyMap<string, string>;

function readStyles(element: Element): Styles {
  const rules = attributeOf(element, 'style').split(';');
  return new Map(rules.map((rule) => rule.split(':').map((part) => part.trim()) as [string, string]));
}

function lettersOf(styles: Styles): LetterFormat {
  // Browsers write the look of the whole page onto the outermost elements of what is copied.
  if (styles.has('orphans')) return {};
  const styleOf = (name: string): string => styles.get(name) ?? '';
  // Documents say sizes in points, and web pages have sizes of their own.
  const [, size] = /^([\d.]+)pt$/.exec(styleOf('font-size')) ?? [];
  return withoutGaps({
    bold: /^(bold|[6-9]00)/.test(styleOf('font-weight')) || undefined,
    italic: styleOf('font-style') === 'italic' || undefined,
    underline: /underline/.test(styleOf('text-decoration')) ? 'single' : undefined,
    strikeout: /line-through/.test(styleOf('text-decoration')) || undefined,
    font: fontNames.find((font) => styleOf('font-family').replaceAll(/["']/g, '').startsWith(`${font},`)),
    size: size ? Number(size) : undefined,
    color: readColour(styleOf('color')),
    highlight: readColour(styleOf('background-color')),
  });
}

const canvas = createCanvas(1, 1).getContext('2d');

/** There are many ways to write a colour, and the canvas knows them. */
function readColour(text: string): string | undefined {
  canvas.fillStyle = '#ffffff';
  if (text) canvas.fillStyle = text;
  const colour = String(canvas.fillStyle);
  return /^#[\da-f]{6}$/.test(colour) && colour !== '#ffffff' ? colour : undefined;
}

function attributeOf({ attrs }: Element, name: string): string {
  return attrs.find((attribute) => attribute.name === name)?.value ?? '';
}

function childrenOf({ childNodes }: Element, tags: string[]): Element[] {
  return childNodes.filter((node): node is Element => tags.includes(node.nodeName));
}
