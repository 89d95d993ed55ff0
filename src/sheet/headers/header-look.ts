const defaultGradient = ['#3465A4', '#729FCF', '#004586'] as const;

/** How the entries of a header look. The page's style sheets say it, in classes that are read once. */
export class HeaderLook {
  readonly textColor: string;
  readonly backgroundColor: string;
  readonly borderColor: string;
  readonly fontFamily: string;
  readonly cursor: string;
  readonly hoverColor: string;
  /** Of entries that are selected or hold the cell cursor. */
  readonly selectionTextColor: string;
  readonly selectionBackgroundGradient: readonly [string, string, string];
  readonly resizeCursor: string;

  constructor(className: string) {
    const normal = readStyle(className);
    this.textColor = normal.color;
    this.backgroundColor = normal.backgroundColor;
    this.borderColor = normal.borderTopColor;
    this.fontFamily = normal.fontFamily;
    this.cursor = normal.cursor;
    this.hoverColor = readStyle(`${className}-hover`).backgroundColor;
    const selected = readStyle(`${className}-selected`);
    this.selectionTextColor = selected.color;
    this.selectionBackgroundGradient = readGradient(selected.backgroundImage);
    this.resizeCursor = readStyle(`${className}-resize`).cursor;
  }
}

export type ReadStyle = Pick<
  CSSStyleDeclaration,
  'color' | 'backgroundColor' | 'backgroundImage' | 'borderTopColor' | 'fontFamily' | 'fontSize' | 'cursor'
>;

/** What a class of the style sheets says. */
export function readStyle(className: string): ReadStyle {
  const element = document.createElement('div');
  element.className = className;
  document.body.append(element);
  // The style itself would know nothing any more once the element is gone.
  const { color, backgroundColor, backgroundImage, borderTopColor, fontFamily, fontSize, cursor } =
    getComputedStyle(element);
  element.remove();
  return { color, backgroundColor, backgroundImage, borderTopColor, fontFamily, fontSize, cursor };
}

/** From the top down. A style sheet may name fewer colours than the three that we draw with. */
export function readGradient(backgroundImage: string): readonly [string, string, string] {
  const [first, second = first, third = second] = backgroundImage.match(/rgba?\([^)]*\)/g) ?? [];
  return first && second && third ? [first, second, third] : defaultGradient;
}
