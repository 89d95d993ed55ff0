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
  /** The whole byte frame that the message came in, if it did. */
  imgBytes?: Uint8Array<ArrayBuffer>;
  /** Where the bytes behind the text line start. */
  imgIndex?: number;
  /** The decoded picture; absent for a picture that could not be decoded. */
  image?: DecodedImage;
  /** The picture is still being decoded; the message and all behind it wait for that. */
  isDecoding?: boolean;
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
