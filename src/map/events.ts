import type { InsertedFile } from '../host/file-inserter';
import type { LatLng, Point } from '../base/geometry';
import type { CommentAnswer } from '../comments/answers';
import type { CoreRecord } from '../comments/records';
import type { Band } from '../channel/aims';
import type { DecodedImage, WidgetCallback } from '../channel/incoming-message';
import type { OutgoingMessage } from '../channel/transport';
import type { MenuMap } from '../dialogs/menu-tree';
import type { WidgetChange, WidgetNode } from '../dialogs/nodes';
import type { NextPart } from '../pages/way-to-part';
import type { SearchResult } from '../document/search-results';
import type { Place } from '../kit/place';
import type { FormField } from '../text/form-field-button';
import type { DragRecord } from './draggable';
import type { DocumentMap } from './map';
import type { ViewInfo } from './views';

export type { WidgetNode };

export interface UserMessage {
  msg?: string;
  cmd?: string;
  kind?: string;
  id?: number;
  code?: string | number;
  /** The address that a question is about. */
  url?: string;
  /** When this aborts, the message is of no use any more. */
  validity?: AbortSignal;
}

/** Something that the pointer did, and where: in the container, in the map pane and in the document. */
export interface PointerRecord<PageEvent = MouseEvent> {
  originalEvent: PageEvent;
  containerPoint: Point;
  layerPoint: Point;
  latlng: LatLng;
}

/** Every event that modules fire on the map, with its record. Events without a record are `void`. */
export interface MapEvents {
  // ---- Connection and document ------------------------------------------------------------------------------
  /** The document's layer exists from now on. */
  doclayerinit: void;
  /** The document is there, or its connection is gone. */
  docloaded: { status: boolean };
  /** The core owes an answer for some seconds, and nothing at all has come meanwhile. Or something has come again. */
  linesilent: { isSilent: boolean };
  /**
   * The document is away and takes only what is typed; or it is back, and all of that has its place. When its connection is
   * lost, that begins right with "docloaded", and it ends some time after the next one.
   */
  documentaway: { isAway: boolean };
  /** The server says why the document is away, or will be in a moment. Empty when it stays after all. */
  outage: { reason: string };
  /**
   * Somebody wants something that the document does not get while it is away. What the user types next may belong to that,
   * unless it `isAside`. They may have done it before, and the message has waited for its turn.
   */
  outagereminder: { isAside: boolean; message?: OutgoingMessage };
  /** The user has added or deleted a slide or sheet, and the core is yet to tell of the `next` one; or it has. */
  partcoming: { next: NextPart | undefined };
  /** The user is about to go elsewhere in the document, or to select something else. */
  placeleft: void;
  /** The core's caret has become the user's place, or it no longer is. */
  userplace: void;
  /** Others have changed several rows, perhaps by sorting that of the user's cell elsewhere. */
  rowschanged: void;
  /** Others have deleted slides or sheets. */
  partsgone: { names: readonly string[] };
  /** Others have moved or taken away what the user meant. This was for that and has been dropped; and what follows is for that, too. */
  placegone: { lost: OutgoingMessage[] };
  /**
   * Others have deleted what the user has selected, the text around the caret, or the slide or sheet where that is. If something was
   * meant for that, "placegone" follows.
   */
  placedeleted: void;
  /** The page or document is being closed; text can still go out. Whoever prevents the event lets the browser ask first. */
  leavepage: { event: Event };
  /** The user does something that takes a moment before the core can hear of it, such as a paste. */
  turntaken: void;
  /** The user writes a comment, or has ended that. */
  commentwriting: void;
  /** Something that the user wrote or changed has not reached the core for a moment; or all has, and the core has told of it. */
  unsentwork: { isThere: boolean };
  /** The map is torn down. */
  unload: void;
  /** A batch of messages from the core has been handled and drawing goes on. */
  messagesdone: void;
  /** How loading goes on; the type "initializationcomplete" ends the start-up. */
  statusindicator: {
    statusType:
      | 'start'
      | 'setvalue'
      | 'finish'
      | 'mivoloaded'
      | 'reconnected'
      | 'alltilesloaded'
      | 'initializationcomplete';
    text?: string;
    value?: string;
  };
  /** What the server, the core and the system below them say of themselves, on each connection. */
  serverversion: { Id: string; Version: string; Hash: string; Protocol: string };
  coreversion: { product: string; buildId: string };
  operatingsystem: { name: string };
  /** The properties that the embedding host gave for this document. */
  wopiprops: Record<string, unknown>;
  /** Tells the embedding page something. */
  postMessage: { msgId: string; args?: Record<string, unknown> | readonly object[] };

  // ---- The view ---------------------------------------------------------------------------------------------
  // A view that is set anew fires, in this order: movestart, zoomstart, viewreset, load, move, zoomend,
  // zoomlevelschange, moveend.
  movestart: object;
  move: object;
  /** `hard` when the view was set anew and not only moved. */
  moveend: { hard?: boolean };
  zoomstart: void;
  zoomend: void;
  zoomlevelschange: void;
  viewreset: { hard: boolean };
  /** The view was set for the first time. */
  load: void;
  /** The map's element has another size, in CSS pixels. */
  resize: { oldSize: Point; newSize: Point };

  /** The document's pixel that is to be the top left of the view, in CSS pixels at this zoom level. */
  scrollto: { x: number; y: number };
  /** The user scrolls by wheel or scroll bar. */
  userscroll: void;
  /** Someone wants the view moved, in CSS pixels. */
  scrollby: { x: number; y: number };
  /** From now on the view moves by this every 100 ms; zeros end that. */
  scrollvelocity: { vx: number; vy: number };
  /** The pointer drags something at this point of the container: past the edge, the view moves on. */
  handleautoscroll: { pos: Point; map: DocumentMap };
  /** Where in the document the view starts, in CSS pixels. */
  updatescrolloffset: { x: number; y: number; updateHeaders: boolean };

  /** How far one can scroll, in CSS pixels. */
  scrolllimits: { x: number; y: number };
  /** The view has become larger. */
  sizeincreased: void;
  /** Rows or columns are frozen at another place. */
  splitposchanged: void;
  /** The rows and columns of the sheet have other places or sizes. */
  sheetgeometrychanged: void;
  /** A sheet has its rows and columns in their places at another zoom level. */
  zoomchanged: void;
  /** Other rows or columns are in view, or they have other places. */
  viewrowcolumnheaders: void;
  /** The user has come to another page of a text, counted from 0. */
  pagenumberchanged: { currentPage: number; pages: number; docType: string };
  /** The part that is shown, or the number of parts, has changed. */
  updateparts: {
    selectedPart: number;
    /** Slides only: those that are selected. */
    selectedParts?: number[];
    parts: number;
    docType: string;
    /** Only when the core has listed them. */
    partNames?: string[];
    /** Sheets that are not shown. */
    hiddenParts?: number[];
    /** Missing when the user went there in this page. */
    source?: 'status';
  };
  /** A slide that somebody works on has changed; -1 is none. */
  updatepart: { part: number; docType: string };
  /** The user goes to another slide, which is to be seen among the small ones. */
  scrolltopart: void;
  /** The core has gone to another slide or sheet. */
  setpart: { selectedPart: number };
  /** The user adds or removes a sheet. These are still the numbers from before. */
  insertpage: { selectedPart: number; parts: number };
  deletepage: { selectedPart: number; parts: number };
  /** The user has added a sheet behind all others, and its tab is to come into sight. */
  lastsheetwanted: void;

  // ---- Pointer and clipboard --------------------------------------------------------------------------------
  mousedown: PointerRecord;
  mouseup: PointerRecord;
  mousemove: PointerRecord;
  /** The pointer has come to the map as a whole, or has left it. */
  mouseover: PointerRecord;
  mouseout: PointerRecord;
  /** Comes right before each `click`. */
  preclick: PointerRecord;
  click: PointerRecord;
  dblclick: PointerRecord;
  /** The user turns to the document with a click or a tap, wherever that was. */
  turntodocument: void;
  /** The third click of a quick run, and each later one. */
  trplclick: PointerRecord;
  qdrplclick: PointerRecord;
  dragover: PointerRecord<DragEvent>;
  drop: PointerRecord<DragEvent>;
  copy: { originalEvent: ClipboardEvent };
  cut: { originalEvent: ClipboardEvent };
  paste: { originalEvent: ClipboardEvent };
  /** The user pans the document with the pointer, which also fires `movestart`, `move` and `moveend`. */
  dragstart: DragRecord;
  drag: DragRecord;
  dragend: DragRecord & { distance: number };

  // ---- Who else is here -------------------------------------------------------------------------------------
  addview: {
    viewId: number;
    username: string;
    extraInfo: Record<string, unknown> | undefined;
    readonly: boolean;
  };
  removeview: { viewId: number; username: string };
  /** All views of the document, ours included, as the core lists them after each change. */
  viewinfo: ViewInfo[];
  /** The map's own list is up to date again. */
  updateviewslist: void;
  /** This view does not follow that one any more. */
  deselectuser: { viewId: number };

  // ---- Caret and selection ----------------------------------------------------------------------------------
  /** The core shows our caret, or hides it, as where nobody writes on a slide. */
  caretallowed: { isAllowed: boolean };
  /** The user writes in a cell, or does so no more. */
  cellwriting: { isWriting: boolean };
  /** The page around ours has saved by itself, of which the user may know nothing. */
  hostsave: void;
  /** Something goes to the core that the user has done. */
  userstep: { message: OutgoingMessage };
  /** The core has told where our caret is: how far down, in twips, and where it was before. */
  caretplaced: { before: number; now: number };
  /** Others have moved all text below this height, in twips. When the view has gone along, one sees it where it was. */
  textmoved: { top: number; by: number; isFollowed: boolean };
  /** The cell cursor is at another cell. */
  cellcursormoved: void;
  /** The core has told of the table that holds the caret, or that there is none. */
  tableselected: void;
  /** What is selected, as HTML or plain text, after somebody asked for it. */
  selectioncontent: { content: string };
  /** The answer to the same question when more than text is selected, such as a picture. */
  complexselection: void;

  // ---- Comments and tracked changes -------------------------------------------------------------------------
  /** The core has told all comments, or all tracked changes, of the document. */
  comments: readonly CoreRecord[];
  trackedchanges: readonly CoreRecord[];
  /** Rows or columns have moved the cells. This is where the comments are now. */
  commentplaces: readonly CoreRecord[];
  /** The core has dealt with what somebody did to a comment or a tracked change. */
  commentanswer: CommentAnswer;

  // ---- Command states ---------------------------------------------------------------------------------------
  /** The core reported the state of an office command, such as bold. */
  commandstatechanged: { commandName: string; state: string; [field: string]: unknown };
  /** The core answered with the values of a command, such as the names of all fonts. */
  updatetoolbarcommandvalues: { commandName: string; commandValues?: unknown; [field: string]: unknown };
  /** The core answered with the values of any other command. */
  commandvalues: { commandName: string; commandValues?: unknown };
  /** The core has carried out a command, or has not. */
  commandresult: { commandName: string; success?: boolean; result?: unknown };
  /** The cell with the cell cursor, such as "B12", and what it holds. */
  celladdress: { address: string };
  cellformula: { formula: string };
  /** The same, before anybody else hears of it. */
  corecell: { address?: string; formula?: string };
  /** The core has told which shape is selected, or that none is. */
  coreshape: void;
  /** Cells may have other addresses, or others have changed how large they are. */
  cellsmoved: void;
  /** The core has listed other sheets. It tells all places anew then, though no cell has moved. */
  othersheets: void;
  /** What is in sight looks different there. */
  repainted: Band;
  /** The picture of that is here, as the core last told of it. */
  picturecame: Band;
  /**
   * Others may have moved something there, or anywhere: in a text, their caret has come to this line, and elsewhere, what they have selected
   * to another place.
   */
  othersmoved: Band | void;
  /** The core drops all pictures that it has yet to send, of tiles and of parts. */
  picturesdropped: void;
  /** The picture of a part, or of an area in one, that somebody asked for under this id. */
  tilepreview: {
    tile?: DecodedImage;
    id: string;
    width?: number;
    height?: number;
    part?: number;
    docType: string;
  };
  /** The file that the user wants to print, or to show as slides, is ready at this address. */
  filedownloadready: { url: string };
  slidedownloadready: { url: string };
  /** The core is ready to take a file under this id. */
  childid: { id: string | undefined };
  /** The core has painted a character, so that a list can show the font. */
  renderfont: { font: string | undefined; char: string | undefined; img: ImageBitmap | undefined };
  rulerupdate: Record<string, unknown>;
  tabstoplistupdate: Record<string, unknown>;
  /** The core has a context menu for the place that was clicked. */
  qocontextmenu: WidgetNode;
  /** Someone wants a menu of our own opened, whose entries have callbacks. */
  openmenu: { menu: MenuMap; at: Place };
  /** A field of a form that offers a list of values has the caret, or has lost it. */
  formfieldbutton: ({ action: 'show' } & FormField) | { action: 'hide' };
  /** What is selected is of another kind, as the core names it. */
  contextchange: { context: string };
  /** The user accepts or rejects a tracked change. */
  RedlineAccept: { id: string };
  RedlineReject: { id: string };
  /** Somebody else has begun to edit. */
  updateEditorName: { username: string };
  /** Something to tell beside the work; the button opens the address in `action`. */
  infobar: { msg?: string; action?: string; actionLabel?: string; mivowsd_version?: string };
  /** The user wants to edit, so the core is to open the document for that. */
  requestqoksession: void;
  updatepermission: { perm: string };
  /** The core has said what the user may do, but there is no document yet to do it with. */
  permissiontold: void;
  /** The Android app's native part asks to leave the read-only mode. */
  readonlymode: void;

  // ---- What the user sees -----------------------------------------------------------------------------------
  error: UserMessage;
  warn: UserMessage;
  showbusy: { label: string };
  hidebusy: void;
  blockUI: { message?: string };
  unblockUI: void;
  changeuimode: { mode: string; force?: boolean };
  /** The ruler or the status bar was shown or hidden, or there are new bars with an item that tells so. */
  rulerchanged: void;
  statusbarchanged: void;
  /** The menu bar is to have an entry for a button of the host page. */
  addmenu: { id: string; label: string };
  /** The list of users opens from its item in a bar. */
  openuserlist: void;
  hyperlinkclicked: { url: string; coordinates: string };

  /** A finger touched the document: whatever hangs open over it closes. */
  closepopups: void;
  /** A finger tapped the marker that opens the list of values for a cell. */
  dropdownmarkertapped: void;

  /** The slide show is to start, at the first slide unless told. */
  fullscreen: { startSlideNumber: number } | void;
  /** The user chose a picture, to stand in the document or behind the slide. */
  insertfile: { file: InsertedFile };
  selectbackground: { file: InsertedFile };
  /** The same for a picture that the host page has at an address. */
  inserturl: { url: string };
  /** The user wants to choose a language. */
  languagedialog: void;

  // ---- Widget trees -----------------------------------------------------------------------------------------
  wiredialog: { data: WidgetNode; callback?: WidgetCallback };
  wiredialogupdate: { data: WidgetChange; callback?: WidgetCallback };
  wiredialogaction: { data: WidgetChange };
  mobilewizard: { data: WidgetNode; callback?: WidgetCallback };
  /** All of the phone's panel goes, or only what the core calls by this id. */
  closemobilewizard: { windowId?: string | number; jsontype?: string } | void;
  /** The phone's panel is to show the sidebar. Without `noRefresh`, it asks the core for that. */
  showwizardsidebar: { noRefresh?: boolean };
  /** Small, beside the element that `popupParent` names. */
  mobilewizardpopup: { data: WidgetNode; callback?: WidgetCallback };
  /** What it shows has grown. */
  mobilewizardpopupresize: void;
  /** Closes it, and tells that it has been closed. */
  mobilewizardpopupclose: void;
  autofilterdropdown: WidgetNode;
  sidebar: { data: WidgetNode };
  folibar: WidgetNode;

  // ---- Windows that the core paints -------------------------------------------------------------------------
  /** Something happened to a window; `winType` tells its kind and `action` what happened. */
  window: { winType?: string; id?: string; action?: string; [field: string]: unknown };
  /** What a window shows in `rectangle`, "x,y,width,height". */
  windowpaint: {
    id: string | undefined;
    img: ImageBitmap;
    width: number | undefined;
    height: number | undefined;
    rectangle: string | undefined;
    hash: string | undefined;
  };

  // ---- Searching --------------------------------------------------------------------------------------------
  /** The core has searched; a `count` of 0 means in vain. */
  search: {
    originalPhrase: string;
    count: number;
    highlightAll?: boolean;
    results?: SearchResult[];
  };

  // ---- Keyboard focus ---------------------------------------------------------------------------------------
  /** The document, not one of its windows, has the keyboard. */
  editorgotfocus: void;
  changefocuswidget: { winId: number | string; dialog?: FocusableDialog; acceptInput?: boolean };
  /** The caret has come to a cell or to the formula bar, or has left the formula bar. */
  formulabarfocus: void;
  formulabarblur: void;
  /** A search begins, and what was selected will not be any more. */
  clearselection: void;
  /** Somebody searches and goes on typing in the search field. */
  searchstart: void;
  /** The search field is to take the keyboard. */
  focussearch: void;
  /** The caret has come, and the handles of the shape it stands in hide; or it has gone. */
  handlerstatus: { hidden: boolean };
}

/** A control that owns windows which can take the keyboard. */
export interface FocusableDialog {
  focus(winId: number): void;
  isFormulaBar(winId: number): boolean;
}
