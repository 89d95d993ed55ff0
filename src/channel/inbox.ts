import { redact } from '../base/redact';
import { decodePicture, readFrame } from './frame';
import type { IncomingMessage } from './incoming-message';
import type { Socket } from './socket';
import type { TraceEvents } from './trace-events';

/**
 * Collects the received messages and hands them on in batches, in the order in which they came. Drawing rests
 * meanwhile, so a batch costs one repaint. A picture that is still being decoded holds up what came after it.
 */
export class Inbox {
  private queue: IncomingMessage[] = [];
  private isBatchDue = false;
  private readonly hiddenPageTurn = new MessageChannel();

  constructor(
    private readonly socket: Socket,
    private readonly traces: TraceEvents,
  ) {
    this.hiddenPageTurn.port1.addEventListener('message', () => this.handleBatch());
    this.hiddenPageTurn.port1.start();
  }

  get isEmpty(): boolean {
    return this.queue.length === 0;
  }

  /** Forgets what still waits. It came over a connection that we have closed, and may speak of another document. */
  clear(): void {
    this.queue = [];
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
    if (message.isDecoding) void this.decode(message);
    // Behind a first message, the batch is due already or waits for that one's picture.
    else if (this.queue.length === 1) this.scheduleBatch();
  }

  private async decode(message: IncomingMessage): Promise<void> {
    app.console.assert(
      message.imgBytes![message.imgIndex!] !== deltaImageMark,
      'Socket: got a delta image, not supported !',
    );
    const trace = this.traces.async('loadTile');
    try {
      message.image = await decodePicture(message);
      trace?.finish();
    } catch (error) {
      app.console.log('Failed to load image: ', error);
      trace?.abort();
    }
    message.isDecoding = false;
    if (this.queue[0] === message) this.scheduleBatch();
  }

  private scheduleBatch(): void {
    if (this.isBatchDue) return;
    this.isBatchDue = true;
    // Timers of a hidden page may wait for a minute; messages between ports do not.
    if (document.hidden) this.hiddenPageTurn.port2.postMessage(undefined);
    else setTimeout(() => this.handleBatch(), 1);
  }

  private handleBatch(): void {
    this.isBatchDue = false;
    const batch = this.queue;
    const count = batch.length;
    const map = this.socket.map;
    const trace = this.traces.complete(`emitSlurped-${count}`, { '_slurpQueue.length': String(count) });
    app.sectionContainer?.pauseDrawing();
    this.traces.beginBatch();

    // A handler may close the connection, and what is left of the batch goes with it.
    let handled = 0;
    while (handled < count && this.queue === batch && !batch[handled]!.isDecoding)
      this.handle(batch[handled++]!);
    // Once for all: with tens of thousands waiting, taking out one at a time would freeze the page for seconds.
    batch.splice(0, handled);
    if (this.queue[0] && !this.queue[0].isDecoding) this.scheduleBatch();

    trace?.finish();
    app.sectionContainer?.resumeDrawing(true);
    map.fire('messagesdone');
    this.traces.endBatch();
  }

  private handle(message: IncomingMessage): void {
    const trace = this.traces.isRecording
      ? this.traces.completeFromMessage(redact(message.textMsg).replace(/\s+/g, '.'))
      : undefined;
    try {
      this.socket.handle(message);
    } catch (error) {
      app.console.error('Exception ', error, ' emitting event ', redact(message.textMsg));
    } finally {
      trace?.finish();
    }
  }
}

const deltaImageMark = 'D'.charCodeAt(0);
