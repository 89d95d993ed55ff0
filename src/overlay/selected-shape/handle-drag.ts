import type { Point } from '../../base/geometry';
import type { DocumentLayer } from '../../document/document-layer';
import type { DocumentMap } from '../../map/map';
import type { GluePoints } from './glue-points';
import type { HandleSet } from './handle-set';
import type { TransformOptions } from './shape-handles';
import type { SelectedShape } from './selected-shape';

/**
 * What becomes of a shape while one of its handles is dragged. It is told where the handle is to go, in layer pixels.
 * There is one start and one end, or none when the core changes the selection meanwhile.
 */
export interface HandleDrag {
  start(): void;
  move(to: Point): void;
  end(): void;
}

/** The shape whose handles are dragged. */
export interface DraggedShape {
  map: DocumentMap;
  layer: DocumentLayer;
  group: SelectedShape;
  handles: HandleSet;
  gluePoints: GluePoints;
  options: TransformOptions;
}
