/** Carries frames to one page, over a socket or the polling channel. */
export interface Connection {
  /** A text frame, or a byte frame: a line of text, a line feed and an image. */
  send(frame: string | Buffer): void;
  /** Cuts the connection as a broken network does. */
  drop(): void;
  /** Drops it unless the browser answers within a moment. */
  doubt?(): void;
}
