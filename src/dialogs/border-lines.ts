import type { CommandArguments } from '../map/command-sender';
import type { DocumentMap } from '../map/map';

type Widths = [
  left: number,
  right: number,
  bottom: number,
  top: number,
  horizontal: number,
  vertical: number,
];

/** Which lines a cell, or a range of them, gets; the last two lie inside. Others know the presets by number, from 1. */
export const borderPresets: [name: () => string, lines: Widths][] = [
  [() => _('No borders'), [0, 0, 0, 0, 0, 0]],
  [() => _('Left border'), [1, 0, 0, 0, 0, 0]],
  [() => _('Right border'), [0, 1, 0, 0, 0, 0]],
  [() => _('Left and right borders'), [1, 1, 0, 0, 0, 0]],
  [() => _('Top border'), [0, 0, 0, 1, 0, 0]],
  [() => _('Bottom border'), [0, 0, 1, 0, 0, 0]],
  [() => _('Top and bottom borders'), [0, 0, 1, 1, 0, 0]],
  [() => _('Outer borders'), [1, 1, 1, 1, 0, 0]],
  [() => _('Horizontal borders'), [0, 0, 1, 1, 1, 0]],
  [() => _('Outer and horizontal borders'), [1, 1, 1, 1, 1, 0]],
  [() => _('Outer and vertical borders'), [1, 1, 1, 1, 0, 1]],
  [() => _('All borders'), [1, 1, 1, 1, 1, 1]],
];

/**
 * The presets count from 1, and 0 is the core's own dialog. The colour is a number, or a text such as "#FF0000"; without
 * one, the lines are black.
 */
export function setBorderStyle(map: DocumentMap, preset: number, color: string | number = 0): void {
  const digits = typeof color === 'string' ? Number.parseInt(color.replace('#', ''), 16) : color;
  const widths = borderPresets[preset - 1]?.[1];
  if (preset === 0) map.sendVynCommand('.vyn:FormatCellBorders');
  else if (widths) map.sendVynCommand('.vyn:SetBorderStyle', describeBorders(widths, digits || 0));
  else app.console.log(`ignored border: ${preset}`);
}

function describeBorders(widths: Widths, color: number): CommandArguments {
  const lines = widths.map((width) => describeLine(width, color));
  const long = { type: 'long', value: 0 };
  return {
    OuterBorder: { type: '[]any', value: [...lines.slice(0, 4), long, long, long, long, long] },
    InnerBorder: {
      type: '[]any',
      value: [...lines.slice(4), { type: 'short', value: 0 }, { type: 'short', value: 127 }, long],
    },
  };
}

function describeLine(width: number, color: number): { type: string; value: CommandArguments } {
  return {
    type: 'com.kinvale.table.BorderLine2',
    value: {
      Color: { type: 'com.kinvale.util.Color', value: color },
      InnerLineWidth: { type: 'short', value: 0 },
      OuterLineWidth: { type: 'short', value: width },
      LineDistance: { type: 'short', value: 0 },
      LineStyle: { type: 'short', value: 0 },
      LineWidth: { type: 'unsigned long', value: 0 },
    },
  };
}
