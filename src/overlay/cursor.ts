import { Point } from '../base/geometry';
import type { Map as DocumentMap } from '../map/map';

export interface CursorOptions {
  zIndex?: number;
  /** For the caret of this user. */
  blink?: boolean;
  color?: string;
  /** A label with `headerName` appears when the caret moves. */
  header?: boolean;
  headerName?: string;
  headerTimeout?: number;
}

/** A caret over the document: this user's own, or another's with colour and name. */
export class Cursor {
  static imagePath = 'cursors';

  /** Place and size are core pixels of the document. */
  constructor(
    private position: Point,
    private size: Point,
    private readonly map: DocumentMap,
    private readonly options: CursorOptions = {},
  ) {}

  static isCustomCursor(name: string): boolean {
    return name === 'fill';
  }

  /** The style value of a pointer that is a picture of ours. */
  static getCustomCursor(_name: string): string | undefined {
    return undefined;
  }

  /** Puts the caret on the page. */
  add(): void {}
  remove(): void {}

  setPositionSize(position: Point, size: Point): void {
    this.position = position;
    this.size = size;
    void this.map;
    void this.options;
    void this.size;
  }

  getPosition(): Point {
    return this.position;
  }

  isDomAttached(): boolean {
    return false;
  }

  /** It is on the page, and in sight. */
  isVisible(): boolean {
    return false;
  }

  setOpacity(_opacity: number): void {}
  showCursorHeader(): void {}
  hideCursorHeader(): void {}
  setMouseCursor(): void {}
}
