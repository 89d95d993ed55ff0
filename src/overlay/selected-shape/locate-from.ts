import type { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';

/** Tells where the pointer is among the shapes, in layer pixels, once it was pressed on one of them. */
export function locateFrom(map: DocumentMap, press: MouseEvent): (pointer: MouseEvent) => Point {
  // To ask at each move where the map is would cost a layout.
  const corner = map.mouseEventToContainerPoint({ clientX: 0, clientY: 0 });
  const pressed = corner.add([press.clientX, press.clientY]);
  return ({ clientX, clientY }) => {
    const point = map.containerPointToLayerPoint(corner.add([clientX, clientY]), pressed);
    // Shapes in a sheet that runs from right to left lie at negative x.
    return map.docLayer?.isSheetRTL()
      ? map.latLngToLayerPoint(map.negateLatLng(map.layerPointToLatLng(point)))
      : point;
  };
}
