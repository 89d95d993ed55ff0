import type { IncomingMessage } from './incoming-message';

const lineFeed = 10;
const utf8 = new TextDecoder();
const strictUtf8 = new TextDecoder('utf-8', { fatal: true });

/**
 * Makes a message of a received frame. A picture comes as PNG bytes behind its text line. Any other frame is text as a
 * whole; one that isn't valid UTF-8 throws.
 */
export function readFrame(data: string | ArrayBuffer): IncomingMessage {
  if (typeof data === 'string')
    return globalThis.ThisIsTheiOSApp ? readTextFrameWithPicture(data) : { textMsg: data };

  const bytes = new Uint8Array(data);
  const lineFeedAt = bytes.indexOf(lineFeed);
  const lineEnd = lineFeedAt < 0 ? bytes.length : lineFeedAt;
  const firstLine = utf8.decode(bytes.subarray(0, lineEnd));
  if (!isPictureKind(firstLine)) return { textMsg: strictUtf8.decode(bytes), firstLine };
  if (!hasPicture(firstLine)) return { textMsg: firstLine };
  return { textMsg: firstLine, undecoded: bytes.subarray(lineEnd + 1) };
}

function isPictureKind(line: string): boolean {
  return line.startsWith('tile:') || line.startsWith('renderfont:') || line.startsWith('windowpaint:');
}

function hasPicture(line: string): boolean {
  return !line.includes(' nopng');
}

/** The native part of the iOS app can only pass text: a picture comes as a data address behind the first line. */
function readTextFrameWithPicture(data: string): IncomingMessage {
  if (!isPictureKind(data)) return { textMsg: data };
  const lineEnd = data.indexOf('\n');
  const textMsg = lineEnd < 0 ? data : data.slice(0, lineEnd);
  if (!hasPicture(textMsg)) return { textMsg };
  const base64 = data.slice(data.indexOf(',', textMsg.length) + 1);
  return { textMsg, undecoded: bytesOf(base64) };
}

function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  try {
    return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  } catch {
    // A broken picture must still let its message pass, so decoding it may fail later.
    return new Uint8Array();
  }
}
