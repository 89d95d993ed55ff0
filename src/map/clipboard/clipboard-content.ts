/**
 * What we upload: for each type a record of its name, the length of its data in hexadecimal digits, and the data, each
 * ended by a line feed.
 */
export function encodeTransfer(transfer: DataTransfer): Blob | undefined {
  const records = transfer.types
    .filter((type) => type !== 'Files')
    .map((type): [string, string] => [type === 'text' ? 'text/plain' : type, transfer.getData(type)])
    .filter(([, data]) => data !== '');
  return records.length > 0 ? encode(records) : undefined;
}

export function encodeHtml(html: string): Blob {
  return encode([['text/html', html]]);
}

function encode(records: [type: string, data: string][]): Blob {
  const parts = records.flatMap(([type, data]) => {
    const bytes = new TextEncoder().encode(data);
    return [`${type}\n${bytes.length.toString(16)}\n`, bytes, '\n'];
  });
  return new Blob(parts, { type: 'application/octet-stream' });
}
