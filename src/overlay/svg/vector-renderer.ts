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
  updateStyle(path: SVGPath): void;
  /** `data` is the `d` of an SVG path. */
  setPath(path: SVGPath, data: string): void;
  bringToFront(layer: DrawnLayer): void;
  /** In layer pixels. Without a matrix, it is as it was drawn. */
  transform(layer: DrawnLayer, matrix: DOMMatrix | undefined): void;
}

/**
 * Who draws the shape. Sheets may get frozen panes at any time, so that all their shapes are drawn for panes from the
 * start.
 */
export function getRenderer(map: DocumentMap, { options }: DrawnLayer): VectorRenderer {
  const { renderer, pane = 'overlayPane' } = options;
  const chosen =
    renderer ??
    (map.paneRenderers[pane] ??= map.getSplitPanesContext()
      ? new SplitRenderer(pane)
      : new SVGRenderer(pane));
  map.addLayer(chosen);
  return chosen;
}
