import { Bounds, readRectangles, type Rectangle } from '../base/geometry';
import type { Map } from '../map/map';
import type { DocumentLayer, DocumentLayerOptions } from './document-layer';
import { PageView } from './page-view';
import { Tiles } from './tiles';

const tileSidePixels = 256;
const requestPauseMs = 100;
const nextTryMs = 1000;

type Handle = (message: string, payload: string, image?: ImageBitmap) => void;

/** Shows the pages of a document and the caret in them. */
export class ProselTileLayer implements DocumentLayer {
  _documentInfo = '';
  _graphicSelection = new Bounds();
  _selectedPart = 0;
  _viewId = 0;

  private readonly handlers: Record<string, Handle> = {
    'tile:': (message, _payload, image) => this.onTile(message, image),
    'invalidatetiles:': (message) => this.invalidate(message),
    'invalidatecursor:': (_message, payload) => this.moveCaret(JSON.parse(payload)),
    'cursorvisible:': (_message, payload) => this.onCursorVisible(payload === 'true'),
    'textselection:': (_message, payload) => this.select(readRectangles(payload)),
    'status:': (message) => this.onStatus(message),
    'statusupdate:': (message) => this.onStatus(message),
    'statechanged:': (_message, payload) => this.onStateChanged(payload),
    'commandvalues:': (_message, payload) => this.onCommandValues(payload),
    'error:': (message) => this.onError(message),
  };
  private readonly tileTwips: number;
  private map!: Map;
  private view!: PageView;
  private tiles!: Tiles;
  private pages: Rectangle[] = [];
  private selection: Rectangle[] = [];
  private frame = 0;
  private requestTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    _tileAddress: string,
    readonly options: DocumentLayerOptions,
  ) {
    // The core wants whole numbers, also on displays with odd pixel ratios.
    this.tileTwips = Math.round(options.tileWidthTwips);
  }

  get _docType(): DocumentLayerOptions['docType'] {
    return this.options.docType;
  }

  onAdd(map: Map): void {
    this.map = map;
    this.tiles = new Tiles(map, this.tileTwips);
    const twipsPerPixel = (this.tileTwips * app.dpiScale) / tileSidePixels;
    this.view = new PageView(map.getContainer(), twipsPerPixel, this.onView);
    this.view.canvas.addEventListener('mousedown', (event) => event.preventDefault());
    this.view.canvas.addEventListener('click', this.onClick);
    // Without a connection nobody can type, and the page should not look as if one could.
    map.on('docloaded', ({ status }) => {
      if (!status) this.hideCaret();
    });
    map.setPermission(map.options.permission);
    map.fire('statusindicator', { statusType: 'mivoloaded' });
    map.sendInitVYNCommands();
  }

  onRemove(): void {
    cancelAnimationFrame(this.frame);
    clearTimeout(this.requestTimer);
    this.view.remove();
  }

  _onMessage(message: string, image?: ImageBitmap): void {
    const [kind = ''] = /^[a-z]+:/.exec(message) ?? [];
    this.handlers[kind]?.(message, message.slice(kind.length).trim(), image);
  }

  _requestNewTiles(): void {
    this.tiles.startAnew();
    this.onView();
  }

  _resetClientVisArea(): void {
    this.tiles.forgetSentArea();
  }

  _getToolbarCommandsValues(): void {
    for (const command of ['.vyn:StyleApply', '.vyn:CharFontName'])
      app.socket?.sendMessage(`commandvalues command=${command}`);
  }

  _setCursorVisible(): void {
    this.view.showCaret(true);
  }

  hideCaret(): void {
    this.view.showCaret(false);
  }

  // Drawing waits for the next display frame anyway, and there are no other views, shapes or windows yet.
  pauseDrawing(): void {}
  resumeDrawing(): void {}
  removeAllViews(): void {}
  _onUpdateGraphicSelection(): void {}
  _updateCursorAndOverlay(): void {}
  _updateCursorPos(): void {}

  private onStatus(message: string): void {
    if (message === this._documentInfo) return;
    const status = app.socket!.parseServerCmd(message);
    const { width, height, pageRectangleList, selectedPart = 0, viewid } = status;
    if (!width || !height) return;
    this._documentInfo = message;
    this._viewId = Number(viewid);
    // The pages of a text are one part; `current` then tells the page.
    if (this._docType !== 'text') this._selectedPart = selectedPart;
    this.pages = pageRectangleList?.length ? pageRectangleList : [[0, 0, width, height]];
    this.view.setSize(width, height);
  }

  private onTile(message: string, image: ImageBitmap | undefined): void {
    this.tiles.receive(app.socket!.parseServerCmd(message), image);
    this.redraw();
  }

  private invalidate(message: string): void {
    const { part = 0, x, y, width, height } = app.socket!.parseServerCmd(message);
    const area: Rectangle = [x ?? 0, y ?? 0, width ?? Infinity, height ?? Infinity];
    this.tiles.invalidate(part, area);
  }

  private moveCaret({ viewId, rectangle }: { viewId?: unknown; rectangle?: unknown }): void {
    const [area] = readRectangles(String(rectangle));
    if (!area || Number(viewId) !== this._viewId || !this.map.isPermissionEdit()) return;
    this.view.showCaret(true);
    this.view.moveCaret(area);
  }

  private onCursorVisible(isVisible: boolean): void {
    this.map._isCursorVisible = isVisible;
    this.view.showCaret(isVisible && this.map.isPermissionEdit());
  }

  private select(areas: Rectangle[]): void {
    this.selection = areas;
    this.redraw();
  }

  private onStateChanged(report: string): void {
    const [commandName = '', state = ''] = report.split(/=(.*)/s);
    this.map.fire('commandstatechanged', { commandName, state });
  }

  private onCommandValues(answer: string): void {
    if (answer.startsWith('{')) this.map.fire('updatetoolbarcommandvalues', JSON.parse(answer));
  }

  private onError(message: string): void {
    const { errorCmd, errorKind } = app.socket!.parseServerCmd(message);
    this.map.fire('error', { cmd: errorCmd, kind: errorKind });
  }

  private readonly onView = (): void => {
    this.redraw();
    // Who scrolls far does not want all that lies between.
    this.requestTimer ??= setTimeout(() => this.request(), requestPauseMs);
  };

  private redraw(): void {
    this.frame ||= requestAnimationFrame(() => this.draw());
  }

  private draw(): void {
    this.frame = 0;
    const area = this.view.visibleArea();
    const pictures = this.tiles
      .tilesIn(this._selectedPart, area)
      .flatMap(({ image, x, y }) =>
        image ? [{ image, left: this.toPixels(x), top: this.toPixels(y) }] : [],
      );
    this.view.paint(this.pages, pictures, this.selection);
  }

  private request(): void {
    this.requestTimer = undefined;
    const couldAsk = this.tiles.request(this._selectedPart, this.view.visibleArea());
    if (!couldAsk) this.requestTimer = setTimeout(() => this.request(), nextTryMs);
  }

  private toPixels(twips: number): number {
    return Math.round((twips / this.tileTwips) * tileSidePixels);
  }

  private readonly onClick = (event: MouseEvent): void => {
    this.map.focus(true);
    const [x, y] = this.view.positionOf(event);
    const modifier = event.shiftKey ? 4096 : 0;
    for (const [type, buttons] of [
      ['buttondown', 1],
      ['buttonup', 1],
    ])
      app.socket?.sendMessage(
        `mouse type=${type} x=${x} y=${y} count=${event.detail} buttons=${buttons} modifier=${modifier}`,
      );
  };
}

/** Spreadsheets and presentations show one part, painted like the page of a text. */
export class TabuloTileLayer extends ProselTileLayer {}
export class SlidraTileLayer extends ProselTileLayer {}
