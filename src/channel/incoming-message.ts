import type { DecodedBitmap } from './decode-png';

/** A picture that still has the bytes it came as, so that one can keep those instead of its 4 bytes a pixel. */
export interface DecodedImage extends DecodedBitmap {
  readonly png: Uint8Array<ArrayBuffer>;
  /** The core knows already that we have it. */
  readonly isConfirmed?: boolean;
}

/** One received message on its way through the batch and the dispatcher. */
export interface IncomingMessage {
  /** The message text as the dispatcher sees it. */
  textMsg: string;
  /** The part of a byte frame's text that holds its parameters; what follows is content. */
  firstLine?: string;
  /** A picture that is still being decoded; the message and all behind it wait for that. */
  undecoded?: Uint8Array<ArrayBuffer> | undefined;
  /** The decoded picture; absent for a picture that could not be decoded. */
  image?: DecodedImage;
  /** Takes the events of a widget tree that the page itself made, such as a snackbar's button. */
  callback?: WidgetCallback;
}

/** Gets what the user does with a widget: its kind, what happened, an element or node with its id, and a value. */
export type WidgetCallback = (
  objectType: string,
  eventType: string,
  object: { id?: string } | undefined,
  data?: unknown,
) => void;
