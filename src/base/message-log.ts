interface Entry {
  msg: string;
  direction: 'INCOMING' | 'INPUT';
  /** The key of the tile that a message carried. */
  coords: string;
  time: number;
}

const maxEntries = 10_000;
let entries: Entry[] = [];

/**
 * The last tile messages and text inputs, for a developer to save as a file from the browser's console. It holds
 * what people type, so it records only while somebody debugs.
 */
export const Log = {
  /** Set by the tile debugging, which records also while logging is off. */
  isTileDebugOn: false,

  get isRecording(): boolean {
    return app.console.isOn || Log.isTileDebugOn;
  },

  log(msg: string, direction: Entry['direction'], coords = '', time = 0): void {
    if (!Log.isRecording) return;
    entries.push({ msg: msg.replace(/\r\n|\r|\n/g, ' '), direction, coords, time: time || Date.now() });
    if (entries.length > maxEntries) entries.shift();
  },

  /** Downloads the entries, oldest first, as lines whose fields are separated by full stops. */
  save(): void {
    entries.sort((a, b) => a.time - b.time);
    const lines = entries.map(
      ({ time, direction, msg, coords }) => `${time}.${direction}.${msg}.${coords}\n`,
    );
    const type = 'text/csv';
    const address = URL.createObjectURL(new Blob(lines, { type }));
    const link = document.createElement('a');
    link.href = address;
    link.download = `${Date.now()}.csv`;
    link.dataset['downloadurl'] = [type, link.download, address].join(':');
    link.click();
    // The browser may still be reading when the click returns.
    setTimeout(() => URL.revokeObjectURL(address), 60_000);
  },

  clear(): void {
    entries = [];
  },
};
