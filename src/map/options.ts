import type { simpleCrs } from '../base/geometry';

/** What a map is made with; the start-up passes the document and its access, the rest has defaults. */
export interface MapOptions {
  crs: typeof simpleCrs;
  zoom: number;
  minZoom: number;
  maxZoom: number;
  /** The level at which a tile covers `tileWidthTwips`. */
  defaultZoom: number;
  tileWidthTwips: number;
  tileHeightTwips: number;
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
  [handler: string]: unknown;
}
