import { parseCoreJson } from '../base/core-json';
import { limitNumber } from '../base/core-numbers';
import { Point, type Rectangle } from '../base/geometry';
import { isPieSlide, type DragConstraint, type PieSlide } from '../overlay/selected-shape/drag-constraint';
import type { GlueShape, HandleRecord } from '../overlay/selected-shape/handle-places';

/** What the core tells of a selected shape besides its place. */
export interface ShapeInfo {
  /** The key of its preview. */
  id?: string;
  isDraggable: boolean;
  isResizable: boolean;
  isRotatable: boolean;
  /** It is a picture in a text. */
  isProselGraphic?: boolean;
  type?: number;
  svg?: string;
  gridOffsetX?: number | string;
  gridOffsetY?: number | string;
  dragInfo?: DragConstraint;
  /** Where there are none, the core sends an empty text. */
  handles?: { kinds?: HandleRecord } | '';
  GluePoints?: { shapes?: GlueShape[] };
}

export interface SelectedGraphic {
  rectangleTwips: Rectangle;
  /** In hundredths of a degree. */
  angle: number;
  info: ShapeInfo | undefined;
}

/** Reads "x, y, width, height, angle, {…}", of which the last two may be missing; throws when it cannot. */
export function parseGraphic(text: string, twipsToCssPixels: (point: Point) => Point): SelectedGraphic {
  const [x, y, width, height, angle = 0, info] = parseCoreJson(`[${text}]`);
  const rectangleTwips = [x, y, width, height].map((value) => limitNumber(Number(value))) as Rectangle;
  if (rectangleTwips.some(Number.isNaN)) throw new Error(`Not a selected graphic: ${text}`);
  return { rectangleTwips, angle: Number(angle), info: info && readInfo(info, twipsToCssPixels) };
}

function readInfo(info: ShapeInfo, twipsToCssPixels: (point: Point) => Point): ShapeInfo {
  const { dragInfo } = info;
  return {
    ...info,
    type: info.type && Number(info.type),
    isDraggable: info.isDraggable ?? true,
    isResizable: info.isResizable ?? true,
    isRotatable: info.isRotatable ?? true,
    dragInfo: isPieSlide(dragInfo) ? readSlide(dragInfo, twipsToCssPixels) : dragInfo,
  };
}

/** The core gives the offset in percent, and the way as a pair of twips. */
function readSlide(slide: PieSlide, twipsToCssPixels: (point: Point) => Point): PieSlide {
  const dragDirection = twipsToCssPixels(Point.toPoint(slide.dragDirection));
  const { x, y } = dragDirection;
  return { ...slide, initialOffset: slide.initialOffset / 100, dragDirection, range2: x * x + y * y };
}
