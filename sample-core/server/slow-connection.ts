import { setTimeout as wait } from 'node:timers/promises';
import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';

/** A connection over a long way: what the core says arrives late, and still in order. */
export class SlowConnection implements Connection {
  private underWay = 0;
  private lastArrival: Promise<void> = Promise.resolve();

  constructor(
    private readonly connection: Connection,
    private readonly disturbances: Disturbances,
  ) {}

  send(frame: string | Buffer): void {
    const { answerDelayMs } = this.disturbances;
    if (answerDelayMs === 0 && this.underWay === 0) {
      this.connection.send(frame);
      return;
    }
    this.underWay += 1;
    this.lastArrival = this.deliver(frame, wait(answerDelayMs), this.lastArrival);
  }

  drop(): void {
    this.connection.drop();
  }

  doubt(): void {
    this.connection.doubt?.();
  }

  private async deliver(frame: string | Buffer, way: Promise<void>, frameBefore: Promise<void>) {
    await Promise.all([way, frameBefore]);
    this.underWay -= 1;
    this.connection.send(frame);
  }
}
