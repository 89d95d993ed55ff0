/*
 * Connects the core's messages with the map's view. `_onMessage` hands each message to a handler,
 * which updates tiles, carets, selections or the document's size. Changes in the picture mostly
 * end in `redraw`, which gathers them into one `draw` per display frame, while `request` asks for
 * tiles on a timer of its own. `onZoom` does both at once and publishes the new scale in `app`.
 * The helper objects are created in `onAdd`, so the layer must be on a map before any message
 * arrives, and `onRemove` ends all that still waits. Positions from the core are in twips.
 */
import { Point, readRectangles, type LatLng, type Rectangle } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import { keyForCore } from '../../map/mac-keys';
import type { Map } from '../../map/map';
import { CaretOverlay } from './caret-overlay';
import type { DocumentLayer, DocumentLayerOptions, MouseMessageType } from '../document-layer';
import { OtherViews } from './other-views';
import { OwnCaret } from './own-caret';
import { PageCanvas } from './page-canvas';
import { handleScrolling } from './scrolling';
import { tilePixels, Tiles } from './tiles';
import { cssPixelsPerTwip, toLatLng, toLatLngBounds, toTwips } from './units';
import { ZoomAnimation } from './zoom-animation';

const requestPauseMs = 60;
const nextTryMs = 1000;
const contentPauseMs = 100;
const selectionColor = 'rgb(0 90 220 / 25%)';

/**
 * Gets the whole message, and as payload what follows its kind, trimmed. Handlers that use
 * `parseServerCmd` take the whole, the others the payload.
 */
type Handle = (message: string, payload: string, image?: ImageBitmap) => void;

/** Shows the pages of a document as the map's view wants them, with the carets and selections of all users. */
export class ProselTileLayer implements DocumentLayer {
  /**
   * The last status that was taken in, so that `onStatus` can tell a repetition.
   */
  _documentInfo = '';
  _selectedPart = 0;
  readonly _parts = 1;
  _currentPage = 0;
  _viewId = 0;
  readonly _editorId = -1;
  _followUser = false;
  _followEditor = false;
  _followThis = -1;
  _textSelectionStart: LatLngBounds | undefined;
  _textSelectionEnd: LatLngBounds | undefined;
  /**
   * Looks the selection up at each call, since every report puts a new array in its place.
   */
  readonly _textCSelections = { empty: (): boolean => this.selection.length === 0 };
  readonly _selectionHandles = {};
  /** There are no shapes yet. */
  _graphicSelection = new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 });
  shiftKeyPressed = false;

  /**
   * The keys keep their colon, because `_onMessage` cuts the kind out with it. The arrows read
   * fields such as `otherViews` only when called, so it does no harm that `onAdd` sets those
   * later.
   */
  private readonly handlers: Record<string, Handle> = {
    'tile:': (message, _payload, image) => this.onTile(message, image),
    'invalidatetiles:': (message) => this.invalidate(message),
    'invalidatecursor:': (message, payload) => this.onCaret(message, payload),
    'cursorvisible:': (_message, payload) => this.onCursorVisible(payload === 'true'),
    'textselection:': (_message, payload) => this.onSelection(readRectangles(payload)),
    'textselectionstart:': (_message, payload) => (this._textSelectionStart = firstBounds(payload)),
    'textselectionend:': (_message, payload) => (this._textSelectionEnd = firstBounds(payload)),
    'textselectioncontent:': (_message, payload) => this.map._clip?.setTextSelectionHTML(payload),
    'complexselection:': () => this.map._clip?.onComplexSelection(),
    'viewinfo:': (_message, payload) => this.otherViews.update(JSON.parse(payload)),
    'invalidateviewcursor:': (_message, payload) => this.otherViews.moveCaret(JSON.parse(payload)),
    'viewcursorvisible:': (_message, payload) => this.onViewCursorVisible(JSON.parse(payload)),
    'textviewselection:': (_message, payload) => this.onViewSelection(JSON.parse(payload)),
    'setpart:': (_message, payload) => (this._currentPage = Number(payload)),
    'status:': (message) => this.onStatus(message),
    'statusupdate:': (message) => this.onStatus(message),
    'statechanged:': (_message, payload) => this.onStateChanged(payload),
    'commandvalues:': (_message, payload) => this.onCommandValues(payload),
    'error:': (message) => this.onError(message),
  };
  /**
   * Its signal ends all listeners on the map in one go. It cannot be reset, so a layer that was
   * removed cannot be added again.
   */
  private readonly ended = new AbortController();
  private map!: Map;
  private canvas!: PageCanvas;
  private overlay!: CaretOverlay;
  private ownCaret!: OwnCaret;
  private otherViews!: OtherViews;
  private tiles!: Tiles;
  private zoomAnimation!: ZoomAnimation;
  /** Of the whole document, in twips. */
  private size: [width: number, height: number] = [0, 0];
  private pages: Rectangle[] = [];
  private selection: Rectangle[] = [];
  /**
   * Kept so that `activateCursor` can play it again.
   */
  private lastCaretMessage = '';
  /**
   * The number of the display frame that was asked for, or 0 if none is pending.
   */
  private frame = 0;
  private requestTimer: ReturnType<typeof setTimeout> | undefined;
  private contentTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(readonly options: DocumentLayerOptions) {}

  /**
   * The order counts: the carets need the overlay, and `onZoom` draws and requests tiles, so it
   * has to wait until all the helpers are there.
   */
  onAdd(map: Map): void {
    const { signal } = this.ended;
    this.map = map;
    this.canvas = new PageCanvas(map);
    this.overlay = new CaretOverlay(map);
    this.ownCaret = new OwnCaret(map, this.overlay);
    this.otherViews = new OtherViews(map, this.overlay, this.redraw);
    this.tiles = new Tiles(map);
    this.zoomAnimation = new ZoomAnimation(map, this.redraw);
    handleScrolling(map, signal);
    map.on('move', () => this.onMove(), signal);
    map.on('viewreset', () => this.onZoom(), signal);
    map.on('resize', () => this.onResize(), signal);
    // Without a connection nobody can type, and the page should not look as if one could.
    map.on('docloaded', () => this.ownCaret.update(), signal);
    map.on('updatepermission', () => this.ownCaret.update(), signal);
    this.onZoom();
    map.setPermission(map.options.permission);
    map.fire('statusindicator', { statusType: 'mivoloaded' });
    map.sendInitVYNCommands();
  }

  /**
   * The signal only takes care of listeners. A frame or timer left running would still draw or
   * send for a layer that is gone.
   */
  onRemove(): void {
    this.ended.abort();
    cancelAnimationFrame(this.frame);
    clearTimeout(this.requestTimer);
    clearTimeout(this.contentTimer);
    this.canvas.element.remove();
    this.overlay.element.remove();
  }

  _onMessage(message: string, image?: ImageBitmap): void {
    // For `tile: nviewid=0`, the kind is `tile:` and the payload starts at `nviewid`. A message
    // that does not start with small letters and a colon, or whose kind has no handler, is
    // ignored.
    const [kind = ''] = /^[a-z]+:/.exec(message) ?? [];
    this.handlers[kind]?.(message, message.slice(kind.length).trim(), image);
  }

  get _docType(): DocumentLayerOptions['docType'] {
    return this.options.docType;
  }

  isTabulo(): boolean {
    return this._docType === 'spreadsheet';
  }

  isProsel(): boolean {
    return this._docType === 'text';
  }

  isTabuloRTL(): boolean {
    return false;
  }

  _getToolbarCommandsValues(): void {
    for (const command of ['.vyn:StyleApply', '.vyn:CharFontName'])
      app.socket?.sendMessage(`commandvalues command=${command}`);
  }

  // ---- Tiles and drawing ------------------------------------------------------------------------------------

  _requestNewTiles(): void {
    this.tiles.startAnew();
    this.onMove();
  }

  _resetClientVisArea(): void {
    this.tiles.forgetSentArea();
  }

  // Drawing waits for the next display frame anyway, tiles are fetched when they come into sight, and there is one
  // part.
  pauseDrawing(): void {}
  resumeDrawing(): void {}
  _resetPreFetching(): void {}
  _clearPreFetch(): void {}
  _preFetchTiles(): void {}
  _checkSelectedPart(): void {}
  setZoomChanged(): void {}
  _checkSpreadSheetBounds(): void {}

  /**
   * An arrow in a field, since it is handed to other objects as a callback and must keep its
   * `this`. While a frame is pending, further calls do nothing.
   */
  private readonly redraw = (): void => {
    this.frame ||= requestAnimationFrame(() => this.draw());
  };

  /**
   * Also called directly by those who cannot wait. It then cancels the pending frame, which would
   * paint the same again. The overlay follows in the same step, so that carets and text move
   * together.
   */
  private draw(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.overlay.follow();
    const own = { areas: this.selection, color: selectionColor };
    // The user's own selection comes last and is painted over those of others.
    const content = {
      pages: this.pages,
      highlights: [...this.otherViews.highlights, own],
      picturesIn: (area: Rectangle) => this.tiles.picturesIn(this._selectedPart, this.inDocument(area)),
    };
    // Outside a zoom animation there is no frame, and the canvas paints the map's own view.
    this.canvas.paint(content, this.zoomAnimation.frame);
  }

  /**
   * Clearing the field matters as much as stopping the timer: `onMove` starts a new one only if
   * the field is undefined. A call from `onZoom` also replaces a request that was still waiting.
   */
  private request(): void {
    clearTimeout(this.requestTimer);
    this.requestTimer = undefined;
    const couldAsk = this.tiles.request(this._selectedPart, this.visibleArea());
    // The tiles could not be asked for, so it tries again after a second, with the view as it is
    // then.
    if (!couldAsk) this.requestTimer = setTimeout(() => this.request(), nextTryMs);
  }

  /** In twips. */
  private visibleArea(): Rectangle {
    const scale = cssPixelsPerTwip(this.map.getZoom());
    return this.inDocument(
      this.map
        .getPixelBounds()
        .toRectangle()
        .map((pixels) => pixels / scale) as Rectangle,
    );
  }

  /** The part of an area that the document covers, in whole numbers. */
  private inDocument([x, y, width, height]: Rectangle): Rectangle {
    // A view that starts 42 pixels left of the page gives [-630, 0, 13500, 7500] at 15 twips per
    // pixel. With a document 12240 wide, that becomes [0, 0, 12240, 7500]. An area wholly outside
    // gets a width or height of 0, never a negative one.
    const [documentWidth, documentHeight] = this.size;
    const left = Math.max(0, Math.round(x));
    const top = Math.max(0, Math.round(y));
    const right = Math.min(documentWidth, Math.round(x + width));
    const bottom = Math.min(documentHeight, Math.round(y + height));
    return [left, top, Math.max(0, right - left), Math.max(0, bottom - top)];
  }

  // ---- Following the map's view -----------------------------------------------------------------------------

  private onMove(): void {
    // The picture moves with the next display frame. A request that is already waiting is kept,
    // not postponed, so tiles also come during a long scroll, for the view at the moment the timer
    // fires.
    this.redraw();
    // Who scrolls far does not want all that lies between.
    this.requestTimer ??= setTimeout(() => this.request(), requestPauseMs);
  }

  /** The view was set, perhaps at another zoom level. */
  private onZoom(): void {
    // Pixels of the display per twip. At 15 twips per CSS pixel and a `dpiScale` of 1, a tile of
    // 256 pixels gets a side of 3840 twips; with 2 display pixels per CSS pixel, it is 1920.
    const scale = cssPixelsPerTwip(this.map.getZoom()) * app.dpiScale;
    // The core wants whole numbers.
    this.tiles.side = Math.round(tilePixels / scale);
    // Kept in `app` for the whole program. `_corePixelsToTwips` relies on it too, so it must
    // change together with the zoom.
    app.twipsToPixels = scale;
    app.pixelsToTwips = 1 / scale;
    app.tile.size = { pixels: [tilePixels, tilePixels], twips: [this.tiles.side, this.tiles.side] };
    const [width, height] = this.size;
    app.file.size = {
      twips: [width, height],
      pixels: [Math.round(width * scale), Math.round(height * scale)],
    };
    // A copy, so that a change to one of the two sizes does not reach the other.
    app.view.size.pixels = [...app.file.size.pixels];
    this.overlay.placeAll();
    // At once: for a moment, the carets would stand beside their text.
    this.draw();
    // Without the usual pause, as the side of the tiles may have changed and the old ones are only
    // a makeshift.
    this.request();
  }

  private onResize(): void {
    // The ratio changes when the window goes to another display or the browser zooms. Tile sides
    // and the scale in `app` depend on it, so all that a new zoom level sets is set again.
    if (app.dpiScale !== devicePixelRatio) {
      app.dpiScale = devicePixelRatio;
      app.roundedDpiScale = Math.round(devicePixelRatio);
      this.onZoom();
    }
    // A view that has grown may reach past the edge of the document.
    this.map.panInsideBounds(this.map.options.maxBounds);
    // At once, since the canvas does not fit any more.
    this.draw();
  }

  _updateScrollOffset(): void {
    const { x, y } = this.map.scrollOffset();
    this.map.fire('updatescrolloffset', { x, y: Math.max(0, y), updateHeaders: true });
  }

  zoomStep(zoom: number, center: LatLng): void {
    this.zoomAnimation.step(zoom, center);
  }

  zoomStepEnd(...end: Parameters<DocumentLayer['zoomStepEnd']>): void {
    this.zoomAnimation.end(...end);
  }

  /**
   * A zoom in one go, without a gesture: the first step stands at the present zoom level, and the
   * end leads from there to the wanted one. The carets are back before `finish` is called.
   */
  runZoomAnimation(
    zoom: number,
    center: LatLng,
    updateView: (center: LatLng) => void,
    finish: () => void,
  ): void {
    this.preZoomAnimation();
    this.zoomStep(this.map.getZoom(), center);
    this.zoomStepEnd(zoom, center, updateView, () => {
      this.postZoomAnimation();
      finish();
    });
  }

  preZoomAnimation(): void {
    // Hides the overlay as a whole and leaves `hidden` of the single carets alone, so
    // `isCursorVisible` answers as before and nothing has to be restored for each caret.
    this.overlay.element.style.opacity = '0';
  }

  postZoomAnimation(): void {
    this.overlay.element.style.opacity = '';
  }

  // ---- Input ------------------------------------------------------------------------------------------------

  postKeyboardEvent(type: 'input' | 'up', charCode: number, keyCode: number): void {
    if (!this.map._docLoaded) return;
    // The area goes out ahead of the key, so that the core knows what is in sight when it handles
    // the key. Mouse events do the same.
    this.tiles.tellArea(this.visibleArea());
    const winId = this.map.getWinId();
    // Window 0 gets a plain `key` message. Any other is named by its number, as in `windowkey
    // id=7`.
    const target = winId === 0 ? 'key' : `windowkey id=${winId}`;
    app.socket?.sendMessage(`${target} type=${type} char=${charCode} key=${keyForCore(keyCode)}\n`);
  }

  _postMouseEvent(
    type: MouseMessageType,
    x: number,
    y: number,
    count: number,
    buttons: number,
    modifier: number,
  ): void {
    if (!this.map._docLoaded) return;
    this.tiles.tellArea(this.visibleArea());
    app.socket?.sendMessage(
      `mouse type=${type} x=${x} y=${y} count=${count} buttons=${buttons} modifier=${modifier}`,
    );
  }

  _latLngToTwips(position: LatLng): Point {
    return toTwips(position);
  }

  _cssPixelsToCore(point: Point): Point {
    return point.multiplyBy(app.dpiScale);
  }

  _corePixelsToTwips(point: Point): Point {
    return point.multiplyBy(app.pixelsToTwips);
  }

  _createNewMouseEvent(type: string, input: MouseEvent | TouchEvent): MouseEvent {
    // When the last finger lifts, `touches` is empty, and only `changedTouches` still tells where
    // it was.
    const source = 'changedTouches' in input ? (input.touches[0] ?? input.changedTouches[0]!) : input;
    const { screenX, screenY, clientX, clientY } = source;
    const place = { screenX, screenY, clientX, clientY };
    return new MouseEvent(type, { bubbles: true, cancelable: true, view: window, detail: 1, ...place });
  }

  // ---- Caret and selections ---------------------------------------------------------------------------------

  get _visibleCursor(): LatLngBounds | undefined {
    return this.ownCaret.bounds;
  }

  get _cursorAtMispelledWord(): boolean {
    return this.ownCaret.isAtMisspelledWord;
  }

  get _cursorOverlayDiv(): HTMLElement {
    return this.overlay.element;
  }

  isCursorVisible(): boolean {
    return this.ownCaret.isVisible;
  }

  _setCursorVisible(): void {
    // Sets only the flag. The caret itself shows at the next `update`, if the other conditions
    // hold.
    this.map._isCursorVisible = true;
  }

  hideCaret(): void {
    // Leaves the map's flag as it is, so the next `update` can bring the caret back.
    this.ownCaret.isVisible = false;
  }

  _updateCursorAndOverlay(): void {
    this.ownCaret.update();
  }

  _updateCursorPos(): void {
    this.ownCaret.update();
  }

  activateCursor(): void {
    // The caret shows again if it may, but the view does not scroll, since `follow` stops when the
    // rectangle is the same as before.
    if (this.lastCaretMessage) this._onMessage(this.lastCaretMessage);
  }

  containsSelection(position: LatLng): boolean {
    return this.selection.some((area) => toLatLngBounds(area).contains(position));
  }

  hasGraphicSelection(): boolean {
    return false;
  }

  hasTableSelection(): boolean {
    return false;
  }

  _onUpdateGraphicSelection(): void {}

  private onCaret(message: string, payload: string): void {
    this.lastCaretMessage = message;
    this.ownCaret.follow(JSON.parse(payload), this._viewId);
  }

  private onCursorVisible(isVisible: boolean): void {
    // The flag has to come first, because `update` reads it.
    this.map._isCursorVisible = isVisible;
    this.ownCaret.update();
  }

  private onSelection(areas: Rectangle[]): void {
    this.selection = areas;
    this.redraw();
    // Each report starts the wait anew, so while the user drags a selection, its content is not
    // fetched at every step.
    clearTimeout(this.contentTimer);
    // What the clipboard holds is not selected any more.
    this.map._clip?.clearSelection();
    // With nothing selected there is nothing to fetch, and a request still waiting was stopped
    // above.
    if (areas.length === 0) return;
    // The clipboard must have the text before the user copies: the browser takes it at that moment only.
    const ask = (): void => void app.socket?.sendMessage('gettextselection mimetype=text/html');
    this.contentTimer = setTimeout(ask, contentPauseMs);
  }

  // ---- Other views ------------------------------------------------------------------------------------------

  goToViewCursor(viewId: number): void {
    if (viewId === this._viewId) this.ownCaret.scrollIntoView();
    else this.otherViews.goTo(viewId);
  }

  removeAllViews(): void {
    this.otherViews.removeAll();
  }

  private onViewCursorVisible({ viewId, visible }: { viewId?: unknown; visible?: unknown }): void {
    // Ids may come as text, such as "4", and are compared as numbers. Only the text "true" shows
    // the caret.
    this.otherViews.showCaret(Number(viewId), visible === 'true');
  }

  private onViewSelection({ viewId, selection }: { viewId?: unknown; selection?: unknown }): void {
    this.otherViews.select(Number(viewId), readRectangles(String(selection)));
  }

  // ---- What the core reports --------------------------------------------------------------------------------

  private onStatus(message: string): void {
    // The same status again would change nothing, yet cost a full redraw and new requests.
    if (message === this._documentInfo) return;
    const status = app.socket!.parseServerCmd(message);
    const { width, height, pageRectangleList, selectedPart = 0, viewid } = status;
    if (!width || !height) return;
    // Noted only now that the size is known. A status without a size is not remembered and leaves
    // everything as it was.
    this._documentInfo = message;
    this._viewId = Number(viewid);
    // The pages of a text are one part; `current` then tells the page.
    if (this.isProsel()) this._currentPage = selectedPart;
    else this._selectedPart = selectedPart;
    // Without a list of pages, the whole document counts as one page.
    this.pages = pageRectangleList?.length ? pageRectangleList : [[0, 0, width, height]];
    app.file.prosel.pageRectangleList = [...this.pages];
    // Must be set before `onZoom` below, which derives the sizes in `app` and the visible area
    // from it.
    this.size = [width, height];
    const bounds = new LatLngBounds(toLatLng(0, 0), toLatLng(width, height));
    this.map.setDocBounds(bounds);
    this.map.setMaxBounds(bounds);
    this.onZoom();
  }

  private onTile(message: string, image: ImageBitmap | undefined): void {
    this.tiles.receive(app.socket!.parseServerCmd(message), image);
    this.redraw();
  }

  private invalidate(message: string): void {
    const { part = 0, x, y, width, height } = app.socket!.parseServerCmd(message);
    // Whatever the message leaves out is taken as widely as possible: with no numbers at all, the
    // area starts at 0 and has no end, so the whole part is out of date.
    this.tiles.invalidate(part, [x ?? 0, y ?? 0, width ?? Infinity, height ?? Infinity]);
  }

  private onStateChanged(report: string): void {
    // Splits at the first equals sign only: `a=b=c` gives `a` and `b=c`. The `s` flag lets the
    // state run over several lines, and without an equals sign the state is empty.
    const [commandName = '', state = ''] = report.split(/=(.*)/s);
    this.map.fire('commandstatechanged', { commandName, state });
  }

  private onCommandValues(answer: string): void {
    // Only answers in JSON are passed on; anything else would make `JSON.parse` throw.
    if (answer.startsWith('{')) this.map.fire('updatetoolbarcommandvalues', JSON.parse(answer));
  }

  private onError(message: string): void {
    const { errorCmd, errorKind } = app.socket!.parseServerCmd(message);
    this.map.fire('error', { cmd: errorCmd, kind: errorKind });
  }
}

function firstBounds(rectangles: string): LatLngBounds | undefined {
  // An empty list gives undefined, which clears the start or end of the selection that was stored
  // before.
  const [area] = readRectangles(rectangles);
  return area && toLatLngBounds(area);
}

/** Spreadsheets and presentations show one part, painted like the page of a text. */
export class TabuloTileLayer extends ProselTileLayer {}
/**
 * Neither class adds anything. `isTabulo` and `isProsel` go by `options.docType`, not by the
 * class.
 */
export class SlidraTileLayer extends ProselTileLayer {}
