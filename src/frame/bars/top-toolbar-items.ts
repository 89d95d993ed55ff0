/*
 * Describes the tools of the bar above the document as plain data. `getToolItems` lists them in
 * order, helped by small builders that derive id, icon, hint and command from the name of an
 * office command. `itemsOfDocument` then names, by the same lower-case ids, which of them belong
 * to each kind of document, so an id changed in one list must change in the other. Hints are
 * translated while the list is built, but grids and select elements come from callbacks that run
 * when the bar asks for them.
 */
import type { DocumentType } from '../../document/document-layer';
import type { BarItem, BarMenuEntry } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { createBorderGrid } from './border-grid';
import { showColorPicker } from './colours';
import { createIconSetGrid } from './icon-set-grid';
import { createShapeGrid } from './shape-grid';
import { createTableGrid } from './table-grid';

/**
 * Being constants, these let an item say `{ hidden, disabled }` in shorthand and get `true` for
 * both.
 */
const hidden = true;
const disabled = true;
/**
 * To be spread into an item. An item may also set the two flags itself: "languagecode" has both
 * false and so shows on neither device in this bar.
 */
const desktopOnly = { desktop: true, tablet: false };
const tabletOnly = { desktop: false, tablet: true };

/** The items for all kinds of documents, in their order. Those that start hidden are shown once the kind is known. */
// prettier-ignore
export function getToolItems(map: DocumentMap): BarItem[] {
  // Order here is order on screen. The icon of "fold" is read once, at this moment, so the map
  // needs its `uiManager` by now and a later change of the menu bar has to update the icon itself.
  // "insertgraphic" and "menugraphic" are two forms of the same tool: the plain button shows at
  // first, and the menu starts hidden.
  return [
    { type: 'button', id: 'closemobile', img: 'closemobile', hint: _('Close document'), hidden, ...tabletOnly },
    command('Save'),
    { type: 'button', id: 'print', img: 'print', hint: _VYN('.vyn:Print', 'text'), tablet: false },
    { type: 'break', id: 'savebreak' },
    command('Undo', { disabled }),
    command('Redo', { disabled }),
    { type: 'break', id: 'redobreak', tablet: false },
    command('FormatPaintbrush', { img: 'copyformat' }),
    command('ResetAttributes', { id: 'reset', img: 'deleteformat', hidden }),
    command('SetDefault', { id: 'resetslidra', img: 'deleteformat', hidden }),
    { type: 'break', id: 'breakreset', invisible: true, tablet: false },

    { type: 'html', id: 'styles', html: () => createSelect('styles-select'), hidden, ...desktopOnly },
    { type: 'html', id: 'fonts', html: () => createSelect('fonts-select') },
    { type: 'html', id: 'fontsizes', html: () => createSelect('fontsizes-select') },
    { type: 'break', id: 'breakfontsizes', invisible: true, tablet: false },
    { type: 'button', id: 'languagecode', hint: _('Language'), desktop: false, tablet: false },

    command('Bold'),
    command('Italic'),
    command('Underline'),
    command('Strikeout'),
    { type: 'break', id: 'breakformatting' },
    colour('FontColor', { img: 'textcolor' }),
    colour('BackColor', { hidden }),
    colour('BackgroundColor', { hidden }),
    { type: 'break', id: 'breakcolor' },

    command('LeftPara', { ...alignment('LeftPara', 'ObjectAlignLeft', 'AlignLeft'), img: 'alignleft' }),
    command('CenterPara', { ...alignment('CenterPara', 'AlignCenter', 'AlignHorizontalCenter'), img: 'alignhorizontal' }),
    command('RightPara', { ...alignment('RightPara', 'ObjectAlignRight', 'AlignRight'), img: 'alignright' }),
    command('JustifyPara', { img: 'alignblock', hidden, disabled }),
    { type: 'break', id: 'breakpara', hidden },
    { type: 'drop', id: 'setborderstyle', img: 'setborderstyle', hint: _('Borders'), html: () => createBorderGrid(map), hidden },
    command('ToggleMergeCells', { hidden, disabled }),
    { type: 'break', id: 'breakmergecells', hidden },
    { type: 'menu', id: 'textalign', img: 'alignblock', hint: _VYN('.vyn:TextAlign'), items: listAlignments(), hidden },
    { type: 'menu', id: 'linespacing', img: 'linespacing', hint: _VYN('.vyn:FormatSpacingMenu'), items: listSpacings(), hidden, onRefresh: (item) => markSpacing(map, item) },
    command('WrapText', { hidden, disabled }),
    { type: 'break', id: 'breakspacing', hidden },
    command('DefaultNumbering', { img: 'numbering', hidden, disabled }),
    command('DefaultBullet', { img: 'bullet', hidden, disabled }),
    { type: 'break', id: 'breakbullet', hidden },
    command('IncrementIndent', { hidden, disabled }),
    command('DecrementIndent', { hidden, disabled }),
    { type: 'break', id: 'breakindent', hidden },

    command('ConditionalFormatMenu', { type: 'drop', id: 'conditionalformaticonset', img: 'conditionalformatdialog', html: () => createIconSetGrid(map), hidden }),
    command('SortAscending', { hidden, disabled }),
    command('SortDescending', { hidden, disabled }),
    { type: 'break', id: 'breaksorting', hidden },
    command('NumberFormatCurrency', { hidden, disabled }),
    command('NumberFormatPercent', { hidden, disabled }),
    command('NumberFormatDecDecimals', { hidden, disabled }),
    command('NumberFormatIncDecimals', { hidden, disabled }),
    { type: 'break', id: 'break-number', hidden },

    { type: 'drop', id: 'inserttable', img: 'inserttable', hint: _('Insert table'), html: () => createTableGrid(map), hidden },
    { type: 'button', id: 'insertgraphic', img: 'insertgraphic', hint: hintOf('InsertGraphic') },
    { type: 'menu', id: 'menugraphic', img: 'insertgraphic', hint: hintOf('InsertGraphic'), items: listPictureSources(), hidden },
    command('InsertObjectChart'),
    { type: 'drop', id: 'insertshapes', img: 'basicshapes_ellipse', hint: _('Insert shapes'), html: () => createShapeGrid(map, 'insertshapes') },
    command('Line', { id: 'insertline', img: 'line' }),
    { type: 'drop', id: 'insertconnectors', img: 'connectors_connector', hint: _('Insert connectors'), html: () => createShapeGrid(map, 'insertconnectors'), hidden },
    { type: 'break', id: 'breakinsert', desktop: true },
    command('Text', { id: 'inserttextbox', vyn: '.vyn:Text?CreateDirectly:bool=true', hidden }),
    { type: 'button', id: 'insertannotation', img: 'annotation', hint: hintOf('InsertAnnotation'), hidden },
    { type: 'button', id: 'link', img: 'link', hint: hintOf('HyperlinkDialog'), disabled },
    command('InsertSymbol'),

    { type: 'spacer' },
    { type: 'break', id: 'breaksidebar', hidden },
    command('ModifyPage', { img: 'sidebar_modify_page', hidden }),
    command('SlideChangeWindow', { img: 'sidebar_slide_change', hidden }),
    command('CustomAnimation', { img: 'sidebar_custom_animation', hidden }),
    command('MasterSlidesPanel', { img: 'sidebar_master_slides', hidden }),
    command('Sidebar', { img: 'sidebar_modify_page', hidden }),
    { type: 'button', id: 'fold', img: map.uiManager.isMenubarHidden() ? 'unfold' : 'fold', hint: _('Show or hide the menus'), hidden, desktop: true },
    { type: 'button', id: 'hamburger-tablet', img: 'hamburger', hint: _('Show or hide the menus'), hidden, ...tabletOnly },
  ];
}

/**
 * Shared by texts, presentations and drawings. The ids are split at single spaces, so a doubled
 * space would produce an empty id. Spreadsheets have a list of their own, with "backgroundcolor"
 * in place of "backcolor" and "textalign" in place of the four paragraph buttons.
 */
const forText =
  'leftpara centerpara rightpara justifypara breakpara linespacing breakspacing defaultbullet defaultnumbering breakbullet inserttable backcolor breaksidebar';

/** What shows in each kind of document besides the items that never hide. */
// prettier-ignore
export const itemsOfDocument: Record<DocumentType, string[]> = {
  text: `${forText} reset incrementindent decrementindent breakindent insertannotation sidebar`.split(' '),
  presentation: `${forText} resetslidra inserttextbox insertannotation sidebar modifypage slidechangewindow customanimation masterslidespanel`.split(' '),
  drawing: `${forText} inserttextbox sidebar modifypage insertconnectors`.split(' '),
  spreadsheet: (
    'reset textalign wraptext breakspacing insertannotation conditionalformaticonset numberformatcurrency ' +
    'numberformatpercent numberformatincdecimals numberformatdecdecimals break-number togglemergecells breakmergecells ' +
    'setborderstyle sortascending sortdescending breaksorting backgroundcolor breaksidebar sidebar'
  ).split(' '),
};

/** A command is known by its id to whoever shows its state, and its icon has the same name. */
function command(name: string, fields: Partial<BarItem> = {}): BarItem {
  // `fields` is spread last and so overrides what the name implies. `command('Bold')` gives the id
  // and icon "bold" and sends ".vyn:Bold"; `command('ResetAttributes', { id: 'reset', img:
  // 'deleteformat' })` still sends ".vyn:ResetAttributes", but is found as "reset". Whoever looks
  // up such an item must use the overriding id.
  const id = name.toLowerCase();
  return { type: 'button', id, img: id, hint: hintOf(name), vyn: `.vyn:${name}`, ...fields };
}

/** The wording that stands on its own; some commands have one for a single kind of document only. */
function hintOf(name: string): string {
  // A label that equals the bare name counts as no label. The general wording is tried first, then
  // those for texts, spreadsheets and presentations, and the first real one wins. If none has one,
  // `kind` is undefined and the hint is whatever `_VYN` gives without a kind.
  const kind = ['', 'text', 'spreadsheet', 'presentation'].find(
    (kind) => _VYN(`.vyn:${name}`, kind, true) !== name,
  );
  return _VYN(`.vyn:${name}`, kind, true);
}

/** One button aligns text, selected objects or cells. */
function alignment(textCommand: string, objectCommand: string, sheetCommand: string): Partial<BarItem> {
  // Texts and selected objects share `vyn`, spreadsheets have their own field. For the left button
  // these are LeftPara, ObjectAlignLeft and AlignLeft. It brings no icon, so the caller sets `img`
  // after spreading it; otherwise `command` would use the lower-case name. The button starts
  // hidden and disabled, and just the kinds of documents that list it show it.
  return {
    vyn: { textCommand: `.vyn:${textCommand}`, objectCommand: `.vyn:${objectCommand}` },
    vynsheet: `.vyn:${sheetCommand}`,
    hidden,
    disabled,
  };
}

/** Opens a palette; what is picked there is sent as the colour of this item. */
function colour(name: string, fields: Partial<BarItem>): BarItem {
  // The explicit `vyn: undefined` matters: spreading copies it over the command that `command`
  // filled in, so a click on the item has no command to send and just opens the palette. The id
  // still comes from the name, as in "fontcolor", even where `img` differs.
  return command(name, { type: 'drop', vyn: undefined, overlay: { onShow: showColorPicker }, ...fields });
}

/** The boxes are built over it, once it is in the page. */
function createSelect(id: string): HTMLSelectElement {
  // Makes a new element at each call. Id and class are the same word, so the box can be found by
  // either.
  const select = document.createElement('select');
  select.id = id;
  select.className = id;
  return select;
}

/**
 * One object serves in both menus below, so it must not be changed in place.
 */
const line: BarMenuEntry = { type: 'break' };

function listAlignments(): BarMenuEntry[] {
  // The icon defaults to the lower-case name; the centred entry needs another, as its icon is
  // called "alignhorizontal". Because of this second parameter `entry` can't be given to `map`
  // directly: it would receive the index as the icon. `listSpacings` has an `entry` with one
  // parameter and can do so.
  const entry = (name: string, img = name.toLowerCase()): BarMenuEntry => ({
    id: name.toLowerCase(),
    img,
    vyn: `.vyn:${name}`,
    text: _VYN(`.vyn:${name}`, 'spreadsheet', true),
  });
  const across = [entry('AlignLeft'), entry('AlignHorizontalCenter', 'alignhorizontal'), entry('AlignRight')];
  return [
    ...across,
    entry('AlignBlock'),
    line,
    ...['AlignTop', 'AlignVCenter', 'AlignBottom'].map((name) => entry(name)),
  ];
}

export function listSpacings(): BarMenuEntry[] {
  const entry = (name: string): BarMenuEntry => {
    const id = name.toLowerCase();
    return { id, img: id, vyn: `.vyn:${name}`, text: _VYN(`.vyn:${name}`) };
  };
  // The ids of the three heights begin with "spacepara", by which `markSpacing` tells them from
  // "paraspaceincrease" and "paraspacedecrease". Those two are steps, not states, and are never
  // marked as current.
  const heights = ['SpacePara1', 'SpacePara15', 'SpacePara2'].map(entry);
  return [...heights, line, ...['ParaspaceIncrease', 'ParaspaceDecrease'].map(entry)];
}

/** The core tells the state of each height as a command of its own. */
function markSpacing(map: DocumentMap, item: BarItem): void {
  // A state may be the text "true" or a boolean, and both count. Separators have no id and are
  // passed over. Should several heights be reported as true, the last in the menu wins: SpacePara2
  // before SpacePara15 before SpacePara1.
  const current = item.items?.findLast(
    ({ id, vyn }) =>
      id?.startsWith('spacepara') &&
      ['true', true].includes(map.stateChangeHandler.getItemValue(String(vyn)) as string),
  );
  // Without a height that is true this is undefined, which takes away an earlier mark.
  item.selected = current?.id;
}

/**
 * The entries have no `vyn`, so choosing one sends no command by itself; whoever handles the menu
 * must go by the ids "localgraphic" and "remotegraphic".
 */
function listPictureSources(): BarMenuEntry[] {
  return [
    { id: 'localgraphic', text: _('Insert Local Image') },
    { id: 'remotegraphic', text: hintOf('InsertGraphic') },
  ];
}
