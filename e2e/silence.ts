import type { Page } from '@playwright/test';

/** A network that loses all that is sent over it, and tells neither side. */
export class SilentNetwork {
  private constructor(private readonly page: Page) {}

  /** Call it before the page connects. */
  static async under(page: Page): Promise<SilentNetwork> {
    // In the page itself: the test runner would take longer for each message, the more there have been.
    await page.addInitScript(() => {
      const open = new Set<LossySocket>();

      class LossySocket extends WebSocket {
        isSilent = false;

        constructor(address: string | URL) {
          super(address);
          open.add(this);
          this.addEventListener('message', (event) => this.isSilent && event.stopImmediatePropagation());
          this.addEventListener('close', () => open.delete(this));
        }

        override send(data: Parameters<WebSocket['send']>[0]): void {
          if (!this.isSilent) super.send(data);
        }
      }

      globalThis.WebSocket = LossySocket;
      addEventListener('silencebegins', () => open.forEach((socket) => (socket.isSilent = true)));
      addEventListener('silenceends', () => open.forEach((socket) => socket.close()));
    });
    return new SilentNetwork(page);
  }

  /** From now on. */
  async fallSilent(): Promise<void> {
    await this.page.evaluate(() => dispatchEvent(new Event('silencebegins')));
  }

  /** The browser notices at last, and the page connects anew. */
  async end(): Promise<void> {
    await this.page.evaluate(() => dispatchEvent(new Event('silenceends')));
  }
}
