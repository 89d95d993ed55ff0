import { setTimeout as wait } from 'node:timers/promises';
import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';
import { Teller } from '../habits';

/** A connection over a long way: what the core says, in whichever way, arrives late, and still in order. */
export class SlowConnection implements Connection {
  private underWay = 0;
  private lastArrival: Promise<void> = Promise.resolve();
  private readonly teller: Teller;

  constructor(
    private readonly connection: Connection,
    private readonly disturbances: Disturbances,
  ) {
    this.teller = new Teller(disturbances, (frame) => this.carry(frame));
  }

  /** The page has said that. */
  note(message: string): void {
    this.teller.note(message);
  }

  send(frame: string | Buffer): void {
    this.teller.tell(frame);
  }

  private carry(frame: string | Buffer): void {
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
