import { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';

/** Where one writes: at the caret, in a cell or a shape. With none of them, in what is in sight. */
export function placeOfUser(map: DocumentMap): LatLngBounds {
  const { docLayer: layer, isCursorVisible } = map;
  const caret = layer?.sheets && !isCursorVisible ? undefined : layer?.ownCaret.bounds;
  if (caret) return caret;
  if (layer?.graphicSelection.isAny) return layer.graphicSelection.bounds;
  const cell = layer?.sheets?.cells.cursor;
  if (cell?.corePixels) return cell.bounds;
  const middle = map.getCenter();
  return new LatLngBounds(middle, middle);
}
