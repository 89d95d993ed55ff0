import type { Format } from '../../shared/format';

/** What a style says where it differs from the default one. */
export interface Style extends Format {
  /** The style of the paragraph that one begins at the end of one like this. */
  next?: string;
  /** Stays on the page of the paragraph behind it. */
  keepsWithNext?: boolean;
  /** Paints a line along the left edge. */
  edge?: string;
  /** Paints the ground behind the paragraph. */
  ground?: string;
}

export const defaultStyle = 'Default Paragraph Style';

const sans = 'DejaVu Sans Condensed';
const ink = '#17324d';

/** What is not said anywhere. */
export const defaults = {
  font: 'DejaVu Serif Condensed',
  size: 12,
  bold: false,
  italic: false,
  underline: 'none',
  strikeout: false,
  overline: false,
  script: 'none',
  color: '#1f2328',
  highlight: 'none',
  link: '',
  language: 'en-US',
  choices: [],
  style: defaultStyle,
  align: 'left',
  lineSpacing: 1.25,
  above: 0,
  below: 0,
  indent: 0,
  rightIndent: 0,
  firstLine: 0,
  list: 'none',
  bullet: '•',
  level: 0,
  startsPage: false,
  tabs: [],
} satisfies Format;

/** In the order in which pages offer them. */
export const styles = new Map<string, Style>([
  [defaultStyle, {}],
  ['Text body', { below: 160 }],
  ['Title', { font: 'DejaVu Sans Light', size: 30, color: ink, lineSpacing: 1, below: 60, next: 'Subtitle' }],
  ['Subtitle', { font: sans, size: 13, color: '#5b6b7b', below: 360, next: 'Text body' }],
  ['Heading 1', heading({ size: 18, above: 320, below: 120 })],
  ['Heading 2', heading({ size: 14, above: 240, below: 80 })],
  ['Heading 3', heading({ size: 12, above: 200, below: 60, color: '#0f6cbd' })],
  ['Heading 4', heading({ size: 11, above: 160, below: 40, color: '#5b6b7b' })],
  [
    'Quotations',
    {
      italic: true,
      color: '#3d4c5c',
      indent: 480,
      rightIndent: 480,
      above: 120,
      below: 280,
      edge: '#e0a33b',
    },
  ],
  [
    'Preformatted Text',
    {
      font: 'DejaVu Sans Mono',
      size: 10,
      indent: 160,
      rightIndent: 160,
      ground: '#f2f4f7',
      language: 'none',
    },
  ],
  ['Caption', { font: sans, size: 9.5, color: '#5b6b7b', above: 60, below: 240 }],
]);

/** Those of texts that stand in something else, such as a shape. Nobody chooses them. */
const hiddenStyles = new Map<string, Style>();

/** The name says all that is in the style, so that equal ones are one. */
export function hiddenStyle(style: Style): string {
  const name = JSON.stringify(style);
  hiddenStyles.set(name, style);
  return name;
}

function heading(style: Style): Style {
  return {
    font: sans,
    bold: true,
    color: ink,
    lineSpacing: 1.1,
    next: 'Text body',
    keepsWithNext: true,
    ...style,
  };
}

/** What the style of a paragraph says; a style that we don't know says nothing. */
export function styleOf({ style = defaultStyle }: Format): Style {
  return styles.get(style) ?? hiddenStyles.get(style) ?? {};
}
