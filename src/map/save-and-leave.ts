import type { DocumentMap } from './map';

/** Tells the host page that the user saves. False when it does that by itself. */
export function mayPageSave(map: DocumentMap, source?: string): boolean {
  map.fire('postMessage', { msgId: 'UI_Save', args: source ? { source } : undefined });
  return !map.leftToHost['UI_Save'];
}

/** Tells the host page that the user is done here, and ends the session unless it does that by itself. */
export function leaveDocument(map: DocumentMap): void {
  const EverModified = map.everModified;
  // Older host pages know only the first.
  map.fire('postMessage', { msgId: 'close', args: { EverModified, Deprecated: true } });
  map.fire('postMessage', { msgId: 'UI_Close', args: { EverModified } });
  if (!map.leftToHost['UI_Close']) map.remove();
}
