/** What each command last had, in whichever bar or dialog: "#" and six digits, or "transparent". */
export const _colorLastSelection: Record<string, string> = Object.create(null);

/** -1 means no colour. */
export function parseHexColor(text: string): number {
  return text === 'transparent' ? -1 : Number.parseInt(text, 16);
}

/** What is shown for a command without a value: "#" is no colour, and 0 is black. */
export function _getDefaultColorForCommand(command: string): '#' | 0 {
  return ['.vyn:BackColor', '.vyn:CharBackColor', '.vyn:BackgroundColor'].includes(command) ? '#' : 0;
}
