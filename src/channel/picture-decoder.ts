/// <reference types="vite/client" />
import { decodePng } from './decode-png';
// oxlint-disable-next-line import/default -- the build makes a class of the worker's script
import DecodingWorker from './decoding-worker?worker&inline';

export interface DecodingRequest {
  id: number;
  png: Uint8Array<ArrayBuffer>;
  options?: ImageBitmapOptions;
}

export interface DecodingAnswer {
  id: number;
  bitmap?: ImageBitmap;
  error?: unknown;
}

interface Waiting extends DecodingRequest {
  resolve(bitmap: ImageBitmap | Promise<ImageBitmap>): void;
  reject(reason: unknown): void;
}

/**
 * Decodes pictures in a worker. The browser has threads of its own for that, but even to begin takes so long that a burst
 * of tiles would hold up the next display frame.
 */
export class PictureDecoder {
  private worker: Worker | undefined;
  private isWorkerMissing = false;
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;

  decode(png: Uint8Array<ArrayBuffer>, options?: ImageBitmapOptions): Promise<ImageBitmap> {
    if (this.isWorkerMissing) return decodePng(png, options);
    this.worker ??= this.startWorker();
    const { worker } = this;
    return new Promise((resolve, reject) => {
      const id = ++this.lastId;
      this.waiting.set(id, { id, png, options, resolve, reject });
      // The worker gets a copy, since tiles are decoded again when they come back into view.
      const copy = png.slice();
      worker.postMessage({ id, png: copy, options } satisfies DecodingRequest, [copy.buffer]);
    });
  }

  private startWorker(): Worker {
    const worker = new DecodingWorker();
    worker.addEventListener('message', ({ data }: MessageEvent<DecodingAnswer>) => this.onAnswer(data));
    // Whoever serves the page may forbid workers.
    worker.addEventListener('error', () => this.goOnWithoutWorker());
    return worker;
  }

  private onAnswer({ id, bitmap, error }: DecodingAnswer): void {
    const waiting = this.waiting.get(id);
    this.waiting.delete(id);
    if (bitmap) waiting?.resolve(bitmap);
    else waiting?.reject(error);
  }

  private goOnWithoutWorker(): void {
    this.isWorkerMissing = true;
    for (const { png, options, resolve } of this.waiting.values()) resolve(decodePng(png, options));
    this.waiting.clear();
  }
}

export const pictureDecoder = new PictureDecoder();
