import type { Page, WebSocketRoute } from '@playwright/test';

/** A network that loses all that is sent over it, and tells neither side. */
export class SilentNetwork {
  private readonly open = new Set<{ page: WebSocketRoute; core: WebSocketRoute; isSilent: boolean }>();

  private constructor() {}

  /** Call it before the page connects. */
  static async under(page: Page): Promise<SilentNetwork> {
    const network = new SilentNetwork();
    await page.routeWebSocket(/\/ws/, (route) => {
      const line = { page: route, core: route.connectToServer(), isSilent: false };
      network.open.add(line);
      line.page.onMessage((message) => line.isSilent || line.core.send(message));
      line.core.onMessage((message) => line.isSilent || line.page.send(message));
    });
    return network;
  }

  /** From now on. */
  fallSilent(): void {
    for (const line of this.open) line.isSilent = true;
  }

  /** The browser notices at last, and the page connects anew. */
  async end(): Promise<void> {
    for (const { page, core } of this.open) {
      await core.close();
      await page.close();
    }
    this.open.clear();
  }
}
