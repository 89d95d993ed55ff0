import { Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { placeIn, targetOf } from '../channel/message-kinds';
import type { DocumentMap } from '../map/map';

/** Where one writes: at the caret, in a cell or a shape, or where one has clicked. With none of them, in what is in sight. */
export function placeOfUser(map: DocumentMap): LatLngBounds {
  const { docLayer: layer, isCursorVisible } = map;
  // On a slow line, the core has yet to hear of that.
  const click = app.socket?.turns.waiting.findLast((action) => targetOf(action) === 'seen');
  const clicked = click && placeIn(click);
  if (layer && clicked) {
    const place = layer.twipsToLatLng(new Point(clicked.x, clicked.y));
    return new LatLngBounds(place, place);
  }
  const caret = layer?.sheets && !isCursorVisible ? undefined : layer?.ownCaret.bounds;
  if (caret) return caret;
  if (layer?.graphicSelection.isAny) return layer.graphicSelection.bounds;
  const cell = layer?.sheets?.cells.cursor;
  if (cell?.corePixels) return cell.bounds;
  const middle = map.getCenter();
  return new LatLngBounds(middle, middle);
}
