export interface PaletteOptions {
  /** The current colour, which is marked. */
  color?: string;
  /** Offers to choose no colour. */
  transparent?: boolean;
}

/**
 * Opens a palette at an element. The callback runs once, when the palette closes: with six hexadecimal digits, with ""
 * for no colour, or with nothing when none was picked. A colour in place of the options also offers no colour.
 */
export function colorPalettePopup(
  anchor: Element,
  options: PaletteOptions | string,
  callback: (color?: string) => void,
): void {
  throw new Error(`To come: ${anchor.id} ${String(options)} ${String(callback)}`);
}
