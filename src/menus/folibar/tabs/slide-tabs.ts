/*
 * Lists the toolbar tabs of presentations and drawings, with the tools in each. `tabsOf` calls
 * `slideTabs` with the map and the kind, and `slideTabs` asks a builder function for the items of
 * each tab. The kind decides labels, extra tools and whether there is a master tab. The builders
 * keep no state and make fresh nodes on each call, which they must, as building the toolbar
 * changes the nodes.
 */
import type { WidgetNode } from '../../../dialogs/nodes';
import type { DocumentMap } from '../../../map/map';
import { fileTab } from './file-tab';
import { action, column, homeTabId, type Item, label, row, type Tab, toolbox, toolsOf } from './nodes';
import {
  aligning,
  arranging,
  drawContexts,
  drawTab,
  fontBoxes,
  fullScreen,
  helpTab,
  shapesMenu,
  undoAndRedo,
  viewTab,
  zooming,
} from './shared-tabs';

/** Presentations and drawings. The latter use the words of presentations, but have pages where those have slides. */
type Kind = 'presentation' | 'drawing';

/**
 * Bound to presentations for drawings, too, so a drawing that needs another word must pass its own
 * `text`.
 */
const { big, tool, tools, rows } = toolsOf('presentation');

export function slideTabs(map: DocumentMap, kind: Kind): Tab[] {
  // Made for both kinds, but the list below takes it for presentations alone.
  const master: Tab = {
    id: '-15',
    name: 'MasterPage',
    text: _('~Master'),
    context: 'MasterPage',
    items: masterTab(),
  };
  // The items are built right here, not when a tab is first opened. Presentations get eleven tabs
  // and drawings ten.
  return [
    { id: '-1', name: 'File', text: _('~File'), items: fileTab(map, kind) },
    { id: homeTabId, name: 'Home', text: _('~Home'), context: 'default|DrawText', items: homeTab(kind) },
    { id: '-4', name: 'Insert', text: _('~Insert'), items: insertTab(kind) },
    { id: '-5', name: 'Layout', text: _('~Layout'), items: layoutTab(kind) },
    { id: '-7', name: 'Review', text: _('~Review'), items: reviewTab() },
    { id: '-3', name: 'Format', text: _('Format'), items: formatTab(kind) },
    { id: '-8', name: 'Table', text: _('~Table'), context: 'Table', items: tableTab() },
    { id: '-11', name: 'Draw', text: _('~Draw'), context: drawContexts, items: drawTab(kind) },
    ...(kind === 'presentation' ? [master] : []),
    { id: 'View', name: 'View', text: _('~View'), items: kind === 'drawing' ? viewTab() : slideViewTab() },
    { id: '-2', name: 'Help', text: _('~Help'), items: helpTab() },
  ];
}

/** What one does with whole pages. */
function pageTool(
  command: 'InsertPage' | 'DuplicatePage' | 'DeletePage' | 'PageSetup',
  kind: Kind,
): WidgetNode {
  // Only the label changes, never the command: in a presentation, "InsertPage" is labelled as
  // "InsertSlide" and "PageSetup" as "SlideSetup", while a drawing keeps "InsertPage" for both.
  const name = kind === 'drawing' ? command : command.replace('Page', 'Slide');
  return tool(command, { text: label(name, 'presentation') });
}

/**
 * Turns a small tool into a big one. `type` has to come after the spread to win over the node's
 * own, and the node passed in stays as it was.
 */
const large = (node: WidgetNode): WidgetNode => ({ ...node, type: 'bigtoolitem' });

/**
 * A function and not a constant, as two tabs show it and each needs a node of its own.
 */
const presentation = (): WidgetNode => big('Presentation', { text: _('Presentation') });

/**
 * Tools with a computed label are nodes already and go into `toolbox`, while `tools` and `rows`
 * take plain names in one string. For drawings, the condition near the end leaves `false` in the
 * list, which `Item` allows.
 */
const homeTab = (kind: Kind): Item[] => [
  undoAndRedo(),
  big('Paste'),
  rows('Cut FormatPaintbrush', 'Copy SetDefault'),
  column([
    row([...fontBoxes('12 pt'), tool('Grow'), tool('Shrink')]),
    row([
      tools('Bold Italic Underline Strikeout Shadowed FontworkGalleryFloater CharBackColor Color', 'ExtTop4'),
    ]),
  ]),
  textAlignment(),
  column([
    row([tools('DefaultBullet DefaultNumbering IncrementIndent DecrementIndent ParaLeftToRight')]),
    row([tools('ParaspaceIncrease ParaspaceDecrease LineSpacing ParaRightToLeft', 'SectionBottom13')]),
  ]),
  big('Text'),
  column([toolbox([shapesMenu()], 'LineA6'), tools('ConnectorToolbox*', 'LineB7')]),
  rows('XLineColor', 'FillColor'),
  column([
    tools('InsertGraphic'),
    toolbox([
      pageTool('InsertPage', kind),
      pageTool('DuplicatePage', kind),
      tool('InsertObjectChart'),
      tool('InsertTable*'),
    ]),
  ]),
  kind === 'presentation' && presentation(),
  big('SearchDialog'),
];

const textAlignment = (): Item =>
  column([
    row([tools('CellVertTop CellVertCenter CellVertBottom')]),
    row([tools('LeftPara CenterPara RightPara JustifyPara', 'SectionBottom13')]),
  ]);

/**
 * The comment tool is taken from the set for text documents, unlike its neighbours, which use the
 * presentation set bound above.
 */
const insertTab = (kind: Kind): Item[] => [
  large(pageTool('InsertPage', kind)),
  column([toolbox([pageTool('DuplicatePage', kind)]), toolbox([pageTool('DeletePage', kind)])]),
  big('InsertGraphic'),
  rows('InsertTable*', 'InsertObjectChart*'),
  big('HyperlinkDialog'),
  rows(
    'InsertDateFieldFix* InsertDateFieldVar* InsertSlideField* InsertSlidesField*',
    'InsertTimeFieldFix* InsertTimeFieldVar* InsertSlideTitleField*',
  ),
  big('Text'),
  column([toolbox([shapesMenu()]), tools('Line*')]),
  rows('FontworkGalleryFloater', 'VerticalText*'),
  kind === 'presentation' && big('HeaderAndFooter*'),
  column([tools('CharmapControl'), toolsOf('text').tools('InsertAnnotation*')]),
];

/**
 * The kind matters twice: the ternary swaps one item for another, and the spread adds two items or
 * none. That makes ten items for a presentation and eight for a drawing. The background entry is
 * an action of the page with a command's label.
 */
const layoutTab = (kind: Kind): Item[] => [
  large(pageTool('PageSetup', kind)),
  big('HeaderAndFooter*'),
  large(pageTool('InsertPage', kind)),
  column([
    toolbox([pageTool('DuplicatePage', kind)]),
    toolbox([action('selectbackground', label('SelectBackground', 'presentation'))]),
  ]),
  kind === 'presentation' ? big('ModifyPage*') : big('ModifyPage', { text: _('Page layout') }),
  ...(kind === 'presentation'
    ? [big('MasterSlidesPanel*'), rows('SlideChangeWindow*', 'CustomAnimation*')]
    : []),
  big('SelectAll'),
  aligning(),
  rows('ObjectForwardOne BringToFront', 'ObjectBackOne SendToBack'),
];

const reviewTab = (): Item[] => [
  big('SpellDialog'),
  big('LanguageMenu', { id: 'LanguageMenu' }),
  column([tools('SpellOnline', 'LineA19'), tools('Hyphenation*', 'LineB20')], 'Review-Section-Language1'),
  big('InsertAnnotation'),
  big('DeleteAllAnnotation*'),
];

/**
 * Of these, just the page setup depends on the kind, through its label.
 */
const formatTab = (kind: Kind): Item[] => [
  big('FontDialog'),
  big('ParagraphDialog'),
  big('OutlineBullet'),
  large(pageTool('PageSetup', kind)),
  big('FormatLine'),
  big('FormatArea'),
  big('TransformDialog'),
];

const tableTab = (): Item[] => [
  big('TableDialog*'),
  rows(
    'InsertColumnsBefore* InsertColumnsAfter* DeleteColumns*',
    'InsertRowsBefore* InsertRowsAfter* DeleteRows*',
  ),
  rows('MergeCells*', 'SplitCell*'),
  rows('SelectTable*', 'DeleteTable*'),
  rows('EntireColumn*', 'EntireRow*'),
  textAlignment(),
  rows('XLineColor', 'FillColor'),
  aligning(),
  arranging(),
];

/**
 * The kind is fixed here because `slideTabs` leaves this tab out for drawings.
 */
const masterTab = (): Item[] => [
  large(pageTool('PageSetup', 'presentation')),
  big('HeaderAndFooter*'),
  big('RenameMasterPage*'),
  big('CloseMasterView*'),
];

/**
 * Stands in for the shared `viewTab`, which drawings get. `zooming` returns several items, hence
 * the spread.
 */
const slideViewTab = (): Item[] => [
  presentation(),
  fullScreen(),
  ...zooming(),
  action('showstatusbar', _('Status Bar')),
  big('SlideMasterPage*'),
  big('Sidebar'),
];
