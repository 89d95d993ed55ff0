import { Simple, type LatLng } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { resourceAddress } from '../base/resource-address';

/** What a map is made with; the start-up passes the document and its access, the rest has defaults. */
export interface MapOptions {
  crs: typeof Simple;
  /** The middle of the first view. */
  center: LatLng;
  /** Where one can scroll. */
  maxBounds: LatLngBounds;
  /** The level at which the document opens, which is 100 %. */
  zoom: number;
  minZoom: number;
  maxZoom: number;
  /** The level at which a tile covers `tileWidthTwips`. */
  defaultZoom: number;
  tileWidthTwips: number;
  tileHeightTwips: number;
  /** How far an arrow key scrolls for who may only read, in CSS pixels, and by how many levels a key zooms. */
  keyboardPanOffset: number;
  keyboardZoomOffset: number;
  urlPrefix: string;
  cursorURL: string;

  server: string;
  /** The document's address. */
  doc: string;
  /** Access parameters that go with the address: a token and its expiry, or a header. */
  docParams: Record<string, string>;
  permission: 'edit' | 'view' | 'readonly';
  timestamp: string;
  documentContainer: HTMLElement | null;
  debug: string;
  /** The longest time from a turn of the wheel to what it does, in milliseconds. */
  wheelDebounceTime: number;
  /** So long after the last turn, in milliseconds, the new zoom level is painted. */
  wheelZoomStepEndAfter: number;
  /** The most that the wheel changes the zoom level from one display frame to the next. */
  zoomLevelStepSize: number;
  /** The document comes from a host page. */
  wopi: boolean;
  wopiSrc: string;
  /** The document before the last save under another name or rename. */
  previousWopiSrc?: string;
  notWopiButIframe: boolean;
  /** Any text switches dimming off. */
  alwaysActive: string;
  idleTimeoutSecs: number;
  outOfFocusTimeoutSecs: number;
  renderingOptions?: unknown;
  /** False where the browser can't print from a hidden frame. */
  print?: boolean;
  /** Until people are asked for feedback, and until they are asked again, in milliseconds. */
  feedbackTimeout: number;
}

/** What the start-up gives. The element around the document goes by its id. */
export type GivenMapOptions = Partial<Omit<MapOptions, 'documentContainer'>> & { documentContainer?: string };

export function completeOptions({ documentContainer, ...given }: GivenMapOptions): MapOptions {
  // At level 10 a pixel of a tile stands for 1/96 of an inch, which is 15 twips.
  const tileTwips = (globalThis.tileSize ?? 256) * 15;
  return {
    crs: Simple,
    center: { lat: 0, lng: 0 },
    maxBounds: new LatLngBounds({ lat: 0, lng: 0 }, { lat: -100, lng: 100 }),
    zoom: 10,
    minZoom: 1,
    maxZoom: 18,
    defaultZoom: 10,
    tileWidthTwips: tileTwips,
    tileHeightTwips: tileTwips,
    keyboardPanOffset: 20,
    keyboardZoomOffset: 1,
    urlPrefix: 'mivo',
    cursorURL: resourceAddress('cursors'),
    server: '',
    doc: '',
    docParams: {},
    permission: 'edit',
    timestamp: '',
    debug: '',
    feedbackTimeout: 30_000,
    wheelDebounceTime: 40,
    wheelZoomStepEndAfter: 500,
    zoomLevelStepSize: 0.3,
    wopi: false,
    wopiSrc: '',
    notWopiButIframe: false,
    alwaysActive: '',
    idleTimeoutSecs: 1_000_000,
    outOfFocusTimeoutSecs: 1_000_000,
    ...given,
    documentContainer: documentContainer ? document.getElementById(documentContainer) : null,
  };
}
