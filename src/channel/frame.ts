import type { IncomingMessage } from './incoming-message';

const lineFeed = 10;
const utf8 = new TextDecoder();
const strictUtf8 = new TextDecoder('utf-8', { fatal: true });

/**
 * Makes a message of a received frame. A picture comes as PNG bytes behind its text line, and the message then
 * says `isDecoding`. Any other frame is text as a whole; one that isn't valid UTF-8 throws.
 */
export function readFrame(data: string | ArrayBuffer): IncomingMessage {
  if (typeof data === 'string')
    return globalThis.ThisIsTheiOSApp ? readTextFrameWithPicture(data) : { textMsg: data };

  const imgBytes = new Uint8Array(data);
  const lineEnd = imgBytes.indexOf(lineFeed);
  const line = lineEnd < 0 ? imgBytes : imgBytes.subarray(0, lineEnd);
  const imgIndex = line.length + 1;
  const textMsg = utf8.decode(line);
  if (!isPictureKind(textMsg)) return { textMsg: strictUtf8.decode(imgBytes), imgBytes, imgIndex };
  return { textMsg, imgBytes, imgIndex, isDecoding: hasPicture(textMsg) };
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
  return { textMsg, imgBytes: bytesOf(base64), imgIndex: 0, isDecoding: true };
}

function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  try {
    return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  } catch {
    // A broken picture must still let its message pass, so decoding it may fail later.
    return new Uint8Array();
  }
}
