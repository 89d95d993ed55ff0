import { Bounds, type Rectangle } from '../base/geometry';
import { TileCoordData } from '../base/tile-coords';
import { CanvasSection, type Anchor } from './canvas-section';
import { drawLevels } from './frame-drawing';
import { drawPageBackgrounds, drawSmallSlides, findWhitePages } from './page-backgrounds';
import type { PaintedDocument, PaintedTile } from './painted-document';
import { CSections } from './sections-table';
import { partStride, rowOfTile } from './stacked-parts';
import { mirrorSections } from './test-mirror';
import { findTileLevels, sortLevels } from './tile-levels';
import type { Painter } from './painter';
import { longestStillMs, StillPicture, type View } from './still-picture';
import { findUncovered, joinNeighbours } from './uncovered';
import type { PaneFrame } from './zoom-frame';

/** Shows the document: its tiles, and the pages below them. */
export class TilesSection extends CanvasSection {
  override anchor: Anchor = [
    ['column header', 'bottom', 'top'],
    ['row header', 'right', 'left'],
  ];
  override expand = ['top', 'left', 'bottom', 'right'];

  /** The last zoom level at which we had every tile of the view. */
  private completeZoom: number | undefined;
  private readonly still = new StillPicture();

  constructor(
    override readonly docLayer: PaintedDocument,
    private readonly painter: Painter,
  ) {
    super(CSections.Tiles);
    // In a sheet, the grid lies between the ground and the tiles.
    this.fillsCanvas = !docLayer.isSpreadsheet();
  }

  override onDraw(): void {
    const { containerObject: container } = this;
    const { painter } = this;
    painter.onDraw();
    if (container.testing) mirrorSections([this], container.canvas);
    // The last frame of the zoom is still there.
    if (painter.waitForTiles()) return;

    const frames = painter.paneFrames();
    this.beforeDraw();
    if (painter.isZooming) this.drawFromAllLevels(frames);
    else {
      this.drawView(frames);
      this.still.draw(this.context, () => this.lookAt(frames));
    }
    this.afterDraw();
  }

  /** `move` takes the view along with its text below this place, which the core paints in its new place a moment later. */
  stayStill(topCorePixels: number, move: () => void): void {
    const { docLayer: layer, still, painter, context } = this;
    if (!layer.isText() || painter.isZooming) {
      move();
      return;
    }
    const frames = painter.paneFrames();
    const before = this.lookAt(frames);
    if (still.begin(before)) {
      const { right: width, canvas } = this.containerObject;
      Object.assign(still.canvas, { width, height: canvas.height });
      this.context = still.canvas.getContext('2d', { alpha: false })!;
      this.drawView(frames);
      this.context = context;
      // The core may paint nothing.
      setTimeout(() => painter.update(), longestStillMs);
    }
    move();
    still.follow(layer.map.getPixelBoundsCore(), before, topCorePixels - before.bounds.min.y);
  }

  private lookAt(frames: readonly PaneFrame[]): View {
    const tiles = frames.flatMap(({ area }) => this.tilesIn(area));
    return { bounds: this.docLayer.map.getPixelBoundsCore(), tiles };
  }

  /** Whether a redraw would show the whole view. */
  haveAllTilesInView(): boolean {
    return !this.lookAt(this.painter.paneFrames()).tiles.includes(undefined);
  }

  private get zoom(): number {
    return Math.round(this.docLayer.map.getZoom());
  }

  private drawView(frames: PaneFrame[]): void {
    const { docLayer: layer } = this;
    const tiles = frames.map(({ area }) => this.tilesIn(area));
    const isComplete = tiles.every((inPane) => !inPane.includes(undefined));
    if (isComplete) this.completeZoom = this.zoom;
    // After a zoom, tiles of other levels stand in until we have been through with the new ones: nobody wants to see
    // the document vanish. Later, where one scrolls too fast, the empty page tells better what is going on.
    if (this.completeZoom !== this.zoom) this.drawFromAllLevels(frames);
    else {
      // Also below tiles, which may be transparent where a page is empty. Without a graphics card, each pixel that is
      // filled takes as long as one of a tile, so we leave out what nobody would see.
      const covered = frames.length === 1 ? coveredBy(tiles[0]!, frames[0]!) : [];
      this.clearGround(frames, covered);
      this.drawPages(frames, covered);
      if (!isComplete) for (const frame of frames) drawSmallSlides(this.context, layer, frame);
      for (const [i, frame] of frames.entries()) this.drawTiles(tiles[i]!, frame);
    }
  }

  /** Does what the container would do for sections that don't fill the canvas. */
  private clearGround(frames: readonly PaneFrame[], covered: readonly Rectangle[] = []): void {
    const { containerObject: container, context, docLayer: layer } = this;
    if (!this.fillsCanvas) return;
    const [x, y] = this.myTopLeft;
    const hidden = [...covered, ...frames.flatMap((frame) => findWhitePages(layer, frame))];
    context.fillStyle = container.getClearColor();
    for (const piece of findUncovered([-x, -y, container.right, container.canvas.height], hidden))
      context.fillRect(...piece);
  }

  private drawPages(frames: readonly PaneFrame[], covered?: readonly Rectangle[]): void {
    for (const frame of frames) drawPageBackgrounds(this.context, this.docLayer, frame, covered);
  }

  private drawTiles(tiles: readonly (PaintedTile | undefined)[], { origin, area }: PaneFrame): void {
    const { context } = this;
    const { docLayer: layer, painter } = this;
    const [sidePixels] = app.tile.size.pixels;
    const stride = app.file.fileBasedView ? partStride(layer, this.zoom) : undefined;
    // Frozen panes must not draw into each other. We cut the tiles, which costs less than a clip, and much more than
    // whole tiles. What stands beside the document is drawn later and covers what goes too far.
    const isCut = painter.getSplitPos().x > 0 || painter.getSplitPos().y > 0;
    for (const tile of tiles) {
      if (!tile?.picture) continue;
      const { x } = tile.coords;
      const { y, height } = rowOfTile(tile.coords, stride);
      const visible = new Bounds([x, y], [x + sidePixels, y + height]);
      const { min, max } = isCut ? area.clamp(visible) : visible;
      const crop = { x: min.x - x, y: min.y - y, width: max.x - min.x, height: max.y - min.y };
      if (crop.width <= 0 || crop.height <= 0) continue;
      tile.draw(context, crop, min.x - origin.x, min.y - origin.y);
      if (layer.tileDebugging.isOn) this.outline(x - origin.x, y - origin.y);
    }
  }

  private outline(x: number, y: number): void {
    this.context.lineWidth = 1;
    this.context.strokeStyle = 'rgba(255, 0, 0, 0.5)';
    this.context.strokeRect(x, y, ...app.tile.size.pixels);
  }

  private drawFromAllLevels(frames: readonly PaneFrame[]): void {
    const { docLayer: layer } = this;
    const { zoom } = this;
    const documentArea = new Bounds([0, 0], app.file.size.pixels);
    const areas = frames.map(({ area }) => documentArea.clamp(area));
    const found = findTileLevels(layer, areas, zoom);
    this.clearGround(frames);
    this.drawPages(frames);
    for (const [i, frame] of frames.entries()) {
      const { x: width, y: height } = areas[i]!.getSize();
      drawLevels(this.context, frame, sortLevels(found[i]!, layer.map, frame.scale), width * height);
    }
  }

  /** Undefined stands for a tile that we don't have yet. */
  private tilesIn(area: Bounds): (PaintedTile | undefined)[] {
    const { docLayer: layer } = this;
    return this.coordsIn(area).map((coords) => {
      const tile = layer.tileStore.tiles.get(coords.key());
      return tile?.loaded ? tile : undefined;
    });
  }

  private coordsIn({ min, max }: Bounds): TileCoordData[] {
    const { docLayer: layer } = this;
    if (app.file.fileBasedView) return layer.fileBasedView.tilesInSight();
    const { zoom } = this;
    const [width, height] = app.tile.size.pixels;
    const found: TileCoordData[] = [];
    for (let y = Math.max(0, Math.floor(min.y / height) * height); y < max.y; y += height)
      for (let x = Math.max(0, Math.floor(min.x / width) * width); x < max.x; x += width) {
        const coords = new TileCoordData(x, y, zoom, layer.selectedPart);
        if (layer.tileGrid.contains(coords)) found.push(coords);
      }
    return found;
  }

  /** The core paints the tiles of a sheet that runs from right to left as in a mirror. */
  private beforeDraw(): void {
    if (!this.isSheetRTL()) return;
    this.context.save();
    this.context.translate(this.size[0], 0);
    this.context.scale(-1, 1);
  }

  private afterDraw(): void {
    if (this.isSheetRTL()) this.context.restore();
  }
}

/** Where on the canvas whole tiles hide the ground. Where all parts stand below each other, tiles may end early. */
function coveredBy(tiles: readonly (PaintedTile | undefined)[], { origin }: PaneFrame): Rectangle[] {
  if (app.file.fileBasedView) return [];
  const [width, height] = app.tile.size.pixels;
  const opaque = tiles.flatMap((tile) => (tile?.isOpaque ? [tile.coords] : []));
  return joinNeighbours(opaque.map(({ x, y }) => [x - origin.x, y - origin.y, width, height]));
}
