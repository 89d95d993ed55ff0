/*
 * Describes the whole strip of tabs for spreadsheets. sheetTabs lists the tabs in the order in
 * which they stand, and calls one function for the tools of each; File, Draw, View and Help come
 * from the modules shared with other kinds. The functions are constants defined below their first
 * mention, which works because they run only when sheetTabs is called, after the module has
 * loaded. The result is plain data, which the builder later turns into elements.
 */
import type { WidgetNode } from '../../../dialogs/nodes';
import type { DocumentMap } from '../../../map/map';
import { fileTab } from './file-tab';
import {
  column,
  contextLabel,
  homeTabId,
  type Item,
  label,
  menu,
  row,
  type Tab,
  toolbox,
  toolsOf,
} from './nodes';
import { drawContexts, drawTab, fontBoxes, helpTab, shapesMenu, undoAndRedo, viewTab } from './shared-tabs';

/**
 * Taking these at load looks up no label yet; that happens with each call of a tool. A star here
 * means the wording of spreadsheets.
 */
const { big, tool, tools, rows } = toolsOf('spreadsheet');
/**
 * For the tools below whose starred names should have the wording of text documents instead.
 */
const texts = toolsOf('text');

/**
 * The id of Home must stay homeTabId, as the strip selects that tab at the start. Layout has a
 * page of its own name, so its tools stand in a container with the id "Sheet Tab" and not "Layout
 * Tab". Tabs without a context are not tied to a selection.
 */
export const sheetTabs = (map: DocumentMap): Tab[] => [
  { id: '-1', name: 'File', text: _('~File'), items: fileTab(map, 'spreadsheet') },
  { id: homeTabId, name: 'Home', text: _('~Home'), context: 'default|Cell|Text|DrawText', items: homeTab() },
  { id: '-4', name: 'Insert', text: _('~Insert'), items: insertTab() },
  { id: '-3', name: 'Layout', page: 'Sheet', text: _('~Layout'), items: layoutTab() },
  { id: '-5', name: 'Data', text: _('~Data'), items: dataTab() },
  { id: '-6', name: 'Review', text: _('~Review'), items: reviewTab() },
  { id: '-7', name: 'Format', text: _('Format'), items: formatTab() },
  { id: '-9', name: 'Draw', text: _('~Draw'), context: drawContexts, items: drawTab('spreadsheet') },
  { id: 'View', name: 'View', text: _('~View'), items: viewTab() },
  { id: '-2', name: 'Help', text: _('~Help'), items: helpTab() },
];

/**
 * The font boxes and the nine character tools stand directly in their rows, while tools() wraps
 * its tools in a toolbox with an id. ToggleMergeCells borrows the label of MergeCells. A cell
 * style is a command with arguments: cellStyle('Good') sends
 * .vyn:StyleApply?Style:string=Good&FamilyName:string=CellStyles and translates only the text that
 * is shown.
 */
const homeTab = (): Item[] => [
  undoAndRedo(),
  big('Paste'),
  rows('Cut FormatPaintbrush', 'Copy ResetAttributes'),
  column(
    [
      row([...fontBoxes('10 pt'), tool('Grow'), tool('Shrink')], 'box76'),
      row(
        'Bold Italic Underline Strikeout SubScript SuperScript SetBorderStyle BackgroundColor Color'
          .split(' ')
          .map((name) => tool(name)),
        'GroupB11',
      ),
    ],
    'Home-Section-Format',
  ),
  column(
    [
      row(
        [tools('AlignTop* AlignVCenter* AlignBottom* IncrementIndent DecrementIndent', 'first6')],
        'GroupB15',
      ),
      row(
        [tools('AlignLeft* AlignHorizontalCenter* AlignRight* AlignBlock* WrapText*', 'second6')],
        'GroupB16',
      ),
    ],
    'Home-Section-Align',
  ),
  column(
    [
      numberFormats(),
      row(
        [
          tools('NumberFormatCurrency* NumberFormatPercent* NumberFormatDecimal*', 'second9'),
          tools('NumberFormatIncDecimals* NumberFormatDecDecimals*', 'second2'),
        ],
        'GroupB22',
      ),
    ],
    'Home-Section-Number',
  ),
  big('ToggleMergeCells', { text: label('MergeCells', 'spreadsheet') }),
  column(
    [
      tools('InsertRowsBefore* InsertRowsAfter* DeleteRows* RowOperations*', 'LineA10'),
      tools('InsertColumnsBefore* InsertColumnsAfter* DeleteColumns* ColumnOperations*', 'LineB11'),
    ],
    'Home-Section-Cell1',
  ),
  big('ConditionalFormatMenu*'),
  column(
    [
      toolbox([cellStyle('Default'), cellStyle('Heading 1'), cellStyle('Heading 2')], 'SectionBottom102'),
      toolbox([cellStyle('Good'), cellStyle('Neutral'), cellStyle('Bad')], 'SectionBottom7'),
    ],
    'Home-Section-Style2',
  ),
  big('SearchDialog'),
  column([tools('DataSort*', 'LineA17'), tools('DataFilterAutoFilter*', 'LineB19')], 'Home-Section-Find'),
];

/**
 * The selection goes by position: '0' is the first entry, General. Another entry put before it
 * would become the selected one.
 */
const numberFormats = (): WidgetNode => ({
  type: 'listbox',
  id: 'numbertype',
  entries: [
    _('General'),
    _('Number'),
    _('Percent'),
    _('Currency'),
    _('Date'),
    _('Time'),
    _('Scientific'),
    _('Fraction'),
    _('Boolean Value'),
    _('Text'),
  ],
  selectedCount: '1',
  selectedEntries: ['0'],
});

/** The core knows its styles by their English names. */
const cellStyle = (name: string): WidgetNode =>
  tool('StyleApply', {
    text: _(name),
    command: `.vyn:StyleApply?Style:string=${name}&FamilyName:string=CellStyles`,
  });

/**
 * Both row menus begin with Data-RowMenu; the part behind the colon tells them apart and decides
 * which menu opens. In the column of rows and columns, the upper toolbox inserts before and
 * deletes rows, the lower one inserts after and deletes columns. The two FreezePanes variants each
 * get a toolbox, so that they stand below one another.
 */
const layoutTab = (): Item[] => [
  big('PageFormatDialog', { text: contextLabel('PageFormatDialog', 'spreadsheet') }),
  menu('Data-PrintRangesMenu:MenuPrintRanges', label('PrintRangesMenu', 'spreadsheet')),
  menu('Data-RowMenu:MenuRowHeight', _('Row Height')),
  menu('Data-RowMenu:MenuColumnWidth', _('Column Width')),
  column([
    toolbox([
      tool('InsertRowsBefore', { text: _('Insert Rows Above') }),
      tool('InsertColumnsBefore', { text: _('Insert Columns Before') }),
      tool('DeleteRows', { text: _('Delete Rows') }),
    ]),
    toolbox([
      tool('InsertRowsAfter', { text: _('Insert Rows Below') }),
      tool('InsertColumnsAfter', { text: _('Insert Columns After') }),
      tool('DeleteColumns', { text: _('Delete Columns') }),
    ]),
  ]),
  big('FreezePanes', { text: contextLabel('FreezePanes', 'spreadsheet') }),
  column(
    ['FreezePanesColumn', 'FreezePanesRow'].map((name) =>
      toolbox([tool(name, { text: contextLabel(name, 'spreadsheet') })]),
    ),
  ),
  big('SelectAll'),
  column(
    [
      texts.tools(
        'ObjectAlignLeft* AlignCenter* ObjectAlignRight*',
        'Layout-ObjectAlignLeft-ObjectAlignRight',
      ),
      texts.tools('AlignUp* AlignMiddle* AlignDown*', 'Layout-AlignUp-AlignDown'),
    ],
    'Layout-Section-Align',
  ),
  column(
    [
      texts.tools('ObjectForwardOne* BringToFront*', 'Layout-ObjectForwardOne-BringToFront'),
      texts.tools('ObjectBackOne* SendToBack*', 'Layout-ObjectBackOne-SendToBack'),
    ],
    'Layout-Section-ForwardBackward',
  ),
];

/**
 * The shapes menu is a finished node with its own text, so it goes into a toolbox directly and
 * can't be named in a string for tools(). InsertAnnotation takes its label from text documents
 * through texts, while its neighbour CharmapControl has no star and keeps the general label.
 */
const insertTab = (): Item[] => [
  big('DataDataPilotRun*'),
  column(
    [tools('RecalcPivotTable*', 'LineA152'), tools('DeletePivotTable*', 'LineB162')],
    'Insert-Section-PivotTable-Ext',
  ),
  big('InsertObjectChart'),
  column(
    [tools('InsertGraphic', 'LineA152'), tools('FunctionDialog*', 'LineB162')],
    'Insert-Section-PivotTable-Ext',
  ),
  big('HyperlinkDialog'),
  column([tools('AddName*'), tools('DefineName*')], 'Insert-Section-NameRangesTable-Ext'),
  big('DrawText'),
  column([toolbox([shapesMenu()], 'LineA153'), tools('Line*', 'LineB163')], 'Insert-BasicShapes-Shapes'),
  column(
    [tools('FontworkGalleryFloater', 'LineA153'), tools('VerticalText*', 'LineB163')],
    'Insert-Text-Fontwork',
  ),
  big('EditHeaderAndFooter*'),
  column(
    [tools('CharmapControl', 'LineA153'), texts.tools('InsertAnnotation*', 'LineB163')],
    'Insert-Charmap-Annotation',
  ),
];

/**
 * Every text given to rows() here holds a single name, so each tool fills a row and has its label
 * beside it. Names without a star, such as Ungroup and ShowDetail, keep the general label.
 */
const dataTab = (): Item[] => [
  big('DataSort*'),
  rows('SortAscending*', 'SortDescending*'),
  big('DataFilterAutoFilter*'),
  rows('DataFilterStandardFilter*', 'DataFilterSpecialFilter*'),
  rows('DataFilterHideAutoFilter*', 'DataFilterRemoveFilter*'),
  big('Group'),
  rows('Ungroup', 'ClearOutline*'),
  rows('ShowDetail', 'HideDetail'),
  big('Calculate*'),
  rows('GoalSeekDialog*', 'Validation*'),
  menu('Data-StatisticsMenu:Menu Statistic', label('StatisticsMenu', 'spreadsheet')),
];

/**
 * InsertAnnotation has no star here, so it shows the general label and not the wording of text
 * documents that the Insert tab asks for.
 */
const reviewTab = (): Item[] => [
  big('SpellDialog'),
  big('LanguageMenu', { id: 'LanguageMenu' }),
  column([tools('SpellOnline', 'LineA19'), tools('Hyphenate*', 'LineB20')], 'Review-Section-Language1'),
  big('InsertAnnotation'),
  column(
    [tools('DeleteAllNotes', 'LeftParaMargin17'), tools('DeleteNote*', 'belowspacing15')],
    'Review-Section-Annotation2',
  ),
];

/**
 * FormatMenu is the one menu of these tabs that carries a command besides the menu it opens. The
 * page and cell dialogs use contextLabel, which asks for the wording of a command that stands
 * alone; the star of ConditionalFormatMenu asks for the ordinary spreadsheet label.
 */
const formatTab = (): Item[] => [
  big('FontDialog'),
  menu('FormatMenu:FormatMenu', label('FormatMenu', 'spreadsheet'), '.vyn:FormatMenu'),
  big('ParagraphDialog'),
  big('PageFormatDialog', { text: contextLabel('PageFormatDialog', 'spreadsheet') }),
  big('FormatCellDialog', { text: contextLabel('FormatCellDialog', 'spreadsheet') }),
  big('ConditionalFormatMenu*'),
  big('FormatLine'),
  big('FormatArea'),
  big('TransformDialog'),
];
