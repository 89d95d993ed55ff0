interface Run {
  text: string;
  bold?: boolean;
}

export interface Paragraph {
  text?: string | (string | Run)[];
  /** For all letters of a text without runs. */
  bold?: boolean;
  align?: string;
}

/**
 * Capitals are bold, and lines with dashes are in the middle, so that the file tells whether they still are: capitals that have
 * lost their bold become small letters here, and dashes that have left the middle become dots.
 */
export function textOf({ text = '', bold = false, align }: Paragraph): string {
  const runs = typeof text === 'string' ? [{ text, bold }] : text;
  const letters = runs
    .map((run) => (typeof run === 'string' ? { text: run } : run))
    .map(({ text, bold }: Run) => (bold ? text : text.toLowerCase()))
    .join('');
  return align === 'center' ? letters : letters.replaceAll('-', '.');
}
