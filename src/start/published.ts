import type { Bounds, Point, Transformation } from '../base/geometry';
import type { Log } from '../base/message-log';
import type { Socket } from '../channel/socket';
import type { DocumentMap } from '../map/map';
import type { DimensionOutlines } from '../sheet/geometry/dimension-outlines';
import type { SheetDimension } from '../sheet/geometry/sheet-dimension';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import type { SheetSwitchViewRestore } from '../sheet/sheet-switch';

/**
 * What scripts of others use on this page: those of brands and embedding pages, and the native part of the phone app. What
 * stands here keeps its name and its meaning, also where nobody here calls it. Everything else is ours to change.
 */
export type Published = Pick<typeof globalThis, PublishedName>;

type PublishedName =
  // The document, and how the page talks to its core.
  | 'app'
  | 'mivo'
  | 'socket'
  | 'queueMsg'
  | 'createWebSocket'
  // What the page is, and where it comes from.
  | 'Browser'
  | 'Params'
  | 'mode'
  | 'deviceFormFactor'
  | 'docPermission'
  | 'webserver'
  | 'wopiSrc'
  | 'docURL'
  | 'bundlejsLoaded'
  | 'fullyLoadedAndReady'
  | 'isLocalStorageAllowed'
  // Addresses.
  | 'getParameterByName'
  | 'makeWsUrl'
  | 'makeHttpUrl'
  | 'makeWsUrlWopiSrc'
  | 'makeHttpUrlWopiSrc'
  | 'makeDocAndWopiSrcUrl'
  | 'hexEncode'
  | 'hexDecode'
  // Texts.
  | '_'
  | '_VYN'
  | 'LANG'
  | 'LOCALIZATIONS'
  | 'removeAccessKey'
  | 'vynCommandsArray'
  | 'errorMessages'
  // What the user is doing.
  | 'IgnorePanning'
  | 'contextMenuWizard'
  // The phone app.
  | 'MIVOMessageHandler'
  | 'TheFakeWebSocket'
  | 'postMobileMessage'
  | 'postMobileError'
  | 'postMobileDebug'
  | 'Base64ToArrayBuffer'
  | 'MagicToGetHWKeyboardWorking'
  | 'MagicKeyDownHandler'
  | 'MagicKeyUpHandler'
  | 'MagicFontNameCallback'
  // What others set, and we read. The page variables in `page/fill-page.ts` belong to these, too.
  | 'WOPIPostmessageReady'
  | 'processMivoUrl'
  | 'setupSigiloreAPI'
  | 'brandProductName'
  | 'brandProductURL'
  | 'forumURL'
  | 'issueTrackerURL'
  | 'groupDownloadAsForFb'
  | 'enableMacrosExecution';

/** Our classes, as `mivo`, where their names can't clash with the page's own. */
export interface PublishedClasses {
  /** For `THIS`, the page's only one, and its `openShare`. */
  Map: typeof DocumentMap;
  /** For `parseServerCmd`, and all that this reads. */
  Socket: typeof Socket;
  Log: typeof Log;
  /** These three stay as a whole. */
  Point: typeof Point;
  Bounds: typeof Bounds;
  Transformation: typeof Transformation;
  point: typeof Point.toPoint;
  bounds: typeof Bounds.toBounds;
  SheetGeometry: ClassWith<typeof SheetGeometry, GeometryOperation>;
  SheetDimension: ClassWith<typeof SheetDimension, DimensionOperation>;
  DimensionOutlines: typeof DimensionOutlines;
  SheetSwitchViewRestore: typeof SheetSwitchViewRestore;
}

type ClassWith<
  Class extends new (...parameters: never[]) => unknown,
  Operation extends keyof InstanceType<Class>,
> = new (...parameters: ConstructorParameters<Class>) => Pick<InstanceType<Class>, Operation>;

type GeometryOperation =
  | 'update'
  | 'setTileGeometryData'
  | 'setViewArea'
  | 'getPart'
  | 'getColumnsGeometry'
  | 'getRowsGeometry'
  | 'getViewColumnRange'
  | 'getViewRowRange'
  | 'getViewCellRange'
  | 'getRowData'
  | 'getColumnGroupLevels'
  | 'getRowGroupLevels'
  | 'getColumnGroupsDataInView'
  | 'getRowGroupsDataInView'
  | 'getTileTwipsAtZoom'
  | 'getCorePixelsAtZoom'
  | 'getCorePixelsFromZoom'
  | 'getTileTwipsPointFromPrint'
  | 'getPrintTwipsPointFromTile'
  | 'getTileTwipsSheetAreaFromPrint'
  | 'getSize'
  | 'getCellRect'
  | 'getCellFromPos'
  | 'getSnapDocPosX'
  | 'getSnapDocPosY';

type DimensionOperation =
  | 'update'
  | 'setMaxIndex'
  | 'getMaxIndex'
  | 'setTileGeometryData'
  | 'getElementData'
  | 'getElementDataAny'
  | 'forEachInRange'
  | 'forEachInCorePixelRange'
  | 'setViewLimits'
  | 'getViewElementRange'
  | 'getGroupLevels'
  | 'getGroupsDataInView'
  | 'getTileTwipsAtZoom'
  | 'getCorePixelsAtZoom'
  | 'getCorePixelsFromZoom'
  | 'getTileTwipsPosFromPrint'
  | 'getPrintTwipsPosFromTile'
  | 'getTileTwipsRangeFromPrint'
  | 'getSize'
  | 'isUnitSupported'
  | 'getSnapPos'
  | 'getIndexFromPos';
