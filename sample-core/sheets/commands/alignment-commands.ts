/*
 * Lists the commands that align, wrap and indent the selected cells. Alignment and wrapping are
 * toggles, while indent builds a pair of commands that step the indent up and down within bounds.
 * Both kinds change cells through formatSelected.
 */
import type { CellFormat } from '../model/cell';
import { formatAtCursor, formatSelected, toggle } from './change-formats';
import type { CommandEntry, SheetCommand } from './sheet-command';

const indentStepTwips = 200;
const mostIndentTwips = 15 * indentStepTwips;

/** Where a text stands in its cell. Bars and menus have names of their own for the same. */
export const alignmentCommands: CommandEntry[] = [
  ...named(['AlignLeft', 'CommonAlignLeft'], toggle({ align: 'left' })),
  ...named(['AlignHorizontalCenter', 'CommonAlignHorizontalCenter'], toggle({ align: 'center' })),
  ...named(['AlignRight', 'CommonAlignRight'], toggle({ align: 'right' })),
  ...named(['AlignBlock', 'CommonAlignJustified'], toggle({ align: 'justify' })),
  ...named(['AlignTop', 'CommonAlignTop'], toggle({ verticalAlign: 'top' })),
  ...named(['AlignVCenter', 'CommonAlignVerticalCenter'], toggle({ verticalAlign: 'middle' })),
  ...named(['AlignBottom', 'CommonAlignBottom'], toggle({ verticalAlign: 'bottom' })),
  ['.vyn:WrapText', toggle({ wrap: true })],
  ['.vyn:IncrementIndent', indent(indentStepTwips)],
  ['.vyn:DecrementIndent', indent(-indentStepTwips)],
];

/**
 * Each name gets the same command object, so the state is the same under all of them.
 */
function named(names: string[], command: SheetCommand): CommandEntry[] {
  return names.map((name) => [`.vyn:${name}`, command]);
}

function indent(by: number): SheetCommand {
  // The result stays between 0 and 3000 twips: 2900 goes up to 3000, and 100 goes down to 0.
  const next = ({ indent: current = 0 }: CellFormat): number =>
    Math.max(0, Math.min(current + by, mostIndentTwips));
  return {
    // An indent of 0 is stored as undefined, like that of a cell that never had one.
    run: (session, view) =>
      formatSelected(session, view, (format) => ({ indent: next(format) || undefined })),
    // Disabled when a step would leave the cursor's cell as it is, for example at 0 when going
    // down.
    state: (session, view) => {
      const format = formatAtCursor(session, view);
      return next(format) === (format.indent ?? 0) ? 'disabled' : 'enabled';
    },
  };
}
