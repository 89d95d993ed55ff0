import type { LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { CircleMarker } from '../svg/circle';
import type { HandlePlace } from './handle-places';

/** What one takes hold of to change a shape. Its colours are in the page's styles. */
export class Handle extends CircleMarker {
  constructor(
    position: LatLng,
    className: string,
    private readonly cursor = '',
    isUsable = true,
  ) {
    super(position, {
      className,
      radius: handleRadius(),
      weight: 2,
      color: '#202020',
      opacity: isUsable ? 0.7 : 0,
      fill: isUsable,
      fillColor: '#ffffff',
      fillOpacity: 1,
      interactive: isUsable,
    });
  }

  override onAdd(map: DocumentMap): void {
    super.onAdd(map);
    for (const node of this.nodes.values()) node.style.cursor = this.cursor;
  }
}

/** Of the handles around a shape, clockwise from the lower left corner. Opposite ones have the same. */
const cursorsAround = ['nesw-resize', 'ew-resize', 'nwse-resize', 'ns-resize'];

/** By the core's code for the pointer. */
const pointCursors: Record<number, string> = { 8: 'ns-resize', 10: 'ew-resize', 38: 'all-scroll' };

/** `eighths` of a turn, clockwise, tell how far the shape is turned. */
export function createResizeHandle(
  { position }: HandlePlace,
  index: number,
  { eighths, isUsable }: { eighths: number; isUsable: boolean },
): Handle {
  const cursor = cursorsAround.at((index + eighths) % cursorsAround.length);
  // Styles of brands know each handle by both numbers.
  const names = `drag-marker--${index} drag-marker--${2 * index}`;
  return new Handle(position, `drag-transform-marker ${names}`, cursor, isUsable);
}

export function createPointHandle({ position, pointer = 0 }: HandlePlace): Handle {
  return new Handle(position, 'drag-transform-marker', pointCursors[pointer]);
}

/** For turning a shape, and for what only some shapes have. */
export function createSpecialHandle(position: LatLng): Handle {
  return new Handle(position, 'path-transform-handler transform-handler--rotate');
}

/** Fingers need more to take hold of. They also reach handles that they just miss. */
export function handleRadius(): number {
  return mode.isDesktop() ? 5 : 7;
}
