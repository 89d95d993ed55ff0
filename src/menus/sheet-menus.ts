/*
 * Builds the insert, format, sheet, data and tools menus of spreadsheets as nested rows. Each
 * function returns a new tree for one menu, and the trees have nothing in common but the rows
 * taken from the shared entries. Some wording is looked up through _ and _VYN while a function
 * runs, so these globals must exist before the call. A string row is a command, or '-' for a line;
 * an object row adds such things as an id, a name, a label or a submenu.
 */
import type { MenuRow } from './menu-definition';
import {
  changeCase,
  insertComment,
  insertLink,
  insertPicture,
  letterStyles,
  runMacro,
  spelling,
  verticalAlignment,
} from './shared-entries';

/** The menus that only spreadsheets have. */

export function insertMenu(): MenuRow {
  // insertPicture is called, as one of its names goes through _, while insertComment and
  // insertLink are the same objects that the menus of other documents hold. Changing a property of
  // such a row here would change it there too, so a variation needs its own object. The field
  // submenu has no id, whereas those for texts and slides have 'insertfield'.
  return {
    type: 'menu',
    id: 'insert',
    label: '.vyn:InsertMenu',
    menu: [
      ...insertPicture(),
      '.vyn:DataDataPilotRun',
      insertComment,
      '.vyn:InsertObjectChart',
      '.vyn:FontworkGalleryFloater',
      '.vyn:DrawText',
      '.vyn:VerticalText',
      '.vyn:FunctionDialog',
      '-',
      insertLink,
      '.vyn:InsertSymbol',
      '-',
      {
        type: 'menu',
        // Only texts have a label for it.
        name: _VYN('.vyn:InsertField', 'text'),
        menu: ['.vyn:InsertCurrentDate', '.vyn:InsertCurrentTime'],
      },
      '.vyn:EditHeaderAndFooter',
    ],
  };
}

/**
 * Neither letterStyles nor changeCase begins or ends with a line, so the '-' next to them has to
 * be given here. The text submenu thus has 9 + 1 + 2 + 1 + 1 + 1 + 7 = 22 rows, 5 of them lines.
 */
export function formatMenu(): MenuRow {
  return {
    type: 'menu',
    id: 'format',
    label: '.vyn:FormatMenu',
    menu: [
      {
        type: 'menu',
        label: '.vyn:FormatTextMenu',
        menu: [
          ...letterStyles,
          '-',
          '.vyn:Shadowed',
          '.vyn:OutlineFont',
          '-',
          '.vyn:WrapText',
          '-',
          ...changeCase,
        ],
      },
      {
        type: 'menu',
        label: '.vyn:TextAlign',
        menu: [
          '.vyn:CommonAlignLeft',
          '.vyn:CommonAlignHorizontalCenter',
          '.vyn:CommonAlignRight',
          '.vyn:CommonAlignJustified',
          '-',
          ...verticalAlignment,
        ],
      },
      {
        type: 'menu',
        label: '.vyn:NumberFormatMenu',
        menu: [
          '.vyn:NumberFormatStandard',
          '.vyn:NumberFormatDecimal',
          '.vyn:NumberFormatPercent',
          '.vyn:NumberFormatCurrency',
          '.vyn:NumberFormatDate',
          '.vyn:NumberFormatTime',
          '.vyn:NumberFormatScientific',
          '-',
          '.vyn:NumberFormatThousands',
        ],
      },
      '-',
      '.vyn:FormatPaintbrush',
      '.vyn:ResetAttributes',
      {
        type: 'menu',
        label: '.vyn:PrintRangesMenu',
        menu: ['.vyn:DefinePrintArea', '.vyn:AddPrintArea', '.vyn:EditPrintArea', '.vyn:DeletePrintArea'],
      },
      {
        type: 'menu',
        label: '.vyn:ConditionalFormatMenu',
        menu: [
          '.vyn:ConditionalFormatDialog',
          '.vyn:ColorScaleFormatDialog',
          '.vyn:DataBarFormatDialog',
          '.vyn:IconSetFormatDialog',
          '.vyn:CondDateFormatDialog',
          '-',
          '.vyn:ConditionalFormatManagerDialog',
        ],
      },
      '-',
      '.vyn:FormatCellDialog',
      { type: 'menu', name: _('Rows'), menu: ['.vyn:RowHeight', '.vyn:SetOptimalRowHeight'] },
      { type: 'menu', name: _('Columns'), menu: ['.vyn:ColumnWidth', '.vyn:SetOptimalColumnWidth'] },
      '.vyn:FontDialog',
      '.vyn:ParagraphDialog',
      '.vyn:PageFormatDialog',
      '-',
      '.vyn:TransformDialog',
      '.vyn:FormatLine',
      '.vyn:FormatArea',
    ],
  };
}

/**
 * The commands for breaks are not spelled alike: InsertRowBreak, but DeleteRowbreak. Neither can
 * be had from the other by swapping the verb.
 */
export function sheetMenu(): MenuRow {
  return {
    type: 'menu',
    id: 'sheet',
    label: '.vyn:SheetMenu',
    menu: [
      '.vyn:InsertCell',
      {
        type: 'menu',
        label: '.vyn:InsertRowsMenu',
        menu: ['.vyn:InsertRowsBefore', '.vyn:InsertRowsAfter'],
      },
      {
        type: 'menu',
        label: '.vyn:InsertColumnsMenu',
        menu: ['.vyn:InsertColumnsBefore', '.vyn:InsertColumnsAfter'],
      },
      {
        type: 'menu',
        label: '.vyn:InsertBreakMenu',
        menu: ['.vyn:InsertRowBreak', '.vyn:InsertColumnBreak'],
      },
      '-',
      '.vyn:DeleteCell',
      '.vyn:DeleteRows',
      '.vyn:DeleteColumns',
      {
        type: 'menu',
        label: '.vyn:DelBreakMenu',
        menu: ['.vyn:DeleteRowbreak', '.vyn:DeleteColumnbreak'],
      },
    ],
  };
}

/**
 * DataDataPilotRun is in the insert menu too, as a bare string. Here it is an object with the
 * label of InsertPivotTable, which changes the wording but not the command, so a change of the
 * command concerns both places.
 */
export function dataMenu(): MenuRow {
  return {
    type: 'menu',
    id: 'data',
    label: '.vyn:DataMenu',
    menu: [
      '.vyn:DataSort',
      '.vyn:SortAscending',
      '.vyn:SortDescending',
      '.vyn:Validation',
      '.vyn:Calculate',
      '-',
      '.vyn:DataFilterAutoFilter',
      {
        type: 'menu',
        label: '.vyn:FilterMenu',
        menu: [
          '.vyn:DataFilterStandardFilter',
          '.vyn:DataFilterSpecialFilter',
          '-',
          '.vyn:DataFilterRemoveFilter',
          '.vyn:DataFilterHideAutoFilter',
        ],
      },
      '-',
      {
        type: 'menu',
        label: '.vyn:DataPilotMenu',
        menu: [
          { vyn: '.vyn:DataDataPilotRun', label: '.vyn:InsertPivotTable' },
          '.vyn:RecalcPivotTable',
          '.vyn:DeletePivotTable',
        ],
      },
      '-',
      { type: 'menu', label: '.vyn:NamesMenu', menu: ['.vyn:AddName', '.vyn:DefineName'] },
      '-',
      {
        type: 'menu',
        label: '.vyn:GroupOutlineMenu',
        menu: [
          '.vyn:Group',
          '.vyn:Ungroup',
          '-',
          '.vyn:ClearOutline',
          '-',
          '.vyn:HideDetail',
          '.vyn:ShowDetail',
        ],
      },
      '-',
      {
        type: 'menu',
        label: '.vyn:StatisticsMenu',
        menu: [
          '.vyn:SamplingDialog',
          '.vyn:DescriptiveStatisticsDialog',
          '.vyn:AnalysisOfVarianceDialog',
          '.vyn:CorrelationDialog',
          '.vyn:CovarianceDialog',
          '.vyn:ExponentialSmoothingDialog',
          '.vyn:MovingAverageDialog',
          '.vyn:RegressionDialog',
          '.vyn:TTestDialog',
          '.vyn:FTestDialog',
          '.vyn:ZTestDialog',
          '.vyn:ChiSquareTestDialog',
          '.vyn:FourierAnalysisDialog',
        ],
      },
    ],
  };
}

/**
 * The three rows of spelling() end with the language submenu, which at first holds 'nonelanguage'
 * alone. fillLanguageMenus finds that entry as #menu-nonelanguage and puts the languages after it,
 * for the Default scope. It skips the Current and Paragraph scopes when their entries are not in
 * the bar, so a spreadsheet needs no submenus for them.
 */
export function toolsMenu(): MenuRow {
  return {
    type: 'menu',
    id: 'tools',
    label: '.vyn:ToolsMenu',
    menu: [...spelling(), '.vyn:GoalSeekDialog', '-', runMacro],
  };
}
