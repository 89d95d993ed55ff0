/**
 * A rectangle that keeps its exact values for computing and, in `px`, whole ones for drawing. Change it only
 * through its operations: they keep both in step.
 */
export class PixelRectangle {
  x2: number;
  y2: number;
  area: number;
  /**
   * Each change puts a new object here, so one that a caller has kept goes stale.
   */
  px: { x1: number; y1: number; x2: number; y2: number; width: number; height: number; area: number };

  /**
   * Takes a corner and a size, not two corners. Nothing is checked: a negative size puts the
   * second edge before the first, which `isValid` reports.
   */
  constructor(
    public x1: number,
    public y1: number,
    public width: number,
    public height: number,
  ) {
    this.x2 = x1 + width;
    this.y2 = y1 + height;
    this.area = width * height;
    // A new rectangle rounds its size, while `calculatePx` rounds the edges: rectangles of one size are then
    // drawn equally large wherever they start.
    const left = Math.round(x1);
    const top = Math.round(y1);
    const widthPx = Math.round(width);
    const heightPx = Math.round(height);
    this.px = {
      x1: left,
      y1: top,
      x2: left + widthPx,
      y2: top + heightPx,
      width: widthPx,
      height: heightPx,
      area: widthPx * heightPx,
    };
  }

  /**
   * Derives the pixel size from the rounded edges, so rectangles that share an exact edge also
   * share the drawn one. Whatever changes an exact edge must call this afterwards, or `px` keeps
   * the old place.
   */
  calculatePx(): void {
    const x1 = Math.round(this.x1);
    const y1 = Math.round(this.y1);
    const x2 = Math.round(this.x2);
    const y2 = Math.round(this.y2);
    const width = x2 - x1;
    const height = y2 - y1;
    this.px = { x1, y1, x2, y2, width, height, area: width * height };
  }

  /**
   * Both edges are given, so that width and area follow from them in one place. The area needs the
   * new width, and `px` comes last because it reads the edges.
   */
  private setHorizontalEdges(x1: number, x2: number): void {
    this.x1 = x1;
    this.x2 = x2;
    this.width = x2 - x1;
    this.area = this.width * this.height;
    this.calculatePx();
  }

  private setVerticalEdges(y1: number, y2: number): void {
    this.y1 = y1;
    this.y2 = y2;
    this.height = y2 - y1;
    this.area = this.width * this.height;
    this.calculatePx();
  }

  /**
   * Moves this edge alone; the opposite one stays, so the width changes. `moveBy` and `moveTo`
   * keep the size instead.
   */
  setX1(x1: number): void {
    this.setHorizontalEdges(x1, this.x2);
  }

  setX2(x2: number): void {
    this.setHorizontalEdges(this.x1, x2);
  }

  setY1(y1: number): void {
    this.setVerticalEdges(y1, this.y2);
  }

  setY2(y2: number): void {
    this.setVerticalEdges(this.y1, y2);
  }

  /**
   * The left edge stays and the right one moves.
   */
  setWidth(width: number): void {
    this.setX2(this.x1 + width);
  }

  setHeight(height: number): void {
    this.setY2(this.y1 + height);
  }

  /** Changes the height, or the width when the height is to stay. */
  setArea(area: number, preserveHeight = false): void {
    // The side that is kept is the divisor and must not be zero, or the other becomes infinite or
    // NaN. With a width of 30, an area of 300 gives a height of 10.
    if (preserveHeight) this.setWidth(area / this.height);
    else this.setHeight(area / this.width);
  }

  /**
   * The exact size stays, but the drawn one may change by a pixel: edges 0.2 and 0.7 are drawn as
   * 0 and 1, and after a move by 0.4 both as 1.
   */
  moveBy(dx: number, dy: number): void {
    this.x1 += dx;
    this.x2 += dx;
    this.y1 += dy;
    this.y2 += dy;
    this.calculatePx();
  }

  moveTo(x: number, y: number): void {
    this.x1 = x;
    this.x2 = x + this.width;
    this.y1 = y;
    this.y2 = y + this.height;
    this.calculatePx();
  }

  /**
   * Equal edges count as valid, so an empty rectangle passes. The setters let edges cross without
   * a check, and then this is false.
   */
  isValid(): boolean {
    return this.x1 <= this.x2 && this.y1 <= this.y2;
  }

  /**
   * Copies the exact values only; `px` is made anew by rounding the size, and may differ from the
   * one here.
   */
  clone(): PixelRectangle {
    return new PixelRectangle(this.x1, this.y1, this.width, this.height);
  }

  containsPoint(x: number, y: number): boolean {
    return this.containsXOrdinate(x) && this.containsYOrdinate(y);
  }

  containsPixel(x: number, y: number): boolean {
    return this.containsPixelOrdinateX(x) && this.containsPixelOrdinateY(y);
  }

  /**
   * Both edges belong to the rectangle, so a point on a border shared by two neighbours lies in
   * both.
   */
  containsXOrdinate(x: number): boolean {
    return this.x1 <= x && x <= this.x2;
  }

  containsYOrdinate(y: number): boolean {
    return this.y1 <= y && y <= this.y2;
  }

  /**
   * Compares with the drawn edges: for an exact edge of 0.5, drawn at 1, the place 0.5 is inside
   * by `containsXOrdinate` but not here.
   */
  containsPixelOrdinateX(x: number): boolean {
    return this.px.x1 <= x && x <= this.px.x2;
  }

  containsPixelOrdinateY(y: number): boolean {
    return this.px.y1 <= y && y <= this.px.y2;
  }

  getX1(): number {
    return this.x1;
  }

  getX2(): number {
    return this.x2;
  }

  getY1(): number {
    return this.y1;
  }

  getY2(): number {
    return this.y2;
  }

  getWidth(): number {
    return this.width;
  }

  getHeight(): number {
    return this.height;
  }

  getArea(): number {
    return this.area;
  }

  getCenter(): [x: number, y: number] {
    return [(this.x1 + this.x2) / 2, (this.y1 + this.y2) / 2];
  }

  getPxX1(): number {
    return this.px.x1;
  }

  getPxX2(): number {
    return this.px.x2;
  }

  getPxY1(): number {
    return this.px.y1;
  }

  getPxY2(): number {
    return this.px.y2;
  }

  getPxWidth(): number {
    return this.px.width;
  }

  getPxHeight(): number {
    return this.px.height;
  }

  getPxArea(): number {
    return this.px.area;
  }

  getPxCenter(): [x: number, y: number] {
    // The middle of whole edges may be a half, which is rounded up: edges 1 and 2 give 2.
    return [Math.round((this.px.x1 + this.px.x2) / 2), Math.round((this.px.y1 + this.px.y2) / 2)];
  }
}
