import { isTaken } from '../document/told-view';
import type { DocumentMap } from '../map/map';
import { geometryCommand, SheetGeometry, type SheetGeometryReply } from './geometry/sheet-geometry';
import type { SheetLayer } from './sheet-layer';

/** What to ask for. Without an axis, the core tells everything of both. */
export interface GeometryFlags {
  columns?: boolean;
  rows?: boolean;
  all?: boolean;
  sizes?: boolean;
  hidden?: boolean;
  filtered?: boolean;
  groups?: boolean;
}

const dataKinds = ['sizes', 'hidden', 'filtered', 'groups'] as const;

/** Fetches where the rows and columns of the selected sheet are, and moves everything there. */
export class SheetGeometryUpdates {
  /** The first question has gone out. Until it is answered, there is no need for another. */
  private isFirstUnderWay = false;
  private lastReply = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {
    const { signal } = layer.ended;
    map.on('zoomend', () => this.onZoomRowColumns(), signal);
    // The answer is lost with the connection.
    map.on('docloaded', ({ status }) => status || (this.isFirstUnderWay = false), signal);
  }

  // ---- Asking -----------------------------------------------------------------------------------------------

  /** The view has moved. */
  refreshView(): void {
    if (!this.layer.sheetGeometry) {
      this.request({ all: true });
      return;
    }
    this.setViewArea();
    this.map.fire('viewrowcolumnheaders');
  }

  private setViewArea(): void {
    const { layer, map } = this;
    const topLeft = layer.cssPixelsToTwips(map.getPixelBounds().min);
    layer.sheetGeometry?.setViewArea(topLeft, layer.cssPixelsToTwips(map.getSize()));
  }

  request(flags: GeometryFlags = {}): void {
    const { sheetGeometry } = this.layer;
    if (!sheetGeometry && this.isFirstUnderWay) return;
    this.isFirstUnderWay = !sheetGeometry && isTaken(this.map);
    app.socket?.sendMessage(`commandvalues command=${geometryCommand}${queryOf(flags)}`);
  }

  // ---- What the core answers --------------------------------------------------------------------------------

  /** An answer that tells nothing new would only disturb the view. */
  onReply(message: string, reply: SheetGeometryReply): void {
    const { layer } = this;
    const isKnown =
      message === this.lastReply &&
      layer.sheetGeometry?.getPart() === layer.selectedPart &&
      layer.sections.isLayoutUpToDate;
    if (isKnown) return;
    this.isFirstUnderWay = false;
    if (this.take(reply)) this.lastReply = message;
  }

  /** False for an answer that is of no use at all. */
  private take(reply: SheetGeometryReply): boolean {
    const { layer, map } = this;
    if (layer.sheetGeometry) layer.sheetGeometry.update(reply, false, layer.selectedPart);
    else {
      const geometry = new SheetGeometry(reply, ...this.tileSize, layer.selectedPart);
      if (!geometry.isUsable) return false;
      layer.sheetGeometry = geometry;
      layer.sections.addHeaders();
    }
    this.setViewArea();
    // What the core has told of places needs the geometry to be understood.
    layer.replay.all();
    layer.sections.addRemoveGroupSections();
    layer.sections.adjustForLayoutChange();
    map.fire('viewrowcolumnheaders');
    layer.frozenPanes.update();
    layer.paneGeometry.syncSize();
    map.fire('sheetgeometrychanged');
    return true;
  }

  // ---- Zoom -------------------------------------------------------------------------------------------------

  private get tileSize(): [widthTwips: number, heightTwips: number, sidePixels: number] {
    const { tileWidthTwips, tileHeightTwips, tileSize } = this.layer;
    return [tileWidthTwips, tileHeightTwips, tileSize];
  }

  private onZoomRowColumns(): void {
    const { layer, map } = this;
    layer.toldView.tellZoom();
    layer.sheetGeometry?.setTileGeometryData(...this.tileSize);
    layer.restrictDocumentSize();
    layer.frozenPanes.update();
    map.fire('zoomchanged');
    this.refreshView();
    // The core does not tell places again that only the zoom has moved.
    layer.replay.all();
  }
}

function queryOf(flags: GeometryFlags): string {
  const axes = (['columns', 'rows'] as const).filter((axis) => flags.all || flags[axis]);
  if (axes.length === 0) return '';
  const wanted = dataKinds.filter((kind) => flags[kind]);
  const items = [...axes, ...(wanted.length > 0 ? wanted : dataKinds)];
  return `?${items.map((item) => `${item}=1`).join('&')}`;
}
