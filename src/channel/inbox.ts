import { redact } from '../base/redact';
import { isForLayerAlone } from './dispatcher';
import { FirstPicture, isForPicture } from './first-picture';
import { readFrame } from './frame';
import type { IncomingMessage } from './incoming-message';
import { pictureDecoder } from './picture-decoder';
import type { Socket } from './socket';

/** While the first picture of a document is awaited, it must not wait for a whole batch in turn. */
const longestTurnMs = 5;

const deltaImageMark = 'D'.charCodeAt(0);

/**
 * Collects the received messages and hands them on in batches, in the order in which they came. Drawing rests
 * meanwhile, so a batch costs one repaint. A picture that is still being decoded holds up what came after it.
 *
 * What comes too early for the document's layer waits for it: most of it tells states that the core does not repeat, such
 * as the caret and the ruler. And what shows a new document overtakes the rest.
 */
export class Inbox {
  private queue: IncomingMessage[] = [];
  private tooEarly: IncomingMessage[] = [];
  private isBatchDue = false;
  private readonly hiddenPageTurn = new MessageChannel();
  private firstPicture: FirstPicture | undefined;

  constructor(private readonly socket: Socket) {
    this.hiddenPageTurn.port1.addEventListener('message', () => this.handleBatch());
    this.hiddenPageTurn.port1.start();
  }

  get isEmpty(): boolean {
    return this.queue.length === 0;
  }

  /** Forgets what still waits. It came over a connection that we have closed, and may speak of another document. */
  clear(): void {
    this.firstPicture?.end();
    this.queue = [];
    this.tooEarly = [];
  }

  receive(data: string | ArrayBuffer): void {
    let message: IncomingMessage;
    try {
      message = readFrame(data);
    } catch (error) {
      app.console.error('Exception ', error, ' reading a frame');
      return;
    }
    this.queue.push(message);
    if (message.undecoded) void this.decode(message, message.undecoded);
    else this.onReady(message);
  }

  private async decode(message: IncomingMessage, png: Uint8Array<ArrayBuffer>): Promise<void> {
    app.console.assert(png[0] !== deltaImageMark, 'Socket: got a delta image, not supported !');
    const trace = this.socket.traces.async('loadTile');
    try {
      // The page's start has decoded some tiles already.
      const early = globalThis.earlyPictures?.get(png.buffer);
      const bitmap = await (early ?? pictureDecoder.decode({ png, isUrgent: this.firstPicture?.isAwaited }));
      message.image = Object.assign(bitmap, { png, isConfirmed: early !== undefined });
      trace?.finish();
    } catch (error) {
      app.console.log('Failed to load image: ', error);
      trace?.abort();
    }
    message.undecoded = undefined;
    this.onReady(message);
  }

  private onReady({ textMsg }: IncomingMessage): void {
    if (isForPicture(textMsg)) this.overtake();
    this.scheduleBatch();
  }

  private scheduleBatch(): void {
    const [first] = this.queue;
    if (!first || first.undecoded || this.isBatchDue || this.firstPicture?.isAlone) return;
    this.isBatchDue = true;
    // Timers of a hidden page may wait for a minute; messages between ports do not.
    if (document.hidden) this.hiddenPageTurn.port2.postMessage(undefined);
    else setTimeout(() => this.handleBatch(), 1);
  }

  /** What has been received so far, up to the first picture that is still being decoded. */
  handleBatch(): void {
    this.isBatchDue = false;
    const batch = this.queue;
    const count = batch.length;
    const { map, traces } = this.socket;
    const trace = traces.complete(`emitSlurped-${count}`, { '_slurpQueue.length': String(count) });
    app.sectionContainer?.pauseDrawing();
    traces.beginBatch();

    // A handler may close the connection, and what is left of the batch goes with it.
    let handled = 0;
    const startedMs = performance.now();
    while (handled < count && this.queue === batch && !batch[handled]!.undecoded) {
      if (this.firstPicture?.isAlone) break;
      this.handle(batch[handled++]!);
      if (this.firstPicture?.isAwaited && performance.now() - startedMs > longestTurnMs) break;
    }
    // Once for all: with tens of thousands waiting, taking out one at a time would freeze the page for seconds.
    batch.splice(0, handled);
    this.scheduleBatch();

    trace?.finish();
    app.sectionContainer?.resumeDrawing(true);
    map.fire('messagesdone');
    traces.endBatch();
  }

  private handle(message: IncomingMessage): void {
    const { map, traces } = this.socket;
    if (!map.docLayer && isForLayerAlone(message.textMsg)) {
      this.tooEarly.push(message);
      return;
    }
    const trace = traces.isRecording
      ? traces.completeFromMessage(redact(message.textMsg).replace(/\s+/g, '.'))
      : undefined;
    try {
      this.socket.handle(message);
    } catch (error) {
      app.console.error('Exception ', error, ' emitting event ', redact(message.textMsg));
    } finally {
      trace?.finish();
    }
  }

  // ---- The first picture of a document ----------------------------------------------------------------------

  /** What shows the document is handled first now. Once it is on screen, or that takes its time, `next` comes, and then the rest. */
  showPicture(next: () => void): void {
    // The status that has led here is still being handled.
    queueMicrotask(() => {
      this.queue = [...this.tooEarly.splice(0), ...this.queue];
      this.overtake();
    });
    this.firstPicture = new FirstPicture(this.socket.map, () => {
      next();
      this.scheduleBatch();
    });
  }

  /** Tiles keep their order: the later one of two for the same place is the right one. */
  private overtake(): void {
    if (!this.firstPicture?.isAwaited) return;
    let isTileMissing = false;
    for (const message of this.queue.filter(({ textMsg }) => isForPicture(textMsg))) {
      isTileMissing ||= Boolean(message.undecoded);
      if (isTileMissing && message.textMsg.startsWith('tile:')) continue;
      this.queue.splice(this.queue.indexOf(message), 1);
      this.handle(message);
    }
  }
}
