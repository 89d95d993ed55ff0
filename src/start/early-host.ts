/*
 * Sets a global flag once the host posts `Host_PostmessageReady`, as an object or as JSON text;
 * text that can't be parsed is ignored.
 */
import { isFromHost } from '../base/host-origin';

export function listenForHost(): void {
  window.addEventListener('message', (event) => {
    if (isFromHost(event) && readId(event.data) === 'Host_PostmessageReady')
      globalThis.WOPIPostmessageReady = true;
  });
}

function readId(data: unknown): unknown {
  try {
    return (typeof data === 'string' ? JSON.parse(data) : data)?.MessageId;
  } catch {
    // Other things on the page send messages, too.
    return undefined;
  }
}
