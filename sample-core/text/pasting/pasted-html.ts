/*
 * Turns the HTML of a clipboard into styled text. The page is parsed and walked once, depth first,
 * and each element derives a new place from the one around it: paragraph format, letters, list and
 * item. Texts, line ends and cells go in page order to one shared PastedParagraphs, which decides
 * where paragraphs begin. After the walk it has to be finished before its paragraphs are joined,
 * with empty ones put around tables where text is lacking.
 */
import { type ParagraphFormat, pictureLetter } from '../../shared/format';
import { keepPictureAt, sizeOfPicture } from '../../shared/pictures';
import { twipsPerPixel } from '../../shared/rectangle';
import { StyledText } from '../../shared/styled-text';
import { deepestLevel } from '../text-file';
import { styleForElement } from '../text-html';
import { enterElement, letterFormatIn, type PastedLetters, type Styles } from './pasted-letters';
import { attributeOf, type Element, type Node, parsePasted } from './pasted-page';
import { type PastedItem, type PastedParagraph, PastedParagraphs } from './pasted-paragraphs';
import { rowsOf } from './pasted-table';

export interface PastedText {
  /** With the line feed of its first paragraph. A table always stands between two paragraphs. */
  whole: StyledText;
  /** A piece of a line, and no paragraph of its own. */
  isPiece: boolean;
}

/** What a page shows, with all that a text here can hold. Nothing of the page runs or is fetched. */
export function readPastedHtml(html: string, takesPictures = false): PastedText {
  const paragraphs = new PastedParagraphs();
  new PageReader(paragraphs, takesPictures).readAll(parsePasted(html), {
    paragraph: {},
    letters: { textSize: 12 },
    depth: 0,
  });
  // Keeps a blank at the very end when the page is just a piece of a line, so it must come before
  // the paragraphs are joined.
  paragraphs.finish();
  const whole = StyledText.join(separateTables(paragraphs.all).map(joinParagraph));
  return { whole, isPiece: paragraphs.isPiece };
}

/** Where in the page we are, and what that means for the text there. */
interface Place {
  paragraph: ParagraphFormat;
  letters: PastedLetters;
  /** Whether blanks and line feeds count. */
  isExact?: boolean;
  /** How many lists are around. */
  depth: number;
  /**
   * "none" is a list without marks, whose items become usual paragraphs. Left undefined, there is
   * no list around, and a stray li gets a bullet.
   */
  list?: PastedItem['list'] | 'none';
  /**
   * Everything inside one li shares this very object. The first paragraph begun with it sets
   * isMarked, and later ones then get an empty bullet, so it must not be copied on the way down.
   */
  item?: PastedItem;
}

class PageReader {
  constructor(
    private readonly paragraphs: PastedParagraphs,
    private readonly takesPictures: boolean,
  ) {}

  readAll({ childNodes }: { childNodes: Node[] }, place: Place): void {
    for (const node of childNodes) this.read(node, place);
  }

  private read(node: Node, place: Place): void {
    // Text nodes have a value but no tagName, so they end at the next line. Comments have neither.
    if ('value' in node) this.readText(node.value, place);
    if (!('tagName' in node) || hidden.has(node.tagName)) return;
    const styles = readStyles(node);
    const display = styles.get('display') ?? '';
    if (display === 'none') return;
    if (node.tagName === 'br') {
      // This one only tells that the end of the last line was selected, too.
      if (!classesOf(node).includes('Apple-interchange-newline'))
        this.paragraphs.breakLine(place.paragraph, place.item);
      return;
    }
    if (node.tagName === 'img') this.readPicture(node, place);
    // A display can make a block of a span, but "inline" makes no div less of one. The pattern is
    // tied to the start, so "inline-block" stays within its line.
    const isBlock = blocks.has(node.tagName) || /^(block|flex|grid|list-item)/.test(display);
    const inner = enter(node, styles, place, isBlock);
    // Ended on both sides, so that "a<div>b</div>c" gives three paragraphs.
    if (isBlock) this.paragraphs.endParagraph();
    if (node.tagName === 'table') this.readTable(node, inner);
    else this.readAll(node, inner);
    if (isBlock) this.paragraphs.endParagraph();
  }

  /** Only those that the page brings along. Nothing is fetched. */
  private readPicture(image: Element, { letters, paragraph, item }: Place): void {
    const name = this.takesPictures && keepPictureAt(attributeOf(image, 'src'));
    if (!name) return;
    // A missing side gives 0 and "50%" gives NaN. Neither is above 0, so sizeOfPicture then
    // decides about both sides.
    const [width = 0, height = 0] = ['width', 'height'].map(
      (side) => Number(attributeOf(image, side)) * twipsPerPixel,
    );
    const size = width > 0 && height > 0 ? { width, height } : sizeOfPicture(name, largestPasted);
    const format = { ...letterFormatIn(letters, paragraph), picture: { name, ...size } };
    this.paragraphs.writeExactly(pictureLetter, format, paragraph, item);
  }

  private readText(text: string, { isExact, letters, paragraph, item }: Place): void {
    const format = letterFormatIn(letters, paragraph);
    if (!isExact) {
      this.paragraphs.write(text, format, paragraph, item);
      return;
    }
    // "c  d\n e" gives two paragraphs with their blanks kept. A line feed at the very end only
    // closes its line and adds no empty paragraph.
    for (const [index, line] of text.split(/\r\n?|\n/).entries()) {
      if (index > 0) this.paragraphs.breakLine(paragraph, item);
      if (line) this.paragraphs.writeExactly(line, format, paragraph, item);
    }
  }

  private readTable(table: Element, place: Place): void {
    for (const node of table.childNodes) if (node.nodeName === 'caption') this.read(node, place);
    const rows = rowsOf(table);
    // Mails stand in a table of one cell, and there are no tables within tables.
    if (place.paragraph.columns || rows.flat().length < 2) {
      // The cells are blocks themselves, so their texts still become paragraphs of their own.
      for (const cell of rows.flat(2)) this.read(cell, place);
      return;
    }
    for (const [index, cell] of rows.flat().entries()) {
      // The length of the first row counts for the whole table, so rowsOf has to give rows of
      // equal length, with empty cells where others reach over.
      const paragraph = { ...place.paragraph, columns: rows[0]!.length };
      const begins = index === 0 ? 'table' : 'cell';
      this.paragraphs.writeCell({ ...paragraph, begins }, () => {
        // The paragraph passed on has no "begins": writeCell sets it on the first one, and a
        // second would otherwise start another cell. A list around the table leaves no marks
        // inside it.
        for (const part of cell) this.read(part, { ...place, paragraph, item: undefined, depth: 0 });
      });
    }
  }
}

/** In twips: what fits on a page. */
const largestPasted = { width: 9_360, height: 12_000 };

/**
 * Changes nothing of the place around, which the next siblings still need. The letters are a fresh
 * copy, so a link can be set on them.
 */
function enter(element: Element, styles: Styles, place: Place, isBlock: boolean): Place {
  const { tagName: tag } = element;
  const letters = enterElement(place.letters, tag, styles, isBlock);
  const inner: Place = { ...place, letters };
  if (tag === 'a') {
    const address = attributeOf(element, 'href');
    // With other schemes, such as javascript, the text stays but gets no link.
    if (/^(https?|mailto):/i.test(address)) letters.link = address;
  }
  const spacing = styles.get('white-space') ?? styles.get('white-space-collapse');
  // A pre is exact unless its style says otherwise, as "normal" does. "pre-line" counts as exact,
  // too.
  if (tag === 'pre' || spacing) inner.isExact = /^(pre|break-spaces)/.test(spacing ?? 'pre');
  if (!isBlock) return inner;

  const isPlain = !place.paragraph.style && !place.paragraph.columns && (tag === 'p' || tag === 'li');
  const style = styleForElement(tag, classesOf(element)) ?? (isPlain ? 'Text body' : place.paragraph.style);
  inner.paragraph = { ...place.paragraph, style, align: readAlignment(styles, place.paragraph.align) };
  if (/^h\d$/.test(tag)) {
    const { link, color, textSize } = letters;
    // Drops bold, font and size from around, since the heading's style brings its own. Looks given
    // further inside still count.
    inner.letters = { link, color, textSize };
  }
  if (tag === 'ul' || tag === 'ol') {
    inner.list = tag === 'ol' ? 'number' : 'bullet';
    inner.depth += 1;
  }
  const mark = `${styles.get('list-style') ?? ''} ${styles.get('list-style-type') ?? ''}`;
  // Comes after the kind of list is set, so that "none" wins, and before the item is made, so that
  // an li can say it for itself.
  if (/\bnone\b/.test(mark)) inner.list = 'none';
  if (tag === 'li') {
    const { list = 'bullet', depth } = inner;
    // An outermost list has depth 1 and so level 0. An li without a list would come to -1 and is
    // kept at 0.
    const level = Math.min(Math.max(0, depth - 1), deepestLevel);
    // Browsers draw no mark for an li that is shown as a block, so it starts out as if it already
    // had one.
    const isMarked = styles.get('display') === 'block';
    inner.item = list === 'none' ? undefined : { list, level, isMarked };
  }
  return inner;
}

/** What is not a part of the text. */
const hidden = new Set(
  'head title style script noscript template iframe object svg math canvas audio video select textarea'.split(
    ' ',
  ),
);

const blocks = new Set(
  [
    'address article aside blockquote caption center dd details dialog div dl dt fieldset figcaption figure',
    'footer form h1 h2 h3 h4 h5 h6 header hgroup hr legend li main menu nav ol p pre section summary table td',
    'th ul',
  ].flatMap((tags) => tags.split(' ')),
);

export function readStyles(element: Element): Styles {
  const styles = new Map<string, string>();
  // Older pages and mails say it so.
  for (const [attribute, name] of [
    ['align', 'text-align'],
    ['color', 'color'],
  ] as const) {
    const value = attributeOf(element, attribute);
    if (value) styles.set(name, value.toLowerCase());
  }
  for (const rule of attributeOf(element, 'style').split(';')) {
    const [name = '', ...value] = rule.split(':');
    // Joins the value again, since it may hold colons itself, as in "url(https:...)". A style
    // written later replaces an equal name, also one from the attributes above.
    const written = value.join(':').replace('!important', '').trim().toLowerCase();
    if (written) styles.set(name.trim().toLowerCase(), written);
  }
  return styles;
}

function readAlignment(styles: Styles, around: ParagraphFormat['align']): ParagraphFormat['align'] {
  // Looks at the end only, so that "-webkit-center" counts as center. Left gives undefined and so
  // undoes an alignment from around, while an unknown or missing value keeps it.
  const [side = ''] = /(left|start|center|right|end|justify)$/.exec(styles.get('text-align') ?? '') ?? [];
  if (side === 'left' || side === 'start') return undefined;
  if (side === 'right' || side === 'end') return 'right';
  return side === 'center' || side === 'justify' ? side : around;
}

function classesOf(element: Element): string[] {
  return attributeOf(element, 'class').split(/\s+/);
}

/** One can always write above and below a table. */
function separateTables(paragraphs: PastedParagraph[]): PastedParagraph[] {
  // One object may stand in several places of the result, so nobody may change it afterwards.
  const between: PastedParagraph = { format: { style: 'Text body' }, pieces: [] };
  const separated = paragraphs.flatMap((paragraph, index) => {
    const isBehindText = index > 0 && !paragraphs[index - 1]!.format.columns;
    return paragraph.format.begins === 'table' && !isBehindText ? [between, paragraph] : [paragraph];
  });
  // An empty page also gets this paragraph, so the whole is never without one.
  return paragraphs.at(-1)?.format.columns || paragraphs.length === 0 ? [...separated, between] : separated;
}

function joinParagraph({ format, pieces }: PastedParagraph): StyledText {
  // The line feed comes first and carries the format of its paragraph.
  return StyledText.join([StyledText.of('\n', format), ...pieces]);
}
