/*
 * Offers basic colours, eight tints of one of them, and one entry for no or automatic colour.
 * getContainer describes the widgets from the current state; later choices do not describe them
 * again but change the built elements, found by their ids. Each choice ends in `choose`, which
 * stores the colour, updates marks and sample, and then calls the owner back.
 */
import type { WidgetNode } from '../nodes';
import { paintSample } from '../widgets/colour-samples';

/** Each basic colour with its tints, from the darkest on. The first tints are gray. */
const colours: [basic: string, ...tints: string[]][] = [
  '#000000 #000000 #434343 #666666 #888888 #bbbbbb #dddddd #eeeeee #ffffff',
  '#980000 #5b0f00 #85200c #a61c00 #980000 #cc4125 #dd7e6b #e6b8af #ffffff',
  '#ff0000 #660000 #990000 #cc0000 #ff0000 #e06666 #ea9999 #f4cccc #ffffff',
  '#ff9900 #783f04 #b45f06 #e69138 #ff9900 #f6b26b #f9cb9c #fce5cd #ffffff',
  '#ffff00 #7f6000 #bf9000 #f1c232 #ffff00 #ffd966 #ffe599 #fff2cc #ffffff',
  '#00ff00 #274e13 #38761d #6aa84f #00ff00 #93c47d #b6d7a8 #d9ead3 #ffffff',
  '#00ffff #0c343d #134f5c #45818e #00ffff #76a5af #a2c4c9 #d0e0e3 #ffffff',
  '#0000ff #073763 #0b5394 #3d85c6 #0000ff #6fa8dc #9fc5e8 #cfe2f3 #ffffff',
  '#9900ff #20124d #351c75 #674ea7 #9900ff #8e7cc3 #b4a7d6 #d9d2e9 #ffffff',
  '#ff00ff #4c1130 #741b47 #a64d79 #ff00ff #c27ba0 #d5a6bd #ead1dc #ffffff',
].map((row) => row.split(' ') as [string, ...string[]]);

/** Where a row has its basic colour, and the first one a middle gray. */
const middleTint = 3;

export interface ColorPickerOptions {
  /** "#" and six digits; "#" alone for none. */
  selectedColor: string;
  /** What one can choose in place of a colour. */
  pseudoColour: 'no' | 'auto';
  /** Gets six hexadecimal digits, or "transparent". */
  selectionCallback(colour: string): void;
}

/**
 * Counts the pickers, so that the element ids of one never match those of another in the same
 * page.
 */
let lastId = 0;

/**
 * Ten colours, and the tints of the one that was chosen last. It is described as a tree of widgets, and finds its
 * elements once these are built.
 */
export class ColorPicker {
  private readonly id = `color-picker-${(lastId += 1)}`;
  /**
   * A single element for all basic colours: appending it to one square takes it out of the square
   * before.
   */
  private readonly mark = document.createElement('span');
  private selectedColor: string;
  private basicIndex: number;

  constructor(
    /** Shows the colour in the row that opens the picker. */
    private readonly sample: HTMLElement,
    private readonly options: ColorPickerOptions,
  ) {
    this.selectedColor = options.selectedColor;
    // A colour that is in no row, "#" included, gives -1 and so starts with the gray row 0.
    // "#e06666" gives row 2.
    this.basicIndex = Math.max(0, basicIndexOf(this.selectedColor));
    this.mark.className = 'colors-container-basic-color-mark';
    this.showSample();
  }

  getContainer(): WidgetNode {
    const rows = [this.tints.slice(0, 4), this.tints.slice(4)];
    return box('colors-container', [
      this.describePseudoColour(),
      box(
        'colors-container-basic-colors-row',
        colours.map(([color], index) => ({
          type: 'colorsample',
          id: `${this.id}-basic-color-${index}`,
          size: 'small',
          color,
          selected: index === this.basicIndex,
          mark: this.mark,
          handlers: onClick(() => this.chooseBasicColour(index)),
        })),
      ),
      box(
        '',
        rows.map((row, line) =>
          box(
            'colors-container-tints',
            row.map((color, column) => ({
              type: 'colorsample',
              id: this.tintId(line * 4 + column),
              size: 'big',
              color,
              selected: color === this.selectedColor,
              handlers: onClick(() => this.chooseTint(line * 4 + column)),
            })),
          ),
        ),
      ),
    ]);
  }

  /** The row of the picker has opened. */
  onShow(): void {
    // For "#" the check mark is already in the description, and no tint could match.
    if (this.selectedColor !== '#') this.showTints();
  }

  private get tints(): string[] {
    // Leaves out the basic colour at the front. basicIndex stays within the table, as it comes
    // from a search limited to 0 or from the table's own indexes.
    return colours[this.basicIndex]!.slice(1);
  }

  /**
   * Named by position and not by colour, so the same squares can be repainted when the basic
   * colour changes.
   */
  private tintId(index: number): string {
    return `${this.id}-tint-${index}`;
  }

  private describePseudoColour(): WidgetNode {
    const kind = this.options.pseudoColour;
    const style = `${kind}-color-control`;
    const label = kind === 'no' ? _('No color') : _('Automatic color');
    const choose = (): void => this.choose('#');
    return {
      ...box(`colors-container-${kind}-color-row`, [
        box('', [
          { type: 'fixedtext', text: '', style: `${style}-icon` },
          { type: 'fixedtext', text: label, style: `${style}-label` },
        ]),
        {
          type: 'fixedtext',
          id: `${this.id}-${kind}-color`,
          text: this.pseudoMark,
          style: `${style}-mark`,
        },
      ]),
      handlers: onClick(choose),
    };
  }

  private chooseBasicColour(index: number): void {
    this.basicIndex = index;
    // Must happen before the mark moves, while its parent is still the square chosen earlier.
    this.mark.parentElement?.classList.remove('colors-container-selected-basic-color');
    const square = document.getElementById(`${this.id}-basic-color-${index}`);
    square?.append(this.mark);
    square?.classList.add('colors-container-selected-basic-color');
    // A basic colour is a choice in itself: red selects tint 3, "#ff0000", and black selects
    // "#888888".
    this.chooseTint(middleTint);
  }

  private chooseTint(index: number): void {
    this.choose(this.tints[index]!);
  }

  private choose(colour: string): void {
    // Set first, because the tints, the check mark and the sample are all drawn from it.
    this.selectedColor = colour;
    this.showTints();
    this.showSample();
    // The owner gets "#ff0000" as "ff0000", and "#" as "transparent", for automatic colour too.
    this.options.selectionCallback(colour === '#' ? 'transparent' : colour.slice(1));
  }

  private showTints(): void {
    this.tints.forEach((tint, index) => {
      const square = document.getElementById(this.tintId(index));
      if (!square) return;
      paintSample(square, tint);
      const mark = square.querySelector<HTMLElement>('.colors-container-tint-mark');
      // Also hides the mark of the tint chosen before, since every square is gone through.
      if (mark) mark.hidden = tint !== this.selectedColor;
    });
    const mark = document.getElementById(`${this.id}-${this.options.pseudoColour}-color`);
    if (mark) mark.textContent = this.pseudoMark;
  }

  private get pseudoMark(): string {
    return this.selectedColor === '#' ? '\u2714' : '';
  }

  private showSample(): void {
    const isNone = this.selectedColor === '#';
    // An empty value takes the inline colour away, and the class then shows the state.
    this.sample.style.backgroundColor = isNone ? '' : this.selectedColor;
    this.sample.classList.toggle(`${this.options.pseudoColour}-color-selected`, isNone);
  }
}

/**
 * Compares text exactly, so digits must be lower case as in the table. White ends every row, and
 * the first row wins, so "#ffffff" gives 0. Without a match it is -1.
 */
function basicIndexOf(colour: string): number {
  return colours.findIndex(([, ...tints]) => tints.includes(colour));
}

function box(style: string, children: WidgetNode[]): WidgetNode {
  return { type: 'divcontainer', style, children };
}

function onClick(handler: () => void): { event: string; handler: () => void }[] {
  return [{ event: 'click', handler }];
}
