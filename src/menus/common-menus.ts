/*
 * Builds the file, edit, view and help menus, and some rows for use elsewhere, as plain data. The
 * menu builders take the kind of document and pick their rows from a record or add some by a
 * condition. The user's permissions are not looked at here. The ids are the link to the rest:
 * `isVisible` drops rows by them, and entry-states.ts disables and ticks entries by them, so a
 * changed id must be changed there, too.
 */
import type { DocumentType } from '../document/document-layer';
import type { MenuRow } from './menu-definition';

/** The menus that all kinds of documents have. What the kinds differ in is marked with their names. */

export function fileMenu(docType: DocumentType): MenuRow {
  const save: MenuRow = { type: 'action', id: 'save', label: '.vyn:Save', shortcut: 'SAVE' };
  const saveAs: MenuRow = { type: 'action', id: 'saveas', label: '.vyn:SaveAs' };
  // `isVisible` keeps this row only where the map has no edit permission. If the map is read-only,
  // the user must also be allowed to comment.
  const saveComments: MenuRow = { type: 'action', id: 'savecomments', name: _('Save Comments') };
  const share: MenuRow = { type: 'action', id: 'shareas', name: _('Share...') };
  const history: MenuRow = { type: 'action', id: 'rev-history', name: _('See revision history') };
  // Stays only if the page has an element with the id `document-signing-bar` and is not shown on a
  // phone.
  const sign: MenuRow = { type: 'action', id: 'signdocument', name: _('Sign document') };
  const print: MenuRow = { type: 'action', id: 'print', label: '.vyn:Print' };
  const close: MenuRow = { type: 'action', id: 'closedocument', name: _('Close document') };
  // The submenu gets one row for each ending in `formats`: six for a text, two for a drawing.
  const download: MenuRow = {
    type: 'menu',
    id: 'downloadas',
    name: ThisIsAMobileApp ? _('Export as') : _('Download as'),
    menu: downloads(formats[docType]),
  };
  // A copy, so that `print` itself stays without the shortcut: the list for drawings uses that
  // one.
  const printWithKeys: MenuRow = { ...print, shortcut: 'PRINT' };
  // All four lists are made on each call and one is taken. The `Record` type makes the compiler
  // ask for a list when a kind is added.
  const menu: Record<DocumentType, MenuRow[]> = {
    text: [save, saveAs, share, history, download, sign, '-', printWithKeys, close],
    spreadsheet: [save, saveAs, share, history, download, '-', printWithKeys, close],
    presentation: [save, saveAs, saveComments, share, history, download, '-', printWithKeys, close],
    drawing: [save, saveAs, saveComments, share, print, history, download, '-', close],
  };
  return { type: 'menu', id: 'file', label: '.vyn:PickList', menu: menu[docType] };
}

/**
 * A function and not a constant, so that `_` runs when a menu is built instead of when the module
 * loads.
 */
const formatNames = (): Record<string, string | undefined> => ({
  pdf: _('PDF Document (.pdf)'),
  odt: _('ODF text document (.odt)'),
  doc: _('Word 2003 Document (.doc)'),
  docx: _('Word Document (.docx)'),
  rtf: _('Rich Text (.rtf)'),
  epub: _('EPUB (.epub)'),
  ods: _('ODF spreadsheet (.ods)'),
  xls: _('Excel 2003 Spreadsheet (.xls)'),
  xlsx: _('Excel Spreadsheet (.xlsx)'),
  csv: _('CSV file (.csv)'),
  odp: _('ODF presentation (.odp)'),
  ppt: _('PowerPoint 2003 Presentation (.ppt)'),
  pptx: _('PowerPoint Presentation (.pptx)'),
  odg: _('ODF Drawing (.odg)'),
});

/**
 * The order is that of the rows in the menu. An ending that `formatNames` lacks would still
 * compile, but give a row whose name is undefined.
 */
const formats: Record<DocumentType, string[]> = {
  text: ['pdf', 'odt', 'doc', 'docx', 'rtf', 'epub'],
  spreadsheet: ['pdf', 'ods', 'xls', 'xlsx', 'csv'],
  presentation: ['pdf', 'odp', 'ppt', 'pptx'],
  drawing: ['pdf', 'odg'],
};

/** The id ends in the format. */
export function downloads(endings: readonly string[]): MenuRow[] {
  const names = formatNames();
  // 'odt' gets the id `downloadas-odt`. The prefix must stay: `isVisible` cuts it off to register
  // the format, and `isForReaders` lets these rows through by it.
  return endings.map((format) => ({
    type: 'action',
    id: `downloadas-${format}`,
    name: names[format],
  }));
}

/**
 * `more` lands between the two switches and the commands for all changes; `editMenu` puts a dash
 * and the command for accepting a change there. By the id `changesmenu`, `isVisible` leaves out
 * the whole submenu when the host sets `HideChangeTrackingControls`.
 */
export function trackChanges(...more: MenuRow[]): MenuRow {
  return {
    type: 'menu',
    id: 'changesmenu',
    label: '.vyn:ChangesMenu',
    menu: [
      '.vyn:TrackChanges',
      '.vyn:ShowTrackedChanges',
      ...more,
      '.vyn:AcceptAllTrackedChanges',
      '.vyn:RejectAllTrackedChanges',
      '.vyn:PreviousTrackedChange',
      '.vyn:NextTrackedChange',
    ],
  };
}

export function editMenu(docType: DocumentType): MenuRow {
  // The dash belongs to this part, so that the menu of the other kinds ends with the search and
  // not with a dash.
  const textOnly: MenuRow[] = ['-', trackChanges('-', '.vyn:AcceptTrackedChanges'), '.vyn:EditStyle'];
  return {
    type: 'menu',
    id: 'editmenu',
    label: '.vyn:EditMenu',
    menu: [
      { vyn: '.vyn:Undo', shortcut: 'UNDO' },
      { vyn: '.vyn:Redo', shortcut: 'REDO' },
      { type: 'action', id: 'repair', name: _('Repair') },
      '-',
      { vyn: '.vyn:Cut', shortcut: 'CUT' },
      { vyn: '.vyn:Copy', shortcut: 'COPY' },
      { vyn: '.vyn:Paste', shortcut: 'PASTE' },
      { vyn: '.vyn:PasteSpecial', shortcut: 'PASTE_SPECIAL' },
      { vyn: '.vyn:SelectAll', shortcut: 'SELECT_ALL' },
      '-',
      '.vyn:SearchDialog',
      ...(docType === 'text' ? textOnly : []),
    ],
  };
}

/**
 * The zoom rows come first, then a dash, then the rows of the kind. On a tablet, a drawing thus
 * gets five: the zoom reset, the dash and its three bars.
 */
export function viewMenu(docType: DocumentType): MenuRow {
  const resetZoom: MenuRow = { type: 'action', id: 'zoomreset', name: _('Reset zoom') };
  // On tablets, fingers do the rest.
  const zoom: MenuRow[] = mode.isTablet()
    ? [resetZoom]
    : [
        { type: 'action', id: 'fullscreen', label: '.vyn:FullScreen' },
        '-',
        { type: 'action', id: 'zoomin', label: '.vyn:ZoomPlus' },
        { type: 'action', id: 'zoomout', label: '.vyn:ZoomMinus' },
        resetZoom,
      ];
  // The name is only a start: `showActionState` replaces it with the view that a click would lead
  // to.
  const interfaceMode: MenuRow = { type: 'action', id: 'toggleuimode', name: _('Toggle UI Mode') };
  // `isActionDisabled` keeps it disabled as long as the page has no `.mivo-ruler` element.
  const ruler: MenuRow = { type: 'action', id: 'showruler', name: _('Show Ruler') };
  const statusBar: MenuRow = { type: 'action', id: 'showstatusbar', name: _('Show Status Bar') };
  const bars: Record<DocumentType, MenuRow[]> = {
    text: [
      interfaceMode,
      ruler,
      statusBar,
      '.vyn:Sidebar',
      '-',
      { type: 'action', id: 'showresolved', label: '.vyn:ShowResolvedAnnotations' },
      '.vyn:ControlCodes',
    ],
    spreadsheet: [
      interfaceMode,
      statusBar,
      '.vyn:Sidebar',
      { vyn: '.vyn:FreezePanes', id: 'FreezePanes', type: 'action' },
      {
        type: 'menu',
        id: 'FreezeCellsMenu',
        vyn: '.vyn:FreezeCellsMenu',
        menu: [
          { vyn: '.vyn:FreezePanesColumn', id: 'FreezePanesColumn', type: 'action' },
          { vyn: '.vyn:FreezePanesRow', id: 'FreezePanesRow', type: 'action' },
        ],
      },
    ],
    presentation: [
      interfaceMode,
      ruler,
      statusBar,
      '.vyn:Sidebar',
      '-',
      '.vyn:SlideMasterPage',
      '.vyn:ModifyPage',
      '.vyn:SlideChangeWindow',
      '.vyn:CustomAnimation',
      '.vyn:MasterSlidesPanel',
    ],
    drawing: [interfaceMode, '.vyn:Sidebar', statusBar],
  };
  return { type: 'menu', id: 'view', label: '.vyn:ViewMenu', menu: [...zoom, '-', ...bars[docType]] };
}

/**
 * In the iOS app, `isVisible` drops the rows with `iosapp: false`. That leaves at most the
 * feedback and the about row, and the forum for texts.
 */
export function helpMenu(docType: DocumentType): MenuRow {
  const forum: MenuRow = { type: 'action', id: 'forum', name: _('Forum') };
  return {
    type: 'menu',
    id: 'help',
    label: '.vyn:HelpMenu',
    menu: [
      ...(docType === 'text' ? [forum] : []),
      { type: 'action', id: 'online-help', name: _('Online Help'), iosapp: false },
      {
        type: 'action',
        id: 'keyboard-shortcuts',
        name: _('Keyboard shortcuts'),
        shortcut: 'KEYBOARD_SHORTCUTS',
        iosapp: false,
      },
      { type: 'action', id: 'report-an-issue', name: _('Report an issue'), iosapp: false },
      { type: 'action', id: 'latestupdates', name: _('Latest Updates'), iosapp: false },
      { type: 'action', id: 'feedback', name: _('Send Feedback') },
      { type: 'action', id: 'about', name: _('About') },
    ],
  };
}

/** Shows when the document was last saved, and leads to its earlier versions. */
export function lastModification(): MenuRow {
  // Without a revision history the row is still returned, only marked as disabled. Where the map
  // is read-only it goes altogether, since `notForReaders` has its id.
  const disabled = !Params.revHistoryEnabled;
  return { type: 'action', id: 'last-mod', name: _('Last modification'), tablet: false, disabled };
}
