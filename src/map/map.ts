import { Point } from '../base/geometry';
import type { Painter } from '../canvas/painter';
import { ConnectionState } from '../channel/connection-state';
import { Socket } from '../channel/socket';
import type { Transport } from '../channel/transport';
import type { Sidebar } from '../frame/sidebar';
import type { UIManager } from '../frame/ui-manager';
import type { SlideShow } from '../host/slideshow';
import type { WOPI } from '../host/wopi';
import type { DialogManager } from '../dialogs/dialog-manager';
import type { CoreWindows } from '../dialogs/painted/core-windows';
import type { TextInput } from '../typing/text-input';
import type { BusyOptions } from '../overlay/progress-overlay';
import type { VectorRenderer } from '../overlay/svg/vector-renderer';
import type { PartPreview } from '../slides/previews';
import { Activity, documentHidden } from './activity';
import { BusyIndicator } from './busy-indicator';
import { Clipboard } from './clipboard/clipboard';
import { sendVynCommand, type CommandArguments } from './command-sender';
import { releaseContainer } from './container';
import type { Drag } from './drag';
import { WindowFocus } from './window-focus';
import { followDocument } from './follow-document';
import { tellFormulaBarSize } from './formula-bar-size';
import { Handlers, type HandlerClass, type HandlerName } from './handlers';
import type { Keyboard } from './keyboard-handler';
import { ModificationIndicator } from './modification-indicator';
import type { Mouse } from './mouse-handler';
import type { GivenMapOptions } from './options';
import { PageEvents, type EventTargetOnMap, type RoutedType } from './page-events';
import type { Layer, MapParts } from './parts';
import { markPage } from './page-marks';
import type { Scroll } from './scroll-handler';
import { StartConditions, type StartCondition } from './start-conditions';
import type { StateChangeHandler } from './state-change-handler';
import type { TouchGesture } from './touch-gesture';
import { Views, type ViewInfo } from './views';
import { ZoomableView } from './zoomable-view';

/**
 * The one view controller and event hub: everything on the page talks through it. It stays thin; what it owns
 * does the work. Features in other folders add their operations to it: `src/start/features.ts` lists them.
 */
export class DocumentMap extends ZoomableView {
  /** The one map of the page, from the start-up on. */
  static THIS: DocumentMap | undefined;

  readonly connection = new ConnectionState(this);

  /** What the embedding host said about this document. */
  declare readonly wopi: WOPI;
  declare readonly stateChangeHandler: StateChangeHandler;
  declare readonly keyboard: Keyboard;
  /** Pans the document while it is switched on; otherwise a drag selects. */
  declare readonly dragging: Drag;
  /** Absent on phones and tablets. */
  declare readonly mouse: Mouse | undefined;
  /** On phones and tablets. */
  declare readonly touchGesture: TouchGesture | undefined;
  declare readonly slideShow: SlideShow;
  /** On desktops. */
  declare readonly scrollHandler: Scroll | undefined;
  /** The clipboard bridge; absent in the phone app. */
  readonly clipboard: Clipboard | undefined;
  /** The windows that the core paints as pictures. */
  coreWindows!: CoreWindows;
  /** The dialogs that the core describes as trees; phones show them in their panel. */
  dialogs: DialogManager | undefined;
  readonly textInput: TextInput;
  /** The start-up makes it, and with it `coreWindows`, before anything can happen. */
  uiManager!: UIManager;

  /** The core shows a document to us at this moment. */
  docLoaded = false;
  docLoadedOnce = false;
  /** The document is away, or what was typed meanwhile has yet to find its place. It takes nothing but more of that. */
  get isAway(): boolean {
    return this.textInput.isAway;
  }
  /** The core has yet to get something that the user wrote or changed. It would go with the page. */
  get hasUnsentWork(): boolean {
    return this.textInput.hasUnsentWork;
  }
  /** The core has all that the user did, and is where the user is. */
  get isSettled(): boolean {
    const { slides, sheets } = this.docLayer ?? {};
    const isHere = this.docLoaded && this.connection.active && !this.isAway;
    const { turns, delivery } = app.socket!;
    return isHere && !(slides ?? sheets)?.way.isUnderWay && !turns.isTaken && delivery.isSettled;
  }
  /** The document was changed at some time since it was opened, saved or not. */
  everModified = false;
  /** Not all that the user did is in the file. */
  hasUnsavedWork = false;
  /** When the document was last saved, as the core wrote it. */
  lastSavedTime = '';
  /** The password that the user typed for this document. */
  docPassword: string | undefined;
  debugAlwaysActive = false;
  /** When the user last did something, in milliseconds since 1970. */
  lastActiveTime = Date.now();

  /** Somebody drags a scroll bar or the like, so that touches must not move the document, too. */
  scrollingIsHandled = false;

  // What features keep here for each other.
  /** Somebody drags a margin or an indent on the ruler. */
  rulerActive = false;
  /** Absent on phones. */
  sidebar: Sidebar | undefined;
  contextMenu: { onPress(event: { originalEvent: MouseEvent }): void } | undefined;
  /** The link that the caret stands in. */
  hyperlinkUnderCursor: { text?: string; link?: string } | undefined;
  /** Set while developers debug the tiles. */
  debugSidebar = false;
  /** The kind of thing that the caret stands in, as the core names it. */
  context = { context: '' };
  /** The host page does these actions itself and only wants to be told. */
  readonly leftToHost: Record<string, boolean> = Object.create(null);
  // For the headers of a sheet.
  wholeColumnSelected = false;
  wholeRowSelected = false;
  /** The pictures of selected shapes, by the shape's id. */
  readonly shapePictures: Record<string, string> = Object.create(null);
  /** Draws the shapes that are elements of the page, from the first one on. */
  shapeRenderer: VectorRenderer | undefined;
  /** The pictures of parts that somebody shows, by their ids. */
  readonly previews: Record<string, PartPreview> = Object.create(null);
  /** A key was pressed since the core last placed our caret. */
  lastActionByUser = false;
  /** Phones show the sidebar's content in their bottom panel. */
  showSidebar = false;

  private readonly layers = new Set<Layer>();
  private readonly handlers = new Handlers(this);
  private readonly startConditions: StartConditions;
  private readonly busy: BusyIndicator;
  private readonly activity: Activity;
  private readonly routing = new PageEvents(this, this.pageEvents.signal);
  private readonly windowFocus = new WindowFocus(this, this.pageEvents.signal);
  private readonly views = new Views(this);
  private readonly modificationIndicator = new ModificationIndicator(this);

  /** `parts` is `mapParts` of `src/start/map-parts.ts`. */
  constructor(
    containerId: string,
    options: GivenMapOptions,
    readonly parts: MapParts,
  ) {
    super(containerId, options);
    this.setView(this.options.center);
    for (const { name, handler } of parts.handlers) this.addHandler(name, handler);
    app.socket = new Socket(this);

    this.startConditions = new StartConditions(this);
    this.busy = new BusyIndicator(this, new parts.ProgressOverlay(150, 25));
    this.activity = new Activity(this, this.pageEvents.signal);
    markPage(this);
    followDocument(this);
    this.textInput = new parts.TextInput();
    this.addLayer(this.textInput);
    // In the phone apps, the native part copies and pastes.
    if (!globalThis.ThisIsTheiOSApp && !globalThis.ThisIsTheAndroidApp)
      this.clipboard = new Clipboard(this, this.pageEvents.signal);
    this.showBusy(_('Initializing...'));
  }

  // ---- Loading and the end ----------------------------------------------------------------------------------

  /** Connects and loads the document, over `transport` if that is still of use. */
  loadDocument(transport?: Transport): void {
    if (this.connection.ended) return;
    app.socket?.connect(transport);
  }

  /** Asks for what the bars and the comments show. There must be a document. */
  sendInitVYNCommands(): void {
    app.socket?.sendMessage('commandvalues command=.vyn:LanguageStatus');
    app.socket?.sendMessage('commandvalues command=.vyn:ViewAnnotations');
    this.docLayer?.sheets?.geometryUpdates.refreshView();
    this.docLayer?.commandValues.askForToolbar();
  }

  meetStartCondition(condition: StartCondition): void {
    this.startConditions.meet(condition);
  }

  get initComplete(): boolean {
    return this.startConditions.areMet;
  }

  /** Ends the session for good. Nothing is sent after this, and nothing connects again. */
  remove(): this {
    if (this.connection.ended) return this;
    // What somebody is still writing goes out, as when they close the page.
    this.fire('leavepage', { event: new Event('leavepage') });
    this.connection.ended = true;
    this.connection.retryTimer.cancel();
    this.pageEvents.abort();
    releaseContainer(this.getContainer());
    this.handlers.disableAll();
    // Whatever the user was waiting for will not come any more.
    this.hideBusy();
    this.fire('unload');
    if (this.docLayer) this.removeLayer(this.docLayer);
    this.mapPane.remove();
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

  // ---- Events of the page -----------------------------------------------------------------------------------

  /** Shapes and markers that hear of the pointer themselves, by their elements. */
  get eventTargets(): PageEvents['targets'] {
    return this.routing.targets;
  }

  /** Switches off what the map's element tells us, for a handler that takes all pointers itself. */
  routePageEvents(change: 'on' | 'off'): void {
    this.routing.listen(change === 'on');
  }

  handleDOMEvent(event: Event): void {
    this.routing.handle(event);
  }

  fireDOMEvent(target: EventTargetOnMap, event: Event, type: RoutedType): void {
    this.routing.fire(target, event, type);
  }

  // ---- Office commands --------------------------------------------------------------------------------------

  /** Buttons and menus send their commands here. Returns whether it has gone out: what can't be done now is dropped. */
  sendVynCommand(command: string, args?: CommandArguments | null): boolean {
    return sendVynCommand(this, command, args);
  }

  // ---- Busy -------------------------------------------------------------------------------------------------

  showBusy(label: string, options?: BusyOptions): void {
    this.busy.show(label, options);
  }

  hideBusy(): void {
    this.busy.hide();
  }

  // ---- Is the user there? -----------------------------------------------------------------------------------

  notifyActive(): void {
    this.activity.notify();
  }

  /** The user wants to work: whatever is away comes back. */
  wakeUp(): void {
    this.activity.wakeUp();
  }

  makeActive(): boolean {
    this.lastActiveTime = Date.now();
    // In a frame, the page around it may have the keyboard.
    window.focus();
    return this.activate();
  }

  documentHidden(byDefault: boolean): boolean {
    return documentHidden(byDefault);
  }

  /** True when it closed the dialogs that were open. */
  activate(): boolean {
    return this.activity.activate();
  }

  // ---- Focus ------------------------------------------------------------------------------------------------

  /** Gives the document the keyboard; `acceptInput` decides whether phones show theirs. */
  focus(acceptInput?: boolean): void {
    this.windowFocus.isSearching = false;
    this.textInput.focus(acceptInput);
  }

  /** Phones put their keyboard away. */
  blur(): void {
    this.textInput.blur();
  }

  hasFocus(): boolean {
    return document.activeElement === this.textInput.activeElement();
  }

  /** Whether phones should show their keyboard; the focus stays where it is. */
  setAcceptInput(acceptInput: boolean): void {
    this.textInput.setAcceptInput(acceptInput);
  }

  canAcceptKeyboardInput(): boolean {
    return this.textInput.canAcceptKeyboardInput();
  }

  enableTextInput(): void {
    this.windowFocus.setTextInput(true);
  }

  disableTextInput(): void {
    this.windowFocus.setTextInput(false);
  }

  /** The window that has the keyboard; 0 is the document. */
  getWinId(): number {
    return this.windowFocus.winId;
  }

  setWinId(id: number | string): void {
    this.windowFocus.winId = Number(id);
  }

  editorHasFocus(): boolean {
    return this.getWinId() === 0;
  }

  /** The spreadsheet's formula bar has the keyboard. */
  formulaBarHasFocus(): boolean {
    return this.windowFocus.isInFormulaBar;
  }

  /** The user searches and wants to go on typing there. */
  isSearching(): boolean {
    return this.windowFocus.isSearching;
  }

  /** The page, or the document after a field beside it, has the keyboard again. */
  onGotFocus(): void {
    this.windowFocus.restore();
    this.activate();
  }

  /** The page has lost the keyboard, or the document to a field beside it. */
  onLostFocus(): void {
    this.activity.deactivate();
  }

  // ---- The view ---------------------------------------------------------------------------------------------

  /** The document's size in CSS pixels. */
  getDocSize(): Point {
    const [width, height] = app.file.size.pixels;
    return new Point(width / app.dpiScale, height / app.dpiScale);
  }

  getCurrentPartNumber(): number {
    return this.docLayer?.selectedPart ?? 0;
  }

  get painter(): Painter | undefined {
    return this.docLayer?.painter;
  }

  /** The element that holds the carets. */
  getCursorOverlayContainer(): HTMLElement | undefined {
    return this.docLayer?.elements.cursorOverlay;
  }

  override onResize(): void {
    super.onResize();
    this.updateFormulaBar();
  }

  /**
   * Asks the core for a formula bar of the right size, and returns whether one is awaited now. `deckOffset` is the room
   * that something beside it takes, in pixels; unless told, that is the sidebar.
   */
  updateFormulaBar(deckOffset?: number): boolean {
    return tellFormulaBarSize(this, deckOffset);
  }

  // ---- Who else is here -------------------------------------------------------------------------------------

  get viewInfo(): Views['all'] {
    return this.views.all;
  }

  get viewInfoByUserName(): Views['byUserName'] {
    return this.views.byUserName;
  }

  addView(info: ViewInfo): void {
    this.views.add(info);
  }

  removeView(viewId: number): void {
    this.views.remove(viewId);
  }

  /** The user's first view, or -1. */
  getViewId(username: string): number {
    return this.views.idOf(username);
  }

  /** Nobody else has the document open, not even this user in another window. */
  get isAlone(): boolean {
    return Object.keys(this.viewInfo).length < 2;
  }

  /** What the core tells now comes of what others do: nothing that the user has just done explains it. */
  get isNewsOfOthers(): boolean {
    return !this.isAlone && !app.socket!.delivery.hasJustDone(() => true);
  }

  hasInfoForView(viewId: number): boolean {
    return this.views.has(viewId);
  }

  getViewName(viewId: number): string {
    return this.views.nameOf(viewId);
  }

  getViewColor(viewId: number): number {
    return this.views.colorOf(viewId);
  }

  isViewReadOnly(viewId: number): boolean {
    return this.views.isReadOnly(viewId);
  }

  goToView(viewId: number): void {
    this.views.goTo(viewId);
  }

  followUser(viewId: number): void {
    this.views.follow('user', viewId);
  }

  setFollowing(isFollowing?: boolean, viewId?: number | null): void {
    this.views.setFollowing(isFollowing, viewId);
  }

  leaveFollowed(): void {
    this.views.leaveFollowed();
  }

  // ---- When the document was last saved ---------------------------------------------------------------------

  initializeModificationIndicator(): void {
    this.modificationIndicator.initialize();
  }

  updateModificationIndicator(time?: unknown): void {
    this.modificationIndicator.update(time);
  }
}
