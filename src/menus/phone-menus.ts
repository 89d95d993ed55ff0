/*
 * Defines what phones show in their menu panel and in their insert menu for each kind of document.
 * phoneMenusOf puts shared rows around those of the tables, phoneInsertMenuOf wraps its rows in a
 * single menu, and both pass them through defineMenu. Who may see which entry isn't decided here:
 * the tree builder filters the definitions by permission, hidden ids and the kind of app. The
 * tables hold functions, so that translated names are looked up at each call and not when the
 * module loads.
 */
import type { DocumentType } from '../document/document-layer';
import { downloads, trackChanges } from './common-menus';
import { defineMenu, type MenuDefinition, type MenuRow } from './menu-definition';
import {
  formattingMarks,
  headerAndFooter,
  insertField,
  insertFieldOnSlides,
  insertLink,
  insertPicture,
  namedAsInPresentations,
  runMacro,
  slideEntries,
} from './shared-entries';

// The menus that phones show in their panel. It has no lines between entries and no keys.

const search = (): MenuRow => ({ type: 'action', id: 'searchdialog', name: _('Search') });
/**
 * In the app, the false of mobileapp differs from ThisIsAMobileApp and isOffered drops the entry;
 * in a browser both are false and it stays. Having a label instead of a translated name, it can be
 * a plain constant.
 */
const fullscreen: MenuRow = {
  type: 'action',
  id: 'fullscreen',
  label: '.vyn:FullScreen',
  mobileapp: false,
};
const about = (): MenuRow[] => [
  { type: 'action', id: 'latestupdates', name: _('Latest Updates'), iosapp: false },
  { type: 'action', id: 'feedback', name: _('Send Feedback') },
  { type: 'action', id: 'about', name: _('About') },
];

const edit = (): MenuRow => ({
  type: 'menu',
  id: 'editmenu',
  label: '.vyn:EditMenu',
  menu: [
    '.vyn:Undo',
    '.vyn:Redo',
    { type: 'action', id: 'repair', name: _('Repair') },
    '.vyn:Cut',
    '.vyn:Copy',
    '.vyn:Paste',
    '.vyn:SelectAll',
  ],
});

function fileMenu(docType: DocumentType): MenuRow {
  // The order depends on the kind: a drawing has print, then history; a text has history, sign,
  // print; the others have history, then print.
  const print: MenuRow = { type: 'action', id: 'print', label: '.vyn:Print' };
  const history: MenuRow = { type: 'action', id: 'rev-history', name: _('See revision history') };
  const sign: MenuRow = { type: 'action', id: 'signdocument', name: _('Sign document') };
  return {
    type: 'menu',
    id: 'file',
    label: '.vyn:PickList',
    menu: [
      { type: 'action', id: 'save', label: '.vyn:Save' },
      { type: 'action', id: 'saveas', label: '.vyn:SaveAs' },
      { type: 'action', id: 'shareas', name: _('Share...') },
      ...(docType === 'drawing' ? [print, history] : [history]),
      ...(docType === 'text' ? [sign] : []),
      ...(docType === 'drawing' ? [] : [print]),
    ],
  };
}

/** They differ a little from those of larger screens. */
const formats: Record<DocumentType, string[]> = {
  text: ['pdf', 'odt', 'doc', 'docx', 'rtf', 'epub'],
  spreadsheet: ['pdf', 'ods', 'xls', 'xlsx'],
  presentation: ['pdf', 'odp', 'ppt', 'pptx', 'odg'],
  drawing: ['pdf', 'odg'],
};

function downloadMenu(docType: DocumentType): MenuRow {
  // Read at each call, with one id for both names: hiding 'downloadas' hides the entry under
  // either.
  const name = ThisIsAMobileApp ? _('Export as') : _('Download as');
  return { type: 'menu', id: 'downloadas', name, menu: downloads(formats[docType]) };
}

/**
 * The id matters beyond naming: the host hides menus by it, and readers keep only submenus whose
 * id is in allowedReadonlyMenus. Of those made here, 'view' is in that list, while 'sheetmenu' and
 * 'datamenu' are not.
 */
const submenu = (id: string, label: `.vyn:${string}`, menu: MenuRow[]): MenuRow => ({
  type: 'menu',
  id,
  label,
  menu,
});

const tables: Record<DocumentType, () => MenuRow[]> = {
  text: () => [
    trackChanges(),
    submenu('view', '.vyn:ViewMenu', [
      fullscreen,
      '.vyn:ControlCodes',
      '.vyn:SpellOnline',
      { vyn: '.vyn:ShowResolvedAnnotations', id: 'showresolved', type: 'action' },
    ]),
    { vyn: '.vyn:Watermark', id: 'watermark' },
    { type: 'action', id: 'pagesetup', name: _('Page Setup') },
    '.vyn:WordCountDialog',
    runMacro,
  ],
  spreadsheet: () => [
    submenu('sheetmenu', '.vyn:SheetMenu', [
      submenu('insertrowsmenu', '.vyn:InsertRowsMenu', ['.vyn:InsertRowsBefore', '.vyn:InsertRowsAfter']),
      submenu('insertcolumnsmenu', '.vyn:InsertColumnsMenu', [
        '.vyn:InsertColumnsBefore',
        '.vyn:InsertColumnsAfter',
      ]),
      submenu('insertbreakmenu', '.vyn:InsertBreakMenu', ['.vyn:InsertRowBreak', '.vyn:InsertColumnBreak']),
      '.vyn:DeleteRows',
      '.vyn:DeleteColumns',
      submenu('delbreakmenu', '.vyn:DelBreakMenu', ['.vyn:DeleteRowbreak', '.vyn:DeleteColumnbreak']),
      '.vyn:FreezePanes',
      '.vyn:FreezePanesColumn',
      '.vyn:FreezePanesRow',
    ]),
    submenu('datamenu', '.vyn:DataMenu', [
      '.vyn:Validation',
      '.vyn:SortAscending',
      '.vyn:SortDescending',
      submenu('groupoutlinemenu', '.vyn:GroupOutlineMenu', [
        '.vyn:Group',
        '.vyn:Ungroup',
        '.vyn:ClearOutline',
        '.vyn:HideDetail',
        '.vyn:ShowDetail',
      ]),
    ]),
    '.vyn:SpellOnline',
    runMacro,
    fullscreen,
  ],
  // insertCells is declared further down. That works because this function runs only after the
  // module has loaded; as a plain array it would throw on loading.
  presentation: () => [
    submenu('tablemenu', '.vyn:TableMenu', [
      ...insertCells,
      '.vyn:SelectTable',
      '.vyn:EntireRow',
      '.vyn:EntireColumn',
      '.vyn:MergeCells',
      '.vyn:DeleteRows',
      '.vyn:DeleteColumns',
      '.vyn:DeleteTable',
    ]),
    submenu('slidemenu', '.vyn:SlideMenu', slideEntries('presentation')),
    '.vyn:SpellOnline',
    runMacro,
    { type: 'action', id: 'fullscreen-presentation', name: _('Fullscreen presentation') },
    fullscreen,
  ],
  drawing: () => [
    submenu(
      'tablemenu',
      '.vyn:TableMenu',
      namedAsInPresentations(...insertCells, '.vyn:DeleteRows', '.vyn:DeleteColumns', '.vyn:MergeCells'),
    ),
    {
      type: 'menu',
      id: 'pagemenu',
      name: _VYN('.vyn:PageMenu', 'presentation'),
      menu: slideEntries('drawing'),
    },
    '.vyn:SpellOnline',
    runMacro,
    fullscreen,
  ],
};

/**
 * The const assertion keeps the literal types of the commands when they are spread into rows;
 * otherwise they would widen to string.
 */
const insertCells = [
  '.vyn:InsertRowsBefore',
  '.vyn:InsertRowsAfter',
  '.vyn:InsertColumnsBefore',
  '.vyn:InsertColumnsAfter',
] as const;

export function phoneMenusOf(docType: DocumentType): MenuDefinition[] {
  // A spreadsheet, for instance, gets Search, File, Download as and Edit, then its sheet and data
  // menus, spell checking, the macro entry and full screen, and last the three rows of about.
  const rows = [search(), fileMenu(docType), downloadMenu(docType), edit(), ...tables[docType](), ...about()];
  return defineMenu(rows, docType);
}

// ---- Inserting ----------------------------------------------------------------------------------------------

const comment: MenuRow = { type: 'action', id: 'insertcomment', label: '.vyn:InsertAnnotation' };
/** The panel has a table to choose the size on. */
const table: MenuRow = { id: 'inserttable', label: '.vyn:TableMenu' };
const shapes: MenuRow = { type: 'action', id: 'insertshape', label: '.vyn:ShapesMenu' };

const insertTables: Record<DocumentType, () => MenuRow[]> = {
  text: () => [
    comment,
    table,
    insertField(),
    headerAndFooter('On:bool=true'),
    '.vyn:InsertFootnote',
    '.vyn:InsertEndnote',
    '.vyn:InsertPagebreak',
    { vyn: '.vyn:InsertColumnBreak', name: _VYN('.vyn:InsertColumnBreak', 'spreadsheet') },
    insertLink,
    shapes,
    '.vyn:FontworkGalleryFloater',
    formattingMarks,
  ],
  // Sheets get neither the table nor the fields of the other kinds, but the date and time
  // commands.
  spreadsheet: () => [comment, insertLink, shapes, '.vyn:InsertCurrentDate', '.vyn:InsertCurrentTime'],
  presentation: () => insertOnSlides('presentation'),
  drawing: () => insertOnSlides('drawing'),
};

function insertOnSlides(kind: 'presentation' | 'drawing'): MenuRow[] {
  return [
    comment,
    table,
    insertLink,
    shapes,
    '.vyn:FontworkGalleryFloater',
    { type: 'action', id: 'inserttextbox', label: '.vyn:Text' },
    insertFieldOnSlides(kind),
  ];
}

export function phoneInsertMenuOf(docType: DocumentType): MenuDefinition {
  // Pictures and the chart come first for all kinds. The chart needs its own const assertion, or
  // the array would hold a plain string.
  const menu = [...insertPicture(), '.vyn:InsertObjectChart' as const, ...insertTables[docType]()];
  // defineMenu takes and returns lists. One row goes in, and the code counts on one definition
  // coming back, without a check.
  const [definition] = defineMenu([{ type: 'menu', id: 'insert', label: '.vyn:InsertMenu', menu }], docType);
  return definition!;
}
