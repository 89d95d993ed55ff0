/// <reference types="vite/client" />
import { decodePng, withCoverage, type Coverage, type DecodedBitmap } from './decode-png';
// oxlint-disable-next-line import/default -- the build makes a class of the worker's script
import DecodingWorker from './decoding-worker?worker&inline';

export interface DecodingRequest {
  png: Uint8Array<ArrayBuffer>;
  options?: ImageBitmapOptions;
  /** Somebody waits for the picture, so that nobody looks what it covers. */
  isUrgent?: boolean | undefined;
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

/** With so many batches waiting, a second worker pays. The page and the browser need processors, too. */
const longestQueue = 4;
const mostWorkers = navigator.hardwareConcurrency > 2 ? 2 : 1;

/** A worker with what it has to do, by the batches' ids. */
interface Helper {
  worker: Worker;
  underWay: Map<number, Waiting[]>;
  /** Until it has started, others are quicker. */
  isReady: boolean;
}

/**
 * Decodes pictures in a worker. The browser has threads of its own for that, but even to begin takes so long that a burst
 * of tiles would hold up the next display frame. So would a message to the worker for each of them: what comes together
 * goes there together.
 */
export class PictureDecoder {
  private readonly helpers: Helper[] = [];
  private isWorkerMissing = false;
  private gathered: Waiting[] = [];
  private lastId = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** A browser takes as long to start a worker as the core to paint the first tiles, so do it while they are awaited. */
  prepare(): void {
    if (this.helpers.length === 0) this.startWorker();
  }

  decode(
    png: Uint8Array<ArrayBuffer>,
    options?: ImageBitmapOptions,
    isUrgent?: boolean,
  ): Promise<DecodedBitmap> {
    if (this.isWorkerMissing) return decodePng(png, options);
    return new Promise((resolve, reject) => {
      this.gathered.push({ png, options, isUrgent, resolve, reject });
      // Timers of a hidden page may wait for a minute.
      if (this.gathered.length === mostAtOnce || document.hidden) this.send();
      else this.timer ??= setTimeout(() => this.send());
    });
  }

  private send(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    const { worker, underWay } = this.findHelper();
    // The worker gets copies, since tiles are decoded again when they come back into view.
    const contents = this.gathered.map(({ png, options, isUrgent }) => ({
      png: png.slice(),
      options,
      isUrgent,
    }));
    const id = ++this.lastId;
    underWay.set(id, this.gathered);
    this.gathered = [];
    worker.postMessage(
      { id, contents } satisfies DecodingBatch<DecodingRequest>,
      contents.map(({ png }) => png.buffer),
    );
  }

  private findHelper(): Helper {
    this.prepare();
    const [quickest] = this.helpers
      .filter(({ isReady }, index) => isReady || index === 0)
      .sort((one, other) => one.underWay.size - other.underWay.size);
    if (quickest!.underWay.size >= longestQueue && this.helpers.length < mostWorkers) this.startWorker();
    return quickest!;
  }

  private startWorker(): void {
    const worker = new DecodingWorker();
    const helper: Helper = { worker, underWay: new Map(), isReady: false };
    worker.addEventListener('message', ({ data }: MessageEvent<DecodingBatch<DecodingAnswer>>) => {
      helper.isReady = true;
      onAnswers(helper, data);
    });
    // The server's security policy may forbid workers.
    worker.addEventListener('error', () => this.goOnWithoutWorker());
    this.helpers.push(helper);
  }

  private goOnWithoutWorker(): void {
    this.isWorkerMissing = true;
    clearTimeout(this.timer);
    const waiting = this.helpers.flatMap(({ underWay }) => [...underWay.values()].flat());
    for (const { png, options, resolve } of [...waiting, ...this.gathered]) resolve(decodePng(png, options));
    this.helpers.length = 0;
    this.gathered = [];
  }
}

function onAnswers({ underWay }: Helper, { id, contents }: DecodingBatch<DecodingAnswer>): void {
  const answered = underWay.get(id) ?? [];
  underWay.delete(id);
  for (const [i, { resolve, reject }] of answered.entries()) {
    const answer = contents[i]!;
    if ('bitmap' in answer) resolve(withCoverage(answer.bitmap, answer.coverage));
    else reject(answer.error);
  }
}

export const pictureDecoder = new PictureDecoder();
