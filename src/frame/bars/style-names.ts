/** What the core calls its styles, where that differs from what we call them before translation. */
const otherNames: Record<string, string> = {
  standard: 'Default',
  objectwitharrow: 'Object with arrow',
  objectwithshadow: 'Object with shadow',
  objectwithoutfill: 'Object without fill',
  text: 'Text',
  textbody: 'Text body',
  textbodyjustfied: 'Text body justified',
  textbodyindent: 'First line indent',
  title: 'Title',
  title1: 'Title1',
  title2: 'Title2',
  headline: 'Heading',
  headline1: 'Heading1',
  headline2: 'Heading2',
  measure: 'Dimension Line',
  background: 'Background',
  backgroundobjects: 'Background objects',
  notes: 'Notes',
  subtitle: 'Subtitle',
  'Bullet Symbols': 'Bullets',
  'Footnote Symbol': 'Footnote Characters',
  'Caption characters': 'Caption Characters',
  'Internet link': 'Internet Link',
  'Endnote Symbol': 'Endnote Characters',
  'Line numbering': 'Line Numbering',
  'Main index entry': 'Main Index Entry',
  'Footnote anchor': 'Footnote Anchor',
  'Endnote anchor': 'Endnote Anchor',
  Citation: 'Quotation',
  'Text body': 'Text Body',
  Standard: 'Default Style',
  'First line indent': 'First Line Indent',
  'Hanging indent': 'Hanging Indent',
  'Text body indent': 'Text Body Indent',
  Salutation: 'Complimentary Close',
  'Object index heading': 'Object Index Heading',
  'Object index 1': 'Object Index 1',
  'Table index heading': 'Table Index Heading',
  'Table index 1': 'Table Index 1',
  'Header left': 'Header Left',
  'Header right': 'Header Right',
  'Footer left': 'Footer Left',
  'Footer right': 'Footer Right',
  'Frame contents': 'Frame Contents',
};

/**
 * The name of a style in the user's language. Only the styles that come with the core have translations; users name their
 * own.
 */
export function nameStyle(style: string): string {
  if (style.startsWith('outline')) return `${_('Outline')} ${style.slice('outline'.length)}`;
  return _(Object.hasOwn(otherNames, style) ? otherNames[style]! : style);
}

/** The layouts that a slide can have, with the core's numbers. */
export const slideLayouts: [id: number, name: string][] = [
  [0, 'Title Slide'],
  [1, 'Title, Content'],
  [3, 'Title and 2 Content'],
  [19, 'Title Only'],
  [20, 'Blank Slide'],
  [32, 'Centered Text'],
  [12, 'Title, Content and 2 Content'],
  [15, 'Title, 2 Content and Content'],
  [16, 'Title, 2 Content over Content'],
  [14, 'Title, Content over Content'],
  [18, 'Title, 4 Content'],
  [34, 'Title, 6 Content'],
  [27, 'Vertical Title, Text, Chart'],
  [28, 'Vertical Title, Vertical Text'],
  [29, 'Title, Vertical Text'],
  [30, 'Title, Vertical Text, Clipart'],
];
