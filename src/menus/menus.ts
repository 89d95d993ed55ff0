import type { DocumentType } from '../document/document-layer';
import { editMenu, fileMenu, helpMenu, lastModification, viewMenu } from './common-menus';
import { defineMenu, type MenuDefinition, type MenuRow } from './menu-definition';
import * as sheets from './sheet-menus';
import * as slides from './slide-menus';
import * as texts from './text-menus';

/** What the menu bar shows of each kind of document, from its first menu to its last. */
const tables: Record<DocumentType, () => MenuRow[]> = {
  text: () => [
    fileMenu('text'),
    editMenu('text'),
    viewMenu('text'),
    texts.insertMenu(),
    texts.formatMenu(),
    texts.tableMenu(),
    texts.toolsMenu(),
    helpMenu('text'),
    lastModification(),
  ],
  spreadsheet: () => [
    fileMenu('spreadsheet'),
    editMenu('spreadsheet'),
    viewMenu('spreadsheet'),
    sheets.insertMenu(),
    sheets.formatMenu(),
    sheets.sheetMenu(),
    sheets.dataMenu(),
    sheets.toolsMenu(),
    helpMenu('spreadsheet'),
    lastModification(),
  ],
  presentation: () => [
    fileMenu('presentation'),
    editMenu('presentation'),
    viewMenu('presentation'),
    slides.insertMenu('presentation'),
    slides.formatMenu('presentation'),
    slides.tableMenu('presentation'),
    slides.slideMenu(),
    slides.toolsMenu('presentation'),
    helpMenu('presentation'),
    lastModification(),
  ],
  drawing: () => [
    fileMenu('drawing'),
    editMenu('drawing'),
    viewMenu('drawing'),
    slides.insertMenu('drawing'),
    slides.formatMenu('drawing'),
    slides.tableMenu('drawing'),
    slides.pageMenu(),
    slides.toolsMenu('drawing'),
    helpMenu('drawing'),
    lastModification(),
  ],
};

export function menusOf(docType: DocumentType): MenuDefinition[] {
  return defineMenu(tables[docType](), docType);
}

/** The titles that stand in the bar until the kind of document is known. */
export function initialMenus(): MenuDefinition[] {
  return defineMenu([
    { label: '.vyn:PickList' },
    { label: '.vyn:EditMenu' },
    { label: '.vyn:ViewMenu' },
    { label: '.vyn:InsertMenu' },
    { label: '.vyn:ToolsMenu' },
  ]);
}

/** The submenus for people who may only read. All others go. */
export const allowedReadonlyMenus: readonly string[] = ['file', 'downloadas', 'view', 'insert', 'help'];

/** What the page still does for those who can't edit, besides downloads. */
export const allowedViewModeActions: ReadonlySet<string> = new Set([
  'savecomments',
  'shareas',
  'print',
  'closedocument',
  'fullscreen',
  'zoomin',
  'zoomout',
  'zoomreset',
  'showstatusbar',
  'showresolved',
  'about',
  'keyboard-shortcuts',
  'latestupdates',
  'feedback',
  'online-help',
  'report-an-issue',
]);
