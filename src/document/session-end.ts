import { leaveDocument } from '../map/save-and-leave';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Somebody has closed this view from elsewhere. */
export function endSession({ _map: map, _viewId }: CanvasTileLayer, viewId: number): void {
  if (viewId === _viewId) leaveDocument(map);
}
