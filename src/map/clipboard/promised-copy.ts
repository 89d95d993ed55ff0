import { writeSystemClipboard, type ClipboardTexts } from './system-clipboard';

const longestWaitMs = 10_000;
/** So long the selection may come after the core has dealt with the question. Cores that never say so get no more, either. */
const answerMs = 2000;

/**
 * Safari takes nothing for the clipboard once a key press is over, but waits for what was promised during it. So what
 * the core has yet to tell is promised there.
 */
export class PromisedCopy {
  /** Pages in frames may be refused. */
  isPossible = Browser.safari && 'ClipboardItem' in window;
  private latest: Promise<ClipboardTexts> | undefined;
  private keep: ((texts: ClipboardTexts) => void) | undefined;

  /** While it is open, the system's clipboard still holds what was copied before. */
  get isOpen(): boolean {
    return this.latest !== undefined;
  }

  /** Call this while the copy event is handled, and put nothing else into the event. */
  async make(takeWhatIsKnown: () => ClipboardTexts): Promise<void> {
    const texts = new Promise<ClipboardTexts>((resolve) => (this.keep = resolve));
    this.latest = texts;
    const stopWaiting = (): void => {
      if (this.latest === texts) this.fulfil(takeWhatIsKnown);
    };
    const delivery = app.socket?.delivery;
    const timer = setTimeout(stopWaiting, delivery?.hasAnswered ? longestWaitMs : answerMs);
    // The core says nothing of what is no text. It is asked for the text before the event is over.
    queueMicrotask(() => delivery?.whenArrived(() => setTimeout(stopWaiting, answerMs)));
    try {
      await writeSystemClipboard(texts);
    } catch (error) {
      // A newer copy has cancelled this one.
      if (this.latest !== texts) return;
      this.isPossible = false;
      throw error;
    } finally {
      clearTimeout(timer);
      if (this.latest === texts) {
        this.latest = undefined;
        this.keep = undefined;
      }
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
