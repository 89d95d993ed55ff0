/*
 * Gives the selected cells one of a few fixed looks, picked by the Style argument of the command.
 */
import type { CellFormat } from '../model/cell';
import { usualFormat } from './clear-commands';
import { formatSelected } from './change-formats';
import type { CommandEntry } from './sheet-command';

/**
 * Default names every property of a format, each as undefined, while the others name only the two
 * that they set.
 */
const styles = new Map<string, CellFormat>([
  ['Default', usualFormat],
  ['Heading 1', { bold: true, size: 18 }],
  ['Heading 2', { bold: true, size: 12 }],
  ['Good', { color: '#006600', fill: '#ccffcc' }],
  ['Neutral', { color: '#996600', fill: '#ffffcc' }],
  ['Bad', { color: '#cc0000', fill: '#ffcccc' }],
]);

/** Cells take the look of a style, but don't remember which one it was. */
export const cellStyleCommands: CommandEntry[] = [
  [
    '.vyn:StyleApply',
    {
      run: (session, view, command) => {
        // A name that isn't in the map changes nothing.
        const format = styles.get(command.textOf('Style'));
        if (format) formatSelected(session, view, format);
      },
    },
  ],
];
