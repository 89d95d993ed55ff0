/// <reference types="vite/client" />
// oxlint-disable-next-line import/default -- the build makes a class of the worker's script
import DecodingWorker from '../channel/decoding-worker?worker&inline';

/** While the long script runs, a browser starts no worker, and the first tiles would wait for it. */
export function startEarlyDecoder(): void {
  const worker = new DecodingWorker();
  globalThis.earlyDecoder = worker;
  // Where the server forbids workers, the page finds that out once more.
  worker.addEventListener('error', () => (globalThis.earlyDecoder = undefined));
}
