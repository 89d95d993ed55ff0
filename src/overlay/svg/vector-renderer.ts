import type { Map as DocumentMap } from '../../map/map';
import type { Layer } from '../../map/parts';
import { SplitPanesSVG } from './split-renderer';
import type { SVGPath } from './path';
import { SVG } from './renderer';
import type { DrawnLayer } from './vector-layer';

/** What shapes ask of whoever draws them. */
export interface VectorRenderer extends Layer {
  /** Makes the nodes, which are seen once they are added. */
  _initPath(path: SVGPath): void;
  _initGroup(group: DrawnLayer): void;
  _addPath(path: SVGPath): void;
  _addGroup(group: DrawnLayer): void;
  _removePath(path: SVGPath): void;
  _removeGroup(group: DrawnLayer): void;
  _updateStyle(path: SVGPath): void;
  /** `data` is the `d` of an SVG path. */
  _setPath(path: SVGPath, data: string): void;
  _bringToFront(layer: DrawnLayer): void;
  _bringToBack(layer: DrawnLayer): void;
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
    (map._paneRenderers[pane] ??= map.getSplitPanesContext() ? new SplitPanesSVG(pane) : new SVG(pane));
  map.addLayer(chosen);
  return chosen;
}
