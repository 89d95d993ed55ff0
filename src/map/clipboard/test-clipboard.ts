/*
 * Builds a map whose clipboard works against a stubbed socket, and fires clipboard events at
 * whatever has the focus. Call createTestClipboard first: it focuses the map, and
 * dispatchClipboardEvent aims at the focused element.
 */
import { vi } from 'vitest';
import { createTestMap } from '../test-map';
import { giveLayer } from '../../channel/test-layer';

/** A map with an open document, whose clipboard has been given two keys. */
export function createTestClipboard() {
  const session = createTestMap();
  const { map, socket } = session;
  giveLayer(map, { viewId: 7 });
  map.docLoaded = true;
  const sendMessage = (message: string): void => {
    // A ping is recorded in sent like the rest, but leaves the delivery count alone.
    if (message !== 'ping') socket.delivery.sentCount += 1;
    socket.sent.push(message);
  };
  Object.assign(socket, { serverIdentity: { Id: 'server' }, sendMessage });
  socket.delivery.hasAnswered = true;
  vi.stubGlobal('makeHttpUrl', (path: string) => `https://one.example${path}`);
  Object.assign(map.textInput, { abortComposition: () => {} });
  const clip = map.clipboard!;
  clip.setKey('old');
  clip.setKey('new');
  map.focus();
  return { ...session, clip };
}

/** What an event of the browser brings or takes away. */
export function dispatchClipboardEvent(
  type: 'copy' | 'cut' | 'paste',
  contents: Record<string, string> = {},
) {
  const transfer = new DataTransfer();
  for (const [kind, content] of Object.entries(contents)) transfer.setData(kind, content);
  // Unless the event is cancelable, preventDefault does nothing and isHandled would be false
  // whatever a handler did.
  const event = new ClipboardEvent(type, { clipboardData: transfer, bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(event);
  return { isHandled: event.defaultPrevented, transfer };
}
