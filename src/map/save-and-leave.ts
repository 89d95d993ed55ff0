import type { DocumentMap } from './map';

/** Tells the host page that the user saves. False when it does that by itself. */
export function mayPageSave(map: DocumentMap, source?: string): boolean {
  map.fire('postMessage', { msgId: 'UI_Save', args: source ? { source } : undefined });
  return !map.leftToHost['UI_Save'];
}

/** Whether something that one has written or changed would be gone with the page or the document. What can still go out does so. */
export function losesWorkByLeaving(
  map: DocumentMap,
  event = new Event('leavepage', { cancelable: true }),
): boolean {
  const { hasUnsentWork } = map;
  map.fire('leavepage', { event });
  return event.defaultPrevented || hasUnsentWork;
}

/** Tells the host page that the user is done here, and ends the session unless it does that by itself. */
export function leaveDocument(map: DocumentMap): void {
  // What stands in a cell that is still open has yet to change the document.
  const EverModified = map.everModified || map.docLayer?.sheets?.isWriting === true;
  // Older host pages know only the first.
  map.fire('postMessage', { msgId: 'close', args: { EverModified, Deprecated: true } });
  map.fire('postMessage', { msgId: 'UI_Close', args: { EverModified } });
  if (!map.leftToHost['UI_Close']) map.remove();
}
