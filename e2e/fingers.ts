import type { CDPSession } from '@playwright/test';

export type Place = [x: number, y: number];

/** Real fingers on the screen. Each step takes `stepMs` for the page, however long it takes us. */
export class Fingers {
  private now = Date.now() / 1000;

  constructor(private readonly session: CDPSession) {}

  async touch(places: Place[], stepMs = 8): Promise<void> {
    await this.send(places.length > 0 ? 'touchStart' : 'touchEnd', places, stepMs);
  }

  async move(places: Place[], stepMs = 8): Promise<void> {
    await this.send('touchMove', places, stepMs);
  }

  private async send(type: 'touchStart' | 'touchMove' | 'touchEnd', places: Place[], stepMs: number) {
    this.now = Math.max(this.now + stepMs / 1000, 0);
    const touchPoints = places.map(([x, y], id) => ({ x, y, id }));
    await this.session.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: this.now });
  }
}
