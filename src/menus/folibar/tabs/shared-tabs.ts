/*
 * Builds the groups of tools, and the whole Draw, View and Help tabs, that several kinds of
 * documents use. Each function returns new descriptions of widgets, with labels looked up at the
 * time of the call; nothing here touches the page. Most tools come from toolsOf('text'), whose
 * kind matters only for names with a star.
 */
import type { DocumentType } from '../../../document/document-layer';
import { action, bigAction, column, type Item, label, row, toolbox, toolsOf } from './nodes';

// What several kinds of documents have in common.

export const drawContexts = 'Draw|DrawLine|3DObject|MultiObject|Graphic|DrawFontwork';

/** The lists of the core take the place of these; without an entry they would not be built. */
export function fontBoxes(size: string): Item[] {
  // Both boxes start with their single entry selected, which is the one at index '0'.
  const box = { type: 'combobox', selectedCount: '1', selectedEntries: ['0'] };
  return [
    { ...box, id: 'fontnamecombobox', command: '.vyn:CharFontName', text: 'Carlito', entries: ['Carlito'] },
    { ...box, id: 'fontsize', command: '.vyn:FontHeight', text: size, entries: [size] },
  ];
}

export const undoAndRedo = (): Item => {
  const { tool } = toolsOf('text');
  return column([tool('Undo'), tool('Redo')], 'home-undo-redo');
};

/**
 * The text given here replaces the command's own label, because the fields are spread last.
 */
export const shapesMenu = (): Item => toolsOf('text').tool('BasicShapes', { text: _('Shapes') });

/**
 * Two rows of three tools. The stars ask for the wording of text documents, whatever kind the tab
 * is for.
 */
export const wrapping = (): Item =>
  toolsOf('text').rows('WrapOff* WrapOn* WrapIdeal*', 'WrapLeft* WrapThrough* WrapRight*');

/** Where selected objects stand beside others, and before or behind them. */
export const aligning = (): Item =>
  toolsOf('text').rows('ObjectAlignLeft AlignCenter ObjectAlignRight', 'AlignUp AlignMiddle AlignDown');

export const arranging = (): Item =>
  toolsOf('text').rows('BringToFront SendToBack', 'ObjectForwardOne ObjectBackOne');

/** For selected shapes and pictures. */
export function drawTab(kind: DocumentType): Item[] {
  const { big, rows, tools } = toolsOf('text');
  // Drawings count as slides: they get no text wrapping, and connectors in the place of the plain
  // line.
  const isSlide = kind === 'presentation' || kind === 'drawing';
  return [
    big('TransformDialog*'),
    rows('FlipVertical', 'FlipHorizontal'),
    rows('XLineColor', 'FillColor'),
    !isSlide && wrapping(),
    aligning(),
    arranging(),
    big('FormatGroup'),
    rows('EnterGroup', 'LeaveGroup'),
    big('Text'),
    column([
      toolbox([shapesMenu()], 'LineA6'),
      isSlide ? toolsOf('presentation').tools('ConnectorToolbox*', 'LineB7') : tools('Line*', 'LineB7'),
    ]),
    column(
      [tools('FontworkGalleryFloater', 'LineA153'), tools('VerticalText*', 'LineB163')],
      'Insert-Text-Fontwork',
    ),
  ];
}

export const fullScreen = (): Item => toolsOf('text').big('FullScreen', { id: 'fullscreen' });

/**
 * An array and not a single item, so it has to be spread into a tab's list, as viewTab does.
 */
export const zooming = (): Item[] => [
  action('zoomreset', _('Reset zoom')),
  column([toolbox([action('zoomout', label('ZoomMinus'))]), toolbox([action('zoomin', label('ZoomPlus'))])]),
  bigAction('toggleuimode', _('Compact view')),
];

/** Of spreadsheets and drawings. */
export const viewTab = (): Item[] => [
  fullScreen(),
  ...zooming(),
  action('showstatusbar', _('Status Bar')),
  toolsOf('text').big('Sidebar'),
];

export function helpTab(): Item[] {
  const { big } = toolsOf('text');
  // Each button gets a toolbox of its own, with a fixed id and a text that replaces the command's
  // label.
  const button = (command: string, id: string, text: string): Item => toolbox([big(command, { id, text })]);
  return [
    row([
      button('ForumHelp', 'forum', _('Forum')),
      button('OnlineHelp', 'online-help', _('Online Help')),
      button('KeyboardShortcuts', 'keyboard-shortcuts', _('Keyboard shortcuts')),
      button('ReportIssue', 'report-an-issue', _('Report an issue')),
      button('LatestUpdates', 'latestupdates', _('Latest Updates')),
      button('Feedback', 'feedback', _('Send Feedback')),
      button('About', 'about', _('About')),
    ]),
  ];
}
