import type { Point } from '../base/geometry';
import type { EventTargetOnMap } from '../map/page-events';
import type { SVGGroup } from './svg-group';

/** What the core and the document's layer tell of a shape that can be transformed. */
export interface TransformOptions {
  scaling: boolean;
  rotation: boolean;
  /** Corners keep the proportions; Shift turns that around. */
  uniformScaling: boolean;
  /** By an angle other than a quarter turn. */
  isRotated: boolean;
  /** As the core sends them. */
  handles: object;
  shapes: object[];
  shapeType?: number;
  /** Of a table, whose left and upper sides stay where they are. */
  scaleSouthAndEastOnly: boolean;
}

/**
 * The handles of the selected shape. The group makes one for itself as its `transform`, shows its preview on
 * "scalestart" and "rotatestart", and hides it on "scaleend" and "rotateend".
 */
export class PathTransform {
  constructor(protected readonly group: SVGGroup) {}

  /** For a group that is on the map. */
  enable(_options: Partial<TransformOptions>): void {}

  /** Ends a drag under way without a word. Comes before the group leaves the map. */
  disable(): void {}

  /** The handle under a finger. */
  getMarker(_layerPoint: Point): EventTargetOnMap | undefined {
    return undefined;
  }
}
