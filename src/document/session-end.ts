import type { CanvasTileLayer } from './canvas-tile-layer';

/** Somebody has closed this view from elsewhere. */
export function endSession({ _map: map, _viewId }: CanvasTileLayer, viewId: number): void {
  if (viewId !== _viewId) return;
  const EverModified = map._everModified;
  map.fire('postMessage', { msgId: 'close', args: { EverModified, Deprecated: true } });
  map.fire('postMessage', { msgId: 'UI_Close', args: { EverModified } });
  if (!map._disableDefaultAction.UI_Close) map.remove();
}
