import type { CDPSession, Page } from '@playwright/test';

/** What input methods, dictation and word suggestions do to a page. */
export class InputMethod {
  private constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  static async of(page: Page): Promise<InputMethod> {
    return new InputMethod(page, await page.context().newCDPSession(page));
  }

  /** What it knows of the text before the caret. */
  textBefore(): Promise<string> {
    return this.page.evaluate(() => {
      const { value, selectionEnd } = document.activeElement as HTMLTextAreaElement;
      return value.slice(0, selectionEnd);
    });
  }

  /** Shows what is composed so far. With `replaced`, it takes the place of so much text before the caret. */
  async compose(text: string, replaced = ''): Promise<void> {
    const end = replaced && (await this.textBefore()).length;
    await this.session.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
      ...(end && { replacementStart: end - replaced.length, replacementEnd: end }),
    });
  }

  /** Ends the composition with this text, or types it at once. */
  async choose(text: string): Promise<void> {
    await this.session.send('Input.insertText', { text });
  }

  async putAway(): Promise<void> {
    await this.session.detach();
  }
}
