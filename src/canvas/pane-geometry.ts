import type { PixelRectangle } from '../base/pixel-rectangle';
import { QOUtil } from '../base/qo-util';
import type { PaintedDocument } from './painted-document';

/** Keeps the canvas, the map's element over it and the document's layer in the same place. */
export class PaneGeometry {
  constructor(protected readonly layer: PaintedDocument) {}

  /** In CSS pixels. */
  _getTilesSectionRectangle(): PixelRectangle {
    return QOUtil.createRectangle(0, 0, 0, 0);
  }

  /** The room for the document has changed its size. */
  _syncTileContainerSize(): void {}

  /** The view has moved. */
  _syncTilePanePos(): void {}
}
