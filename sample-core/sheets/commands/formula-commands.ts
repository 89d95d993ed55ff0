/*
 * Connects commands around formulas and lists to the helpers that do the work. Apart from
 * `.vyn:CurrentFormulaRange`, which first turns its four numbers into a range on the sheet, the
 * entries just pass the call on.
 */
import { endEdit } from '../cell-editing';
import { tellFunctions } from '../formula-line/function-list';
import { changeLastReference } from '../formula-line/pointing';
import { rangeOf } from '../model/places';
import { openList } from '../validity';
import type { CommandEntry } from './sheet-command';

export const formulaCommands: CommandEntry[] = [
  ['.vyn:Cancel', { run: (session, view) => endEdit(session, view, false) }],
  ['.vyn:DataSelect', { run: openList }],
  // Desktops would need a dialog for it.
  [
    '.vyn:FunctionDialog',
    {
      run: (_session, view) => tellFunctions(view),
      state: (_session, { isPhone }) => (isPhone ? 'enabled' : 'disabled'),
    },
  ],
  [
    '.vyn:CurrentFormulaRange',
    {
      run: (session, view, command) => {
        const { columns, rows } = session.sheetOf(view).properties;
        // Numbers count from 0 and are pulled onto the sheet: a column of -1 becomes 0, and one
        // past the end becomes the last. The reference in the formula thus cannot point outside.
        const place = (column: string, row: string): { column: number; row: number } => ({
          column: Math.max(0, Math.min(columns.count - 1, command.numberOf(column))),
          row: Math.max(0, Math.min(rows.count - 1, command.numberOf(row))),
        });
        const range = rangeOf(place('StartCol', 'StartRow'), place('EndCol', 'EndRow'));
        changeLastReference(session, view, range);
      },
    },
  ],
];
