/*
 * Counts the documents opened in this browser and, once there are enough, offers a feedback form
 * through a snackbar. A loaded document raises the count in localStorage and may start a timer;
 * when that fires, the snackbar's button opens a framed page, which stays hidden until it sends
 * feedback-show. What the page says next decides whether the user is asked again after some days
 * or never. These answers live in localStorage, so they outlast the handler.
 */
import { FrameDialog, readFrameMessage } from './frame-dialog';
import { Handler } from '../../map/handler';
import { isLongAgo } from './last-asked';

declare module '../../map/map' {
  interface DocumentMap {
    feedback: Feedback | undefined;
  }
}

/**
 * The count must exceed this, so the sixteenth document is the first that can bring the question.
 */
const enoughDocuments = 15;
const thanksMs = 400;

/** Asks people who have opened many documents what they think. */
export class Feedback extends Handler {
  private dialog: FrameDialog | undefined;
  /**
   * Keeps a second docloaded, as after a reconnect, from counting the same document twice.
   */
  private initialized = false;

  protected override addHooks(signal: AbortSignal): void {
    this.initialized = false;
    this.map.on('docloaded', ({ status }) => status && this.onDocLoaded(), signal);
    window.addEventListener('message', (event) => this.onMessage(event), { signal });
    signal.addEventListener('abort', () => this.remove());
  }

  private onDocLoaded(): void {
    if (this.initialized) return;
    this.initialized = true;
    if (localStorage.getItem('VUDFeedbackEnabled') === 'false') return;
    // A missing or unreadable count parses to NaN and becomes 0, so this document makes it 1.
    const count = (Number.parseInt(localStorage.getItem('VUDFeedbackCount') ?? '', 10) || 0) + 1;
    localStorage.setItem('VUDFeedbackCount', String(count));
    if (count > enoughDocuments && isLongAgo('VUDFeedbackLaterDate') && globalThis.autoShowFeedback)
      this.askLater();
  }

  private askLater(): void {
    // The timer is not cleared on disable, so enabled() is asked when it fires.
    setTimeout(() => this.enabled() && this.askForFeedbackDialog(), this.map.options.feedbackTimeout);
  }

  askForFeedbackDialog(): void {
    if (this.map.welcome?.isVisible()) {
      this.askLater();
      return;
    }
    this.map.uiManager.showSnackbar(_('Please send us your feedback'), _('OK'), () =>
      this.showFeedbackDialog(),
    );
  }

  showFeedbackDialog(): void {
    this.remove();
    const styles = getComputedStyle(document.documentElement);
    const coreVersion = document.querySelector('#qokit-version a')?.textContent ?? '';
    this.dialog = new FrameDialog(feedbackUrl, {
      prefix: 'iframe-dialog',
      id: 'iframe-feedback',
      title: _('Send Feedback'),
      fields: {
        mobile: mode.isMobile(),
        cssvar: styles.getPropertyValue('--color-accent'),
        wsdhash: app.socket?.serverIdentity.Hash ?? '',
        qokit_hash: coreVersion,
      },
    });
  }

  private remove(): void {
    // A frame that goes with the keyboard leaves it nowhere.
    if (this.dialog?.isVisible()) this.map.focus();
    this.dialog?.remove();
    this.dialog = undefined;
  }

  private onMessage(event: MessageEvent): void {
    const { dialog } = this;
    const message = readFrameMessage(event, dialog);
    if (!message || !dialog) return;
    switch (message.MessageId) {
      case 'feedback-show':
        dialog.show();
        break;
      case 'feedback-never':
        this.endAsking();
        this.remove();
        break;
      case 'feedback-later':
        localStorage.setItem('VUDFeedbackLaterDate', String(Date.now()));
        // Counting starts over, so the next question needs both sixteen more documents and the
        // days that isLongAgo demands.
        localStorage.removeItem('VUDFeedbackCount');
        this.remove();
        break;
      case 'feedback-submit':
        this.endAsking();
        // There is a word of thanks to read.
        setTimeout(() => dialog === this.dialog && this.remove(), thanksMs);
        break;
      case 'iframe-dialog-load':
        // FrameDialog sends this a second after loading if the page is still hidden; the frame is
        // then dropped and the question comes again after the timeout.
        if (dialog.isVisible()) break;
        this.remove();
        this.askLater();
        break;
      default:
    }
  }

  private endAsking(): void {
    localStorage.setItem('VUDFeedbackEnabled', 'false');
    localStorage.removeItem('VUDFeedbackCount');
  }
}
