/*
 * Goes to the clicked slide and, outside the file-based view, also selects it.
 */
import type { Map as DocumentMap } from '../../map/map';
import { Selecting } from '../parts';

export function selectByClick(map: DocumentMap, part: number, _keys: MouseEvent): void {
  map.setPart(part);
  if (!app.file.fileBasedView) map.selectPart(part, Selecting.add);
}
