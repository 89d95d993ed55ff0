import type { WidgetTable } from '../builder';
import { structure } from '../structure';

/** Which function builds which type of node. */
export const controlHandlers: WidgetTable = {
  ...structure,
};

/** Tool items that are not plain buttons, by their command. */
export const toolitemHandlers: WidgetTable = {
  '.vyn:InsertFormula': () => false,
  '.vyn:SetBorderStyle': () => false,
  '.vyn:TableCellBackgroundColor': () => false,
};

/** Menu items that are more than a row, by their id. */
export const menuItemHandlers: WidgetTable = {};
