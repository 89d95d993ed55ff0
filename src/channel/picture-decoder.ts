/// <reference types="vite/client" />
import { decodePng, withCoverage, type Coverage, type DecodedBitmap } from './decode-png';
// oxlint-disable-next-line import/default -- the build makes a class of the worker's script
import DecodingWorker from './decoding-worker?worker&inline';

export interface DecodingRequest {
  png: Uint8Array<ArrayBuffer>;
  options?: ImageBitmapOptions;
}

export type DecodingAnswer = { bitmap: ImageBitmap; coverage: Coverage } | { error: unknown };

/** What goes to the worker at once, or comes from there, in the same order. */
export interface DecodingBatch<Content> {
  id: number;
  contents: Content[];
}

interface Waiting extends DecodingRequest {
  resolve(bitmap: DecodedBitmap | Promise<DecodedBitmap>): void;
  reject(reason: unknown): void;
}

/** More would let the first ones wait for the last. */
const mostAtOnce = 16;

/**
 * Decodes pictures in a worker. The browser has threads of its own for that, but even to begin takes so long that a burst
 * of tiles would hold up the next display frame. So would a message to the worker for each of them: what comes together
 * goes there together.
 */
export class PictureDecoder {
  private worker: Worker | undefined;
  private isWorkerMissing = false;
  private gathered: Waiting[] = [];
  /** What the worker has, by the batches' ids. */
  private readonly underWay = new Map<number, Waiting[]>();
  private lastId = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** A browser takes as long to start a worker as the core to paint the first tiles, so do it while they are awaited. */
  prepare(): void {
    this.worker ??= this.startWorker();
  }

  decode(png: Uint8Array<ArrayBuffer>, options?: ImageBitmapOptions): Promise<DecodedBitmap> {
    if (this.isWorkerMissing) return decodePng(png, options);
    return new Promise((resolve, reject) => {
      this.gathered.push({ png, options, resolve, reject });
      // Timers of a hidden page may wait for a minute.
      if (this.gathered.length === mostAtOnce || document.hidden) this.send();
      else this.timer ??= setTimeout(() => this.send());
    });
  }

  private send(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.worker ??= this.startWorker();
    // The worker gets copies, since tiles are decoded again when they come back into view.
    const contents = this.gathered.map(({ png, options }) => ({ png: png.slice(), options }));
    const id = ++this.lastId;
    this.underWay.set(id, this.gathered);
    this.gathered = [];
    this.worker.postMessage(
      { id, contents } satisfies DecodingBatch<DecodingRequest>,
      contents.map(({ png }) => png.buffer),
    );
  }

  private startWorker(): Worker {
    const worker = new DecodingWorker();
    worker.addEventListener('message', ({ data }: MessageEvent<DecodingBatch<DecodingAnswer>>) =>
      this.onAnswers(data),
    );
    // Whoever serves the page may forbid workers.
    worker.addEventListener('error', () => this.goOnWithoutWorker());
    return worker;
  }

  private onAnswers({ id, contents }: DecodingBatch<DecodingAnswer>): void {
    const answered = this.underWay.get(id) ?? [];
    this.underWay.delete(id);
    for (const [i, { resolve, reject }] of answered.entries()) {
      const answer = contents[i]!;
      if ('bitmap' in answer) resolve(withCoverage(answer.bitmap, answer.coverage));
      else reject(answer.error);
    }
  }

  private goOnWithoutWorker(): void {
    this.isWorkerMissing = true;
    clearTimeout(this.timer);
    for (const { png, options, resolve } of [...this.underWay.values(), this.gathered].flat())
      resolve(decodePng(png, options));
    this.underWay.clear();
    this.gathered = [];
  }
}

export const pictureDecoder = new PictureDecoder();
