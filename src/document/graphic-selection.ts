import { Bounds, Point, type Rectangle } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import { PointSet } from '../overlay/on-canvas/point-set';
import { SelectedShape } from '../overlay/selected-shape/selected-shape';
import type { ObjectState } from '../typing/lost-connection/object-steps';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { isAnyInputFocused } from './input-focus';
import { parseGraphic, type SelectedGraphic, type ShapeInfo, withPlace } from './shape-info';
import { ShapeTransforms } from './shape-transforms';

const prefix = 'graphicselection:';
/** In characters, of all previews together. Each one of a photo can have millions. */
const mostPreviewText = 2_000_000;
const latestAnswerMs = 500;
/** Of the handle in the lower right corner. */
const lowerRightKind = '8';
const nowhere = { lat: 0, lng: 0 };

/** The shape, picture or chart that this user has selected. */
export class GraphicSelection {
  /** Both corners are at the origin while nothing is selected. */
  bounds: LatLngBounds & { extraInfo?: ShapeInfo } = new LatLngBounds(nowhere, nowhere);
  /** Here, x is negative in a sheet that runs from right to left. */
  boundsTwips = new Bounds([0, 0], [0, 0]);
  /** In hundredths of a degree. */
  angle = 0;
  /** Where the shapes of a sheet are counted from. */
  gridOffsetTwips = new Point(0, 0);
  /** Where the shape's corner was when the core told of its handles. */
  private toldCornerTwips = new Point(0, 0);
  /** How many drags the core has not answered yet. */
  private unanswered = 0;
  /** An answer that came during the next drag. */
  private postponed: string | undefined;
  /** What the core told last. */
  private told = '';
  /** Also while somebody drags the shape. Empty for what was told over a connection before this one. */
  private heard = '';
  /** The frame with its handles. It stays after the selection, off the map. */
  marker: SelectedShape | undefined;

  private readonly transforms: ShapeTransforms;
  /** What is edited in place, while everything around it is dark. */
  private inPlaceTwips = new Bounds([0, 0], [0, 0]);
  /** Ends what we listen to on the marker. */
  private markerHooks: AbortController | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {
    this.transforms = new ShapeTransforms(map, layer, this);
    map.on('docloaded', ({ status }) => this.onConnection(status), layer.ended.signal);
  }

  // ---- The connection ---------------------------------------------------------------------------------------

  /** The frame stays while the document is away, so that one can go on with the shape. */
  private onConnection(isThere: boolean): void {
    this.unanswered = 0;
    if (isThere) this.heard = '';
  }

  /** Takes the frame away when the core has told nothing of it since it came back. */
  clearUntold(): void {
    if (this.heard || !this.isAny) return;
    this.layer.replay.save('graphicselection: EMPTY');
    this.clear();
  }

  /** The shape as the core has it; undefined while none is selected there. */
  get state(): ObjectState | undefined {
    const [outer = ''] = this.heard.split('{', 1);
    if (!this.isAny || !/^[-\d\s.,]+$/.test(outer)) return undefined;
    const { rectangleTwips, angle, info } = this.parse(this.heard);
    const [x, y, width, height] = rectangleTwips;
    if (info?.id === undefined) return undefined;
    const corner = info.handles && info.handles.kinds?.rectangle;
    const lastHandle = (corner && corner[lowerRightKind]?.[0]?.id) || undefined;
    return { id: info.id, x, y, width, height, angle, lastHandle, isInText: Boolean(info.isProselGraphic) };
  }

  /** Where to click at a shape in that state, in twips. */
  middleOf({ x, y, width, height }: Omit<ObjectState, 'angle'>): Point {
    return this.boundsOf([x, y, width, height], this.bounds.extraInfo).getCenter(true);
  }

  // ---- Messages from the core -------------------------------------------------------------------------------

  /** `isReplay` when a zoom makes us handle the last message again: what is selected has not changed then. */
  onMessage(message: string, isReplay = false): void {
    const text = message.slice(prefix.length);
    if (!isReplay) this.heard = text.trim();
    if (isReplay || !this.canWaitForDrag(text)) this.show(text, isReplay);
    else this.postponed = text;
  }

  private show(text: string, isReplay = false): void {
    this.postponed = undefined;
    this.told = text;
    // What follows comes from the document, which may say anything.
    const [state = ''] = text.split('{', 1);
    // The caret's message has just opened it again.
    if (!isReplay) this.layer.hyperlinkPopup.close();
    if (state.includes('EMPTY')) this.forget();
    else if (state.includes('INPLACE EXIT')) this.layer.textSelections.ole.clear();
    else if (state.includes('INPLACE')) this.editInPlace(text);
    else this.select(text, isReplay);
    if (!isReplay && !(state.includes('EMPTY') && this.isTextSelected())) this.forgetSelectedText();
    this.update();
  }

  /**
   * Others may end a drag. An answer to the last one, which comes late on a slow line, must not, nor must a core that says
   * the same again, as it does when slides come or go before this one.
   */
  private canWaitForDrag(text: string): boolean {
    const id = this.bounds.extraInfo?.id;
    const isSameShape = id !== undefined && text.includes('{') && this.parse(text).info?.id === id;
    const isAnswer = isSameShape && this.unanswered > 0;
    this.unanswered = isAnswer ? this.unanswered - 1 : 0;
    return (isAnswer || text === this.told) && Boolean(this.marker?.isDragged);
  }

  /** What the core is told, it answers with where the shape is then. */
  onDragEnd(isTold: boolean): void {
    const { postponed } = this;
    this.postponed = undefined;
    if (isTold) this.expectAnswer();
    // The frame is not done yet with the end of its drag.
    else if (postponed) queueMicrotask(() => this.show(postponed));
  }

  /** One may want to go on with the shape before the core has told where it is, or while the document is away. */
  private expectAnswer(): void {
    this.unanswered += 1;
    const { marker } = this;
    const isMissing = (): boolean =>
      this.marker === marker && this.isAny && !marker?.isDragged && !this.layer.isSpreadsheet();
    setTimeout(() => isMissing() && this.showExpected(), app.socket?.connected() ? latestAnswerMs : 0);
  }

  private showExpected(): void {
    const text = withPlace(this.told, this.boundsTwips.toRectangle());
    this.layer.replay.save(`${prefix} ${text}`);
    this.show(text, true);
    // The document's picture is that from before.
    this.marker?.showPreview();
    this.marker?.setVisible(true);
  }

  /** The preview of the selected shape. */
  onPreviewMessage(message: string): void {
    if (!this.marker) return;
    const svg = message.slice('shapeselectioncontent:'.length + 1);
    const { extraInfo } = this.bounds;
    if (extraInfo?.id) this.keepPreview(extraInfo.id, svg);
    this.marker.setPreview(svg);
  }

  /** Those that were seen last stay for the next time. */
  private keepPreview(id: string, svg: string): void {
    const { shapePictures: previews } = this.map;
    delete previews[id];
    let kept = svg.length;
    for (const [other, { length }] of Object.entries(previews).reverse()) {
      kept += length;
      if (kept > mostPreviewText) delete previews[other];
    }
    previews[id] = svg;
  }

  private select(text: string, isReplay: boolean): void {
    const graphic = this.parse(text);
    this.place(graphic);
    // In a sheet, each zoom gives rows and columns other whole pixels. What lies far down moves, and its handles do so, too.
    if (isReplay) this.gridOffsetTwips._add(this.boundsTwips.min.subtract(this.toldCornerTwips));
    else this.toldCornerTwips = this.boundsTwips.min;
    this.angle = graphic.angle;
    if (!this.layer.textSelections.ole.empty()) this.renderDarkOverlay();
    // The phone app for iOS has no use for previews.
    if (
      graphic.info?.isDraggable &&
      !graphic.info.svg &&
      !globalThis.ThisIsTheiOSApp &&
      app.socket?.connected()
    )
      app.socket.sendMessage('rendershapeselection mimetype=image/svg+xml');
  }

  private editInPlace(text: string): void {
    if (!this.layer.textSelections.ole.empty()) return;
    try {
      this.place(this.parse(text));
    } catch {
      app.console.error('cannot parse graphicselection command');
    }
    this.renderDarkOverlay();
    this.bounds = new LatLngBounds(nowhere, nowhere);
  }

  private parse(text: string): SelectedGraphic {
    return parseGraphic(text, (point) => this.layer.twipsToCssPixels(point));
  }

  private place({ rectangleTwips, info }: SelectedGraphic): void {
    const { layer } = this;
    this.gridOffsetTwips = this.offsetOf(info);
    this.boundsTwips = this.boundsOf(rectangleTwips, info);
    this.bounds = Object.assign(layer.twipsToLatLngBounds(this.boundsTwips), { extraInfo: info });
  }

  private offsetOf(info: ShapeInfo | undefined): Point {
    const x = Math.trunc(Number(info?.gridOffsetX ?? 0));
    return new Point(this.direction * x, Math.trunc(Number(info?.gridOffsetY ?? 0)));
  }

  private get direction(): 1 | -1 {
    return this.layer.isSheetRTL() ? -1 : 1;
  }

  private boundsOf([x, y, width, height]: Rectangle, info: ShapeInfo | undefined): Bounds {
    const { layer, direction } = this;
    const offset = this.offsetOf(info);
    if (!offset.x && !offset.y) return toTileTwips(layer, new Bounds([x, y], [x + width, y + height]));
    const corner = new Point(direction * x, y)._add(offset);
    return new Bounds(corner, corner.add([direction * width, height]));
  }

  private isTextSelected(): boolean {
    return !this.layer.textSelections.text.empty() || !this.layer.textSelections.cells.empty();
  }

  /** Only the core can copy a shape. */
  private forgetSelectedText(): void {
    this.map.clipboard?.onComplexSelection();
    this.layer.textSelections.cancelContentRequest();
    this.layer.onMessage('textselectioncontent:');
  }

  // ---- The darkening around an object that is edited in place -----------------------------------------------

  renderDarkOverlay(): void {
    this.inPlaceTwips = this.boundsTwips;
    this.placeDarkOverlay();
  }

  /** The darkening is drawn in pixels. */
  onZoomEnd(): void {
    if (!this.layer.textSelections.ole.empty()) this.placeDarkOverlay();
  }

  private placeDarkOverlay(): void {
    const { min, max } = this.layer.twipsToCorePixelsBounds(this.inPlaceTwips);
    const isMirrored = this.layer.isSheetRTL();
    const toX = (x: number): number => (isMirrored ? Math.abs(x) : x);
    const outline = new Bounds([toX(min.x), min.y], [toX(max.x), max.y]);
    this.layer.textSelections.ole.setPointSet(PointSet.fromBounds(outline));
  }

  // ---- The frame with its handles ---------------------------------------------------------------------------

  get isAny(): boolean {
    return !this.layer.isEmptyRectangle(this.bounds);
  }

  /** The object itself is selected. Around the text that one writes in it, there is a frame, too. */
  get isWhole(): boolean {
    return this.isAny && !this.map.isCursorVisible;
  }

  private forget(): void {
    this.boundsTwips = new Bounds([0, 0], [0, 0]);
    this.bounds = new LatLngBounds(nowhere, nowhere);
  }

  /** The core goes on as before. */
  clear(): void {
    this.forget();
    this.update();
  }

  update(): void {
    const { map, layer, bounds } = this;
    if (this.isAny) {
      // Phones put their keyboard away for a shape that one does not write in.
      if (!isAnyInputFocused(map)) map.focus(layer.ownCaret.isVisible());
      this.takeDownMarker();
      if (!map.isPermissionEdit() || !bounds.extraInfo) return;
      this.setUpMarker(bounds.extraInfo);
    } else {
      this.takeDownMarker();
    }
    layer.ownCaret.showOrHide();
  }

  /** For when the layer goes. */
  remove(): void {
    this.takeDownMarker();
  }

  private setUpMarker(info: ShapeInfo): void {
    const { map, layer } = this;
    const marker = new SelectedShape(this.bounds, {
      draggable: info.isDraggable,
      dragConstraint: info.dragInfo,
    });
    this.marker = marker;
    this.markerHooks = new AbortController();
    this.transforms.listenTo(marker, this.markerHooks.signal);
    map.addLayer(marker);
    const isTable = layer.tableSelection.isAny;
    marker.handles.enable({
      scaling: info.isResizable,
      rotation: info.isRotatable && !isTable,
      uniformScaling: this.shouldScaleUniform(info),
      isRotated: !this.isAngleDivisibleBy90(),
      handles: (info.handles && info.handles.kinds) || {},
      shapes: info.GluePoints?.shapes ?? [],
      shapeType: info.type,
      scaleSouthAndEastOnly: isTable,
    });
    const preview = info.dragInfo?.svg || map.shapePictures[info.id ?? ''];
    if (preview) marker.setPreview(preview);
  }

  private takeDownMarker(): void {
    const { marker } = this;
    if (!marker) return;
    this.markerHooks?.abort();
    marker.handles.disable();
    this.map.removeLayer(marker);
    marker.isDragged = false;
    marker.setVisible(false);
  }

  isAngleDivisibleBy90(): boolean {
    return this.angle % 9000 === 0;
  }

  shouldScaleUniform({ isProselGraphic, type }: ShapeInfo): boolean {
    return !this.isAngleDivisibleBy90() || Boolean(isProselGraphic) || type === 22;
  }
}

/** Sheets tell of shapes where they lie on paper; on the screen, rows and columns have whole pixels. */
export function toTileTwips(layer: CanvasTileLayer, bounds: Bounds): Bounds {
  const { sheetGeometry } = layer;
  if (!layer.options.printTwipsMsgsEnabled || !sheetGeometry) return bounds;
  const size = bounds.getSize();
  const corner = sheetGeometry.getTileTwipsPointFromPrint(bounds.min);
  const direction = layer.isSheetRTL() ? -1 : 1;
  const start = new Point(direction * corner.x, corner.y);
  return new Bounds(start, start.add([direction * size.x, size.y]));
}
