/** The records of the polling channel: a type letter, serial and length in hexadecimal digits, and a message. */
export function writeRecord(serial: number, frame: string | Buffer): Buffer {
  const payload = Buffer.from(frame);
  const type = typeof frame === 'string' ? 'T' : 'B';
  const head = `${type}0x${serial.toString(16)}\n0x${payload.length.toString(16)}\n`;
  return Buffer.concat([Buffer.from(head), payload, Buffer.from('\n')]);
}

/** All records up to the first broken one. */
export function readRecords(body: Buffer): { serial: number; text: string }[] {
  const records: { serial: number; text: string }[] = [];
  let position = 0;
  while (position < body.length) {
    // Two numbers of at most so many digits fit into this.
    const head = /^[BT]0x([0-9a-f]{1,12})\n0x([0-9a-f]{1,12})\n/i.exec(
      body.toString('latin1', position, position + 40),
    );
    if (!head) break;
    const start = position + head[0].length;
    const end = start + Number.parseInt(head[2] ?? '', 16);
    if (end > body.length) break;
    records.push({ serial: Number.parseInt(head[1] ?? '', 16), text: body.toString('utf8', start, end) });
    position = end + 1;
  }
  return records;
}
