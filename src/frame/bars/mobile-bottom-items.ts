/*
 * Builds the items of the phones' bottom bar: one list for texts, one for spreadsheets, and one
 * shared by presentations and drawings. Items that depend on the selection name their contexts,
 * which showFittingItems compares with the current one. The builders button, menu and listEntries
 * derive id, icon and, where there is one, the command from a single command name without its
 * prefix. Since itemsThatShow matches states to items by these commands and ids, a renamed entry
 * can lose its state.
 */
import type { DocumentType } from '../../document/document-layer';
import type { BarItem, BarMenuEntry } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { createBorderGrid } from './border-grid';
import { createIconSetGrid } from './icon-set-grid';

// What is selected decides which of the items show.
const plainText = ['default', 'Text', 'DrawText'];
/**
 * The groups contain each other: what shows for `plainText` is also in `allText` and `slideText`.
 * Text tools therefore stay in view inside a table, next to those that are for `table` alone.
 */
const allText = [...plainText, 'Table'];
const slideText = [...allText, 'TextObject'];
const table = ['Table'];
const objects = ['Draw', 'DrawLine', '3DObject', 'MultiObject', 'Graphic', 'DrawFontwork'];
const slide = ['DrawPage'];

/**
 * Short for items that start disabled. followPermission enables them when editing begins, unless
 * the core has told 'disabled', and showToggle follows the states told later.
 */
const disabled = true;
/** The tools at the bottom of phones. */
export function getToolItems(map: DocumentMap, docType: DocumentType): BarItem[] {
  const items = {
    text: listForText,
    spreadsheet: listForSheet,
    presentation: listForSlides,
    drawing: listForSlides,
  }[docType];
  return [
    { type: 'button', id: 'showsearchbar', img: 'search', hint: _('Show the search bar') },
    { type: 'break' },
    ...items(map, docType),
  ];
}

// prettier-ignore
function listForText(map: DocumentMap): BarItem[] {
  const kind = 'text';
  // Makes a menu without a context; callers that need one spread the result and add it, as for the
  // rows and columns of a table.
  const list = (name: string, entries: string): BarItem => menu(kind, name, { items: listEntries(entries, kind) });
  // TextAlign comes twice because the table's menu also has the vertical alignments. The contexts
  // of 'align-text' and 'align-table' don't overlap, so only one of them shows at a time, and the
  // suffixes keep the ids of their entries apart.
  return [
    ...letters(kind, 'BackColor', allText),
    { type: 'drop', id: 'setborderstyle', img: 'setborderstyle', hint: _('Borders'), html: () => createBorderGrid(map), context: table, hidden: true },
    { type: 'break', id: 'breakalign-text', context: plainText },
    menu(kind, 'TextAlign', { id: 'align-text', img: 'alignblock', items: listAlignments('text'), context: ['default', 'Text'] }),
    { type: 'break', id: 'breakalign-table', context: table },
    menu(kind, 'TextAlign', { id: 'align-table', img: 'alignblock', items: [...listAlignments('table'), line, ...listEntries('CellVertTop CellVertCenter CellVertBottom', 'text', '-table')], context: ['Table', 'DrawText'] }),
    button('DefaultNumbering', { id: 'defaultnumbering-text', img: 'numbering', hint: contextLabel('DefaultNumbering'), disabled, context: allText }),
    button('DefaultBullet', { id: 'defaultbullet-text', img: 'bullet', hint: contextLabel('DefaultBullet'), disabled, context: allText }),
    button('IncrementIndent', { id: 'incrementindent-text', img: 'incrementindent', hint: contextLabel('IncrementIndent'), disabled, context: allText }),
    button('DecrementIndent', { id: 'decrementindent-text', img: 'decrementindent', hint: contextLabel('DecrementIndent'), disabled, context: allText }),
    { type: 'break', context: table },
    { ...list('InsertRowsBefore', `${rows} - EntireCell EntireRow SelectTable - SetOptimalRowHeight`), context: table },
    { ...list('InsertColumnsBefore', `${columns} - EntireCell EntireColumn SelectTable - SetOptimalColumnWidth`), context: table },
    button('MergeCells', { id: 'togglemergecells', img: 'togglemergecells', hint: contextLabel('MergeCells', kind), context: table }),
    { ...list('WrapMenu', 'WrapOff WrapOn WrapIdeal - WrapLeft WrapRight WrapThrough - WrapThroughTransparencyToggle WrapContour WrapAnchorOnly'), context: objects },
    { type: 'break', context: objects },
    ...arranging('text'),
  ];
}

// prettier-ignore
function listForSheet(map: DocumentMap): BarItem[] {
  const kind = 'spreadsheet';
  const list = (name: string, entries: string): BarItem => menu(kind, name, { items: listEntries(entries, kind) });
  // The caller's fields win over the derived ones. ConditionalFormatMenu thus becomes a 'drop'
  // with the id 'conditionalformaticonset', but keeps the command '.vyn:ConditionalFormatMenu' and
  // still follows its state.
  const tool = (name: string, fields: Partial<BarItem> = {}): BarItem =>
    button(name, { hint: contextLabel(name, kind), ...fields });
  // No item here names a context, so the row stays the same whatever is selected.
  return [
    ...letters(kind, 'BackgroundColor'),
    { type: 'break' },
    menu(kind, 'TextAlign', { img: 'alignblock', items: listEntries('AlignLeft AlignHorizontalCenter AlignRight AlignBlock - AlignTop AlignVCenter AlignBottom', kind) }),
    tool('WrapText', { disabled }),
    { type: 'break' },
    list('InsertRowsBefore', `${rows} - HideRow ShowRow - FreezePanesRow`),
    list('InsertColumnsBefore', `${columns} - HideColumn ShowColumn - FreezePanesColumn`),
    tool('ToggleMergeCells', { disabled }),
    { type: 'break' },
    tool('ConditionalFormatMenu', { type: 'drop', id: 'conditionalformaticonset', img: 'conditionalformatdialog', html: () => createIconSetGrid(map) }),
    tool('SortAscending'),
    tool('SortDescending'),
    { type: 'break' },
    list('NumberFormatStandard', 'NumberFormatStandard NumberFormatDecimal NumberFormatPercent NumberFormatCurrency NumberFormatDate NumberFormatTime NumberFormatScientific - NumberFormatThousands'),
    tool('NumberFormatIncDecimals', { disabled }),
    tool('NumberFormatDecDecimals', { disabled }),
  ];
}

// prettier-ignore
function listForSlides(_map: DocumentMap, docType: DocumentType): BarItem[] {
  // Drawings get their labels with this kind, too. Only the full-screen button uses `docType`: its
  // id becomes 'fullscreen-presentation', answered in `actions`, or 'fullscreen-drawing', answered
  // in MobileBottomBar.
  const kind = 'presentation';
  const page = (name: string): BarItem => button(name, { hint: contextLabel(name, kind), context: slide });
  const list = (name: string, entries: string): BarItem => menu(kind, name, { items: listEntries(entries, kind), context: table });
  // The entry carries two commands, and chosenCommand picks one by the selection: 'leftpara' runs
  // LeftPara in text and ObjectAlignLeft for selected objects. The id stays the same, so the state
  // of whichever command applies lands on this one entry. The label is that of the text command in
  // both cases.
  const alignment = (id: string, img: string, textCommand: string, objectCommand: string): BarMenuEntry =>
    ({ id, img, text: contextLabel(textCommand), vyn: { textCommand: `.vyn:${textCommand}`, objectCommand: `.vyn:${objectCommand}` } });
  return [
    page('InsertPage'),
    page('DuplicatePage'),
    page('DeletePage'),
    { type: 'break', context: slide },
    { type: 'button', id: `fullscreen-${docType}`, img: 'fullscreen', hint: _VYN('.vyn:FullScreen', docType), context: slide },
    ...letters(kind, 'BackgroundColor', slideText),
    { type: 'break', context: slideText },
    menu(kind, 'TextAlign', {
      img: 'alignblock',
      items: [
        alignment('leftpara', 'alignleft', 'LeftPara', 'ObjectAlignLeft'),
        alignment('centerpara', 'alignhorizontal', 'CenterPara', 'AlignCenter'),
        alignment('rightpara', 'alignright', 'RightPara', 'ObjectAlignRight'),
        ...listEntries('JustifyPara - CellVertTop CellVertCenter CellVertBottom'),
      ],
      context: slideText,
    }),
    { type: 'break', context: slideText },
    button('DefaultNumbering', { id: 'defaultnumbering-text', img: 'numbering', hint: contextLabel('DefaultNumbering'), disabled, context: slideText }),
    button('DefaultBullet', { img: 'bullet', hint: contextLabel('DefaultBullet'), disabled, context: slideText }),
    { type: 'break', context: table },
    list('InsertRowsBefore', `${rows} - EntireRow SelectTable - SetOptimalRowHeight`),
    list('InsertColumnsBefore', `${columns} - EntireColumn SelectTable - SetOptimalColumnWidth`),
    button('MergeCells', { id: 'togglemergecells', img: 'togglemergecells', hint: contextLabel('MergeCells', kind), context: table }),
    ...arranging(),
  ];
}

/**
 * Read only when a list is built, after the module has loaded, so these may stand below the
 * functions that use them. Names are parted by exactly one space: a second one would give
 * listEntries an empty name and so an entry with the bare prefix as its command.
 */
const rows = 'InsertRowsBefore InsertRowsAfter DeleteRows';
const columns = 'InsertColumnsBefore InsertColumnsAfter DeleteColumns';

/**
 * `highlight` only affects the hint of 'backcolor'. Neither colour button has a `vyn`, so
 * answerClick gets past its command branch to the colour panel.
 */
function letters(kind: string, highlight: string, context?: string[]): BarItem[] {
  // Without a context this is undefined, and spreading undefined adds no field, so the items
  // aren't tied to a selection.
  const where = context && { context };
  return [
    ...['Bold', 'Italic', 'Underline'].map((name) =>
      button(name, { hint: _VYN(`.vyn:${name}`, kind), ...where }),
    ),
    { type: 'break', id: 'breakcolor', ...where },
    { type: 'button', id: 'fontcolor', img: 'textcolor', hint: _VYN('.vyn:FontColor', kind), ...where },
    { type: 'button', id: 'backcolor', img: 'backcolor', hint: _VYN(`.vyn:${highlight}`, kind), ...where },
  ];
}

/** For selected shapes and pictures. */
function arranging(kind?: string): BarItem[] {
  const list = (name: string, entries: string): BarItem =>
    menu(kind, name, { items: listEntries(entries, kind), context: objects });
  // The first menu gets the id 'aligncenter', which is also the name of a command. `otherNames`
  // lists that id, so that the menu doesn't show the command's state as its own.
  return [
    list('AlignCenter', 'ObjectAlignLeft AlignCenter ObjectAlignRight - AlignUp AlignMiddle AlignDown'),
    list('ArrangeMenu', 'BringToFront - ObjectForwardOne ObjectBackOne - SendToBack'),
    ...['FlipVertical', 'FlipHorizontal'].map((name) =>
      button(name, { hint: contextLabel(name, kind), context: objects }),
    ),
  ];
}

function listAlignments(suffix: string): BarMenuEntry[] {
  return listEntries('LeftPara CenterPara RightPara JustifyPara', 'text', `-${suffix}`);
}

/**
 * The same object stands for each separator in these lists, so a change to it would reach all of
 * them.
 */
const line: BarMenuEntry = { type: 'break' };

/** "-" is a line between entries. */
function listEntries(names: string, kind?: string, suffix = ''): BarMenuEntry[] {
  // 'LeftPara' with the suffix '-table' gives the id 'leftpara-table', the icon 'alignleft' and
  // the command '.vyn:LeftPara'. The suffix never gets into the command, so entries of different
  // menus can run the same one. 'BringToFront' isn't in `iconOf` and uses its id, 'bringtofront',
  // as the icon.
  return names.split(' ').map((name): BarMenuEntry => {
    if (name === '-') return line;
    const id = name.toLowerCase();
    return {
      id: id + suffix,
      img: iconOf[name] ?? id,
      vyn: `.vyn:${name}`,
      text: contextLabel(name, kind),
    };
  });
}

/**
 * Holds just the commands whose icon isn't named like the command in lower case. Only listEntries
 * looks here; button and menu need an `img` among their fields instead.
 */
const iconOf: Record<string, string | undefined> = {
  LeftPara: 'alignleft',
  CenterPara: 'alignhorizontal',
  RightPara: 'alignright',
  JustifyPara: 'alignblock',
  AlignHorizontalCenter: 'alignhorizontal',
};

/**
 * `fields` comes last and wins: DefaultBullet with the `img` 'bullet' keeps its id and command and
 * changes only its icon. Another id leaves `vyn` as it is. No hint is derived, so the caller has
 * to give one.
 */
function button(name: string, fields: Partial<BarItem>): BarItem {
  const id = name.toLowerCase();
  return { type: 'button', id, img: id, vyn: `.vyn:${name}`, ...fields };
}

/**
 * Sets no `vyn`, unlike button: opening a menu runs nothing, and the commands belong to its
 * entries.
 */
function menu(kind: string | undefined, name: string, fields: Partial<BarItem>): BarItem {
  const id = name.toLowerCase();
  return { type: 'menu', id, img: id, hint: _VYN(`.vyn:${name}`, kind), ...fields };
}

function contextLabel(name: string, kind?: string): string {
  return _VYN(`.vyn:${name}`, kind, true);
}
