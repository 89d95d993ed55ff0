import type { OfficeCommand } from '../protocol/office-command';

/** Bars send a number, and panels six digits. Undefined stands for no colour of its own. */
export function readColour(command: OfficeCommand): string | undefined {
  const names = ['FontColor', 'BackColor', 'CharBackColor', 'Color', command.name.replace('.vyn:', '')];
  const value = command.valueOf(names.find((name) => command.has(name)) ?? '');
  if (typeof value === 'string') return /^[\da-f]{6}$/i.test(value) ? `#${value.toLowerCase()}` : undefined;
  return writeColour(Number(value));
}

export function writeColour(number: number): string | undefined {
  return number >= 0 && number <= 0xffffff ? `#${number.toString(16).padStart(6, '0')}` : undefined;
}

/** What pages hear of a colour. -1 is none. */
export function numberOfColour(colour: string | undefined): number {
  return colour?.startsWith('#') ? Number.parseInt(colour.slice(1, 7), 16) : -1;
}
