/*
 * Two lookup tables pair a widget type or a command with the function that builds it on a phone.
 * The functions come from the neighbouring modules; only the separator is wrapped here, so that it
 * gets a fresh `div` as its parent. The tables hold no state and run nothing but the spread over
 * the colour commands when the module loads.
 */
import type { WidgetTable } from '../builder';
import { colourCommands } from '../widgets/colour-commands';
import { separator } from '../widgets/texts';
import { colourControl } from './colour-control';
import { checkbox, edit, listbox, radiobutton } from './fields';
import { formattingButton } from './formatting-button';
import { fontworkShapes } from './fontwork';
import { frame, grid, panel, popupContainer, toolbox } from './layout';
import { lineStyle, lineWidth } from './line-tools';

/** The widgets that look different on phones; all others are those of `../widgets/table.ts`. */
export const phoneWidgets: WidgetTable = {
  checkbox,
  colorlistbox: colourControl,
  edit,
  frame,
  grid,
  listbox,
  'mobile-popup-container': popupContainer,
  panel,
  radiobutton,
  // The panel itself scrolls.
  scrollwindow: undefined,
  // No cell stands around it, and the whole dialog would become the line.
  separator: (parent, node, builder) => separator(builder.append(parent, 'div'), node, builder),
  toolbox,
};

/**
 * Adds no element and leaves its arguments alone, so an item mapped to it gets nothing from here.
 */
const nothing = (): boolean => false;

/**
 * The spread has to stay first: a command named again below it then gets the entry below.
 */
export const phoneToolItems: WidgetTable = {
  ...Object.fromEntries(colourCommands.map((command) => [command, colourControl])),
  '.vyn:ExtrusionToggle': nothing,
  '.vyn:FontworkAlignmentFloater': nothing,
  '.vyn:FontworkCharacterSpacingFloater': nothing,
  '.vyn:FontworkShapeType': fontworkShapes,
  '.vyn:Grow': nothing,
  '.vyn:LineEndStyle': nothing,
  '.vyn:ResetAttributes': formattingButton,
  '.vyn:SetDefault': formattingButton,
  '.vyn:Shrink': nothing,
  '.vyn:StyleNewByExampleimg': nothing,
  '.vyn:StyleUpdateByExampleimg': nothing,
  '.vyn:XLineStyle': lineStyle,
  SelectWidth: lineWidth,
};
