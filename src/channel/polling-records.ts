import type { OutgoingMessage } from './transport';

/** One message as the polling channel's server expects it: type, serial and length, then the message. */
export function writeRecord(serial: number, message: OutgoingMessage): BlobPart[] {
  const payload = typeof message === 'string' ? new TextEncoder().encode(message) : message;
  const length = payload instanceof Blob ? payload.size : payload.byteLength;
  return [`B0x${serial.toString(16)}\n0x${length.toString(16)}\n`, payload, '\n'];
}

export interface IncomingRecord {
  serial: number;
  data: string | ArrayBuffer;
}

/** The messages in an answer of the server. A broken record ends the answer. */
export function* readRecords(body: Uint8Array<ArrayBuffer>): Generator<IncomingRecord> {
  let position = 0;
  while (body.length - position >= 4) {
    const type = String.fromCharCode(body[position]!);
    if (type !== 'T' && type !== 'B') {
      app.console.debug(`wrong data type: ${type}`);
      return;
    }
    const serial = readNumber(body, position + 1);
    const length = serial && readNumber(body, serial.end);
    if (!length) return;
    const end = length.end + length.value;
    if (end > body.length) {
      app.console.debug('message cut short');
      return;
    }
    const payload = body.slice(length.end, end);
    yield {
      serial: serial.value,
      data: type === 'T' ? new TextDecoder().decode(payload) : payload.buffer,
    };
    position = end + 1;
  }
}

/** Reads "0x", hexadecimal digits and a line feed. */
function readNumber(body: Uint8Array, start: number): { value: number; end: number } | undefined {
  const lineEnd = body.indexOf(10, start);
  if (lineEnd < 0) return undefined;
  const text = new TextDecoder().decode(body.subarray(start, lineEnd));
  if (!/^0x[0-9a-f]+$/i.test(text)) {
    app.console.debug('missing hex preamble');
    return undefined;
  }
  return { value: Number(text), end: lineEnd + 1 };
}
