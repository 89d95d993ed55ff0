import type { Rectangle } from '../../base/geometry';
import type { Pair } from '../../canvas/canvas-section';
import type { SectionKind } from '../../canvas/sections-table';
import type { SheetDimension } from '../geometry/sheet-dimension';
import type { SheetLayer } from '../sheet-layer';
import { axisViewOf, type AxisView } from './axis-view';
import { findOutlineGroups, type ShownGroup } from './outline-groups';
import { SheetMargin } from './sheet-margin';

const headCssPixels = 12;
const lineColor = 'black';

/** How much room the outline groups of an axis take beside its header. There is one more button than levels. */
export function outlineThickness(levels: number): number {
  const gap = app.roundedDpiScale;
  return gap + (headSize() + gap) * (levels + 1);
}

/** The side of a box and of a button. */
function headSize(): number {
  return Math.round(headCssPixels * app.dpiScale);
}

/**
 * The outline groups of the columns or of the rows. Each has a box, which collapses and expands it, and a line to where
 * it ends. Beside the corner header is a button for each level.
 *
 * Places are told along the header, from where the corner header begins, and across it.
 */
export abstract class OutlineSection extends SheetMargin {
  override readonly isTool = true;
  /** What is drawn, and so what can be clicked. */
  groups: readonly ShownGroup[] = [];
  private view: AxisView = { start: 0, split: 0, scale: 1 };
  private readonly font = `${Math.round(parseInt(this.look.fontSize, 10) * app.dpiScale)}px ${this.look.fontFamily}`;
  private readonly hooks = new AbortController();

  constructor(
    kind: SectionKind,
    docLayer: SheetLayer,
    private readonly isColumn: boolean,
  ) {
    super(kind, docLayer);
  }

  override onInitialize(): void {
    this.borderColor = this.backgroundColor;
    this.updateThickness();
    const { map } = this.docLayer;
    for (const type of ['sheetgeometrychanged', 'viewrowcolumnheaders'] as const)
      map.on(type, () => this.update(), this.hooks.signal);
  }

  override onRemove(): void {
    this.hooks.abort();
  }

  /** There may be other levels than before. */
  update(): void {
    if (this.updateThickness()) this.docLayer.paneGeometry.syncSize();
  }

  private updateThickness(): boolean {
    const across = this.isColumn ? 1 : 0;
    const thickness = outlineThickness(this.levels);
    if (this.size[across] === thickness) return false;
    this.size[across] = thickness;
    return true;
  }

  // ---- Where things are -------------------------------------------------------------------------------------

  private get axis(): 0 | 1 {
    return this.isColumn ? 0 : 1;
  }

  private get dimension(): SheetDimension {
    const { columns, rows } = this.docLayer.sheetGeometry!;
    return this.isColumn ? columns : rows;
  }

  private get levels(): number {
    return this.dimension.getGroupLevels();
  }

  /** How far the buttons of the levels have room. */
  private get cornerLength(): number {
    return this.containerObject.getSectionWithName('corner header')?.size[this.axis] ?? 0;
  }

  private collectGroups(): readonly ShownGroup[] {
    const { dimension } = this;
    const { start, split, scale } = this.view;
    const indexAt = (position: number): number => dimension.getIndexFromPos(position, 'corepixels');
    const inView = [indexAt(start + split), indexAt(start + this.size[this.axis] / scale)] as const;
    // Without frozen ones, these are what is hidden at the very start: no place leads to it.
    const before = [0, indexAt(split) - 1] as const;
    return findOutlineGroups(dimension, [before, inView], headSize());
  }

  /** Where a place of the document is. What is frozen does not scroll, and nothing scrolls over it. */
  private positionOf(place: number): number {
    const { start, split, scale } = this.view;
    const position = place <= split ? place : Math.max(place - start, split);
    return this.cornerLength + app.roundedDpiScale + Math.round(position * scale);
  }

  private levelPosition(level: number): number {
    return app.roundedDpiScale + (headSize() + app.roundedDpiScale) * level;
  }

  /** False when the box has scrolled out of sight. */
  private hasHead({ startPos }: ShownGroup): boolean {
    return this.view.split > 0 || startPos >= this.view.start;
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  override onDraw(): void {
    this.view = axisViewOf(this, this.docLayer, this.isColumn);
    this.groups = this.collectGroups();
    for (const group of this.groups) this.drawGroupControl(group);
    for (let level = 0; level <= this.levels; level += 1) this.drawLevelHeader(level);
  }

  private drawGroupControl(group: ShownGroup): void {
    const line = app.roundedDpiScale;
    const side = headSize();
    const middle = Math.floor((side - line) / 2);
    const start = this.positionOf(group.startPos);
    const end = this.positionOf(group.endPos);
    const across = this.levelPosition(group.level);
    const hasHead = this.hasHead(group);
    const tailStart = hasHead ? start + side : start;
    if (!group.hidden && end > tailStart) {
      this.fill(lineColor, tailStart, across + middle, end - tailStart, line);
      this.fill(lineColor, end - line, across + middle, line, side - middle);
    }
    if (!hasHead) return;
    this.drawBox(start, across);
    this.drawSign(this.toRectangle(start, across, side, side), group.hidden);
  }

  /** A plus, or a minus. */
  private drawSign([x, y, side]: Rectangle, isPlus: boolean): void {
    const { context } = this;
    const line = app.roundedDpiScale;
    const arm = Math.round(side / 4);
    const middle = Math.floor((side - line) / 2);
    const length = 2 * (middle - arm) + line;
    context.fillStyle = lineColor;
    context.fillRect(x + arm, y + middle, length, line);
    if (isPlus) context.fillRect(x + middle, y + arm, line, length);
  }

  private drawLevelHeader(level: number): void {
    const { context } = this;
    const side = headSize();
    const start = this.buttonStart;
    const across = this.levelPosition(level);
    this.drawBox(start, across);
    const [x, y] = this.toRectangle(start, across, side, side);
    context.fillStyle = this.look.color;
    context.font = this.font;
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.fillText(String(level + 1), x + side / 2, Math.round(y + side / 2 + app.roundedDpiScale));
  }

  private get buttonStart(): number {
    return Math.round((this.cornerLength - headSize()) / 2);
  }

  private drawBox(start: number, across: number): void {
    const line = app.roundedDpiScale;
    const side = headSize();
    this.fill(lineColor, start, across, side, side);
    this.fill(this.backgroundColor!, start + line, across + line, side - 2 * line, side - 2 * line);
  }

  private fill(color: string, start: number, across: number, length: number, breadth: number): void {
    this.context.fillStyle = color;
    this.context.fillRect(...this.toRectangle(start, across, length, breadth));
  }

  /** The same on the section, whose sides change places where the sheet runs from right to left. */
  private toRectangle(start: number, across: number, length: number, breadth: number): Rectangle {
    const [x, y, width, height] = this.isColumn
      ? [start, across, length, breadth]
      : [across, start, breadth, length];
    return [this.isSheetRTL() ? this.size[0] - x - width : x, y, width, height];
  }

  // ---- Pointer ----------------------------------------------------------------------------------------------

  override onMouseMove(point: Pair): void {
    const canClick = this.findClickedLevel(point) >= 0 || this.findClickedGroup(point);
    this.containerObject.canvas.style.cursor = canClick ? 'pointer' : 'default';
  }

  override onMouseLeave(): void {
    this.containerObject.canvas.style.cursor = 'default';
  }

  override onClick(point: Pair): void {
    const level = this.findClickedLevel(point);
    const group = this.findClickedGroup(point);
    if (level >= 0) this.updateOutlineState({ level, index: -1, hidden: false });
    else if (group) this.updateOutlineState(group);
  }

  override onDoubleClick(point: Pair): void {
    const group = this.findTailsGroup(point);
    if (group) this.updateOutlineState(group);
  }

  /** The core answers with the sheet's new geometry. */
  private updateOutlineState({ level, index, hidden }: Pick<ShownGroup, 'level' | 'index' | 'hidden'>) {
    const type = this.isColumn ? 'column' : 'row';
    const state = hidden ? 'visible' : 'hidden';
    app.socket?.sendMessage(`outlinestate type=${type} level=${level} index=${index} state=${state}`);
  }

  /** -1 where no button is. They share the room beside the corner header evenly. */
  private findClickedLevel(point: Pair): number {
    const [start, across] = this.toPlace(point);
    if (start >= this.cornerLength) return -1;
    const share = across / this.size[this.isColumn ? 1 : 0];
    return Math.min(this.levels, Math.max(0, Math.floor(share * (this.levels + 1))));
  }

  private findClickedGroup(point: Pair): ShownGroup | undefined {
    return this.findGroup(point, (group) =>
      this.hasHead(group) ? this.positionOf(group.startPos) + headSize() : -Infinity,
    );
  }

  private findTailsGroup(point: Pair): ShownGroup | undefined {
    return this.findGroup(point, ({ endPos }) => this.positionOf(endPos));
  }

  /** The group between whose start and some end of it the point lies. */
  private findGroup(point: Pair, endOf: (group: ShownGroup) => number): ShownGroup | undefined {
    const [place, across] = this.toPlace(point);
    return this.groups.find((group) => {
      const top = this.levelPosition(group.level);
      const isInLevel = top < across && across < top + headSize();
      return isInLevel && this.positionOf(group.startPos) < place && place < endOf(group);
    });
  }

  private toPlace([x, y]: Pair): [start: number, across: number] {
    const unmirrored = this.isSheetRTL() ? this.size[0] - x : x;
    return this.isColumn ? [unmirrored, y] : [y, unmirrored];
  }
}
