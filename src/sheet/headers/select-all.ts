import type { TabuloTileLayer } from '../sheet-layer';

/** Selects the whole sheet. */
export function selectAll(layer: TabuloTileLayer): void {
  const { _map: map } = layer;
  if (!map.isPermissionEdit()) return;
  map.wholeRowSelected = true;
  map.wholeColumnSelected = true;
  map.sendVynCommand('.vyn:SelectAll');
  // The core does not move the cell cursor, which would give the keyboard back to the document.
  layer._updateCursorAndOverlay();
}
