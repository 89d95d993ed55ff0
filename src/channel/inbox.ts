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
    this.queue = [];
    const map = this.socket._map;
    const trace = this.traces.complete(`emitSlurped-${batch.length}`, {
      '_slurpQueue.length': String(batch.length),
    });
    map._docLayer?.pauseDrawing();
    this.traces.beginBatch();

    let handled = 0;
    for (const message of batch) {
      if (message.isDecoding) break;
      this.handle(message);
      handled += 1;
    }
    if (handled < batch.length) this.queue = [...batch.slice(handled), ...this.queue];

    trace?.finish();
    map._docLayer?.resumeDrawing(true);
    map.fire('messagesdone');
    this.traces.endBatch();
  }

  private handle(message: IncomingMessage): void {
    const trace = this.traces.isRecording
      ? this.traces.completeFromMessage(redact(message.textMsg).replace(/\s+/g, '.'))
      : undefined;
    try {
      this.socket._onMessage(message);
    } catch (error) {
      app.console.error('Exception ', error, ' emitting event ', redact(message.textMsg));
    } finally {
      trace?.finish();
    }
  }
}

const deltaImageMark = 'D'.charCodeAt(0);
