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

/** The others that come with the core. Only these have translations, as users name their own. */
const ownNames = new Set(
  `
  Default | Default Paragraph Style | Result | Result2 | Heading | Heading1 | Report | Object with no fill and no line | Normal
  | Heading 1 | Heading 2 | Heading 3 | Numbering Symbols | Bullets | Table Contents | Quotations |
  Index | Caption | List | Text Body | default | gray1 | gray2 | gray3 | bw1 | bw2 | bw3 | orange1 |
  orange2 | orange3 | turquoise1 | turquoise2 | turquoise3 | blue1 | blue2 | blue3 | sun1 | sun2 |
  sun3 | earth1 | earth2 | earth3 | green1 | green2 | green3 | seetang1 | seetang2 | seetang3 |
  lightblue1 | lightblue2 | lightblue3 | yellow1 | yellow2 | yellow3 | bw | orange | turquoise | blue
  | sun | earth | green | seetang | lightblue | yellow | Clear formatting | Default Style |
  Page Number | Drop Caps | Visited Internet Link | Placeholder | Index Link | Rubies |
  Vertical Numbering Symbols | Emphasis | Strong Emphasis | Source Text | Example | User Entry |
  Variable | Definition | Teletype | Title | Subtitle | Signature | List Indent | Marginalia |
  Heading 4 | Heading 5 | Heading 6 | Heading 7 | Heading 8 | Heading 9 | Heading 10 |
  Numbering 1 Start | Numbering 1 | Numbering 1 End | Numbering 1 Cont. | Numbering 2 Start |
  Numbering 2 | Numbering 2 End | Numbering 2 Cont. | Numbering 3 Start | Numbering 3 |
  Numbering 3 End | Numbering 3 Cont. | Numbering 4 Start | Numbering 4 | Numbering 4 End |
  Numbering 4 Cont. | Numbering 5 Start | Numbering 5 | Numbering 5 End | Numbering 5 Cont. |
  List 1 Start | List 1 | List 1 End | List 1 Cont. | List 2 Start | List 2 | List 2 End |
  List 2 Cont. | List 3 Start | List 3 | List 3 End | List 3 Cont. | List 4 Start | List 4 |
  List 4 End | List 4 Cont. | List 5 Start | List 5 | List 5 End | List 5 Cont. | Index Heading |
  Index 1 | Index 2 | Index 3 | Index Separator | Contents Heading | Contents 1 | Contents 2 |
  Contents 3 | Contents 4 | Contents 5 | User Index Heading | User Index 1 | User Index 2 |
  User Index 3 | User Index 4 | User Index 5 | Contents 6 | Contents 7 | Contents 8 | Contents 9 |
  Contents 10 | Illustration Index Heading | Illustration Index 1 | Bibliography Heading |
  Bibliography 1 | User Index 6 | User Index 7 | User Index 8 | User Index 9 | User Index 10 | Header
  | Footer | Table Heading | Illustration | Table | Text | Footnote | Addressee | Sender | Endnote |
  Drawing | Preformatted Text | Horizontal Line | List Contents | List Heading | First Page |
  Left Page | Right Page | Envelope | HTML | Landscape | Graphics | Frame | OLE | Formula | Watermark
  | Labels
`
    .split('|')
    .map((name) => name.trim()),
);

/**
 * Turns the core's name of a style into the text to show, trying three sources in turn. "outline3"
 * becomes "Outline 3" and is translated; a key of `otherNames` is replaced and then translated, as
 * "Text body" becomes "Text Body"; a name in `ownNames` is translated as it stands. Whatever is
 * left, such as "My own", comes back untouched, so a user's style is not translated by accident.
 * The comparison minds upper and lower case: "standard" gives "Default", but "Standard" gives
 * "Default Style". The result is for display; callers keep the original name as the value they
 * send.
 */
export function nameStyle(style: string): string {
  // Users may begin the names of their own styles like that, too.
  if (/^outline\d+$/.test(style)) return _(style.replace('outline', 'Outline '));
  // A plain lookup would also find what objects inherit, so a user's style named "constructor"
  // would hand a function to `_`. Checking for an own key lets such a name fall through and be
  // shown as it is; it also guarantees that the value behind the `!` exists. The replaced wording
  // goes straight to `_` and need not be listed in `ownNames`, so a new entry here needs a
  // translation but no second entry there. This lookup has to come before the one in `ownNames`,
  // since names such as "title" are known here under another spelling.
  if (Object.hasOwn(otherNames, style)) return _(otherNames[style]!);
  return ownNames.has(style) ? _(style) : style;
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
