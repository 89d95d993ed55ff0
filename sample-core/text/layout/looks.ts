import { familiesOf, Ruler } from '../../shared/fonts';
import { type Format, formatOf, markOf, paragraphFormatOf, type TableFormat } from '../../shared/format';
import { getOrCreate } from '../../shared/get-or-create';
import { changeLook } from './change-look';
import { defaults, styleOf } from './styles';

/** All there is to know about a paragraph or a letter in it: what it says itself, what its style says, and what is usual. */
export type Look = Readonly<
  Required<Omit<Format, keyof TableFormat | 'pageMargins' | 'comments' | 'change' | 'picture'>>
>;

const linkLook: Format = { color: '#0f6cbd', underline: 'single' };

// Formats go through their marks here, which drops undefined fields: these would hide what the style says.
const paragraphLooks = new Map<string, Look>();
const looks = new Map<string, Look>();

export function paragraphLookOf(paragraph: Format): Look {
  const mark = markOf(paragraph);
  return getOrCreate(paragraphLooks, mark, () => {
    const format = formatOf(mark);
    return { ...defaults, ...styleOf(format), ...paragraphFormatOf(format) };
  });
}

export function lookOf(letters: Format, paragraph: Format): Look {
  const mark = markOf(letters);
  return getOrCreate(looks, mark + markOf(paragraph), () => {
    const format = formatOf(mark);
    return {
      ...paragraphLookOf(paragraph),
      ...(format.link ? linkLook : {}),
      ...format,
      ...(format.change ? changeLook(format.change) : {}),
    };
  });
}

/** How letters are drawn. Everything is in twips. */
export interface Pen {
  /** For a canvas on which one pixel is one twip, so that measures hold at every zoom. */
  font: string;
  size: number;
  /** How far above the line the letters stand. */
  rise: number;
  measure(text: string): number;
}

const pens = new WeakMap<Look, Pen>();
const rulers = new Map<string, Ruler>();

export function penOf(look: Look): Pen {
  return getOrCreate(pens, look, () => createPen(look));
}

function createPen({ font, size: points, bold, italic, script }: Look): Pen {
  const fullSize = points * 20;
  const size = script === 'none' ? fullSize : fullSize * 0.6;
  const rise = { none: 0, super: fullSize * 0.35, sub: fullSize * -0.15 }[script];
  const families = familiesOf(font, bold, italic);
  // Letters grow evenly, so the measures of one size do for all.
  const ruler = getOrCreate(rulers, families, () => new Ruler(`${measuredSize}px ${families}`));
  return {
    font: `${size}px ${families}`,
    size,
    rise,
    measure: (text) => (ruler.measure(text) * size) / measuredSize,
  };
}

const measuredSize = 1000;
