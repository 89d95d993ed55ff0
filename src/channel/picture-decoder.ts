/// <reference types="vite/client" />
import { decodePng, withCoverage, type DecodedBitmap, type DecodingRequest } from './decode-png';
import type { DecodingAnswer } from './decoding-worker';
// oxlint-disable-next-line import/default -- the build makes a class of the worker's script
import DecodingWorker from './decoding-worker?worker&inline';

interface Waiting {
  request: DecodingRequest;
  resolve(bitmap: DecodedBitmap | Promise<DecodedBitmap>): void;
  reject(reason: unknown): void;
}

/** More would let the first ones wait for the last. */
const mostAtOnce = 16;

/** With so many batches waiting, a second worker pays. The page and the browser need processors, too. */
const longestQueue = 4;
const mostWorkers = navigator.hardwareConcurrency > 2 ? 2 : 1;

interface Helper {
  worker: Worker;
  /** The batches that it has to do. It answers them in their order. */
  underWay: Waiting[][];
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
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** A browser takes as long to start a worker as the core to paint the first tiles, so do it while they are awaited. */
  prepare(): void {
    if (this.helpers.length === 0) this.startWorker();
  }

  decode(request: DecodingRequest): Promise<DecodedBitmap> {
    if (this.isWorkerMissing) return decodePng(request);
    return new Promise((resolve, reject) => {
      this.gathered.push({ request, resolve, reject });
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
    const requests = this.gathered.map(({ request }) => ({ ...request, png: request.png.slice() }));
    underWay.push(this.gathered);
    this.gathered = [];
    worker.postMessage(
      requests,
      requests.map(({ png }) => png.buffer),
    );
  }

  private findHelper(): Helper {
    this.prepare();
    const [quickest] = this.helpers
      .filter(({ isReady }, index) => isReady || index === 0)
      .sort((one, other) => one.underWay.length - other.underWay.length);
    if (quickest!.underWay.length >= longestQueue && this.helpers.length < mostWorkers) this.startWorker();
    return quickest!;
  }

  private startWorker(): void {
    const worker = new DecodingWorker();
    const helper: Helper = { worker, underWay: [], isReady: false };
    worker.addEventListener('message', ({ data: answers }: MessageEvent<DecodingAnswer[]>) => {
      // The first message only tells that it has started.
      if (helper.isReady) settle(helper.underWay.shift()!, answers);
      helper.isReady = true;
    });
    // The server's security policy may forbid workers.
    worker.addEventListener('error', () => this.goOnWithoutWorker());
    this.helpers.push(helper);
  }

  private goOnWithoutWorker(): void {
    this.isWorkerMissing = true;
    clearTimeout(this.timer);
    const waiting = this.helpers.flatMap(({ underWay }) => underWay.flat());
    for (const { request, resolve } of [...waiting, ...this.gathered]) resolve(decodePng(request));
    this.helpers.length = 0;
    this.gathered = [];
  }
}

function settle(batch: readonly Waiting[], answers: readonly DecodingAnswer[]): void {
  for (const [i, { resolve, reject }] of batch.entries()) {
    const answer = answers[i]!;
    if ('bitmap' in answer) resolve(withCoverage(answer.bitmap, answer.coverage));
    else reject(answer.error);
  }
}

export const pictureDecoder = new PictureDecoder();
