import { CanvasSection } from './canvas-section';
import type { PaintedDocument } from './painted-document';
import { CSections } from './sections-table';
import type { TileSectionManager } from './tile-section-manager';
import type { PaneFrame } from './zoom-frame';

/** Where software draws the canvas, long vertical lines are slow, so we draw the grid in bands. */
const bandPixels = 256;

/** A line between two columns or two rows, in pixels of the section. */
interface GridLine {
  position: number;
  isEdgeOfPrint: boolean;
}

/** The grid between the cells of a sheet. It lies below the tiles, which are transparent where cells are empty. */
export class TabuloGridSection extends CanvasSection {
  override interactable = false;
  override boundToSection = CSections.Tiles.name;
  override sectionProperties: {
    docLayer: PaintedDocument;
    tsManager: TileSectionManager;
    strokeStyle: string;
  };

  constructor(docLayer: PaintedDocument, tsManager: TileSectionManager) {
    super(CSections.TabuloGrid);
    this.sectionProperties = { docLayer, tsManager, strokeStyle: '#c0c0c0' };
  }

  override onDraw(): void {
    const { tsManager: painter } = this.sectionProperties;
    if (!painter.waitForTiles()) this.drawPanes(painter.paneFrames());
  }

  drawPanes(frames: readonly PaneFrame[]): void {
    const { docLayer: layer } = this.sectionProperties;
    // A sheet with a background of its own has none.
    if ((layer.coreDocBGColor ?? 'ffffff') !== 'ffffff') return;
    for (const frame of frames) this.drawPane(frame);
  }

  private drawPane(frame: PaneFrame): void {
    const { area, origin, scale } = frame;
    const [columns, rows] = this.linesIn(frame);
    const toY = (y: number): number => Math.floor((y - origin.y) * scale);
    const left = this.mirrored(Math.floor((area.min.x - origin.x) * scale) + 0.5);
    const right = this.mirrored(Math.floor((area.max.x - origin.x) * scale) + 0.5);
    for (let top = area.min.y; top < area.max.y; top += bandPixels) {
      const start = toY(top) + 0.5;
      const end = toY(Math.min(top + bandPixels, area.max.y)) + 0.5;
      const solid = new Path2D();
      const dashed = new Path2D();
      for (const { position, isEdgeOfPrint } of columns) {
        const path = isEdgeOfPrint ? dashed : solid;
        path.moveTo(position, start);
        path.lineTo(position, end);
      }
      for (const { position, isEdgeOfPrint } of rows) {
        if (position < start || position >= end) continue;
        const path = isEdgeOfPrint ? dashed : solid;
        path.moveTo(left, position);
        path.lineTo(right, position);
      }
      this.stroke(solid, []);
      this.stroke(dashed, [5, 5]);
    }
  }

  private stroke(path: Path2D, dashes: number[]): void {
    const { context } = this;
    context.strokeStyle = this.sectionProperties.strokeStyle;
    context.lineWidth = 1;
    context.setLineDash(dashes);
    context.stroke(path);
    context.setLineDash([]);
  }

  private linesIn({ area, origin, scale }: PaneFrame): [columns: GridLine[], rows: GridLine[]] {
    const { sheetGeometry } = this.sectionProperties.docLayer;
    const columns: GridLine[] = [];
    const rows: GridLine[] = [];
    const [firstColumn, firstRow, lastColumn, lastRow] = this.printRange ?? [];
    sheetGeometry?._columns?.forEachInCorePixelRange(area.min.x, area.max.x, (x, column) => {
      const position = this.mirrored(Math.floor((x - origin.x) * scale) - 0.5);
      columns.push({ position, isEdgeOfPrint: isEdge(column, firstColumn, lastColumn) });
    });
    sheetGeometry?._rows?.forEachInCorePixelRange(area.min.y, area.max.y, (y, row) => {
      const position = Math.floor((y - origin.y) * scale) - 0.5;
      rows.push({ position, isEdgeOfPrint: isEdge(row, firstRow, lastRow) });
    });
    return [columns, rows];
  }

  /** Its edge is dashed. Where a sheet has several, none is. */
  private get printRange() {
    const { _printRanges: all, _selectedPart: sheet } = this.sectionProperties.docLayer;
    const ranges = all?.[sheet];
    return ranges?.length === 1 ? ranges[0] : undefined;
  }

  private mirrored(x: number): number {
    return this.isTabuloRTL() ? this.size[0] - x : x;
  }
}

/** Whether the column or row starts a range or is the first one after it. */
function isEdge(index: number, first: number | undefined, last: number | undefined): boolean {
  return index === first || (last !== undefined && index === last + 1);
}
