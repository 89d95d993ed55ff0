/*
 * Lists the toolbar tabs of text documents, with the tools in each. `tabsOf` calls `textTabs`,
 * which asks one builder per tab for its items; the file, draw and help tabs come from modules
 * shared with other kinds of documents. The builders keep no state and make fresh nodes on each
 * call, as building the toolbar changes them. A command may stand in several tabs, and each place
 * has its own node.
 */
import type { DocumentMap } from '../../../map/map';
import { fileTab } from './file-tab';
import { action, column, homeTabId, type Item, label, menu, row, type Tab, toolbox, toolsOf } from './nodes';
import {
  drawContexts,
  drawTab,
  fontBoxes,
  fullScreen,
  helpTab,
  shapesMenu,
  undoAndRedo,
  wrapping,
  zooming,
} from './shared-tabs';

/**
 * Made once for the module, as it holds the builders and not the nodes; those come from calling
 * them.
 */
const { big, tool, tools, rows } = toolsOf('text');

/**
 * The items of all tabs are built during this call, so `map` must be ready for `fileTab`. Tabs
 * without a `context` name none, while the home tab names three, separated by "|".
 */
export const textTabs = (map: DocumentMap): Tab[] => [
  { id: '-1', name: 'File', text: _('~File'), items: fileTab(map, 'text') },
  { id: homeTabId, name: 'Home', text: _('~Home'), context: 'default|Text|DrawText', items: homeTab() },
  { id: '-4', name: 'Insert', text: _('~Insert'), items: insertTab() },
  { id: '-5', name: 'Layout', text: _('~Layout'), items: layoutTab() },
  { id: '-6', name: 'References', text: _('Reference~s'), items: referencesTab() },
  { id: '-7', name: 'Review', text: _('~Review'), items: reviewTab() },
  { id: '-3', name: 'Format', text: _('Format'), items: formatTab() },
  { id: '-8', name: 'Table', text: _('~Table'), context: 'Table', items: tableTab() },
  { id: '-9', name: 'Draw', text: _('~Draw'), context: drawContexts, items: drawTab('text') },
  { id: 'View', name: 'View', text: _('~View'), items: viewTab() },
  { id: '-2', name: 'Help', text: _('~Help'), items: helpTab() },
];

/**
 * The character tools are nine nodes in one toolbox: six made from the split names, then three
 * written out. They can't be one string for `tools`, because the spacing tool needs a label other
 * than that of its command.
 */
const homeTab = (): Item[] => [
  undoAndRedo(),
  big('Paste'),
  rows('Cut FormatPaintbrush', 'Copy ResetAttributes'),
  column([
    row([...fontBoxes('12 pt'), tool('Grow'), tool('Shrink')]),
    row([
      toolbox([
        ...'Bold Italic Underline Strikeout SubScript SuperScript'.split(' ').map((name) => tool(name)),
        tool('CharSpacing', { text: label('Spacing') }),
        tool('BackColor*'),
        tool('Color'),
      ]),
    ]),
  ]),
  column([
    row([
      tools(
        'DefaultBullet DefaultNumbering IncrementIndent DecrementIndent ControlCodes* ParaLeftToRight ParaRightToLeft',
      ),
    ]),
    row([tools('LeftPara CenterPara RightPara JustifyPara LineSpacing BackgroundColor')]),
  ]),
  // The core fills it.
  { type: 'iconview', id: 'stylesview', entries: [], vertical: false },
  rows('InsertTable*', 'InsertGraphic InsertPagebreak* CharmapControl InsertAnnotation'),
  big('SearchDialog'),
];

/**
 * The star at the end of a name belongs to the place and not to the command: `InsertAnnotation*`
 * has it here, but `InsertAnnotation` on the home tab does not. Whoever moves an entry to another
 * tab has to decide on it anew.
 */
const insertTab = (): Item[] => [
  big('InsertPagebreak*'),
  rows('TitlePageDialog*', 'InsertSection*'),
  big('InsertGraphic'),
  rows('InsertTable*', 'InsertObjectChart'),
  big('HyperlinkDialog'),
  rows('InsertBookmark*', 'InsertReferenceField*'),
  big('InsertFieldCtrl*'),
  rows('InsertPageHeader*', 'InsertPageFooter*'),
  big('DrawText'),
  column([toolbox([shapesMenu()]), tools('Line*')]),
  rows('FontworkGalleryFloater', 'VerticalText*'),
  menu(
    'FormattingMarkMenu:FormattingMarkMenu',
    label('FormattingMarkMenu', 'text'),
    '.vyn:FormattingMarkMenu',
  ),
  rows('CharmapControl', 'InsertAnnotation*'),
];

/**
 * Aligning and ordering are written out here with stars, where the slide tabs call `aligning` and
 * name the ordering commands without them. A change to the shared helper does not reach this tab.
 */
const layoutTab = (): Item[] => [
  big('PageDialog'),
  rows('InsertPagebreak*', 'InsertBreak*'),
  big('TitlePageDialog*'),
  rows('FormatColumns*', 'Watermark*'),
  rows('Hyphenate*', 'LineNumberingDialog*'),
  big('SelectAll'),
  wrapping(),
  rows('ContourDialog', 'TextWrap'),
  rows('ObjectAlignLeft* AlignCenter* ObjectAlignRight*', 'AlignUp* AlignMiddle* AlignDown*'),
  rows('ObjectForwardOne* BringToFront*', 'ObjectBackOne* SendToBack*'),
];

/**
 * Bookmarks, cross-references and fields stand on the insert tab as well, in other sizes or
 * groups. The lists are separate, so a command that is renamed must be changed in both.
 */
const referencesTab = (): Item[] => [
  big('InsertMultiIndex*'),
  rows('InsertIndexesEntry*', 'UpdateCurIndex*'),
  big('InsertFootnote*'),
  rows('InsertEndnote*', 'FootnoteDialog*'),
  big('InsertReferenceField*'),
  rows('InsertBookmark*', 'InsertAuthoritiesEntry*'),
  big('InsertFieldCtrl*'),
  rows('InsertPageNumberField InsertPageCountField*', 'InsertDateField* InsertTitleField*'),
  big('UpdateAll*'),
];

/**
 * `rows` takes one string per row, so tools that belong together stand above each other, such as
 * accepting a change above rejecting it. Three names in one string would stand side by side
 * instead.
 */
const reviewTab = (): Item[] => [
  big('SpellingAndGrammarDialog'),
  big('ThesaurusDialog'),
  big('LanguageMenu', { id: 'LanguageMenu' }),
  rows('SpellOnline', 'WordCountDialog*'),
  big('InsertAnnotation'),
  big('ShowResolvedAnnotations*'),
  rows('ReplyComment', 'DeleteComment'),
  big('TrackChanges*'),
  big('ShowTrackedChanges*'),
  rows('NextTrackedChange*', 'PreviousTrackedChange*'),
  rows('AcceptTrackedChange*', 'RejectTrackedChange*'),
  rows('AcceptTrackedChangeToNext*', 'RejectTrackedChangeToNext*'),
  rows('AcceptAllTrackedChanges*', 'RejectAllTrackedChanges*'),
  big('AcceptTrackedChanges*'),
  big('AccessibilityCheck*'),
];

/**
 * Each menu repeats its name: in its id, in the label that is looked up for text documents, and in
 * its command. These have to be changed together.
 */
const formatTab = (): Item[] => [
  big('FontDialog*'),
  menu('FormatMenu:FormatMenu', label('FormatMenu', 'text'), '.vyn:FormatMenu'),
  big('ParagraphDialog*'),
  menu('FormatBulletsMenu:FormatBulletsMenu', label('FormatBulletsMenu', 'text'), '.vyn:FormatBulletsMenu'),
  big('OutlineBullet*'),
  big('PageDialog*'),
  big('FormatColumns*'),
  big('EditRegion*'),
  big('FormatLine'),
  big('FormatArea'),
  big('TransformDialog'),
];

/**
 * Both lines of alignment tools are given to a single `rows` call, whereas the slide tabs build a
 * column for them that two tabs use.
 */
const tableTab = (): Item[] => [
  big('TableDialog*'),
  rows(
    'InsertColumnsBefore* InsertColumnsAfter* DeleteColumns*',
    'InsertRowsBefore* InsertRowsAfter* DeleteRows*',
  ),
  big('MergeCells*'),
  rows('SplitCell*', 'SplitTable*'),
  rows('Protect*', 'UnsetCellsReadOnly*'),
  big('EntireCell*'),
  rows('EntireColumn* SelectTable*', 'EntireRow* DeleteTable*'),
  rows('CellVertTop CellVertCenter CellVertBottom', 'LeftPara CenterPara RightPara JustifyPara'),
  big('TableSort*'),
  big('TableNumberFormatDialog*'),
  rows('NumberFormatCurrency* NumberFormatDate*', 'NumberFormatDecimal* NumberFormatPercent*'),
  big('InsertCaptionDialog*'),
];

/**
 * Not the `viewTab` of the shared tabs: this one also has the formatting marks and the ruler.
 * Ruler and status bar are actions of the page, so they go into the column as nodes.
 */
const viewTab = (): Item[] => [
  big('ControlCodes*'),
  fullScreen(),
  ...zooming(),
  column([action('showruler', _('Ruler')), action('showstatusbar', _('Status Bar'))]),
  big('Sidebar'),
];
