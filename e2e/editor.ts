import { expect, test as base, type Page } from '@playwright/test';
import type { SampleCoreOptions } from '../sample-core/main';
import { type Core, withCore } from './core';

export { expect } from '@playwright/test';

/** What the browser itself writes when it cleans formatted text that the page copies. The formats come along anyway. */
export const copyNotice = /^Applying inline style violates/;

/**
 * Opens the page like a user, with a core and documents of its own behind it:
 *
 * ```ts
 * test('what is typed arrives', async ({ editor }) => {
 *   await editor.open('Welcome.txt');
 *   await editor.type('Hello');
 *   await editor.core.receives(/^textinput .*Hello/);
 * });
 * ```
 */
export const test = base.extend<{
  /** Set up differently with `test.use`. */
  coreOptions: Partial<SampleCoreOptions>;
  core: Core;
  editor: Editor;
}>({
  coreOptions: [{}, { option: true }],

  core: ({ coreOptions }, use) => withCore(use, coreOptions),

  editor: async ({ page, core }, use) => {
    const refused: string[] = [];
    page.context().on('console', (message) => {
      const text = message.text();
      if (text.includes('Content Security Policy') && !copyNotice.test(text))
        refused.push(text.slice(0, 300));
    });
    await use(new Editor(page, core));
    expect(refused, 'what the page must not load or run').toEqual([]);
  },
});

/** One user's page. */
export class Editor {
  private documentName = '';

  constructor(
    readonly page: Page,
    readonly core: Core,
    /** Where the page finds it. */
    public address = core.address,
  ) {}

  /** Opens a document and waits until one can work on it. */
  async open(documentName: string, parameters: Record<string, string> = {}): Promise<void> {
    await this.visit(documentName, parameters);
    await this.isReady();
    // Phones and tablets open documents for reading.
    const editButton = this.page.locator('#mobile-edit-button');
    if (!(await editButton.isVisible())) return;
    await editButton.click();
    // The tools that come now take some room, and what one is about to tap moves.
    await this.page.evaluate(
      () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
    );
  }

  /** Waits until the page is certain of all that came of what was done. */
  async isAtRest(): Promise<void> {
    // A click goes out right after the button is released.
    await this.page.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
    await this.page.waitForFunction(() => {
      const { turns, delivery } = app.socket!;
      return !turns.isTaken && delivery.hasToldAll;
    });
  }

  /** Until one has seen what others have just moved. A click before that is meant for what stood there. */
  async takesALook(): Promise<void> {
    // The core works in order: with its answer, the page has heard of all that.
    await this.page.evaluate(() => new Promise<void>((resolve) => app.socket!.delivery.whenTold(resolve)));
    await this.page.waitForTimeout(400);
  }

  /** Waits until the document takes what one does. */
  async isReady(): Promise<void> {
    await this.page.waitForFunction(() => {
      const map = globalThis.mivo?.Map.THIS;
      return map?.initComplete && map.docLoaded && map.connection.active && !map.isAway;
    });
  }

  /** Goes to a document that may not open. */
  async visit(documentName: string, parameters: Record<string, string> = {}): Promise<void> {
    this.documentName = documentName;
    const query = new URLSearchParams(parameters);
    await this.page.goto(`${this.address}open/${encodeURIComponent(documentName)}?${query}`);
  }

  /** Types into whatever has the focus. */
  async type(text: string): Promise<void> {
    await this.page.keyboard.type(text);
  }

  /** A key or a combination, such as "Control+S". */
  async press(keys: string): Promise<void> {
    await this.page.keyboard.press(keys);
  }

  /** Saves, and waits until the file holds this text and no other. */
  async saves(text: string): Promise<void> {
    await this.press('Control+s');
    await this.core.hasSaved(this.documentName, text);
  }

  async click(name: string): Promise<void> {
    await this.page.getByRole('button', { name, exact: true }).click();
  }

  /** Waits until the text is on screen. */
  async sees(text: string | RegExp): Promise<void> {
    await expect(this.page.getByText(text).filter({ visible: true }).first()).toBeVisible();
  }

  /** Waits until the text is nowhere on screen. */
  async seesNo(text: string | RegExp): Promise<void> {
    await expect(this.page.getByText(text).filter({ visible: true })).toHaveCount(0);
  }

  /** Another user's page, on the same core. */
  async invite(): Promise<Editor> {
    return new Editor(await this.page.context().newPage(), this.core);
  }
}
