import type { WidgetTable } from '../builder';
import { colourCommands } from './colour-commands';
import { structure } from './structure';
import { borderstyle } from './borders';
import { checkbox, radiobutton } from './check-boxes';
import { colorlistbox } from './colour-button';
import { colorsample, divcontainer } from './colour-samples';
import { combobox, comboboxentry } from './combo-box';
import { comment, emptyCommentWizard, rootcomment } from './comments';
import { buttonbox, frame, grid, toolbox } from './containers';
import { drawingarea } from './drawing-area';
import { expander, panel } from './expander';
import { submenu, tabulofuncpanel } from './explorable';
import { iconview } from './icon-view';
import { listbox } from './list-box';
import { menubutton } from './menu-button';
import { customtoolitem, insertTableItem, menuitem } from './menu-item';
import { formattedfield, metricfield, spinfield } from './number-fields';
import { pushbutton } from './push-button';
import { spinnerimg } from './spinner-image';
import { paneltabs, tabcontrol } from './tabs';
import { edit, multilineedit } from './text-fields';
import { fixedtext, htmlcontrol, separator } from './texts';
import { treelistbox } from './tree';
import { valueset } from './value-set';

/** Which function builds which type of node. */
export const commonWidgets: WidgetTable = {
  ...structure,
  // What holds others
  buttonbox,
  divcontainer,
  expander,
  frame,
  grid,
  panel,
  paneltabs,
  submenu,
  tabcontrol,
  tabulofuncpanel,
  toolbox,
  // To enter or choose something
  borderstyle,
  checkbox,
  colorlistbox,
  colorsample,
  combobox,
  comboboxentry,
  edit,
  formattedfield,
  iconview,
  listbox,
  metricfield,
  multilineedit,
  radiobutton,
  spinfield,
  treelistbox,
  valueset,
  // To press
  customtoolitem,
  drawingarea,
  menubutton,
  menuitem,
  okbutton: pushbutton,
  pushbutton,
  // Comments
  comment,
  emptyCommentWizard,
  rootcomment,
  // To look at
  fixedtext,
  htmlcontrol,
  separator,
  spinnerimg,
};

/** Tool items that are not plain buttons, by their command. */
export const commonToolItems: WidgetTable = {
  ...Object.fromEntries(colourCommands.map((command) => [command, colorlistbox])),
  '.vyn:InsertFormula': () => false,
  '.vyn:SetBorderStyle': () => false,
  '.vyn:TableCellBackgroundColor': () => false,
};

/** Menu items that are more than a row, by their id. */
export const commonMenuItems: WidgetTable = {
  inserttable: insertTableItem,
};
