import { EventHub } from '../base/event-hub';
import { ConnectionState } from '../channel/connection-state';
import { Socket } from '../channel/socket';
import type { Transport } from '../channel/transport';
import type { DocumentLayer } from '../document/document-layer';
import type { UIManager } from '../frame/ui-manager';
import type { WOPI } from '../host/wopi';
import { closeAllDialogs, isAnyDialogActive, openDialog } from '../kit/dialog';
import type { TextInput } from '../overlay/text-input';
import { Activity, documentHidden } from './activity';
import { BusyIndicator } from './busy-indicator';
import { claimContainer, releaseContainer } from './container';
import type { MapEvents } from './events';
import { followDocument } from './follow-document';
import { Handlers, type HandlerClass, type HandlerName } from './handlers';
import { completeOptions, type GivenMapOptions, type MapOptions } from './options';
import type { Layer, MapParts } from './parts';
import { markPage } from './page-marks';
import { StartConditions, type StartCondition } from './start-conditions';

/**
 * The one view controller and event hub: everything on the page talks through it. It stays thin; what it owns
 * does the work. Features further up add their operations to it (see `src/start/features.ts`).
 */
export class Map extends EventHub<MapEvents> {
  /** The one map of the page, from the start-up on. */
  static THIS: Map | undefined;

  readonly options: MapOptions;
  readonly connection = new ConnectionState();
  /** Dialogs for those who may not import the kit. */
  readonly dialogs = { openDialog, closeAllDialogs, isAnyDialogActive };

  /** What the embedding host said about this document. */
  declare readonly wopi: WOPI;
  /** The clipboard bridge; absent in the phone app. */
  _clip: { setKey(key: string): void; clearSelection(): void } | undefined;
  /** The windows that the core paints as pictures, once something manages them. */
  dialog: { _tabuloInputBar?: { id: number | string } } | undefined;
  _docLayer: DocumentLayer | undefined;
  readonly _textInput: TextInput;
  uiManager: UIManager | undefined;

  /** The core shows a document to us at this moment. */
  _docLoaded = false;
  _docLoadedOnce = false;
  /** It was changed at some time since it was opened, saved or not. */
  _everModified = false;
  /** When the document was last saved, as the core wrote it. */
  _lastmodtime = '';
  /** The password that the user typed for this document. */
  _docPassword: string | undefined;
  _isFolibarLoadedOnCore = false;
  _debugAlwaysActive = false;
  /** When the user last did something, in milliseconds since 1970. */
  lastActiveTime = Date.now();

  // What features keep here for each other.
  /** The kind of thing that the caret stands in, as the core names it. */
  context = { context: '' };
  /** The host page does these actions itself and only wants to be told. */
  readonly _disableDefaultAction: Record<string, boolean> = Object.create(null);
  /** The core shows a text cursor. */
  _isCursorVisible = true;
  /** The pictures of selected shapes, by the shape's id. */
  readonly _cacheSVG: Record<string, string> = Object.create(null);
  /** The new name of a document that is being saved before it is renamed. */
  _renameFilename = '';
  lastActionByUser = false;
  /** Phones show the sidebar's content in their bottom panel. */
  showSidebar = false;
  /** Requests for previews of parts that wait for their turn. */
  _previewQueue: [part: number, message: string][] = [];
  _previewRequestsOnFly = 0;
  _timeToEmptyQueue = Date.now();
  /** 1 when the user last went to a later part, -1 to an earlier one. */
  _partsDirection: 1 | -1 = 1;

  private readonly container: HTMLElement;
  private readonly layers = new Set<Layer>();
  private readonly handlers = new Handlers(this);
  private readonly startConditions: StartConditions;
  private readonly busy: BusyIndicator;
  private readonly activity: Activity;
  /** Ends what the map listens to in the page. */
  private readonly pageEvents = new AbortController();

  /** `parts` is `mapParts` of `src/start/map-parts.ts`. */
  constructor(containerId: string, options: GivenMapOptions, parts: MapParts) {
    super();
    this.options = completeOptions(options);
    this.container = claimContainer(containerId);
    for (const { name, handler } of parts.handlers) this.addHandler(name, handler);
    app.socket = new Socket(this);

    this.startConditions = new StartConditions(this);
    this.busy = new BusyIndicator(this, new parts.ProgressOverlay(150, 25));
    this.activity = new Activity(this, this.pageEvents.signal);
    markPage(this);
    followDocument(this);
    this._textInput = new parts.TextInput();
    this.addLayer(this._textInput);
    this.showBusy(_('Initializing...'), false);
  }

  getContainer(): HTMLElement {
    return this.container;
  }

  // ---- Loading and the end ----------------------------------------------------------------------------------

  /** Connects and loads the document, over `transport` if that is still of use. */
  loadDocument(transport?: Transport): void {
    if (this.connection.ended) return;
    app.socket?.connect(transport);
    this._clip?.clearSelection();
  }

  /** Asks for what the bars and the comments show. There must be a document. */
  sendInitVYNCommands(): void {
    app.socket?.sendMessage('commandvalues command=.vyn:LanguageStatus');
    app.socket?.sendMessage('commandvalues command=.vyn:ViewAnnotations');
    this._docLayer?.refreshViewData?.();
    this._docLayer?._getToolbarCommandsValues();
  }

  _fireInitComplete(condition: StartCondition): void {
    this.startConditions.meet(condition);
  }

  get initComplete(): boolean {
    return this.startConditions.areMet;
  }

  /** Ends the session for good. Nothing is sent after this, and nothing connects again. */
  remove(): this {
    if (this.connection.ended) return this;
    this.connection.ended = true;
    this.connection.retryTimer.cancel();
    this.pageEvents.abort();
    releaseContainer(this.container);
    this.handlers.disableAll();
    // Whatever the user was waiting for will not come any more.
    this.hideBusy();
    this.fire('unload');
    if (this._docLayer) this.removeLayer(this._docLayer);
    app.socket?.close();
    return this;
  }

  // ---- What is on the map -----------------------------------------------------------------------------------

  addHandler(name: HandlerName, HandlerClass: HandlerClass | undefined): this {
    this.handlers.add(name, HandlerClass);
    return this;
  }

  addLayer(layer: Layer): this {
    if (this.layers.has(layer)) return this;
    this.layers.add(layer);
    layer.onAdd(this);
    return this;
  }

  removeLayer(layer: Layer): this {
    if (this.layers.delete(layer)) layer.onRemove(this);
    return this;
  }

  // ---- Busy -------------------------------------------------------------------------------------------------

  showBusy(label: string, hasBar: boolean): void {
    this.busy.show(label, hasBar);
  }

  hideBusy(): void {
    this.busy.hide();
  }

  // ---- Is the user there? -----------------------------------------------------------------------------------

  notifyActive(): void {
    this.activity.notify();
  }

  makeActive(): boolean {
    this.lastActiveTime = Date.now();
    return this._activate();
  }

  documentHidden(byDefault: boolean): boolean {
    return documentHidden(byDefault);
  }

  /** True when it closed the dialogs that were open. */
  _activate(): boolean {
    return this.activity.activate();
  }

  // ---- Focus ------------------------------------------------------------------------------------------------

  /** Gives the document the keyboard; `acceptInput` decides whether phones show theirs. */
  focus(acceptInput?: boolean): void {
    this._textInput.focus(acceptInput);
  }

  hasFocus(): boolean {
    return document.activeElement === this._textInput.activeElement();
  }

  // ---- The view ---------------------------------------------------------------------------------------------

  getCenter(): { lat: number; lng: number } {
    return { lat: 0, lng: 0 };
  }

  getZoom(): number {
    return this.options.zoom;
  }

  getCurrentPartNumber(): number {
    return this._docLayer?._selectedPart ?? 0;
  }

  updateModificationIndicator(time: string): void {
    this._lastmodtime = time;
  }
}
