/** Reads records of a type, the length of the data in hexadecimal digits, and the data, each ended by a line feed. */
export function readClipboardContent(content: Buffer): Map<string, Buffer> | undefined {
  const records = new Map<string, Buffer>();
  let position = 0;
  while (position < content.length) {
    const typeEnd = content.indexOf('\n', position);
    const lengthEnd = content.indexOf('\n', typeEnd + 1);
    if (typeEnd < 0 || lengthEnd < 0) return undefined;
    const digits = content.toString('latin1', typeEnd + 1, lengthEnd);
    const dataEnd = lengthEnd + 1 + Number.parseInt(digits, 16);
    if (!/^[0-9a-f]+$/i.test(digits) || dataEnd >= content.length) return undefined;
    records.set(content.toString('utf8', position, typeEnd), content.subarray(lengthEnd + 1, dataEnd));
    position = dataEnd + 1;
  }
  return records;
}

export function writeClipboardContent(records: Map<string, Buffer>): Buffer {
  const parts = Array.from(records, ([type, data]) => [
    Buffer.from(`${type}\n${data.length.toString(16)}\n`),
    data,
    Buffer.from('\n'),
  ]);
  return Buffer.concat(parts.flat());
}
