import { writeSystemClipboard, type ClipboardTexts } from './system-clipboard';

const longestWaitMs = 2000;

/**
 * Safari takes nothing for the clipboard once a key press is over, but waits for what was promised during it. So what
 * the core has yet to tell is promised there.
 */
export class PromisedCopy {
  /** Pages in frames may be refused. */
  isPossible = Browser.safari && 'ClipboardItem' in window;
  /** Until then, the system's clipboard still holds what was copied before. */
  isOpen = false;
  private keep: ((texts: ClipboardTexts) => void) | undefined;

  /** Call this while the copy event is handled, and put nothing else into the event. */
  async make(takeWhatIsKnown: () => ClipboardTexts): Promise<void> {
    this.isOpen = true;
    const texts = new Promise<ClipboardTexts>((resolve) => (this.keep = resolve));
    // The core says nothing of what is no text.
    const timer = setTimeout(() => this.fulfil(takeWhatIsKnown), longestWaitMs);
    try {
      await writeSystemClipboard(texts);
    } catch (error) {
      this.isPossible = false;
      throw error;
    } finally {
      clearTimeout(timer);
      this.isOpen = false;
      this.keep = undefined;
    }
  }

  /** Tells whether somebody waited for them. */
  fulfil(takeTexts: () => ClipboardTexts): boolean {
    const { keep } = this;
    this.keep = undefined;
    keep?.(takeTexts());
    return keep !== undefined;
  }
}
