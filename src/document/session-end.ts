import { leaveDocument } from '../map/save-and-leave';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Somebody has closed this view from elsewhere. */
export function onSessionRemoved(layer: CanvasTileLayer, viewId: number): void {
  if (viewId === layer.viewId) leaveDocument(layer.map);
}
