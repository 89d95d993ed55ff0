/*
 * Paints one tile of a sheet as a PNG, with the text that one view is writing if an edit is given.
 * Places become boxes in pixels of the tile, while texts and pictures are drawn in twips under a
 * scaled context. The painting goes in layers over the whole tile, from grounds through texts,
 * borders and pictures to marks and the edit, because later layers have to cover earlier ones.
 * Sheets from right to left keep their boxes in column order, and only what must stay readable is
 * turned round within them.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { drawnText } from '../shared/fonts';
import { drawPicture } from '../shared/pictures';
import type { Rectangle } from '../shared/rectangle';
import type { Tile } from '../shared/tile';
import { editedWidth } from './cell-editing';
import { breakLines, fontOf, lineHeightOf, paddingTwips, textTop, widthOf } from './cell-looks';
import { paintFilterButton } from './filter-button';
import { colouredPieces, type Piece } from './formula-line/formula-references';
import type { AxisLayout } from './model/axis-layout';
import type { CellFormat } from './model/cell';
import type { Place, Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';
import type { SheetPicture } from './model/sheet-pictures';
import type { CellEdit } from './sheet-view';

/** How many columns a long text can come from. */
const longestOverflow = 20;
const ink = '#1f2328';
const commentColour = '#c2410c';

/** Paints a piece of a sheet. Empty cells stay transparent, since the page draws the grid below the tiles. */
export function paintSheet(document: SheetDocument, tile: Tile, edit?: CellEdit): Promise<Buffer> {
  const canvas = createCanvas(tile.widthPixels, tile.heightPixels);
  const sheet = document.sheets[tile.part];
  // A part without a sheet gives a fully transparent tile, not an error.
  if (sheet) new SheetPainter(document, sheet, tile, canvas.getContext('2d'), edit).paint();
  return canvas.encode('png');
}

/**
 * Made for a single tile: the layouts and the corner are fixed at its zoom, so another tile needs
 * another painter.
 */
export class SheetPainter {
  /**
   * Taken from the width of the tile, and used in both directions for texts and pictures. A tile
   * of 3840 twips on 256 pixels has 15.
   */
  private readonly twipsPerPixel: number;
  private readonly columns: AxisLayout;
  private readonly rows: AxisLayout;
  /** The tile's corner, in pixels of the sheet. */
  private readonly left: number;
  private readonly top: number;

  constructor(
    private readonly document: SheetDocument,
    private readonly sheet: Sheet,
    private readonly tile: Tile,
    private readonly context: SKRSContext2D,
    private readonly edit?: CellEdit,
  ) {
    this.twipsPerPixel = tile.widthTwips / tile.widthPixels;
    // Rows have a scale of their own, so that their layout fits the tile's height even when its
    // pixels are not quite square.
    const twipsPerRowPixel = tile.heightTwips / tile.heightPixels;
    this.columns = sheet.properties.columns.layoutAt(this.twipsPerPixel);
    this.rows = sheet.properties.rows.layoutAt(twipsPerRowPixel);
    // Whole pixels keep the one-pixel lines sharp. At 15 twips per pixel, x = 3840 puts the corner
    // at pixel 256.
    this.left = Math.round(tile.x / this.twipsPerPixel);
    this.top = Math.round(tile.y / twipsPerRowPixel);
  }

  paint({ isOnPaper = false } = {}): void {
    const { left, top, tile, columns, rows } = this;
    // Beyond the last column or row nothing is painted, and the tile stays transparent.
    if (left >= columns.length || top >= rows.length) return;
    const seen: Range = {
      start: { column: columns.indexAt(left), row: rows.indexAt(top) },
      end: {
        column: columns.indexAt(left + tile.widthPixels),
        row: rows.indexAt(top + tile.heightPixels),
      },
    };
    // A text that begins left of the tile can run into it. For a tile that starts at column 25,
    // cells are read from column 5.
    const first = Math.max(0, seen.start.column - longestOverflow);
    // In a mirrored sheet, a text aligned to the left runs over the columns before its own, so
    // cells after the tile can reach into it too.
    const last = seen.end.column + (this.isMirrored ? longestOverflow : 0);
    const around = { start: { ...seen.start, column: first }, end: { ...seen.end, column: last } };
    // Kept as a list, because several passes go over the same cells.
    const cells = [...this.sheet.cellsIn(around)];
    // All grounds come before the first text. Cell by cell, the ground of an empty neighbour would
    // cover a text that runs over it.
    for (const [place, { format }] of cells) this.paintGround(place, format);
    // The old text of the edited cell is left out, since paintEdit draws the new one in its place.
    for (const [place, { format }] of cells) if (!this.isEdited(place)) this.paintText(place, format);
    for (const [place, { format }] of cells) this.paintBorders(place, format);
    for (const picture of this.sheet.properties.pictures) this.paintPicture(picture);
    if (!isOnPaper) {
      for (const [place, { comment }] of cells) if (comment) this.paintCommentMark(place);
      this.paintFilterButtons(seen);
    }
    // Last, because it covers the neighbours, and only on the sheet that the edit belongs to.
    if (this.edit?.sheet === this.sheet) this.paintEdit(this.edit);
  }

  private paintPicture({ picture, cell, x, y, width, height }: SheetPicture): void {
    const { context, twipsPerPixel } = this;
    const corner = this.boxOf(cell);
    context.save();
    context.translate(corner.x + x / twipsPerPixel, corner.y + y / twipsPerPixel);
    // From here on one unit is a twip, as the size of the picture is. The cell's corner above is
    // still in pixels.
    context.scale(1 / twipsPerPixel, 1 / twipsPerPixel);
    // Turns the picture round within its own width, so that it reads correctly once the page
    // mirrors the tile.
    if (this.isMirrored) {
      context.translate(width, 0);
      context.scale(-1, 1);
    }
    drawPicture(context, picture, { x: 0, y: 0, width, height });
    context.restore();
  }

  private paintCommentMark(place: Place): void {
    const { context, twipsPerPixel } = this;
    const { x, y, width, height } = this.boxOf(place);
    // At 15 twips per pixel the side is 9 pixels, and zoomed out it does not shrink below 6,
    // unless the cell itself is smaller.
    const side = Math.min(Math.max(6, 135 / twipsPerPixel), width - 1, height - 1);
    const right = x + width - 1;
    context.fillStyle = commentColour;
    context.beginPath();
    context.moveTo(right - side, y);
    context.lineTo(right, y);
    context.lineTo(right, y + side);
    context.fill();
  }

  private paintFilterButtons({ start, end }: Range): void {
    const { filter } = this.sheet.properties;
    // The buttons stand only in the first row of the filtered range, so there is nothing to do
    // when the tile does not show that row.
    if (!filter || filter.range.start.row < start.row || filter.range.start.row > end.row) return;
    const first = Math.max(start.column, filter.range.start.column);
    const last = Math.min(end.column, filter.range.end.column);
    for (let column = first; column <= last; column += 1) {
      const box = this.boxOf({ column, row: filter.range.start.row });
      // The entries of leftOut are found by column of the sheet, not by position within the range.
      paintFilterButton(this.context, box, filter.leftOut[column] !== undefined, this.twipsPerPixel);
    }
  }

  private isEdited({ column, row }: Place): boolean {
    const { edit } = this;
    return edit?.sheet === this.sheet && edit.place.column === column && edit.place.row === row;
  }

  /** In pixels of the tile. */
  private boxOf({ column, row }: Place): Rectangle {
    return {
      x: this.columns.positionOf(column) - this.left,
      y: this.rows.positionOf(row) - this.top,
      width: this.columns.sizeOf(column),
      height: this.rows.sizeOf(row),
    };
  }

  private paintGround(place: Place, { fill }: CellFormat): void {
    if (!fill) return;
    const { x, y, width, height } = this.boxOf(place);
    this.context.fillStyle = fill;
    // Begins one pixel early to cover the grid line before the cell too. A cell at x = 64 that is
    // 64 wide fills pixels 63 to 127.
    this.context.fillRect(x - 1, y - 1, width + 1, height + 1);
  }

  private paintBorders(place: Place, format: CellFormat): void {
    const { x, y, width, height } = this.boxOf(place);
    // The start is the side with the smaller x, which in a mirrored sheet is the one that users
    // call right.
    const [borderStart, borderEnd] = this.isMirrored
      ? [format.borderRight, format.borderLeft]
      : [format.borderLeft, format.borderRight];
    // Neighbours share a line: the end of a cell from 0 to 63 and the start of the next at 64 are
    // both pixel 63. Where both have a colour, the one painted later shows.
    const edges: [string | undefined, Rectangle][] = [
      [format.borderTop, { x: x - 1, y: y - 1, width: width + 1, height: 1 }],
      [format.borderBottom, { x: x - 1, y: y + height - 1, width: width + 1, height: 1 }],
      [borderStart, { x: x - 1, y: y - 1, width: 1, height: height + 1 }],
      [borderEnd, { x: x + width - 1, y: y - 1, width: 1, height: height + 1 }],
    ];
    for (const [colour, edge] of edges) {
      if (!colour) continue;
      this.context.fillStyle = colour;
      this.context.fillRect(edge.x, edge.y, edge.width, edge.height);
    }
  }

  private paintText(place: Place, format: CellFormat): void {
    const text = this.document.textAt(this.sheet, place);
    const box = this.boxOf(place);
    // Hidden columns and rows have no size, and their cells no room for a text.
    if (!text || box.width === 0 || box.height === 0) return;
    const value = this.document.valueAt(this.sheet, place);
    const isAtStart = typeof value === 'string';
    // Without an alignment of its own, a text goes to the side where reading starts, and numbers
    // and other values to the opposite one. A mirrored sheet swaps the two.
    const align = format.align ?? (isAtStart !== this.isMirrored ? 'left' : 'right');
    const room = box.width * this.twipsPerPixel - 2 * paddingTwips;
    const isTooLong = !format.wrap && widthOf(text, format) > room;
    // A number must not be cut off or run over its neighbours, so it is rewritten to fit. Only
    // strings get a wider clip below.
    const shown = isTooLong && typeof value === 'number' ? shortenNumber(value, text, format, room) : text;
    const lines = format.wrap ? breakLines(shown, format, room) : [shown];
    const clip =
      isTooLong && typeof value === 'string'
        ? this.widen(place, box, shown, format, this.alongColumns(align))
        : box;
    // The text is still aligned within its own box. The clip only decides how much of it can be
    // seen.
    if (clip.width > box.width) this.coverLines(place.row, clip);
    this.write(lines, { ...format, align }, box, clip);
  }

  /** Pages show the tiles of a sheet from right to left as in a mirror, so that only its texts are painted mirrored. */
  private get isMirrored(): boolean {
    return this.sheet.properties.isRightToLeft;
  }

  /**
   * Turns a side as the user sees it into the direction in which columns count. In a mirrored
   * sheet, left lies towards higher columns, while center and justify stay as they are.
   */
  private alongColumns(align: string): string {
    if (!this.isMirrored) return align;
    return { left: 'right', right: 'left' }[align] ?? align;
  }

  /** A long text goes on over the empty cells beside it. */
  private widen(place: Place, box: Rectangle, text: string, format: CellFormat, align: string): Rectangle {
    let { x, width } = box;
    const wanted = (widthOf(text, format) + 2 * paddingTwips) / this.twipsPerPixel;
    /** The empty cells in one direction, as many as the text needs. */
    const room = (step: 1 | -1): number => {
      let found = 0;
      // A text that needs 150 pixels in a cell of 64, beside empty cells of 64, takes two of them:
      // 64 and 128 are too little, 192 is enough.
      for (let i = 1; i <= longestOverflow && box.width + found < wanted; i += 1) {
        const next = { column: place.column + step * i, row: place.row };
        // A cell that has only a format counts as empty. The edited cell stops the text even if
        // nothing was in it before.
        if (next.column < 0 || this.sheet.cellAt(next)?.input || this.isEdited(next)) break;
        found += this.columns.sizeOf(next.column);
      }
      return found;
    };
    if (align !== 'right') width += room(1);
    // A centred text looks for the whole missing width on both sides, so its clip can become wider
    // than the text.
    if (align === 'right' || align === 'center') {
      const before = room(-1);
      x -= before;
      width += before;
    }
    return { ...box, x, width };
  }

  /** The grid below does not go through a text. Cells with a colour have no lines anyway. */
  private coverLines(row: number, { x, y, width, height }: Rectangle): void {
    this.context.fillStyle = '#ffffff';
    // In pixels of the sheet, as the layouts count, while the clip is in pixels of the tile.
    const last = x + width + this.left;
    for (let column = this.columns.indexAt(x + this.left); ; column += 1) {
      const end = this.columns.positionOf(column + 1);
      // The line at the end of the clip stays. With columns of 64 and a clip from 0 to 192, pixels
      // 63 and 127 are covered.
      if (end >= last) return;
      // Beside a coloured cell the line is already under its ground, and white would cut a stripe
      // into the colour.
      const isPlain = [column, column + 1].every(
        (at) => !this.sheet.cellAt({ column: at, row })?.format.fill,
      );
      if (isPlain) this.context.fillRect(end - this.left - 1, y, 1, height - 1);
    }
  }

  private write(
    lines: string[],
    format: CellFormat,
    box: Rectangle,
    clip: Rectangle,
    pieces?: Piece[][],
  ): void {
    const { context, twipsPerPixel } = this;
    const lineHeight = lineHeightOf(format);
    const width = box.width * twipsPerPixel;
    const height = box.height * twipsPerPixel;
    context.save();
    context.beginPath();
    // Set before the scaling, so still in pixels. One pixel less on each side leaves the lines at
    // the end and below free.
    context.rect(clip.x, clip.y, clip.width - 1, clip.height - 1);
    context.clip();
    // In a mirrored sheet the origin is the far edge of the box and x runs backwards, which the
    // page's own mirroring undoes.
    context.translate(this.isMirrored ? box.x + box.width : box.x, box.y);
    context.scale((this.isMirrored ? -1 : 1) / twipsPerPixel, 1 / twipsPerPixel);
    context.font = fontOf(format);
    context.fillStyle = format.color ?? ink;
    context.textBaseline = 'alphabetic';
    // The free height is negative when the lines need more than the cell has.
    const start = textTop(format, height - lines.length * lineHeight);
    for (const [i, line] of lines.entries()) {
      // Blanks at the end do not count, or they would push a centred or right-aligned line aside.
      const lineWidth = widthOf(line.trimEnd(), format);
      const x = {
        left: paddingTwips + (format.indent ?? 0),
        justify: paddingTwips,
        center: (width - lineWidth) / 2,
        right: width - lineWidth - paddingTwips - (format.indent ?? 0),
      }[format.align ?? 'left'];
      const baseline = start + i * lineHeight + lineHeight * 0.78;
      let end = x;
      for (const { text, color = format.color ?? ink } of pieces?.[i] ?? [{ text: line }]) {
        context.fillStyle = color;
        context.fillText(drawnText(text), end, baseline);
        // Each piece begins where the one before it ended. Without pieces the whole line is drawn
        // at once.
        if (pieces) end += widthOf(text, format);
      }
      // At least one pixel, or the line would fade when zoomed out.
      const thickness = Math.max(twipsPerPixel, lineHeight / 18);
      if (format.underline) context.fillRect(x, baseline + 1.5 * thickness, lineWidth, thickness);
      if (format.strikeout) context.fillRect(x, baseline - lineHeight * 0.25, lineWidth, thickness);
    }
    context.restore();
  }

  /** What is being written covers its neighbours as far as it needs. */
  private paintEdit(edit: CellEdit): void {
    const box = this.boxOf(edit.place);
    const width = Math.max(box.width, Math.ceil(editedWidth(edit) / this.twipsPerPixel));
    const lines = edit.text.split('\n');
    const align = this.isMirrored ? 'right' : 'left';
    // The cell's own alignment is set aside while one writes, so the text stays at the start and
    // does not shift with each letter.
    const format: CellFormat = { ...this.sheet.cellAt(edit.place)?.format, align };
    const height = Math.max(
      box.height,
      Math.ceil((lines.length * lineHeightOf(format)) / this.twipsPerPixel),
    );
    // Always filled, since the texts of the neighbours are already painted below.
    this.context.fillStyle = format.fill ?? '#ffffff';
    this.context.fillRect(box.x, box.y, width - 1, height - 1);
    const wide = { ...box, width, height };
    let start = 0;
    const pieces = lines.map((line) => {
      // The added one is the line break. For "=A1" and "B2" on two lines, the pieces are asked for
      // from 0 to 3 and from 4 to 6.
      start += line.length + 1;
      return colouredPieces(edit.text, start - line.length - 1, start - 1);
    });
    this.write(lines, format, wide, wide, pieces);
  }
}

/** Without a format, it has as many decimals as fit. One that is cut off would be another number. */
function shortenNumber(value: number, text: string, format: CellFormat, roomTwips: number): string {
  // Zero decimals are a format too, which is why only undefined counts as none.
  const hasFormat = format.number ?? format.decimals ?? format.thousands;
  let digits = hasFormat === undefined ? (text.split('.')[1]?.length ?? 0) : 0;
  while (digits > 0) {
    digits -= 1;
    // The way through Number drops zeros at the end: 1.9996 with three decimals becomes "2", not
    // "2.000".
    const shorter = String(Number(value.toFixed(digits)));
    if (widthOf(shorter, format) <= roomTwips) return shorter;
  }
  // Reached at once by a whole number or one with a format, and otherwise when even no decimals
  // are short enough.
  return '###';
}
