import type { Socket } from './socket';

/** What carries the text protocol: the page's socket, the polling channel or the phone app's bridge. */
export interface Transport {
  readonly readyState: number;
  binaryType: string;
  onopen: ((event: Event) => void) | null;
  onmessage: ((event: MessageEvent) => void) | null;
  onerror: ((event: Event) => void) | null;
  onclose: ((event: CloseEvent) => void) | null;
  send(message: OutgoingMessage): void;
  close(): void;
  /** Closes a silent transport for good: the next one repeats what was sent over it, which must not arrive twice. */
  abandon?(): void;
  /** The page is going away: close in a way that the browser completes afterwards. */
  setUnloading?(): void;
}

let count = 0;

/** What a browser's socket has besides, for what stands in its place. */
export abstract class SocketStandIn {
  binaryType = 'arraybuffer';
  readonly bufferedAmount = 0;
  readonly extensions = '';
  readonly protocol = '';
  readonly id = count++;

  onopen: Transport['onopen'] = () => {};
  onmessage: Transport['onmessage'] = () => {};
  onerror: Transport['onerror'] = () => {};
  onclose: Transport['onclose'] = () => {};
}

export type OutgoingMessage = string | ArrayBuffer | Blob;

/** The values of `readyState`, as the page's own socket has them. */
export const ReadyState = { connecting: 0, open: 1, closing: 2, closed: 3 } as const;

/** Whether the application has taken over from the early transport. Scripts without the class `Socket` ask, too. */
export function isSocket(owner: Transport | Socket | undefined): owner is Socket {
  return owner !== undefined && 'handle' in owner;
}
