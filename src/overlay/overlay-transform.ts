import { Bounds, Point } from '../base/geometry';

/**
 * Scales, then moves by minus the translation. The axes are independent, so that drawing can ask for each number
 * without making points.
 */
export class OverlayTransform {
  private scaleX = 1;
  private scaleY = 1;
  private translationX = 0;
  private translationY = 0;

  scale(x: number, y: number): void {
    this.scaleX = x;
    this.scaleY = y;
  }

  translate(x: number, y: number): void {
    this.translationX = x;
    this.translationY = y;
  }

  reset(): void {
    this.scale(1, 1);
    this.translate(0, 0);
  }

  toX(x: number): number {
    return x * this.scaleX - this.translationX;
  }

  toY(y: number): number {
    return y * this.scaleY - this.translationY;
  }

  applyToPoint({ x, y }: Point): Point {
    return new Point(this.toX(x), this.toY(y));
  }

  /** Also right for a mirror, which turns left and right around. */
  applyToBounds({ min, max }: Bounds): Bounds {
    return new Bounds(this.applyToPoint(min), this.applyToPoint(max));
  }
}
