import type { DocumentMap } from '../../map/map';
import type { Layer } from '../../map/parts';
import { SplitRenderer } from './split-renderer';
import type { SVGPath } from './path';
import { SVGRenderer } from './svg-renderer';
import type { DrawnLayer } from './vector-layer';

/** What shapes ask of whoever draws them. */
export interface VectorRenderer extends Layer {
  /** Makes the nodes, which are seen once they are added. */
  initPath(path: SVGPath): void;
  initGroup(group: DrawnLayer): void;
  addPath(path: SVGPath): void;
  addGroup(group: DrawnLayer): void;
  removePath(path: SVGPath): void;
  removeGroup(group: DrawnLayer): void;
  /** `data` is the `d` of an SVG path. */
  setPath(path: SVGPath, data: string): void;
  bringToFront(layer: DrawnLayer): void;
  /** In layer pixels. Without a matrix, it is as it was drawn. */
  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void;
}

/** Sheets may get frozen panes at any time, so that their shapes are drawn for panes from the start. */
export function getRenderer(map: DocumentMap): VectorRenderer {
  map.shapeRenderer ??= map.getSplitPanesContext() ? new SplitRenderer() : new SVGRenderer();
  map.addLayer(map.shapeRenderer);
  return map.shapeRenderer;
}
