import { CanvasSection } from './canvas-section';
import type { PaintedDocument } from './painted-document';
import { CSections } from './sections-table';
import type { Painter } from './painter';
import type { PaneFrame } from './zoom-frame';

/** How long the dashes at the edge of what is printed are, and the gaps between them. */
const dashPixels = 5;

/** A line between two columns or two rows, in pixels of the section. */
interface GridLine {
  position: number;
  isEdgeOfPrint: boolean;
}

/** The grid between the cells of a sheet. It lies below the tiles, which are transparent where cells are empty. */
export class SheetGridSection extends CanvasSection {
  override interactable = false;
  override boundToSection = CSections.Tiles.name;
  color = '#c0c0c0';

  constructor(
    override readonly docLayer: PaintedDocument,
    private readonly painter: Painter,
  ) {
    super(CSections.TabuloGrid);
  }

  override onDraw(): void {
    const { docLayer: layer, painter } = this;
    // A sheet with a background of its own has none.
    if (painter.waitForTiles() || (layer.coreDocBGColor ?? 'ffffff') !== 'ffffff') return;
    for (const frame of painter.paneFrames()) this.drawPane(frame);
  }

  private drawPane(frame: PaneFrame): void {
    const { area, origin, scale } = frame;
    const [columns, rows] = this.linesIn(frame);
    const top = Math.floor((area.min.y - origin.y) * scale);
    const height = Math.floor((area.max.y - origin.y) * scale) - top;
    const start = Math.floor((area.min.x - origin.x) * scale);
    const width = Math.floor((area.max.x - origin.x) * scale) - start;
    const left = this.isSheetRTL() ? this.size[0] - start - width : start;

    // Rectangles of whole pixels take a third of the time that strokes do.
    const { context } = this;
    // Softened, so that the lines stay behind what is written in the cells.
    context.fillStyle = `color-mix(in srgb, ${this.color} 55%, white)`;
    for (const { position, isEdgeOfPrint } of columns)
      if (!isEdgeOfPrint) context.fillRect(position, top, 1, height);
      else for (const y of dashesOf(top, height)) context.fillRect(position, y, 1, dashPixels);
    for (const { position, isEdgeOfPrint } of rows)
      if (!isEdgeOfPrint) context.fillRect(left, position, width, 1);
      else for (const x of dashesOf(left, width)) context.fillRect(x, position, dashPixels, 1);
  }

  private linesIn({ area, origin, scale }: PaneFrame): [columns: GridLine[], rows: GridLine[]] {
    const { sheetGeometry } = this.docLayer;
    const columns: GridLine[] = [];
    const rows: GridLine[] = [];
    const [firstColumn, firstRow, lastColumn, lastRow] = this.printRange ?? [];
    sheetGeometry?.columns.forEachInCorePixelRange(area.min.x, area.max.x, (x, column) => {
      const position = this.mirrored(Math.floor((x - origin.x) * scale) - 1);
      columns.push({ position, isEdgeOfPrint: isEdge(column, firstColumn, lastColumn) });
    });
    sheetGeometry?.rows.forEachInCorePixelRange(area.min.y, area.max.y, (y, row) => {
      const position = Math.floor((y - origin.y) * scale) - 1;
      rows.push({ position, isEdgeOfPrint: isEdge(row, firstRow, lastRow) });
    });
    return [columns, rows];
  }

  /** Its edge is dashed. Where a sheet has several, none is. */
  private get printRange() {
    const { printRanges: all, selectedPart: sheet } = this.docLayer;
    const ranges = all?.[sheet];
    return ranges?.length === 1 ? ranges[0] : undefined;
  }

  /** Takes the left edge of a line and returns that in the sheet's direction. */
  private mirrored(x: number): number {
    return this.isSheetRTL() ? this.size[0] - x - 1 : x;
  }
}

/** Whether the column or row starts a range or is the first one after it. */
function isEdge(index: number, first: number | undefined, last: number | undefined): boolean {
  return index === first || (last !== undefined && index === last + 1);
}

/** Where the dashes of a line begin. */
function dashesOf(start: number, length: number): number[] {
  const count = Math.ceil(length / (2 * dashPixels));
  return Array.from({ length: count }, (_, i) => start + 2 * dashPixels * i);
}
